/*
 * Runs the storing of tasks through the real commands against an in-memory database, with a sample
 * office at the other end. The tests follow a visit's findings into a task's lines, the task from
 * its negative id on the device to the office's positive one, and notes and photos as lines change
 * or go. draft() gives a task to store, rows() reads the device, run() carries changes to the
 * office and stored() reads there.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import '../../commands'
import { iZOR, stampOf } from '../../database/iZOR'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { addDays } from '../../framework/values'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'
import { changeLine, followNumber, opened, show } from './openTask'
import { makeLine, makeTask, type Task } from './task'

vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} })

const AUDIT = 3
const { run, stored } = useSampleOffice(AUDIT)
const rows = async (query: string) => (await database.getData(query)).rows

const VISIT = 9
beforeEach(async () => {
  await SaveSetting('cUserDBIdTask', '1')
  await addRows(
    'cAuditQuestion',
    [
      [57, 'Dirty, or wet?'],
      [58, 'No price?'],
    ].map(([cAuditQuestionId, name]) => ({
      cAuditQuestionId,
      cAuditId: 5,
      code: `Q${cAuditQuestionId}`,
      name,
      active: 1,
    })),
  )
  await addRows('cAuditAnswer', [{ cAuditAnswerId: 7, cAuditQuestionId: 57, code: 'A7', name: 'Cleaned', active: 1 }])
})

const draft = (values: Partial<Task> = {}): Task =>
  makeTask({
    name: 'Clean it',
    cTaskTypeId: 3,
    cTaskNo: 'T-New',
    createdBy: 1001,
    createdByName: 'Irene',
    assignedTo: 1001,
    assignedToName: 'Irene',
    taskDateTime: iZOR.now(),
    insertDateTime: iZOR.now(),
    dueDateTime: stampOf(addDays(5)),
    cAccountId: 100377,
    accountName: 'Shop',
    ...values,
  })

it('finds what a visit has raised, noted or photographed, until a task has it', async () => {
  const cAccountId = 7
  const visit = { cAccountStartEndTimeId: VISIT, cAccountId, startDateTime: stampOf(addDays(-1)) }
  // Two rows of the list have the same questions.
  await addRows('cActivityResult', [iZOR.now(), stampOf(addDays(-1))].map((endDateTime, index) => ({
    cActivityResultId: 1 + index, cAccountId, cActivityTypeId: 2, cAccountStartEndTimeId: VISIT, name: 'Check',
    endDateTime,
  })))
  // 903 gets a note but no question of its own, so it falls back on the default question of audit
  // 5, to which it is tied below.
  await database.setData('UPDATE cAuditQuestion SET isDefault = 1 WHERE cAuditQuestionId = 58')
  await addRows('cActivity', [{ cActivityId: 1, cActivityTypeId: 2, name: 'Check' }])
  await addRows('cActivityDetailAuditXref', [{
    cActivityDetailAuditXrefId: 1, cActivityDetailId: 903, cAuditId: 5, active: 1,
  }])
  await addRows(
    'cActivityDetail',
    [
      [901, 'Shelf'],
      [902, 'Posters, if any'],
      [903, 'Floor'],
    ].map(([cActivityDetailId, details]) => ({
      cActivityDetailId,
      cActivityId: 1,
      cActivityLegendId: cActivityDetailId,
      details,
      active: 1,
    })),
  )
  // 901 has no options to choose from, so its findings are named after the detail. 902 has some,
  // and its findings carry the names of the chosen options.
  await addRows('cActivityLegend', [
    { cActivityLegendId: 901, cActivityLegendTypeId: 1 },
    { cActivityLegendId: 902, cActivityLegendTypeId: 12 },
  ])
  await addRows(
    'cActivityLegendXref',
    [
      [21, 'Faded, torn'],
      [22, 'Gone'],
      [23, 'Window'],
    ].map(([cActivityLegendXrefId, name]) => ({ cActivityLegendXrefId, cActivityLegendId: 902, name, active: 1 })),
  )
  // Question 57 stands in both results for 901 and must come once. 902 pairs question 58 with
  // options 21 and 22, which makes two findings.
  await addRows('cActivityResultDetail', [
    { cActivityResultId: 1, cActivityDetailId: 901, auditValue: '57,58', miscValue2: '' },
    { cActivityResultId: 2, cActivityDetailId: 901, auditValue: '57', miscValue2: '' },
    { cActivityResultId: 1, cActivityDetailId: 902, auditValue: '58', miscValue2: '21,22' },
  ])
  await addRows('cTaskFile', [{ cTaskFileId: -5, nameFile: 'a.jpg', active: 1 }])
  await addRows('cTaskDetailTmp', [
    {
      cAccountStartEndTimeId: VISIT, cActivityDetailId: 901, resultValue: 0, cTaskFileId: -5,
      insertDateTime: iZOR.now(),
    },
  ])
  const noteOn = (cActivityDetailId: number, resultValue: number, note: string, cAccountStartEndTimeId = VISIT) =>
    handleRequest('saveFindingNote', { cAccountStartEndTimeId, cActivityDetailId, resultValue, note })
  // The note of the next visit must stay out of this one. 903 has no answer at all and becomes a
  // finding through its note alone.
  await noteOn(901, 0, 'Wet')
  await noteOn(901, 0, 'Dry', VISIT + 1)
  await noteOn(902, 22, 'Order new ones')
  await noteOn(903, 0, 'Slippery')
  const finding = { cAccountStartEndTimeId: VISIT, cActivityDetailId: 901, resultValue: 0 }
  expect(await handleRequest('getFindingNote', finding)).toBe('Wet')

  const findings = () => handleRequest('getFindings', visit)
  const lines = await findings()
  // Five lines: two questions for 901, two options for 902 and the note on 903, ordered by
  // question and then by name. Note and photo belong to the finding, so both Shelf lines have
  // them.
  expect(lines.map(({ questionName, name, note, hasPhotos }) => [questionName, name, note, hasPhotos])).toEqual([
    ['Dirty, or wet?', 'Shelf', 'Wet', 1],
    ['No price?', 'Faded, torn', '', 0],
    ['No price?', 'Floor', 'Slippery', 0],
    ['No price?', 'Gone', 'Order new ones', 0],
    ['No price?', 'Shelf', 'Wet', 1],
  ])

  // Its photo was taken while the task was written.
  const task = draft({ cAccountId, insertDateTime: stampOf(addDays(-1)) })
  const save = (some = lines) => handleRequest('saveTask', { task, lines: some, notes: [] })
  // Four of the five lines go into the first task, so the one left out is still found; the second
  // save takes that one as well.
  const first = await save(lines.slice(1))
  expect(await findings()).toEqual(lines.slice(0, 1))
  await save(lines.slice(0, 1))
  expect(await findings()).toEqual([])
  await handleRequest('deleteTask', first)
  // Deleting the first task frees its four lines again, while the one held by the second task
  // stays away.
  expect(await findings(), 'a newer task says nothing of them').toEqual(lines.slice(1))
  await save(lines.slice(1))
  // The survey goes on after the task.
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // One note changes and option 23 is added, both after the last task was stored. These two alone
  // may come back: a later end of the survey is no reason to raise the unchanged findings again.
  await noteOn(903, 0, 'Slippery, and dark')
  await database.setData(sql`UPDATE cActivityResult SET endDateTime = ${iZOR.now()}`)
  await database.setData("UPDATE cActivityResultDetail SET miscValue2 = '21,22,23' WHERE cActivityDetailId = 902")
  expect((await findings()).map(({ name, note }) => [name, note])).toEqual([
    ['Floor', 'Slippery, and dark'], ['Window', ''],
  ])
  expect(await handleRequest('getFoundActivities', visit)).toEqual(['Check'])
})

it.each([
  ['', ''],
  ['At the door', ''],
  ['', 'At the till'],
  ['At the door', 'At the till'],
])('of two questions with the same options each finding comes into a task, and again with a new note: "%s", "%s"', async (...notes) => {
  const [cAccountId, FADED] = [7, 21]
  const visit = { cAccountStartEndTimeId: VISIT, cAccountId, startDateTime: iZOR.now() }
  const posters = [901, 902]
  await addRows('cActivityResult', [{ cActivityResultId: 1, cAccountId, cActivityTypeId: 2, cAccountStartEndTimeId: VISIT }])
  // Both questions share legend 5 and with it option 21 and its name, so cActivityDetailId is what
  // tells their findings apart.
  await addRows('cActivityDetail', posters.map((cActivityDetailId) => ({
    cActivityDetailId, cActivityId: 1, cActivityLegendId: 5, details: 'Poster', active: 1,
  })))
  await addRows('cActivityLegend', [{ cActivityLegendId: 5, cActivityLegendTypeId: 12 }])
  await addRows('cActivityLegendXref', [{ cActivityLegendXrefId: FADED, cActivityLegendId: 5, name: 'Faded', active: 1 }])
  // Just the clock is faked, so that each step can be a minute later than the one before while
  // real timers keep the awaited work going.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const later = (): void => void vi.setSystemTime(Date.now() + 60_000)
  // The second question is answered after the first one's findings are in a task. Each of the two
  // goes through its own note and then a new one, four saves in all.
  for (const [index, cActivityDetailId] of posters.entries()) {
    const answer = { cActivityDetailId, miscValue2: String(FADED), auditValue: '58' }
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1, ...answer }])
    const finding = { cAccountStartEndTimeId: VISIT, cActivityDetailId, resultValue: FADED }
    for (const note of [notes[index], 'Torn, too']) {
      await handleRequest('saveFindingNote', { ...finding, note })
      later()
      const lines = await handleRequest('getFindings', visit)
      // toMatchObject also compares the length, so the other question's finding must not turn up
      // beside this one.
      expect(lines).toMatchObject([{ name: 'Faded', cActivityDetailId, note }])
      await handleRequest('saveTask', { task: draft({ cAccountId }), lines, notes: [] })
      // The answer to its upload was lost, and the office's copy has come.
      await database.setData(`INSERT OR IGNORE INTO cTaskDetail (
          cTaskDetailId, refId, cTaskId, cTaskQuestionId, name, questionName, active, insertDateTime)
        SELECT -cTaskDetailId, -cTaskDetailId, cTaskId, cTaskQuestionId, name, questionName, active, insertDateTime
        FROM cTaskDetail WHERE cTaskDetailId < 0`)
      later()
      // The copy with the positive id was inserted without a cActivityDetailId or a note; even so
      // its presence must not let the finding appear again.
      expect(await handleRequest('getFindings', visit)).toEqual([])
    }
  }
  // Without these rows, the lines in cTaskDetail have to be enough to keep the findings away.
  await database.setData('DELETE FROM cTaskDetailTmp WHERE cTaskDetailId < 0')
  expect(await handleRequest('getFindings', visit), 'lines of an earlier version').toEqual([])
})

it('stores a task with its own questions, lines and photos, once, and reaches the office whole', async () => {
  await addRows('cTaskFile', [{ cTaskFileId: -5, cAccountId: 7, nameFile: 'a.jpg', active: 1, SyncFlag: 0 }])
  const answer = { cAccountStartEndTimeId: VISIT, cActivityDetailId: 901, resultValue: 0 }
  await addRows('cTaskDetailTmp', [{ ...answer, cTaskFileId: -5 }])
  // Both lines come from the same finding and differ in their question, so the one photo has to be
  // linked to each of them.
  const lines = [57, 58].map((refId) =>
    makeLine({ ...answer, refId, name: 'Shelf', questionName: `Question ${refId}`, note: 'Wet' }),
  )
  expect(await handleRequest('saveTask', { task: draft(), lines, notes: ['Task Created'] })).toBe(-1)
  // refId keeps the number of the audit's question, while the task's copy gets a negative id until
  // the office gives another.
  expect(await rows('SELECT cTaskQuestionId, refId FROM cTaskQuestion WHERE refId > 50 ORDER BY refId')).toEqual([
    [-58, 57],
    [-59, 58],
  ])
  // The possible answers are copied with their question: answer 7 now hangs on -58, the copy of
  // 57.
  expect(await rows('SELECT cTaskQuestionId, name FROM cTaskAnswer WHERE refId = 7')).toEqual([[-58, 'Cleaned']])
  expect(await rows('SELECT cTaskDetailId, cTaskFileId FROM cTaskDetailFileXref ORDER BY cTaskDetailId DESC')).toEqual([
    [-1, -5],
    [-2, -5],
  ])
  // A second run must not send the task again: the office has one row of that name below.
  expect([await run(), await run('cTask')]).toEqual([[], []])
  expect(stored("SELECT name FROM cTask WHERE name = 'Clean it'")).toEqual([['Clean it']])
  const [[cTaskId, cTaskNo]] = await rows("SELECT cTaskId, cTaskNo FROM cTask WHERE name = 'Clean it'")
  expect([Number(cTaskId) > 0, cTaskNo]).toEqual([true, expect.stringMatching(/^T-\d+$/)])
  // Counting under the new cTaskId and with positive question ids shows that lines and questions
  // were renumbered along with the task.
  expect(await rows(`SELECT count(*) FROM cTaskDetail WHERE cTaskId = ${cTaskId} AND cTaskQuestionId > 0`)).toEqual([
    [2],
  ])
})

it('an open task is found under the number that the office gave it meanwhile', async () => {
  const task = draft({ cTaskTypeId: 2, name: 'Mend one' })
  const cTaskId = await handleRequest('saveTask', { task, lines: [], notes: [] })
  expect(await run()).toEqual([])
  // Asked with the old negative id, it gives the new one. Spread over the task, the answer makes
  // the next save change that row and not add another.
  const number = await handleRequest('getTaskNumber', { ...task, cTaskId })
  expect(number!.cTaskId).toBeGreaterThan(0)
  await handleRequest('saveTask', { task: { ...task, ...number!, name: 'Mend both' }, lines: [], notes: [] })
  expect(await run()).toEqual([])
  expect(stored("SELECT name FROM cTask WHERE name LIKE 'Mend%'")).toEqual([['Mend both']])
})

it('nothing of a task is stored when a part of it is refused', async () => {
  // The notes can't be written without their table, so the failure comes inside the saving. Task
  // and line must be gone with it, not left half stored.
  await database.setData('DROP TABLE cTaskNote')
  await expect(
    handleRequest('saveTask', {
      task: draft(),
      lines: [makeLine({ refId: 57, name: 'Shelf', questionName: 'Dirty?' })],
      notes: ['Task Created'],
    }),
  ).rejects.toThrow()
  expect(
    await rows(
      'SELECT (SELECT count(*) FROM cTask WHERE cTaskId < 0), (SELECT count(*) FROM cTaskDetail WHERE cTaskId < 0)',
    ),
  ).toEqual([[0, 0]])
})

it('a changed note of a line is stored, and a line that goes takes along the photos that only it has', async () => {
  const cTaskId = await handleRequest('saveTask', {
    task: draft(),
    lines: [makeLine({ refId: 57, name: 'Shelf', questionName: 'Dirty?' })],
    notes: [],
  })
  const [line] = await handleRequest('getTaskDetail', cTaskId)
  // isChanged marks the line as edited, and it carries the id just read, so its row is changed
  // rather than added.
  await handleRequest('saveTask', {
    task: draft({ cTaskId }),
    lines: [{ ...line, note: 'Still wet', isChanged: true }],
    notes: [],
  })
  expect((await handleRequest('getTaskDetail', cTaskId))[0].note).toBe('Still wet')
  // OWN hangs on this line alone, SHARED also on another line, and FOUND is still held by the
  // finding of a visit. Deleting the line may take OWN and neither of the others.
  const [OWN, SHARED, FOUND, OTHER_LINE] = [-9, -8, -7, 70]
  await addRows(
    'cTaskFile',
    [OWN, SHARED, FOUND].map((cTaskFileId) => ({ cTaskFileId, nameFile: 'b.jpg', active: 1 })),
  )
  await addRows('cTaskDetailTmp', [{
    cAccountStartEndTimeId: VISIT, cActivityDetailId: 901, resultValue: 0, cTaskFileId: FOUND,
  }])
  await addRows(
    'cTaskDetailFileXref',
    [
      [-9, OWN, line.cTaskDetailId],
      [-8, SHARED, line.cTaskDetailId],
      [-7, SHARED, OTHER_LINE],
      [-6, FOUND, line.cTaskDetailId],
    ].map(([cTaskDetailFileXrefId, cTaskFileId, cTaskDetailId]) => ({
      cTaskDetailFileXrefId,
      cTaskFileId,
      cTaskDetailId,
      active: 1,
    })),
  )
  await handleRequest('deleteTaskDetail', line.cTaskDetailId)
  expect(await rows('SELECT cTaskFileId FROM cTaskFile WHERE cTaskFileId < 0')).toEqual([[SHARED], [FOUND]])
  expect(await rows('SELECT cTaskDetailId FROM cTaskDetailFileXref WHERE cTaskDetailFileXrefId < 0')).toEqual([
    [OTHER_LINE],
  ])
})

it('a note written while its line gets a new number stays with that line, also beside one that reads alike', async () => {
  const task = draft()
  // The lines agree in question and name, so matching them by these would mix them up.
  const lines = ['Left poster', 'Right poster'].map((note) =>
    makeLine({ refId: 57, name: 'Torn', questionName: 'Why?', note }),
  )
  const cTaskId = await handleRequest('saveTask', { task, lines, notes: [] })
  show({ task: { ...task, cTaskId }, lines: await handleRequest('getTaskDetail', cTaskId) })
  const right = opened.lines.find(({ note }) => note === 'Right poster')!
  // The edit is unsaved when the numbers change, so the text in the open line differs from the
  // stored one and can't serve to match the two.
  changeLine(right, { note: 'Right poster, at the door' })
  const before = opened.lines.map(({ note }) => note)
  expect(await run()).toEqual([])
  await followNumber()
  // The lines keep their order, and right is still the same object, so code that holds a line
  // across the renumbering can go on using it.
  expect([opened.lines.map(({ note }) => note), opened.lines.includes(right)]).toEqual([before, true])
  await handleRequest('saveTask', { task: { ...opened.task }, lines: [...opened.lines], notes: [] })
  expect((await handleRequest('getTaskDetail', opened.task.cTaskId)).map(({ note }) => note).toSorted()).toEqual([
    'Left poster',
    'Right poster, at the door',
  ])
})
