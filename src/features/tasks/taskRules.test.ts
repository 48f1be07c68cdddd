/*
 * Pins down the rules of tasks and lines as tables of states with the outcome expected for each.
 * The rules follow from their arguments, the edition and today's date, so no stored data is
 * needed; the edition is set back after each test.
 */
import { afterEach, expect, it } from 'vitest'
import { stampOf } from '../../database/iZOR'
import { setEdition } from '../../framework/environment'
import { addDays, localDay } from '../../framework/values'
import { makeLine, makeTask, taskStatus, taskType } from './task'
import { lineRules, percentComplete, rulesFor, taskProblem } from './taskRules'

const { started, complete, closed } = taskStatus
/**
 * The sign of an id tells where a task stands: 0 is not stored, negative is stored on the device,
 * positive is known to the office.
 */
const [NEW, DEVICE, OFFICE] = [0, -3, 12]
// The edition outlives a test, and the one set for projects would change canStart in the others.
afterEach(() => setEdition(1))

/** What each state shows and allows; all else is hidden or refused. */
it.each([
  ['new', NEW, taskStatus.new, 'canDelete canDescribe'],
  ['stored here', DEVICE, taskStatus.new, 'canDelete canDescribe showsNotes showsCreation showsPhotos'],
  [
    'new at the office',
    OFFICE,
    taskStatus.new,
    'isAtOffice canChangeStatus canStart showsNotes showsCreation showsPhotos',
  ],
  ['started', OFFICE, started, 'isAtOffice canChangeStatus canEnd showsNotes showsCreation showsPhotos'],
  ['complete', OFFICE, complete, 'isAtOffice isReadOnly showsNotes showsCreation'],
  ['closed', OFFICE, closed, 'isAtOffice isReadOnly canChangeStatus showsNotes showsCreation'],
])('a task that is %s', (_, cTaskId, cTaskStatusId, expected) => {
  const rules = rulesFor({ cTaskId, cTaskStatusId, cTaskTypeId: taskType.toDo, cAccountId: 0 })
  // The names of all rules that hold are compared, so a rule that turns true unexpectedly fails
  // the test as well.
  expect(
    Object.entries(rules)
      .flatMap(([name, is]) => (is ? name : []))
      .toSorted(),
  ).toEqual(expected.split(' ').toSorted())
})

it('a project is opened until it is complete', () => {
  // In this edition canStart of an office task depends on isReadOnly and no longer on the status
  // being new.
  setEdition(6)
  const canStart = (cTaskStatusId: number) =>
    rulesFor({ cTaskId: OFFICE, cTaskStatusId, cTaskTypeId: taskType.general, cAccountId: 0 }).canStart
  const WAITING = 4
  expect([taskStatus.new, started, WAITING, complete, closed].map(canStart)).toEqual([true, true, true, false, false])
})

it('only audits have questions, and only tasks about a customer name one', () => {
  const shown = (cTaskTypeId: number, cAccountId = 7) => {
    const { showsDetails, showsCustomer } = rulesFor({ cTaskId: 1, cTaskStatusId: 1, cTaskTypeId, cAccountId })
    return [showsDetails, showsCustomer]
  }
  expect([shown(taskType.audit), shown(taskType.general), shown(taskType.toDo), shown(taskType.general, 0)]).toEqual([
    [true, true],
    [false, true],
    [false, false],
    [false, false],
  ])
})

const due = (days: number): string => stampOf(addDays(days))
// The limits are tried from both sides: 128 letters pass once the blanks around them are trimmed,
// 129 don't; 364 days ahead pass, 365 don't. Today's midnight counts as day 0 although it is over,
// and a task that has an id may be overdue.
it.each([
  [{}, undefined],
  [{ name: '  ' }, 'Please enter task summary!'],
  [{ name: ` ${'x'.repeat(128)} ` }, undefined],
  [{ name: 'x'.repeat(129) }, 'Summary name exeeded # of characters!'],
  [{ assignedTo: 0 }, 'Please assign task!'],
  [{ dueDateTime: due(-1) }, 'Please enter a valid due date!'],
  [{ dueDateTime: '' }, 'Please enter a valid due date!'],
  [{ dueDateTime: `${localDay()}T00:00:00` }, undefined],
  [{ dueDateTime: due(364) }, undefined],
  [{ dueDateTime: due(365) }, 'Please enter a valid due date!'],
  [{ cTaskId: 5, dueDateTime: due(-1) }, undefined],
  [{ note: 'x'.repeat(2049) }, 'The maximum length for description field is 2048 chars.'],
])('storing a task with %o', (values, problem) => {
  expect(taskProblem(makeTask({ name: 'Mend the shelf', assignedTo: 3, dueDateTime: due(2), ...values }))).toBe(problem)
})

it('answers are given to what the office knows, and texts change until then', () => {
  // The values come in the order canAnswer, canChange, canAddPhotos. A line with neither id can be
  // changed but has nothing yet to hang photos on.
  const shown = (line: object, isReadOnly = false) => Object.values(lineRules(makeLine(line), isReadOnly))
  expect(shown({ cTaskDetailId: 9 })).toEqual([true, false, true])
  expect(shown({ cTaskDetailId: -1 })).toEqual([false, true, true])
  expect(shown({ cActivityDetailId: 4 })).toEqual([false, true, true])
  expect(shown({})).toEqual([false, true, false])
  expect(shown({ cTaskDetailId: 9 }, true)).toEqual([false, false, false])
})

it('a project without an estimate has no percentage', () => {
  // 3 / 9 is 33.3 percent, rounded to 33; without an estimate nothing is divided.
  expect([
    percentComplete(makeTask({ actualWorkTime: 3 })),
    percentComplete(makeTask({ actualWorkTime: 3, estimatedWorkTime: 9 })),
  ]).toEqual(['', '33%'])
})
