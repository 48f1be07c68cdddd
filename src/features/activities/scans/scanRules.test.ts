/*
 * Checks `changeOf` as a table of rules: a line, an entry and a mode go in, and only the fields
 * that change come out. Some tests lay that change over the line and read the resulting status
 * code; others compare the bare change, so that an extra or missing field fails. The lines start
 * without status or count, and the modes vary one base mode, so each case states just what matters
 * to it.
 */
import { describe, expect, it } from 'vitest'
import { activityType } from '../../../database/activityCodes'
import type { ScanLine } from './scanLine'
import { changeOf, type ScanEntries, type ScanMode } from './scanRules'

/**
 * An empty count differs from 0: '' means that nobody has counted, and -1 that no status was
 * given. The history of zeros and empty codes counts as absent, so without further fields a
 * product was never there.
 */
const line = (more: Partial<ScanLine> = {}): ScanLine =>
  ({
    resultValue: -1,
    resultValueDisplay: '',
    resultValue2: -1,
    resultValue2Display: '',
    miscValue: '',
    miscValueDisplay: '',
    miscValue2: '',
    resultValueH1: 0,
    resultValueH2: 0,
    resultValueH3: 0,
    resultValueDisplayH1: '',
    resultValueDisplayH2: '',
    resultValueDisplayH3: '',
    ...more,
  }) as ScanLine

const counting: ScanMode = { type: activityType.productScan, isEntry: false, hasTags: false }
const rack: ScanMode = { ...counting, type: activityType.rackScan }

const status = (resultValue: number, resultValueDisplay: string) => ({ resultValue, resultValueDisplay })
/**
 * `miscValue2` is the entry count of a rack, kept as text; left at '' the rack was not counted on
 * entry.
 */
const entry = (resultValue2: number, resultValue2Display: string, miscValue2 = '') => ({
  resultValue2,
  resultValue2Display,
  miscValue2,
})
const [OS, IS, VO] = [status(1, 'OS'), status(2, 'IS'), status(3, 'VO')]
const PENDING = status(-1, '')

/** The status that a line has after an entry. */
function after<Kind extends keyof ScanEntries>(
  before: Partial<ScanLine>,
  kind: Kind,
  value: ScanEntries[Kind],
  mode = counting,
): string {
  // The change is laid over the line, so a rule that returns nothing shows up as the old code.
  return { ...line(before), ...changeOf(line(before), kind, value, mode) }.resultValueDisplay
}

describe('the status of a product that is counted', () => {
  // Only an earlier or present status tells RS from CI. With a count of 3, OS and VO in the
  // history are both absences and give CI, while a pending line falls back on its entry status. A
  // present CI is no proof of an earlier stay, so it remains CI. A count of 0 derives no status.
  it.each([
    ['was there last time', { resultValueH1: 2, resultValueDisplayH1: 'IS' }, 3, 'RS'],
    [
      'has never been there',
      { resultValueH1: 1, resultValueDisplayH1: 'OS', resultValueH2: 3, resultValueDisplayH2: 'VO' },
      3,
      'CI',
    ],
    ['is there now', IS, 3, 'RS'],
    ['was there on entry', entry(2, 'IS'), 3, 'RS'],
    ['lacked on entry', entry(1, 'OS'), 3, 'CI'],
    ['was a cut-in', status(7, 'CI'), 4, 'CI'],
    ['is not counted after all', IS, 0, 'IS'],
  ])('%s', (_, before, quantity, expected) => expect(after(before, 'quantity', quantity)).toBe(expected))

  // The history makes all three known, so none becomes CI. Only a present status of exactly IS
  // gives RSI; a line already at RSI gives RSO when it is counted again.
  it('follows the rules of convenience stores', () => {
    const mode = { ...counting, company: 'cStore' as const }
    const known = { resultValueH1: 2, resultValueDisplayH1: 'IS' }
    expect([IS, OS, status(8, 'RSI')].map((before) => after({ ...known, ...before }, 'quantity', 2, mode))).toEqual([
      'RSI',
      'RSO',
      'RSO',
    ])
  })

  it('follows the rules of grocery stores', () => {
    const mode = { ...counting, company: 'grocery' as const }
    const document = { qty: 2, qtyDisp: '2', isUnits: false }
    expect([OS, VO, IS].map((before) => after(before, 'document', document, mode))).toEqual(['SOO', 'SOV', 'IS'])
    // For grocery stores the status follows from `miscValue2`, which a plain count leaves empty.
    expect(after(OS, 'quantity', 2, mode), 'what is counted without a document changes nothing').toBe('OS')
  })

  // The picked OS replaces IS before the restock is worked out. With 3 counted and no history the
  // product then counts as new, hence CI instead of RS.
  it('stays a restock whatever is picked', () =>
    expect(after({ ...IS, miscValue: 3 }, 'status', { Id: 1, code: 'OS' })).toBe('CI'))
})

// The lines start at NA, so NA as a result means that no status followed. That happens with 3 left
// of 5, and with equal counts while the entry status is pending. More than on entry is RS, or CI
// if the entry was void.
it.each([
  [entry(2, 'IS', '5'), 5, 'IS'],
  [entry(2, 'IS', '5'), 7, 'RS'],
  [entry(2, 'IS', '5'), 3, 'NA'],
  [entry(2, 'IS', '5'), 0, 'VO'],
  [entry(3, 'VO', '0'), 2, 'CI'],
  [entry(-1, '', '0'), 0, 'NA'],
])('a rack with %o and %i left is %s', (before, quantity, expected) =>
  expect(after({ ...before, ...status(11, 'NA') }, 'quantity', quantity, rack)).toBe(expected),
)

describe('a tap on a sheet of products', () => {
  const tap = (before: Partial<ScanLine>, quantity: number, mode = counting) =>
    changeOf(line(before), 'tile', quantity, mode)

  it('counts; with nothing left the product is still to be looked for', () => {
    expect(tap(IS, 1)).toEqual({ ...status(5, 'RS'), miscValue: 1, miscValueDisplay: '1' })
    // Unlike a typed quantity of 0, which keeps the status, a tile at 0 resets it to pending.
    expect(tap({ ...status(5, 'RS'), miscValue: 1 }, 0)).toEqual({ ...PENDING, miscValue: 0, miscValueDisplay: '0' })
  })
  it('counts for grocery stores where their documents do', () =>
    expect([OS, IS].map((before) => tap(before, 2, { ...counting, company: 'grocery' }))).toEqual([
      { ...status(9, 'SOO'), miscValue2: '2' },
      { miscValue2: '2' },
    ]))
  it('turns a tag', () =>
    expect([0, 1, 2].map((value) => tap({}, value, { ...counting, hasTags: true }).miscValue)).toEqual([0, 1, 0]))
})

it('on entry only the entry status is recorded, and it is what is left until somebody says more', () => {
  const found = changeOf(line(), 'barcode', { Id: 2, code: 'IS' }, { ...counting, isEntry: true })
  expect(found).toEqual({ resultValue2: 2, resultValue2Display: 'IS' })
  // The exit fills in a pending status only, so the VO in the next check is kept.
  expect(changeOf(line(found), 'exit', { isDone: false }, counting)).toEqual(IS)
  expect(changeOf(line({ ...found, ...VO }), 'exit', { isDone: false }, counting)).toEqual({})
})

// A status counts as taken over when both sides hold the same id. VO on both sides is corrected on
// both; IS against VO was said separately and stays.
it('an entry that is put right on a second look is what is left, too, unless more was said of that', () => {
  const lacks = { ...status(1, 'OS'), resultValue2: 1, resultValue2Display: 'OS' }
  const correct = (before: Partial<ScanLine>) =>
    changeOf(line({ ...entry(3, 'VO'), ...before }), 'status', { Id: 1, code: 'OS' }, { ...counting, isEntry: true })
  expect(correct(VO)).toEqual(lacks)
  expect(correct(IS)).toEqual({ resultValue2: 1, resultValue2Display: 'OS' })
})

describe('what is marked at the end has the usual quantity or tag', () => {
  const one = { miscValue: 1, miscValueDisplay: '1' }
  const tagging = { ...counting, hasTags: true }
  // A count is added only where none stands and the product is found by then, judged after the
  // status has been filled in. VO, OS and NS get none. A tag is set whatever the status.
  it.each([
    ['it is there', {}, { Id: 2, code: 'IS' }, counting, one],
    ['it was found before', { ...IS, ...entry(2, 'IS') }, { Id: 3, code: 'VO' }, counting, one],
    ['it isn\'t there', {}, { Id: 3, code: 'VO' }, counting, {}],
    ['it is out of stock', {}, { Id: 1, code: 'OS' }, counting, {}],
    ['it was found missing before', { ...OS, ...entry(1, 'OS') }, { Id: 2, code: 'IS' }, counting, {}],
    ['on entry it isn\'t there', {}, { Id: 3, code: 'VO' }, { ...counting, isEntry: true }, {}],
    ['nobody has looked', {}, { Id: 4, code: 'NS' }, counting, {}],
    ['a tag', {}, { Id: 3, code: 'VO' }, tagging, { miscValue: 1, miscValueDisplay: 'Yes' }],
  ])('%s', (_, before, status, mode, expected) => {
    // `toEqual` ignores undefined fields, so an expected {} means that neither field was changed.
    const { miscValue, miscValueDisplay } = changeOf(line(before), 'rest', { status, misc: 1 }, mode)
    expect({ miscValue, miscValueDisplay }).toEqual(expected)
  })
})

// An entry count of 4 wins over the usual 1 when the exit is filled in. During entry the exit
// count is left alone, and a rack that is void by now gets none.
it.each<[string, Partial<ScanLine>, boolean, Partial<ScanLine>]>([
  ['on entry, for the exit to take over', {}, true, { miscValue2: '1' }],
  ['on exit, for both sides', {}, false, { miscValue2: '1', miscValue: 1 }],
  ['not where it was counted', entry(2, 'IS', '4'), true, {}],
  ['on exit as it was counted on entry', entry(2, 'IS', '4'), false, { miscValue: 4 }],
  ['not where the exit has none left', { ...entry(2, 'IS', '4'), ...VO }, false, {}],
])('the usual quantity of a rack: %s', (_, before, isEntry, expected) => {
  const rest = { status: { Id: 2, code: 'IS' }, misc: 1 }
  const { miscValue, miscValue2 } = changeOf(line(before), 'rest', rest, { ...rack, isEntry })
  expect({ miscValue, miscValue2 }).toEqual(expected)
})

// The rules test for '', not for a falsy value; otherwise a counted 0 would be overwritten by the
// usual quantity or the entry count.
it('whatever is marked or copied at the end keeps what was counted, a 0 too', () => {
  const rest = { status: { Id: 3, code: 'VO' }, misc: 1 }
  expect(changeOf(line({ ...IS, ...entry(2, 'IS'), miscValue: 0 }), 'rest', rest, counting)).toEqual({})
  expect(changeOf(line(), 'rest', rest, counting)).toEqual({ ...VO, resultValue2: 3, resultValue2Display: 'VO' })
  expect(changeOf(line({ ...VO, ...entry(2, 'IS', '5'), miscValue: 0 }), 'exit', { isDone: false }, rack)).toEqual({})
})

// Without an entry status the count moves over only when `isDone` is true. Once `miscValue` is
// filled the rule returns nothing, so saving twice is harmless.
it('what was counted on entry is what is left when the scan is stored, also where nobody has given a status', () => {
  const before = line(entry(-1, '', '5'))
  expect(changeOf(before, 'exit', { isDone: false }, rack)).toEqual({})
  const stored = changeOf(before, 'exit', { isDone: true }, rack)
  expect(stored).toEqual({ miscValue: 5, miscValueDisplay: '5' })
  expect(changeOf({ ...before, ...stored }, 'exit', { isDone: true }, rack), 'a second save').toEqual({})
  const tagging = { ...rack, hasTags: true }
  expect(changeOf(line(entry(-1, '', '1')), 'exit', { isDone: true }, tagging)).toEqual({ miscValue: 1, miscValueDisplay: 'Yes' })
})

// A positive count supplies IS only while the entry status is pending; a VO that somebody gave
// stays, even with 5 counted.
it.each([
  ['it is there', {}, 5, entry(2, 'IS', '5')],
  ['none is there', {}, 0, { miscValue2: '0' }],
  ['it was said to be void', entry(3, 'VO'), 5, { miscValue2: '5' }],
])('a product that is counted on entry: %s', (_, before, quantity, expected) =>
  expect(changeOf(line(before), 'entryQuantity', quantity, { ...rack, isEntry: true })).toEqual(expected),
)

// A `miscValue2` above 0 is the sign that a document holds the product; without it nothing is
// taken back. Grocery stores with tags keep `miscValue`, since it holds the tag there. Elsewhere
// the document has overwritten the count, so that goes to 0 as well.
it('a document that is gone takes back its own quantities only', () => {
  const counted = line({ ...status(5, 'RS'), miscValue: 4, miscValueDisplay: '4' })
  expect(changeOf(counted, 'noDocument', undefined, counting)).toEqual({})
  const grocery = { ...counting, hasTags: true, company: 'grocery' as const }
  const tagged = line({ ...OS, miscValue: 1, miscValueDisplay: 'Yes' })
  expect(changeOf(tagged, 'noDocument', undefined, grocery)).toEqual({})
  expect(changeOf({ ...tagged, miscValue2: '2' }, 'noDocument', undefined, grocery)).toEqual({ ...PENDING, miscValue2: '0' })
  // Half a case entered as units keeps 0.5 in `miscValue2`, but counts as 1 in `miscValue` and
  // shows the text as entered.
  const ordered = changeOf(counted, 'document', { qty: 0.5, qtyDisp: '6U', isUnits: true }, counting)
  expect(ordered).toMatchObject({ miscValue2: '0.5', miscValue: 1, miscValueDisplay: '6U' })
  expect(changeOf({ ...counted, ...ordered }, 'noDocument', undefined, counting)).toMatchObject({
    ...PENDING,
    miscValue: 0,
    miscValue2: '0',
  })
})

// Only void or pending products, judged by the entry status while the exit is pending, become EO.
// Taking the order back gives VO, whichever of the two it was before.
it('an e-order holds what was missing', () => {
  expect([VO, PENDING, IS].map((before) => after(before, 'eOrder', undefined))).toEqual(['EO', 'EO', 'IS'])
  expect(changeOf(line(entry(2, 'IS')), 'eOrder', undefined, counting), 'it was there on entry').toEqual({})
  expect(after(status(10, 'EO'), 'noEOrder', undefined)).toBe('VO')
})
