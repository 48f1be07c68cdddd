/*
 * Drives the walk through survey questions against a database in memory, and checks which question
 * comes next and what each line then holds. `ask` builds the lines and opens them as the shared
 * `opened` state; the functions taken from `createAnswering` change that state, and `asked` and
 * `answers` read it back. Choices from lists come from `user.picks`, so it has to be set before
 * the question is opened.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { createDatabase } from '../../database/createDatabase'
import { openSurvey, storeCheck, unanswered } from '../../testing/activity'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { user } from '../../testing/user'
import { createAnswering } from './answering'
import type { Question } from './lines'
import { opened } from './openActivity'

const VISIT = 31
/**
 * `ask` uses the type code as the legend id too, so OPTION and OPTIONS also say which option rows
 * a question gets.
 */
const [YES_NO, NUMBER, TEXT, OPTION, OPTIONS] = [2, 3, 5, 9, 12]
const [FROM_LAST_VISIT, BY_RULE] = [1, 3]

const { open, answer, turn, type, putAside, cancel, current } = createAnswering(() => {}, () => {})
/**
 * Undefined once the editor is closed, and also for kinds with an asker of their own, since these
 * keep `isOpen` false.
 */
const asked = () => (opened.editor.isOpen ? current()?.details : undefined)
const answers = () => opened.lines.map(({ resultValueDisplay }) => resultValueDisplay)

/**
 * Defaults come first, so a test overrides only what it is about. Ids count from 1, which is what
 * `parentId` and the target of a rule refer to. The result ids are negative because `countByRule`
 * turns away lines whose id is above 0.
 */
function ask(...questions: Partial<Question>[]): void {
  const lines = questions.map(
    (question, index) =>
      ({
        cActivityResultDetailId: -index - 1,
        cActivityDetailId: index + 1,
        details: `Question ${index + 1}`,
        cActivityLegendId: question.cActivityLegendTypeId,
        ...unanswered,
        minValue: 0,
        maxValue: 20,
        autoFill: 0,
        autoFillType: 0,
        autoFillValue: '',
        cAuditId: 0,
        ...question,
      }) as Question,
  )
  openSurvey(VISIT, storeCheck({}), lines)
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows(
    'cActivityLegendXref',
    [
      [1, OPTION, 'Eye level'],
      [2, OPTION, 'Floor'],
      [3, OPTIONS, 'Poster'],
      [4, 99, 'Alone'],
    ].map(([cActivityLegendXrefId, cActivityLegendId, name]) => ({
      cActivityLegendXrefId,
      cActivityLegendId,
      name,
      active: 1,
    })),
  )
})

it('asks what is still open, and goes back to what was answered', async () => {
  ask(
    { cActivityLegendTypeId: YES_NO },
    { cActivityLegendTypeId: NUMBER, resultValue: 4, resultValueDisplay: '4' },
    { cActivityLegendTypeId: TEXT },
  )
  await open(opened.lines[0])
  await answer(1)
  expect(asked()).toBe('Question 3')
  // Forwards, question 2 was passed over as answered; backwards, answered questions are asked
  // again with their entry.
  await turn(-1)
  expect([asked(), opened.editor.entry]).toEqual(['Question 2', '4'])
  await turn(-1)
  // Nothing comes before question 1, and `walk` closes the editor only when going forwards, so the
  // question stays open.
  await turn(-1)
  expect(asked()).toBe('Question 1')
})

it('keeps what was typed, whichever way its user leaves, and refuses what is out of range', async () => {
  ask({ cActivityLegendTypeId: NUMBER }, { cActivityLegendTypeId: TEXT })
  await open(opened.lines[0])
  // One above the default maximum of 20: `storeEntry` returns false, so `turn` doesn't walk on and
  // the entry stays in the field.
  type('21')
  await turn(1)
  expect([user.read, asked(), opened.editor.entry]).toEqual([['gen_msg_115'], 'Question 1', '21'])
  type('12')
  await turn(1)
  expect([asked(), opened.editor.entry]).toEqual(['Question 2', ''])
  type('Anna')
  putAside()
  expect([asked(), answers()]).toEqual([undefined, ['12', 'Anna']])
})

// A bound that is null counts as infinite. "ten" is refused even without bounds, as it fails the
// comparison with them.
it.each([
  [{ maxValue: null }, '-1', 'at least 0'],
  [{ minValue: null }, '21', 'at most 20'],
  [{ minValue: null, maxValue: null }, 'ten', 'enter a number!'],
])('names the bounds of %o only', async (bounds, typed, told) => {
  ask({ cActivityLegendTypeId: NUMBER, ...bounds })
  await open(opened.lines[0])
  await answer(typed)
  expect(user.read).toEqual([expect.stringContaining(told)])
})

/**
 * `prepare` looks at the type only where `autoFill` isn't 0.
 */
const earlier = { autoFill: 1, autoFillType: FROM_LAST_VISIT }

it("takes the last visit's answer only for questions that apply", async () => {
  ask(
    { cActivityLegendTypeId: YES_NO },
    // A "yes" here rules it out.
    { cActivityLegendTypeId: NUMBER, parentId: 1, ...earlier, resultValueDisplayH1: '9' },
    { cActivityLegendTypeId: YES_NO, ...earlier, resultValueH1: 0, resultValueDisplayH1: 'Non' },
    { cActivityLegendTypeId: NUMBER, ...earlier, resultValueDisplayH1: '12' },
    // One degree below zero.
    { cActivityLegendTypeId: NUMBER, ...earlier, resultValueDisplayH1: '12', resultValue: -1, resultValueDisplay: '-1' },
    { cActivityLegendTypeId: NUMBER, ...earlier, resultValueDisplayH1: '99' },
  )
  await open(opened.lines[0])
  await answer(1)
  // What the question no longer takes is asked anew.
  expect([answers(), asked()]).toEqual([['Yes', 'NA', 'No', '12', '-1', ''], 'Question 6'])
})

it('marks the option that was chosen last time, and goes on without a question where there is only one', async () => {
  user.picks = 'Floor'
  ask(
    { cActivityLegendTypeId: OPTION, ...earlier, resultValueH1: 1 },
    { cActivityLegendTypeId: OPTION, cActivityLegendId: 99 },
    { cActivityLegendTypeId: TEXT },
  )
  await open(opened.lines[0])
  // Last time's option 1 is only marked in the list, not entered; the pick decides. Legend 99 has
  // a single option, which is entered as a check mark without a list.
  expect([user.marked, user.offered, answers(), asked()]).toEqual([
    'Eye level',
    [['Eye level', 'Floor']],
    ['Floor', '√', ''],
    'Question 3',
  ])
})

it.each([
  ['typed', TEXT, () => answer('NA')],
  ['chosen', OPTION, () => {}],
  ['chosen among others', OPTIONS, () => {}],
])('"NA" that was %s is an answer: it stays, and can be changed', async (_, cActivityLegendTypeId, say) => {
  // With this row legend 12 has two options; with "Poster" alone it would be answered without
  // showing a list.
  await addRows('cActivityLegendXref', [OPTION, OPTIONS].map((cActivityLegendId) =>
    ({ cActivityLegendXrefId: 50 + cActivityLegendId, cActivityLegendId, name: 'NA', active: 1 })))
  user.picks = 'NA'
  ask(
    { cActivityLegendTypeId: YES_NO },
    { cActivityLegendTypeId, parentId: 1 },
    { cActivityLegendTypeId: NUMBER, parentId: 2 },
  )
  await open(opened.lines[1])
  await say()
  await open(opened.lines[0])
  await answer(0)
  expect([answers(), asked()]).toEqual([['No', 'NA', ''], 'Question 3'])
  await open(opened.lines[1])
  // A list marks the earlier choice while the entry stays empty; a text has it in the entry.
  // Filtering leaves whichever applies.
  expect([user.marked, opened.editor.entry].filter(Boolean)).toEqual(['NA'])
  await open(opened.lines[0])
  await answer(1)
  expect(opened.lines[1], 'now another answer rules it out').toMatchObject({ resultValue: -1, miscValue2: '' })
})

it('counts what a rule names, and runs no other text', async () => {
  await addRows('cActivityResult', [{ cActivityResultId: 8, cAccountStartEndTimeId: VISIT }])
  await addRows('cActivityDetail', [{ cActivityDetailId: 70, cActivityLegendId: 6 }])
  await addRows(
    'cActivityResultDetail',
    [2, 4, 1].map((resultValue) => ({ cActivityResultId: 8, cActivityDetailId: 70, resultValue })),
  )
  const rule = (autoFillValue: string) => ({
    cActivityLegendTypeId: NUMBER,
    autoFill: 1,
    autoFillType: BY_RULE,
    autoFillValue,
  })
  ask(rule('getRatingSKUCount(6, 1)'), rule('getRatingSKUCount(6, 1); alert(1)'))
  await open(opened.lines[0])
  // The count is entered, yet question 1 is still asked: `open` passes over only what is ruled out
  // or takes no answer.
  expect([answers(), asked()]).toEqual([['2', ''], 'Question 1'])
})

it('records nothing of what was typed and taken back', async () => {
  ask({ cActivityLegendTypeId: NUMBER }, { cActivityLegendTypeId: NUMBER })
  await open(opened.lines[0])
  type('3')
  expect(opened.isChanged, 'a page that goes now takes it along').toBe(true)
  // `isChanged` was false when the question was asked, so `cancel` puts it back to that.
  cancel()
  expect([answers(), opened.isChanged]).toEqual([['', ''], false])
  await open(opened.lines[0])
  await answer('3')
  // This goes into question 2, asked after the 3 was stored. `isChanged` was already true by then,
  // so cancelling keeps it.
  type('4')
  cancel()
  expect([answers(), opened.isChanged]).toEqual([['3', ''], true])
})
