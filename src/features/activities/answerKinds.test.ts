/*
 * Pins down how an entry becomes a stored answer, when a question counts as done, how answers are
 * shown and taken over from the last visit, and which questions an answer rules out or brings
 * back. Questions are plain objects made by the helpers here, and the expected values are what
 * kindOf, shownAnswer and dependentsOf return for them.
 */
import { expect, it } from 'vitest'
import { unanswered } from '../../testing/activity'
import { kindOf, OUT_OF_RANGE, shownAnswer, type Answer, type Entries } from './answerKinds'
import { dependentsOf } from './dependencies'
import { DRAWN, type Question } from './lines'

/**
 * The overrides come last, so they can replace even the kind given as the first argument; the
 * dependency rows below rely on that.
 */
const question = (cActivityLegendTypeId: number, more: Partial<Question> = {}): Question =>
  ({
    cActivityDetailId: 1,
    cActivityLegendTypeId,
    ...unanswered,
    minValue: null,
    maxValue: null,
    ...more,
  }) as Question

const bounds = { minValue: 0, maxValue: 10 }
const options = [
  { Id: 3, name: 'Poster' },
  { Id: 15, name: 'Display' },
]

// Each row gives the kind, the entry, what is stored, and changes to the question. A whole number
// is cut, not rounded: 7.9 becomes 7. Texts, decimals and several options go into miscValue2, and
// resultValue then says just 1 for answered or -1 for taken back. An empty comment of kind 7 still
// counts as answered, unlike an empty text of kind 5. The shortened display of a long comment, 86
// characters and three dots, leaves the stored text whole.
it.each<[string, number, Entries[keyof Entries], Answer | typeof OUT_OF_RANGE, Partial<Question>?]>([
  ['no', 1, 0, { resultValue: 0, resultValueDisplay: 'No' }],
  ['a whole number', 3, '7.9', { resultValue: 7, resultValueDisplay: '7' }, bounds],
  ['no number at all', 3, '', { resultValue: 0, resultValueDisplay: '0' }, bounds],
  ['the highest number that is allowed', 3, '10', { resultValue: 10, resultValueDisplay: '10' }, bounds],
  ['a number above its bounds', 3, '11', OUT_OF_RANGE, bounds],
  ['a word for a number', 4, 'ten', OUT_OF_RANGE, bounds],
  [
    'a decimal with the comma of its keyboard',
    4,
    '3,5',
    { miscValue2: '3.5', resultValueDisplay: '3.5', resultValue: 1 },
    bounds,
  ],
  ['nothing of what may be a thousand or one', 4, '1,000', OUT_OF_RANGE],
  ['a number without bounds', 3, '-1', { resultValue: -1, resultValueDisplay: '-1' }],
  ['a text taken back', 5, '', { miscValue2: '', resultValueDisplay: '', resultValue: -1 }],
  ['no comment', 7, '', { miscValue2: '', resultValueDisplay: '', resultValue: 1 }],
  [
    'a long comment',
    7,
    'x'.repeat(100),
    { miscValue2: 'x'.repeat(100), resultValueDisplay: `${'x'.repeat(86)}...`, resultValue: 1 },
  ],
  ['no photos', 6, 0, { resultValue: -1, resultValueDisplay: '-1' }],
  ['a first signature', 8, true, { resultValue: DRAWN, resultValueDisplay: '√' }],
  ['another signature on a stored one', 8, true, { resultValue: 12, resultValueDisplay: '√' }, { resultValue: 12 }],
  ['an empty pad', 8, false, { resultValue: -1, resultValueDisplay: '---' }],
  ['one option', 9, options.slice(1), { resultValue: 15, resultValueDisplay: 'Display' }],
  ['several options', 12, options, { miscValue2: '3,15', resultValueDisplay: 'Poster,Display', resultValue: 1 }],
  ['options taken back', 12, [], { miscValue2: '', resultValueDisplay: '', resultValue: -1 }],
])('%s is stored', (_, kind, entry, answer, more) => {
  const asked = question(kind, more)
  expect(kindOf(asked).store(entry, asked)).toEqual(answer)
})

it.each([
  [1, true],
  [2, false],
  [3, false],
  [4, true],
  [5, false],
  [6, false],
  [7, false],
  [8, false],
  [9, false],
  [10, true],
  [11, true],
  [12, false],
  [13, true],
])('an unanswered question of kind %i lets the survey be complete: %s', (kind, isDone) => {
  expect(kindOf(question(kind)).isDone(question(kind))).toBe(isDone)
  // A question that was ruled out is done whatever its kind, or it would hold up a survey in which
  // nobody can answer it.
  const ruledOut = question(kind, { resultValueDisplay: 'NA' })
  expect(kindOf(ruledOut).isDone(ruledOut)).toBe(true)
})

// -1 also marks a question without an answer, so the kind has to decide whether it is shown.
it.each([
  ['a number', 3, '-1'],
  ['a decimal', 4, '-1'],
  ['photos', 6, ''],
  ['an option', 9, ''],
])('-1 is an answer where it can be typed, and nothing elsewhere: %s', (_, type, shown) =>
  expect(shownAnswer(question(type), '-1')).toBe(shown))

// The yes is recognised by its number, not by the word 'Sí'. A counted answer comes back as the
// text '12', the form in which it is typed, and without a last visit there is undefined.
it('takes the last visit for an answer in any language', () => {
  const asked = question(1, { resultValueH1: 1, resultValueDisplayH1: 'Sí' })
  expect(kindOf(asked).earlier!(asked)).toBe(1)
  expect(kindOf(asked).earlier!(question(1))).toBeUndefined()
  const counted = question(3, { resultValueH1: 12, resultValueDisplayH1: '12' })
  expect([kindOf(counted).earlier!(counted), kindOf(counted).earlier!(question(3))]).toEqual(['12', undefined])
})

/**
 * A number question with id 2 below question 1, unless the overrides say otherwise.
 */
const child = (more: Partial<Question>): Question => question(3, { cActivityDetailId: 2, parentId: 1, ...more })

// The last column is the display text that the lower question gets: 'NA' rules it out, '' brings
// it back, undefined means that no change is reported. As numbers 10 is more than 9, but as texts
// '10' comes before '9', hence the 'NA'. Options are compared as whole ids: '3,15' doesn't contain
// 5, though its last digit is one. In the last row the 1 in resultValue only says that options
// were chosen, so it doesn't match the wanted 1.
it.each<[string, Partial<Question>, Partial<Question>, string | undefined]>([
  ['a no rules it out', { cActivityLegendTypeId: 1, resultValue: 0 }, {}, 'NA'],
  ['where only a yes does, a no leaves it', { cActivityLegendTypeId: 2, resultValue: 0 }, {}, undefined],
  ['the right answer brings it back', { cActivityLegendTypeId: 1, resultValue: 1 }, { resultValueDisplay: 'NA' }, ''],
  ['it wants the no', { cActivityLegendTypeId: 1, resultValue: 0 }, { cOperatorId: 1, parentResult: 0 }, undefined],
  [
    'numbers are compared as texts',
    { cActivityLegendTypeId: 3, resultValue: 10 },
    { cOperatorId: 3, parentResult: 9 },
    'NA',
  ],
  [
    "an option that wasn't chosen",
    { cActivityLegendTypeId: 12, miscValue2: '3,15' },
    { cOperatorId: 1, parentResult: 5 },
    'NA',
  ],
  [
    'one of the chosen options',
    { cActivityLegendTypeId: 12, miscValue2: '3,5' },
    { cOperatorId: 1, parentResult: 5 },
    undefined,
  ],
  ['nothing is said about a text', { cActivityLegendTypeId: 5, miscValue2: 'a' }, {}, undefined],
  ['a text that applies again brings it back', { cActivityLegendTypeId: 5 }, { resultValueDisplay: 'NA' }, ''],
  [
    'an option that rules it out does so once it has ended, too',
    { cActivityLegendTypeId: -1, resultValue: 3 },
    { cOperatorId: 1, parentResult: 5, resultValueDisplay: 'NA' },
    undefined,
  ],
  [
    'so do several',
    { cActivityLegendTypeId: -1, resultValue: 1, miscValue2: '3,15' },
    { cOperatorId: 1, parentResult: 1, resultValueDisplay: 'NA' },
    undefined,
  ],
])('a question depends on another: %s', (_, answered, below, state) => {
  // The kind 1 given here is replaced wherever the row names its own.
  const parent = question(1, answered)
  expect(dependentsOf(parent, [parent, child(below)]).map(([, change]) => change.resultValueDisplay)).toEqual(
    state === undefined ? [] : [state],
  )
})

it('rules out what lies deeper, whatever stands in between', () => {
  const parent = question(1, { resultValue: 0 })
  // Questions 2 and 3 hang on the parent, 4 on 2, and 5 on 4; question 6 is given no parent and
  // has to stay untouched.
  const below = [
    child({}),
    child({ cActivityDetailId: 3 }),
    child({ cActivityDetailId: 4, parentId: 2 }),
    child({ cActivityDetailId: 5, parentId: 4 }),
    question(3, { cActivityDetailId: 6 }),
  ]
  // The order shows the path: the branch below 2 is followed to its end, through 4 and 5, before 3
  // has its turn.
  expect(dependentsOf(parent, [parent, ...below]).map(([{ cActivityDetailId }]) => cActivityDetailId)).toEqual([
    2, 4, 5, 3,
  ])
})
