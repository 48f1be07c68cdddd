/*
 * Tests the task editor against a database that is filled anew before each test, with one audit
 * task, its single question and the one answer to it. The tests act through the editor's methods,
 * then compare the open task in the store, the rows and notes in the database, and the messages
 * that the user has read. The store belongs to its module and outlives a test, so each of them
 * first opens or makes a task.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { stampOf } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { rememberSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addDays, localDay } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { keptSetting, keptSettings } from '../../shell/keptWork'
import { openCompany } from '../../testing/company'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import { createNotes } from '../notes/noteEditor'
import { change, opened } from './openTask'
import { taskStatus, taskType } from './task'
import { createTaskEditor, type TaskEditorModel } from './taskEditor'

const [ME, RITA] = [3, 4]
const TASK = 12
/**
 * The Swedish locale writes a day as 2027-01-08, the form that setDue takes, and in local time,
 * where toISOString could give the day before or after.
 */
const TOMORROW = new Date(Date.now() + 86_400_000).toLocaleDateString('sv-SE')

let editor: TaskEditorModel
const opening = { leadBack: () => {} }
/**
 * Takes the row with the lowest number: a new task, stored as -1, comes before task 12, and
 * without one it is task 12 that is read.
 */
const stored = async (columns: string) =>
  (await database.getData(`SELECT ${columns} FROM cTask ORDER BY cTaskId LIMIT 1`)).rows[0]
/**
 * The command gives the newest note first; reversed, the expectations read in the order in which
 * things happened.
 */
const notes = async (cTaskId: number) =>
  (await handleRequest('getTaskNotes', cTaskId)).map(({ note }) => note).toReversed()

beforeEach(async () => {
  setEdition(2)
  await openCompany()
  for (const [name, value] of Object.entries({
    cContactId: String(ME),
    SalesRepName: 'Irene',
    username: 'demo',
    TaskPrefix: 'T',
  }))
    await SaveSetting(name, value)
  await addRows('cAccount', [{ cAccountId: RITA, cContactId: RITA, cContactTypeId: 3, contact: 'Rita', active: 1 }])
  for (const [table, names] of Object.entries({
    cTaskStatus: ['New', 'Started', 'Done'],
    cTaskPriority: ['High', 'Normal'],
    cTaskCategory: ['General'],
  })) {
    // Numbers follow the place in the list, so New, Started and Done get 1, 2 and 3, as in
    // taskStatus.
    await addRows(
      table,
      names.map((name, index) => ({ [`${table}Id`]: index + 1, name, active: 1 })),
    )
  }
  await addRows('cTask', [
    {
      cTaskId: TASK,
      cTaskPriorityId: 2,
      cTaskStatusId: 1,
      cTaskTypeId: 3,
      cTaskCategoryId: 1,
      cTaskNo: 'T-12',
      name: 'Shelf',
      createdBy: RITA,
      assignedTo: RITA,
      assignedToName: 'Rita',
      taskDateTime: '2026-12-01T08:00:00+01:00',
      dueDateTime: '2026-12-05T08:00:00+01:00',
      active: 1,
      SyncFlag: 0,
    },
  ])
  // Note and answer are left out and stay NULL, so the line counts as unanswered. Its question 8
  // is the one that the answer below belongs to.
  await addRows('cTaskDetail', [
    {
      cTaskDetailId: 5,
      cTaskId: TASK,
      cTaskQuestionId: 8,
      name: 'Milk',
      questionName: 'Clean?',
      active: 1,
      SyncFlag: 0,
    },
  ])
  await addRows('cTaskAnswer', [{ cTaskAnswerId: 9, cTaskQuestionId: 8, name: 'Yes', code: 'Y', active: 1 }])
  useShell()
  Object.assign(ZORRovo, { EditTask: fakeCard('EditTask') })
  editor = createTaskEditor()
})

// The way back is lent while task 12 is open, and used after another task has taken its place in
// the store. The new name shows that the task is read again; the visit, which the second opening
// lacks, shows that the first opening is kept.
it('whoever comes back from another task finds the one that was left, as it is by now', async () => {
  await editor.openTask(TASK, { ...opening, visit: { cAccountId: 2000, cActivityGroupId: 1 } })
  const goBack = editor.record.lend()
  await editor.newTask({ cTaskTypeId: taskType.toDo, name: 'To-Do' }, opening)
  await database.setData("UPDATE cTask SET name = 'Shelf and till'")
  await goBack()
  expect([opened.task.name, opened.lines.length, opened.visit?.cAccountId, editor.screen.title, opened.isChanged]).toEqual([
    'Shelf and till', 1, 2000, 'T-12', false,
  ])
})

it('a new task is refused until it is whole, and stored under its people', async () => {
  await editor.newTask({ cTaskTypeId: taskType.toDo, name: 'To-Do' }, opening)
  expect([opened.task.cTaskNo, editor.assignees().map(({ name }) => name)]).toEqual(['T-New', ['Assign To Me', 'Rita']])
  // A day that has passed makes saveTask answer false, with a message, and the changes stay in the
  // editor.
  editor.setDue('2020-01-01')
  expect(await editor.saveTask()).toBe(false)
  expect([user.read, opened.isChanged, opened.task.name]).toEqual([['Please enter a valid due date!'], true, 'To-Do'])
  editor.setDue(TOMORROW)
  // Assigned away and back again, the task must carry the user's name from the settings, Irene,
  // and not the label "Assign To Me" from the list.
  await editor.assign(RITA)
  await editor.assign(ME)
  expect(await editor.saveTask()).toBe(true)
  expect([await stored('cTaskId, assignedToName, SyncFlag'), await notes(-1), opened.isChanged]).toEqual([
    [-1, 'Irene', 1],
    ['Task Created'],
    false,
  ])
})

// The numbers are days since the visit and days from today until the task is due. 56 - 10 leaves
// 46, and 56 - 56 is today, which still counts. 56 - 100 lies 44 days back, so the 56 days start
// today instead.
it.each([
  ['lately', 10, 46],
  ['eight weeks ago', 56, 0],
  ['long ago', 100, 56],
])('a task for a customer who was visited %s is due on a day that has not passed', async (_, daysAgo, due) => {
  const customer = { cAccountId: 7, lastVisit: stampOf(addDays(-daysAgo)) } as Contact
  await editor.newTask({ cTaskTypeId: taskType.audit, name: 'Audit', customer }, opening)
  expect(editor.dueDay()).toBe(localDay(addDays(due)))
})

it('any change asks before it is lost, and a task that could not be stored stays unsaved', async () => {
  await editor.openTask(TASK, opening)
  const next = vi.fn()
  // Without changes the editor goes on at once and asks nothing. After "no" it goes on as well,
  // and the stored name is still the old one.
  editor.leave(next)
  expect([next.mock.calls.length, user.read]).toEqual([1, []])
  change({ name: 'Shelves' })
  user.says = 'no'
  editor.leave(next)
  await vi.waitFor(() => expect(next).toHaveBeenCalledTimes(2))
  expect([user.read, await stored('name')]).toEqual([['Save Task Changes?'], ['Shelf']])

  change({ name: 'Shelves' })
  // With its table gone the task can't be written. The error must reach the caller, and isChanged
  // must stay true, or the user's text would be taken for stored.
  await database.setData('ALTER TABLE cTask RENAME TO gone')
  await expect(editor.saveTask()).rejects.toThrow()
  expect([opened.isChanged, opened.task.name]).toEqual([true, 'Shelves'])
})

it('a task is completed once its questions are answered, and its course is written down', async () => {
  await editor.openTask(TASK, opening)
  await editor.start()
  // The question has no answer yet, so the task stays started and the editor turns to the tab
  // where the answer is missing.
  await editor.end()
  expect([user.read.at(-1), editor.screen.tab, opened.task.cTaskStatusId]).toEqual([
    'Please update Task Details before completing!.',
    'details',
    taskStatus.started,
  ])
  user.picks = 'Yes'
  await editor.answer(opened.lines[0])
  editor.setDue(TOMORROW)
  await editor.end()
  // The task is Rita's, but it is closed in the name of the user who ended it.
  expect(await stored('cTaskStatusId, closedBy, closedByName')).toEqual([taskStatus.complete, ME, 'Irene'])
  expect([editor.rules().isReadOnly, opened.lines[0].answerCode]).toEqual([true, 'Y'])
  // The new due date is noted when the task is stored, hence after "Ending Task" although it was
  // set before.
  expect(await notes(TASK)).toEqual(['Starting Task', 'Ending Task', expect.stringMatching(/^Due Date Changed from: /)])
})

it('what is being written of a task stays when the page goes, and goes with "Cancel"', async () => {
  const notesEditor = createNotes()
  ZORRovo.Notes = { ...notesEditor, NotesList: () => null }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const type = async (text: string): Promise<void> => {
    await vi.waitFor(() => expect(notesEditor.editor.shown).toBe(true))
    notesEditor.enter(text)
    // Timers are faked here and go off only when the clock is moved, so this second lets those run
    // that typing has set.
    vi.advanceTimersByTime(1000)
  }
  await editor.openTask(TASK, opening)
  // Isn't awaited yet: the promise is still open while the note is being written, and waiting here
  // would keep the test from typing.
  const ofLine = editor.writeLineNote(opened.lines[0])
  await type('Wet floor')
  expect(opened).toMatchObject({ isChanged: true, lines: [{ note: 'Wet floor' }] })
  notesEditor.cancel()
  await ofLine
  expect(opened).toMatchObject({ isChanged: false, lines: [{ note: '' }] })

  void editor.writeNote()
  await type('Call on Monday')
  // Puts the half-written note where a page that goes away leaves it. The cancel that follows
  // empties newNote in the store, so the text that turns up again can only come from this copy.
  rememberSetting(keptSetting('EditTask'), JSON.stringify(opened))
  notesEditor.cancel()
  await vi.waitFor(() => expect(opened.newNote).toBe(''))
  ZORRovo.Tasks = { ...fakeCard('Tasks'), returnTo: () => () => {} }
  // A second editor takes the place of the one in a reloaded page, and opens the note again with
  // its text.
  await createTaskEditor().resume()
  await vi.waitFor(() => expect(notesEditor.editor).toMatchObject({ shown: true, text: 'Call on Monday' }))
  await notesEditor.saveNote()
  await vi.waitFor(async () => expect(await notes(TASK)).toEqual(['Call on Monday']))
  await vi.waitFor(() => expect(opened).toMatchObject({ newNote: '', isChanged: false }))
  await vi.waitFor(() => expect(keptSettings(), 'nothing that would come back').toEqual([]))
  vi.useRealTimers()
})

// The task still has its unanswered line, but as type 1 it ends without a message.
it('a general task ends without answers, whatever lines the office has sent with it', async () => {
  await database.setData('UPDATE cTask SET cTaskTypeId = 1, cTaskStatusId = 2')
  await editor.openTask(TASK, opening)
  await editor.end()
  expect([user.read, await stored('cTaskStatusId')]).toEqual([[], [taskStatus.complete]])
})

it('a due date from another time zone is the day that the lists show', async () => {
  await database.setData("UPDATE cTask SET dueDateTime = '2026-12-05T23:30:00-06:00'")
  await editor.openTask(TASK, opening)
  // The stored moment is 05:30 UTC on 6 December. The day has to be worked out in local time; the
  // first ten characters of the stamp would say the 5th.
  expect(editor.dueDay()).toBe(localDay(new Date('2026-12-06T05:30:00Z')))
  editor.setDue('')
  expect(editor.dueDay()).toBe('')
})

// Nothing is chosen in the first case, so the proposal of 56 days stands: 7 January and 56 days
// make 4 March 2027.
it.each([
  ['proposed', '2027-03-04', () => {}],
  ['chosen', '2027-01-08', () => editor.setDue('2027-01-08')],
])('a due date that was %s in Chicago is the same day in New York', async (_, day, choose) => {
  onTestFinished(() => void vi.unstubAllEnvs().useRealTimers())
  vi.stubEnv('TZ', 'America/Chicago')
  // Only Date is faked, so timers still run while the task is stored. At 23:30 in Chicago it is
  // already the next day in New York: a due date with this time of day would move on by one, but
  // noon becomes 13:00 on the same day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-07T23:30:00-06:00') })
  await editor.newTask({ cTaskTypeId: taskType.toDo, name: 'To-Do' }, opening)
  choose()
  expect([editor.dueDay(), await editor.saveTask()]).toEqual([day, true])
  vi.stubEnv('TZ', 'America/New_York')
  expect(editor.dueDay()).toBe(day)
})

it('a picked status leads the task on, and another priority is noted at once', async () => {
  await editor.openTask(TASK, opening)
  await editor.pickPriority(1)
  await editor.pickStatus(taskStatus.started)
  expect(await stored('cTaskStatusId, cTaskPriorityId')).toEqual([taskStatus.started, 1])
  // The priority is noted before the status is picked. The picked status first starts the task,
  // with the note that start leaves, and then adds its own.
  expect(await notes(TASK)).toEqual([
    'Changed Priority from Normal to High',
    'Starting Task',
    'Changed Status from New to Started',
  ])
})

it('a task that nobody was given to is its user\'s, who can start it at once', async () => {
  await database.setData('UPDATE cTask SET assignedTo = NULL, assignedToName = NULL')
  await editor.openTask(TASK, opening)
  // Filling in the user doesn't count as a change, so leaving the task asks nothing. The name is
  // stored once the task is started.
  expect([opened.task.assignedTo, opened.isChanged]).toEqual([ME, false])
  await editor.start()
  expect([user.read, await stored('cTaskStatusId, assignedTo, assignedToName')]).toEqual([
    [],
    [taskStatus.started, ME, 'Irene'],
  ])
})

// With all statuses given up a new task has none to choose from, while task 12 still gets the one
// it has, and no other.
it('what the office has given up keeps its name on the tasks that have it', async () => {
  await database.setData('UPDATE cTaskStatus SET active = 0')
  await editor.newTask({ cTaskTypeId: taskType.toDo, name: 'To-Do' }, opening)
  expect(editor.screen.statuses).toEqual([])
  await editor.openTask(TASK, opening)
  expect(editor.screen.statuses).toEqual([{ Id: taskStatus.new, name: 'New' }])
})
