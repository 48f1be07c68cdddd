/*
 * Checks what happens to work in hand when something else is opened: a survey, commitment, scan,
 * task, rack or visit. What is in hand lives in state shared by the modules, so the tests open one
 * thing, change it, open another and then look at that state, at the shown card and at the
 * messages the user has read. A fake shell and an in-memory database take the place of the device.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import '../../commands'
import { activityStatus, activityType } from '../../database/activityCodes'
import { SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { ZORRovo } from '../../framework/zorRovo'
import { storeCheck } from '../../testing/activity'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { fakeCard, useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import { createCommitment } from '../activities/commitments/commitmentModel'
import { commitment, note } from '../activities/commitments/openCommitment'
import { opened as survey, touch, type OpenActivity } from '../activities/openActivity'
import { createRacks } from '../activities/racks/rackModel'
import { scan, setScan, type ScanOpening } from '../activities/scans/openScan'
import { createScan } from '../activities/scans/scanModel'
import { createSurvey } from '../activities/surveyModel'
import { change, opened as task } from '../tasks/openTask'
import { createTaskEditor } from '../tasks/taskEditor'
import { createVisit } from './visitModel'

/**
 * Two stores are enough: Adler's work is in hand, and Berg's is what comes in between.
 */
const [ADLER, BERG] = [1, 2]
const of = (cAccountId: number, cActivityTypeId: number): OpenActivity =>
  ({ activity: storeCheck({ cAccountId, cActivityId: 7, cActivityTypeId }), cAccountStartEndTimeId: 31, isReadOnly: false })
const scanOf = (cAccountId: number, cActivityTypeId: number): ScanOpening =>
  ({ name: 'Scan', results: [of(cAccountId, cActivityTypeId).activity], cAccountStartEndTimeId: 31, isReadOnly: false, chain: 0 })

let shell: ReturnType<typeof useShell>
// Each test gets its own rows and shell. Automatic saving is switched off, so that a change stays
// open until the user has answered.
beforeEach(async () => {
  await useDevice(undefined, 2)
  await SaveSetting('AutoSaveActivities', 'false')
  await addRows('cAccount', [ADLER, BERG].map((id) =>
    ({ cAccountId: id, cContactId: id, cContactTypeId: 1, name: id === ADLER ? 'Adler' : 'Berg', isPrimary: 1, active: 1 })))
  await addRows('cActivity', [
    { cActivityId: 7, cActivityTypeId: 2, cActivityGroupId: 1, name: 'Survey', assignToAll: 1, active: 1 },
  ])
  // Task and account have the same number, so the table of kinds can open a task by the id that
  // opens a survey for the others.
  await addRows('cTask', [ADLER, BERG].map((id) => ({
    cTaskId: id, cAccountId: id, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 3, cTaskCategoryId: 1, name: 'Shelf',
    cTaskNo: `T-${id}`, createdBy: 4, taskDateTime: '2026-12-01T08:00:00+01:00', active: 1, SyncFlag: 0,
  })))
  shell = useShell()
  // These are the cards that the models switch to. The fakes let the test tell by name which one
  // is shown.
  const cards = ['ActivityDetailSurvey', 'ActivityScanDetail', 'CommitmentSurvey', 'EditTask', 'RackMgr', 'Activity']
  for (const card of cards) Object.assign(ZORRovo, { [card]: fakeCard(card) })
})

const goBack = (): void => {}
/**
 * The entries are functions, so a model is made inside the test, after the shell and the rows are
 * there. They all offer the same three things: open for an account, work that leaves a change, and
 * inHand, which gives the account and whether it is changed.
 */
const kinds = {
  survey: () => {
    const { initActivityDetail } = createSurvey()
    return {
      open: (id: number) => initActivityDetail(of(id, activityType.survey), goBack),
      work: touch, inHand: () => [survey.activity.cAccountId, survey.isChanged],
    }
  },
  commitment: () => {
    const { initActivityCommSurvey } = createCommitment()
    return {
      open: (id: number) => initActivityCommSurvey(of(id, activityType.commitment), goBack),
      work: () => note({ memo: 'Ring first' }), inHand: () => [commitment.activity.cAccountId, commitment.isChanged],
    }
  },
  scan: () => {
    const { opens, initScan, comesBack } = createScan()
    // A scan gets its guard from opens, which is wrapped around initScan here; the other three
    // kinds are called as their models return them.
    const open = opens(initScan, { comesBack })
    return {
      open: (id: number) => open(scanOf(id, activityType.productScan), goBack),
      work: () => setScan({ isChanged: true }), inHand: () => [scan.results[0].cAccountId, scan.isChanged],
    }
  },
  task: () => {
    const { openTask } = createTaskEditor().openers
    return {
      open: (id: number) => openTask(id, { leadBack: goBack }),
      work: () => change({ name: 'Milk' }), inHand: () => [task.task.cAccountId, task.isChanged],
    }
  },
}

it.each(Object.keys(kinds) as (keyof typeof kinds)[])(
  'another %s asks for the one in hand, whatever is on the screen; the same one comes back as it was',
  async (kind) => {
    const { open, work, inHand } = kinds[kind]()
    await open(ADLER)
    work()
    // Kept to compare with later: the card of this kind has to come back by itself when the same
    // account is opened again.
    const card = shell.shown()
    // Another card is shown first, to prove that the question depends on the work in hand and not
    // on the screen.
    ZORRovo.Main!.switchCards(fakeCard('Map'))
    Object.assign(user, { says: 'cancel', read: [] })
    // This opening is cancelled, so the test does not await it but goes on once the question was
    // read. Adler's change must still be there and the map still shown.
    void open(BERG)
    await vi.waitFor(() => expect(user.read).toHaveLength(1))
    expect([inHand(), shell.shown()]).toEqual([[ADLER, true], 'Map'])
    // The same account brings back its card with the change intact, and the number of messages
    // stays at 1.
    await open(ADLER)
    expect([inHand(), shell.shown(), user.read.length]).toEqual([[ADLER, true], card, 1])
    // With no as the answer the change is given up: Berg is in hand, unchanged, and the second
    // question has been read.
    user.says = 'no'
    await open(BERG)
    expect([inHand(), user.read.length]).toEqual([[BERG, false], 2])
  },
)

it('other racks store the one in hand, unasked', async () => {
  const open = createRacks().initRacks
  // The changed racks of Adler are put straight into the shared state, without being opened first.
  // After Berg's are opened the mark is gone, and the one message read is no question about them.
  setScan({ ...scanOf(ADLER, activityType.rackAuthorization), lines: [], isChanged: true })
  await open(scanOf(BERG, activityType.rackAuthorization), goBack)
  expect([scan.isChanged, user.read]).toEqual([false, ['gen_msg_113']])
})

it('the way from a visit to the synchronisation asks about what is half done, like any other', async () => {
  await SaveSetting('AllowClosedActivityEdit', 'true')
  // The seeded activity becomes an optional survey, so that the visit can be ended while its
  // result is incomplete.
  await database.setData(`UPDATE cActivity SET cActivityTypeId = ${activityType.optionalSurvey}, frequency = 7`)
  const open = vi.fn()
  Object.assign(ZORRovo, { Home: { open } })
  const { initActivity, startVisit, endVisit, state } = createVisit()
  const show = (): Promise<void> => initActivity({ cAccountId: ADLER, cActivityGroupId: 1 }, goBack)
  await show()
  await startVisit()
  // The result added below has to belong to this very visit, so it takes the number and the start
  // time from the state.
  const { cAccountStartEndTimeId, startDateTime } = state.visit!
  await addRows('cActivityResult', [{
    cActivityResultId: 1, cActivityId: 7, cAccountId: ADLER, cActivityGroupId: 1, cActivityStatusId: activityStatus.incomplete,
    startDateTime, cAccountStartEndTimeId,
  }])
  // The result went into the database behind the model, so the visit is opened again before it is
  // ended.
  await show()
  await endVisit()
  // Home may be opened after endVisit has returned, hence the wait. The messages must then have
  // come in this order, the last one naming the survey that is half done.
  await vi.waitFor(() => expect(open).toHaveBeenCalled())
  expect(user.read).toEqual(['gen_msg_63', 'gen_msg_44', expect.stringMatching(/half done.*\n\nSurvey$/)])
})

it('while a visit is open no other one opens, and its user learns whose it is', async () => {
  const { opens, comesBack, initActivity, startVisit, state } = createVisit()
  const open = opens(initActivity, { comesBack })
  const visitOf = (cAccountId: number): Promise<void> => open({ cAccountId, cActivityGroupId: 1 }, goBack)
  await visitOf(ADLER)
  await startVisit()
  ZORRovo.Main!.switchCards(fakeCard('EditTask'))
  // Emptied after the start, so that what is counted below comes from the openings alone.
  user.read = []
  // Berg's visit is refused with a message that names Adler, and the test waits for that message,
  // not for the call. Adler's own visit then comes back to its card without a second message.
  void visitOf(BERG)
  await vi.waitFor(() => expect(user.read).toEqual([expect.stringContaining('Adler')]))
  await visitOf(ADLER)
  expect([state.customer?.name, shell.shown(), user.read.length]).toEqual(['Adler', 'Activity', 1])
})
