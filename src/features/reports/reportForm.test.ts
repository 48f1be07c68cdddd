/*
 * Checks how the office's description of report parameters becomes form fields, and how those
 * fields become the keys for the viewer. fieldsFor takes the parameters, their valid values, the
 * user's own people and, after a refresh, what was already entered. chosenValues and chosenText
 * read a field back, and viewerKeys packs all fields into one list of names and one of values. The
 * last cases cover the address of the report server.
 */
import { expect, it } from 'vitest'
import { localDay } from '../../framework/values'
import { reportPage } from './office'
import { chosenText, chosenValues, fieldsFor, viewerKeys } from './reportForm'

/**
 * The cases overwrite single properties of this one. Flags occur both as booleans and as texts
 * such as "True" or "false", and both must be understood.
 */
const parameter = {
  name: 'p',
  description: 'Which',
  visible: 'True',
  multivalue: false,
  querybased: false,
  allowblank: true,
  values: '',
  state: 'HasValidValue',
}
/**
 * The second row belongs to another parameter, so Tuesday must not turn up among the choices for
 * p.
 */
const valid = [
  { param: 'p', name: 'Monday', value: 1 },
  { param: 'other', name: 'Tuesday', value: 2 },
]
const people = [{ value: '7', label: 'Anna' }]
const waiting = { state: 'MissingValidValue', dependencies: 'routeId' }

// Parameters named "free" have no row among the valid values. The date is written month first: 3/9
// is the ninth of March.
it.each([
  [
    'whole numbers with valid values are a list',
    { datatype: 'Integer', multivalue: true },
    { kind: 'list', isMulti: true, choices: [{ value: '1', label: 'Monday' }] },
  ],
  ['whole numbers without are typed', { name: 'free', datatype: 'Integer' }, { kind: 'number', isWaiting: false }],
  [
    'what follows another one waits for it',
    { name: 'free', datatype: 'String', querybased: 'true', ...waiting },
    { kind: 'number', isWaiting: true },
  ],
  [
    'plain texts are typed',
    { datatype: 'String', allowblank: 'False', dependents: 'a,b' },
    { kind: 'text', isRequired: true, isFollowed: true },
  ],
  [
    'days are read however they are written',
    { datatype: 'DateTime', values: '3/9/2026 12:00:00 AM' },
    { kind: 'date', value: '2026-03-09' },
  ],
  ['without one it is today', { datatype: 'DateTime' }, { kind: 'date', value: localDay() }],
])('%s', (_, described, expected) => {
  // Compares only the properties named in the row, but there must be exactly one field.
  expect(fieldsFor([{ ...parameter, ...described }], valid, people)).toMatchObject([expected])
})

it("people are the user's own, where the office has any", () => {
  const asked = { ...parameter, name: 'employeeIds', datatype: 'Integer' }
  const ofOffice = [{ param: 'employeeIds', name: 'Berta', value: 9 }]
  // The user's own people replace those of the office. With no people of their own the office's
  // list stays, and where the office offers nobody, the list stays empty.
  const choices = (...given: [typeof ofOffice, typeof people]) => fieldsFor([asked], ...given)[0].choices
  expect([choices(ofOffice, people), choices(ofOffice, []), choices([], people)]).toEqual([
    people,
    [{ value: '9', label: 'Berta' }],
    [],
  ])
})

const ofOffice = [1, 2, 9].map((value) => ({ param: 'employeeIds', name: `Person ${value}`, value }))
// For "9,2" the offer is 2 and 9 in the order of the office's list, then 7 from the own people.
// Person 1 is neither chosen nor their own and is left out.
it.each([
  ['whom the office has chosen, beside the own people', true, '9,2', [2, 9, 7], 'Person 2, Person 9'],
  ['one whom it has chosen', false, '2', [2, 7], 'Person 2'],
  ['a choice that nobody names', false, '55', [7], '55'],
  ['nobody', true, '', [7], ''],
])('a list of people shows what is sent: %s', (_, multivalue, values, offered, shown) => {
  const asked = { ...parameter, name: 'employeeIds', datatype: 'Integer', multivalue, values }
  const [field] = fieldsFor([asked], ofOffice, people)
  expect([field.choices.map(({ value }) => Number(value)), chosenText(field)]).toEqual([offered, shown])
  // What is sent keeps the order the office gave, "9,2", although the text shows Person 2 first.
  expect(viewerKeys('/Sales', [field]).at(-1)).toEqual(['values', values])
})

// An entry in the map counts even when the day was cleared; otherwise today would be filled in
// again.
it.each([
  ['taken out stays out', '', '', ''],
  ['that the office repeats is read', '2026-03-09', '3/9/2026', '2026-03-09'],
  ['that it forgets stays', '2026-03-09', '', '2026-03-09'],
])('after a refresh, a day %s', (_, entered, values, expected) => {
  const asked = { ...parameter, datatype: 'DateTime', values }
  expect(fieldsFor([asked], [], [], new Map([['p', entered]]))[0].value).toBe(expected)
})

// Splitting does not trim: the space before East belongs to the value.
it.each([
  ['one value may hold a comma', false, ['Oslo, East']],
  ['several are joined by commas', true, ['Oslo', ' East']],
])('of a list, %s', (_, multivalue, expected) => {
  const asked = { ...parameter, datatype: 'String', querybased: true, multivalue, values: 'Oslo, East' }
  expect(chosenValues(fieldsFor([asked], valid, [])[0])).toEqual(expected)
})

// The hidden parameter and the Float one get no field, so four of six names are sent. In a single
// number the comma is a decimal sign, so 12,5 becomes 12.5; where several are allowed it separates
// 12 from 5 and stays.
it('the viewer gets what has a field, and no value can pass for two', () => {
  const fields = fieldsFor(
    [
      { ...parameter, datatype: 'String', values: 'A & B #1' },
      { ...parameter, name: 'hidden', datatype: 'String', visible: false },
      { ...parameter, name: 'odd', datatype: 'Float' },
      { ...parameter, name: 'least', datatype: 'Integer', values: '12,5' },
      { ...parameter, name: 'several', datatype: 'Integer', multivalue: true, values: '12,5' },
      { ...parameter, name: 'town', datatype: 'String', querybased: true, values: 'Oslo, East' },
    ],
    [],
    [],
  )
  expect(viewerKeys('/Sales', fields)).toEqual([
    ['path', '/Sales'],
    ['params', 'p|least|several|town'],
    ['values', 'A & B #1|12.5|12,5|Oslo, East'],
  ])
  // The bar separates the values, so one inside a value would shift all that follow; viewerKeys
  // throws instead.
  expect(() => viewerKeys('/Sales', [{ ...fields[0], value: 'a|b' }])).toThrow('err_bar')
})

// A base with neither known folder is kept, and the page is simply appended.
it.each([
  ['https://a.example/zorwsi/', 'https://a.example/Kelbrants/V'],
  ['https://a.example/zorws/', 'https://a.example/Kelbrants/V'],
  ['https://a.example/other/', 'https://a.example/other/V'],
])('beside %s stands %s', (base, page) => expect(reportPage('V', base)).toBe(page))
