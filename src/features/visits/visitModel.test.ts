/*
 * Drives a visit from START to END through the model's own methods, with stored rows beneath it
 * and fake cards around it. Before each test a customer, two surveys and two kinds of time are
 * stored, and a new model is opened on them. `user.says` and `user.picks` set the answers, and the
 * messages shown collect in `user.read`. Rows that a test writes straight into the database reach
 * the model's list only when it is read again, hence the repeated `open()`.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { iZOR, stampOf } from '../../database/iZOR'
import '../../database/models'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addDays } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { fakeCard, useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import '../../commands'
import { followedDocument } from '../activities/scans/followedDocument'
import { rowType } from './rowTypes'
import { createVisit } from './visitModel'

/** What the shell asks before the visit is left. */
const { guarded } = vi.hoisted(() => ({ guarded: { leave: (_next: () => void): unknown => undefined } }))
// `vi.mock` is moved above the imports, so `guarded` has to come from `vi.hoisted` to exist by
// then. Only `guardWork` is replaced: it copies the given work into `guarded`, where a test can
// call `leave` itself.
vi.mock('../../shell/unsavedWork', async (original) => ({
  ...(await original<object>()), guardWork: (work: typeof guarded) => Object.assign(guarded, work),
}))

const SHOP = 5
let model: ReturnType<typeof createVisit>
let shell: ReturnType<typeof useShell>
const openInVisit = vi.fn()
const initActivityDetail = vi.fn()

/**
 * The `!` only quiets the type checker; a name that is not in the list gives undefined.
 */
const rowNamed = (name: string) => model.rows().find((row) => row.name === name)!
/**
 * The third column is 1 while a visit runs and 0 once it has ended; sorting by it puts ended
 * visits first.
 */
const visits = async () =>
  (await database.getData('SELECT cAccountId, TypeId, endDateTime IS NULL FROM cAccountStartEndTime ORDER BY 3')).rows
/**
 * The group is also the `TypeId` under which a visit is saved, so `open(2)` deals with another
 * kind of visit than the default.
 */
const open = (cActivityGroupId = 1) => model.initActivity({ cAccountId: SHOP, cActivityGroupId }, () => {})

beforeEach(async () => {
  await useDevice(undefined, 2)
  await SaveSetting('ShowActivityOrder', 'true')
  await SaveSetting('ShowActivityTimeSheet', 'true')
  await addRows('cAccount', [
    {
      cAccountId: SHOP,
      cContactId: 1,
      cContactTypeId: 1,
      name: 'Adler',
      parentId: 80,
      frequency: 4,
      isPrimary: 1,
      active: 1,
    },
  ])
  // Survey 2 is required and Survey 3 is optional; both belong to group 1, the default of `open`.
  await addRows(
    'cActivity',
    [
      [2, 1, 1],
      [3, 1, 0],
    ].map(([cActivityId, cActivityGroupId, required]) => ({
      cActivityId,
      cActivityTypeId: 2,
      cActivityGroupId,
      frequency: 7,
      name: `Survey ${cActivityId}`,
      required,
      assignToAll: 1,
      sortId: cActivityId,
      active: 1,
    })),
  )
  // These are only the kinds to choose from; no time is recorded yet.
  await addRows(
    'cEmployeeTimeType',
    [
      [6, 'Filling'],
      [7, 'Waiting'],
    ].map(([cEmployeeTimeTypeId, name]) => ({ cEmployeeTimeTypeId, cEmployeeTimeTypeGroupId: 2, name, active: 1 })),
  )
  shell = useShell()
  model = createVisit()
  // Showing the `Activity` card calls `activate`, which puts up the visit's buttons. `Home.open`
  // is needed because END offers to synchronize, and a "yes" goes there.
  Object.assign(ZORRovo, {
    Activity: fakeCard('Activity', { onShow: model.activate }),
    Order: fakeCard('Order', { openInVisit }),
    ActivityDetail: { initActivityDetail },
    Home: { open: vi.fn(), leaveFor: vi.fn() },
  })
  // Each test begins with the list open and START not yet pressed.
  await open()
})

it('nothing opens before START, and two taps on it make one visit', async () => {
  await model.tap(rowNamed('Survey 2'))
  expect([user.read, initActivityDetail.mock.calls]).toEqual([['gen_msg_56'], []])
  // The first one's own answer comes too late for it.
  void model.startVisit()
  // The first call is not awaited, so `state.visit` is still unset when this one begins. Looking
  // at `state.visit` alone would let both save a visit.
  await model.startVisit()
  expect([await visits(), model.isOpen()]).toEqual([[[SHOP, 1, 1]], true])
})

it('whoever comes back from a visit to somebody else finds the one that was left', async () => {
  const OTHER = 6
  await addRows('cAccount', [{ cAccountId: OTHER, cContactId: 2, cContactTypeId: 1, name: 'Berg', isPrimary: 1, active: 1 }])
  await model.startVisit()
  // `lend` is called while the first visit is open and returns the function that brings it back.
  const goBack = model.lend()
  await model.initActivity({ cAccountId: OTHER, cActivityGroupId: 2 }, () => {})
  expect([model.whose(), model.isOpen()]).toEqual([OTHER, false])
  // Customer and visit are back at once, without waiting for the database; the rows are not kept,
  // hence the empty list.
  goBack()
  expect([model.whose(), model.state.customer?.name, model.isOpen(), model.rows()]).toEqual([SHOP, 'Adler', true, []])
})

it('after a reload nobody starts a second visit, and loses nothing for one, until the first has ended', async () => {
  await addRows('cAccount', [{ cAccountId: 6, cContactId: 2, cContactTypeId: 1, name: 'Berg', isPrimary: 1, active: 1 }])
  await model.startVisit()
  // A new model has no visit in its state, as after a reload; only the database still knows of the
  // open one.
  model = createVisit()
  const openOther = () => model.initActivity({ cAccountId: 6, cActivityGroupId: 1 }, () => {})
  await openOther()
  // `startVisit` looks for another open visit before it asks about losses or deletes anything, so
  // Adler's stays as it was.
  await model.startVisit()
  expect([user.read, await visits()]).toEqual([[expect.stringContaining('Adler')], [[SHOP, 1, 1]]])

  user.says = 'yes'
  // `endVisit` ends the visit in the model's state, so the open one has to be fetched back first.
  await model.resumeVisit()
  await model.endVisit()
  await openOther()
  await model.startVisit()
  expect(await visits()).toEqual([[SHOP, 1, 0], [6, 1, 1]])
})

it('only clocked in may a visit start, where the company asks for it', async () => {
  const show = vi.fn()
  Object.assign(ZORRovo, { TimeSheetClockIn: { show } })
  // With nobody clocked in, `startVisit` returns at its first check, before anything is saved.
  await SaveSetting('ClockInRequired', 'true')
  await model.startVisit()
  expect([await visits(), user.read, show.mock.calls.length]).toEqual([[], ['gen_msg_52'], 1])
})

it('a visit of another kind is found again, and ends', async () => {
  // No survey is stored for group 2, yet START refuses an empty list; other rows fill it.
  await open(2)
  await model.startVisit()
  await open(2)
  expect(model.isOpen()).toBe(true)
  user.says = 'yes'
  await model.endVisit()
  expect(await visits()).toEqual([[SHOP, 2, 0]])
})

it('a visit ends although the office has given its customer up', async () => {
  await model.startVisit()
  // The customer turns inactive while the visit runs, and `resumeVisit` has to find both all the
  // same.
  await database.setData('UPDATE cAccount SET active = 0')
  await model.resumeVisit()
  await model.endVisit()
  expect(await visits()).toEqual([[SHOP, 1, 0]])
})

it('END waits for what is required', async () => {
  // Being required is not enough to hold END back: other tests end their visit with Survey 2
  // untouched. Here it gets a detail, and then it does.
  await addRows('cActivityDetail', [{ cActivityDetailId: 21, cActivityId: 2, active: 1 }])
  await open()
  await model.startVisit()
  await model.endVisit()
  expect([user.read.at(-1), model.isOpen()]).toEqual(['gen_msg_61\n\nSurvey 2', true])
  await addRows('cActivityResult', [
    {
      cActivityResultId: 1,
      cActivityId: 2,
      cAccountId: SHOP,
      cActivityGroupId: 1,
      cActivityStatusId: 3,
      startDateTime: iZOR.now(),
      cAccountStartEndTimeId: model.state.visit!.cAccountStartEndTimeId,
    },
  ])
  // END judges the rows in memory, so the result just stored counts only after this.
  await open()
  await model.endVisit()
  expect(model.isOpen()).toBe(false)

  // Its results still count, so it is shown until the next one takes its place.
  await open()
  expect(model.state.visit?.endDateTime).not.toBe('')
  // As an ended visit is still in the state, START calls `deleteActivity` first. Survey 2 is then
  // back at status 1, while the ended visit keeps its own row.
  await model.startVisit()
  expect([await visits(), rowNamed('Survey 2').cActivityStatusId]).toEqual([[[SHOP, 1, 0], [SHOP, 1, 1]], 1])
})

/** An optional survey holds nobody back, and is never sent by half. */
async function beginSurvey(): Promise<void> {
  // Needs a visit in the state, running or ended, because the result takes its id. Status 2 on
  // this type makes Survey 3 count as half done.
  await database.setData('UPDATE cActivity SET cActivityTypeId = 4 WHERE cActivityId = 3')
  await addRows('cActivityResult', [{
    cActivityResultId: 1, cActivityId: 3, cAccountId: SHOP, cActivityGroupId: 1, cActivityStatusId: 2,
    startDateTime: iZOR.now(), cAccountStartEndTimeId: model.state.visit!.cAccountStartEndTimeId,
  }])
  await open()
}

it.each([
  ['true', 'gen_msg_63'],
  ['', "gen_msg_63\n\nThis is half done and won't reach the office:\nSurvey 3"],
])('END names what is lost with it (%s)', async (AllowClosedActivityEdit, asked) => {
  // Where closed activities may still be edited, half-done work is not lost with END, so only the
  // plain question is asked.
  await SaveSetting('AllowClosedActivityEdit', AllowClosedActivityEdit)
  await model.startVisit()
  await beginSurvey()
  await model.endVisit()
  // Only the first message is compared, because END asks once more after saving, whether to
  // synchronize.
  expect([user.read[0], model.isOpen()]).toEqual([asked, false])
})

it('END names a scan in which only tags were recorded', async () => {
  await database.setData('UPDATE cActivity SET cActivityTypeId = 3 WHERE cActivityId = 3')
  await model.startVisit()
  // Status 1 is also what a survey shows without a result, so the status alone cannot tell that
  // something was recorded.
  await addRows('cActivityResult', [{
    cActivityResultId: 1, cActivityId: 3, cAccountId: SHOP, cActivityGroupId: 1, cActivityStatusId: 1,
    startDateTime: iZOR.now(), cAccountStartEndTimeId: model.state.visit!.cAccountStartEndTimeId,
  }])
  await open()
  await model.endVisit()
  expect([user.read[0], model.isOpen()]).toEqual([expect.stringMatching(/half done.*\nSurvey 3$/), false])
})

const AUDIT_EDITION = 3
// Only a task of type 3 that was written after the visit began saves the finding: yesterday's
// stamp is too early, and tomorrow's on type 1 is the wrong kind.
it.each([
  ['none', [], true],
  ['one of an earlier visit', [{ cTaskTypeId: 3, insertDateTime: stampOf(addDays(-1)) }], true],
  ['one of another kind', [{ cTaskTypeId: 1, insertDateTime: stampOf(addDays(1)) }], true],
  ['one that the office has by now', [{ cTaskTypeId: 3, insertDateTime: stampOf(addDays(1)) }], false],
])('what an audit finds is lost without its task: there is %s', async (_, tasks, isLost) => {
  setEdition(AUDIT_EDITION)
  // This silences the warning about half-done work, so that a loss named by END can only be the
  // finding.
  await SaveSetting('AllowClosedActivityEdit', 'true')
  await model.startVisit()
  await addRows('cActivityDetail', [{ cActivityDetailId: 31, cActivityId: 3, details: 'Shelf', active: 1 }])
  await addRows('cAuditQuestion', [{ cAuditQuestionId: 57, cAuditId: 1, name: 'Dirty?', active: 1 }])
  await SaveSetting('SurveyAuditId', '1')
  const { cAccountStartEndTimeId } = model.state.visit!
  // The finding belongs to Survey 3 through its detail 31, and is saved by the real command.
  await handleRequest('saveFindingNote', {
    cAccountStartEndTimeId, cActivityDetailId: 31, resultValue: 0, note: 'Dirty',
  })
  // Survey 2 is finished with status 100 and `SyncFlag` 0. Despite that flag it is named as unsent
  // below, unless the task exists.
  await addRows('cActivityResult', [{
    cActivityResultId: 1, cActivityId: 2, cAccountId: SHOP, cActivityTypeId: 2, cActivityStatusId: 100, SyncFlag: 0,
    endDateTime: iZOR.now(), cAccountStartEndTimeId,
  }])
  const [cTaskPriorityId, cTaskStatusId, cTaskCategoryId, createdBy, active] = [1, 1, 1, 1, 1]
  await addRows('cTask', tasks.map((task) => ({
    ...task, cTaskId: 812, cAccountId: SHOP, name: 'Audit Task', taskDateTime: task.insertDateTime,
    cTaskPriorityId, cTaskStatusId, cTaskCategoryId, createdBy, active,
  })))
  // The detail repeats "Shelf" and "Dirty?" from the finding. With no tasks both lists are empty,
  // and nothing is written.
  await addRows('cTaskDetail', tasks.map(({ insertDateTime }) => ({
    insertDateTime, cTaskId: 812, cTaskQuestionId: 1, name: 'Shelf', questionName: 'Dirty?', active,
  })))
  await open()
  await model.endVisit()
  // END's first question is set aside before the list is emptied, so that its later offer to
  // synchronize does not mix with what START asks.
  const [asked] = user.read
  user.read = []
  await model.startVisit()
  // When the finding is lost, END names Survey 3 and the next START names both surveys. Otherwise
  // END asks its plain question and START asks nothing.
  expect([asked, ...user.read]).toEqual(isLost
    ? [expect.stringMatching(/^gen_msg_63\n\n.*audit task:\nSurvey 3$/), 'gen_msg_59\n\nSurvey 2\nSurvey 3']
    : ['gen_msg_63'])
})

it.each([
  ['true', [expect.stringContaining('half done')]],
  ['', []],
])('whoever leaves a visit that has ended hears of what is half done, where it can still be done (%s)', async (AllowClosedActivityEdit, told) => {
  await SaveSetting('AllowClosedActivityEdit', AllowClosedActivityEdit)
  await model.startVisit()
  await model.endVisit()
  // The ended visit stays in the state, so a survey can still be begun under it.
  await beginSurvey()
  Object.assign(user, { read: [], says: 'no' })
  const next = vi.fn()
  await guarded.leave(next)
  // A "no" to the warning keeps the user there, and `next` is not called; without a warning it
  // runs at once.
  expect([user.read, next.mock.calls.length]).toEqual([told, told.length ? 0 : 1])

  user.says = 'yes'
  await guarded.leave(next)
  // Once the user has agreed, leaving again is silent; opening the visit anew makes the guard ask
  // again.
  user.read = []
  await guarded.leave(next)
  expect(user.read, 'on the way from one screen to the next').toEqual([])
  await open()
  await guarded.leave(next)
  expect(user.read).toEqual(told)
})

it('documents and activities that are opened from the list belong to its visit and customer', async () => {
  await model.startVisit()
  const { cAccountStartEndTimeId } = model.state.visit!
  await model.tap(rowNamed('Create Order'))
  // The first argument is a function for the way back; `chain` 80 is the `parentId` stored for the
  // customer.
  expect(openInVisit).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    OrderReqId: 0,
    OrderTypeId: 1,
    cAccountId: SHOP,
    cAccountStartEndTimeId,
    chain: 80,
  })
  await model.tap(rowNamed('Survey 3'))
  expect(initActivityDetail.mock.lastCall![0]).toMatchObject({
    cAccountStartEndTimeId,
    isReadOnly: false,
    activity: { cActivityId: 3, cAccountId: SHOP, startDateTime: model.state.visit!.startDateTime },
  })
})

it.each([
  ['changed', 'ActivityScanDetail'],
  ['only read', 'Activity'],
])('an invoice of a scan that was %s leads back to %s', async (done, card) => {
  await SaveSetting('ShowActivityScanQty', 'true')
  const initScan = vi.fn(() => ZORRovo.Main!.switchCards(ZORRovo.ActivityScanDetail, ''))
  Object.assign(ZORRovo, { ActivityScanDetail: fakeCard('ActivityScanDetail', { initScan }) })
  await model.startVisit()
  await database.setData('UPDATE cActivity SET cActivityTypeId = 3')
  await open()
  await addRows('cItem', [{ cItemId: 1, active: 1 }])
  const accountStartEndTimeId = model.state.visit!.cAccountStartEndTimeId
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: 2, accountStartEndTimeId, cAccountId: SHOP, void: 0 }])
  await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 50, cItemId: 1, qty: 4, cUnitTypeId: 1 }])
  // The fake card only calls the function for the way back. The quantity changes after that, so
  // the change has to be noticed when `shell.back()` is pressed.
  openInVisit.mockImplementationOnce((leadBack: () => void) => leadBack())
  // The row's id is replaced by 50, the id of the stored invoice, and the second argument decides
  // how the tapped row is opened.
  await model.tap({ ...model.rows()[0], cActivityId: 50 }, (visit, row) => visit.openDocumentOfScan(row, 2))
  if (done === 'changed') await database.setData('UPDATE ItemXref SET qty = 5')
  shell.back()
  await vi.waitFor(() => expect([shell.shown(), followedDocument(accountStartEndTimeId) > 0]).toEqual([card, done === 'changed']))
})

it.each([
  ['what the office has is read only', { cActivityStatusId: 3, SyncFlag: 0 }, true],
  ['an audit, which never goes there, is not', { cActivityStatusId: 100, SyncFlag: 0 }, false],
])('%s', async (_, state, isReadOnly) => {
  await model.startVisit()
  // The state is laid over the row itself, so nothing has to be stored. `SyncFlag` is 0 in both
  // cases, and the status makes the difference.
  await model.tap({ ...rowNamed('Survey 3'), ...state })
  expect(initActivityDetail.mock.lastCall![0]).toMatchObject({ isReadOnly })
})

it('work is timed one after the other, and a chosen kind waits for its start', async () => {
  await model.startVisit()
  // Tapping the row for new time opens a choice, which `user.picks` answers; the chosen kind then
  // gets a row of its own.
  const add = async (name: string) => {
    user.picks = name
    await model.tap(model.rows().find(({ cActivityTypeId }) => cActivityTypeId === rowType.newTime)!)
  }
  await add('Filling')
  await add('Waiting')
  const [survey] = model.rows()
  await model.times.start(rowNamed('Filling'))
  // Else the list would be drawn anew, and jump to its top.
  expect(model.rows()[0]).toBe(survey)
  // Refused while "Filling" still runs. The running time holds END back as well, until it is ended
  // below.
  await model.times.start(rowNamed('Waiting'))
  expect(user.read.at(-1)).toBe('gen_msg_130')
  await model.endVisit()
  expect(model.isOpen()).toBe(true)
  await model.times.end(rowNamed('Filling'))
  await model.times.start(rowNamed('Waiting'))
  // One entry ended and one running: the refused start left none behind.
  expect(
    (await database.getData('SELECT cEmployeeTimeTypeId, cAccountId, CheckOutDate IS NULL FROM cEmployeeTime')).rows,
  ).toEqual([
    [6, SHOP, 0],
    [7, SHOP, 1],
  ])
})

it('whoever starts a new visit is asked about what the office lacks of the last one, and about nothing else', async () => {
  await model.startVisit()
  await model.endVisit()
  // `SyncFlag` becomes 0 for Survey 2 and 1 for Survey 3, so only Survey 3 is still unsent.
  await addRows('cActivityResult', [2, 3].map((cActivityId) => ({
    cActivityResultId: cActivityId, cActivityId, cAccountId: SHOP, cActivityStatusId: 3, SyncFlag: cActivityId - 2,
    cAccountStartEndTimeId: model.state.visit!.cAccountStartEndTimeId, endDateTime: iZOR.now(),
  })))
  Object.assign(user, { says: 'no', read: [] })
  await model.startVisit()
  expect([user.read, model.isOpen()]).toEqual([['gen_msg_59\n\nSurvey 3'], false])
  // `startVisit` asks for unsent work anew each time, so the list need not be opened again.
  await database.setData('UPDATE cActivityResult SET SyncFlag = 0')
  user.read = []
  await model.startVisit()
  expect([user.read, model.isOpen()]).toEqual([[], true])
})

it('a deleted visit leads back to where it was opened; before START there is none to delete', async () => {
  user.picks = 'Delete Call'
  // Before START the menu has no such entry, so this pick finds nothing to press.
  await shell.third()
  await model.startVisit()
  await shell.third()
  // The visit's row is gone altogether, not merely ended.
  expect([await visits(), model.isOpen()]).toEqual([[], false])
  expect(user.offered).toEqual([['View Photos'], ['View Photos', 'Delete Call']])
})

it('nobody is asked to delete a visit whose invoice has to be voided first', async () => {
  await model.startVisit()
  await SaveSetting('ShowActivityInvoice', 'true')
  const accountStartEndTimeId = model.state.visit!.cAccountStartEndTimeId
  await addRows('OrderReq', [
    { OrderReqId: 4, OrderTypeId: 2, cStatusId: 2, cAccountId: SHOP, accountStartEndTimeId, void: 0 },
  ])
  // The approved invoice has to be in the list, where `deleteVisit` looks for it before it asks
  // anything.
  await open()
  user.picks = 'Delete Call'
  await shell.third()
  // The warning is the only message: the question whether to delete never came, and the visit is
  // still open.
  expect([user.read, model.isOpen()]).toEqual([[expect.stringContaining('Void it first')], true])
})
