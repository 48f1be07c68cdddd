/*
 * Follows an activity from its opening through typing, saving, signing and deleting, and compares
 * the state on the screen with the rows in the database. Before each test a survey with five
 * questions of different kinds is set up and opened, so the tests share the module state in
 * opened. They type with enter, store with saveActivity, and read the tables with plain queries.
 * Several of them make the database refuse or change a flag behind the screen's back, to see that
 * neither side loses anything.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { activityStatus, activityType } from '../../database/activityCodes'
import { createDatabase } from '../../database/createDatabase'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { openSurvey, storeCheck } from '../../testing/activity'
import '../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { enter, opened, setOpened, type ActivityResult } from './openActivity'
import { deleteActivity, isUnsaved, saveActivity, saveSignedContract } from './saving'

const [STORE, VISIT, SURVEY] = [2000, 31, 2]
/** Yes or no, a number after a yes, a text, photos, a signature. */
const kinds = [2, 3, 5, 6, 8]

/**
 * A result key of 0 asks for lines without answers. Anything in more overrides the activity, which
 * lets a test open the same questions as an audit, an ad hoc activity or a contract.
 */
async function open(more?: Partial<ActivityResult>): Promise<void> {
  const lines = await handleRequest('getActivityResultDetailById', {
    family: 'survey',
    cActivityId: SURVEY,
    cAccountId: STORE,
    cActivityResultId: 0,
  })
  openSurvey(VISIT, storeCheck({ cAccountId: STORE, cActivityId: SURVEY, cActivityCycleId: 4, ...more }), lines)
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows(
    'cActivityLegend',
    kinds.map((id) => ({ cActivityLegendId: id, cActivityLegendTypeId: id, minValue: '', maxValue: '' })),
  )
  // A question, its legend and the legend's type share one number, so a kind is enough to find its
  // question. The lineNumber keeps them in the order of kinds.
  await addRows(
    'cActivityDetail',
    kinds.map((kind, index) => ({
      cActivityDetailId: kind,
      cActivityId: SURVEY,
      cActivityLegendId: kind,
      cItemId: 0,
      lineNumber: index + 1,
      details: `Question ${kind}`,
      parentId: 0,
      active: 1,
    })),
  )
  await open()
})

/**
 * Looks among the lines open at the time of the call; the kind must be one of those in kinds, or
 * the result is undefined in spite of the assertion.
 */
const question = (kind: number) => opened.lines.find(({ cActivityDetailId }) => cActivityDetailId === kind)!
const rows = async (query: string) => (await database.getData(query)).rows
/**
 * The two times are compared with an empty string, so the rows show 1 for a time that is filled in
 * and don't depend on the clock.
 */
const results = () =>
  rows(
    `SELECT cActivityStatusId, cAccountStartEndTimeId, cActivityCycleId, SyncFlag, insertDateTime > '',
      modifyDateTime > '' FROM cActivityResult`,
  )
const answers = () =>
  rows('SELECT cActivityDetailId, resultValue, miscValue2 FROM cActivityResultDetail ORDER BY cActivityResultDetailId')

it('makes one result of however many saves, with one answer to each question', async () => {
  enter(question(2), 0)
  expect(isUnsaved()).toBe(true)
  // Both saves start before either has finished, yet just one row may come of them.
  await Promise.all([saveActivity(), saveActivity()])
  expect(isUnsaved()).toBe(false)
  expect(await results()).toEqual([[activityStatus.incomplete, VISIT, 4, 1, 1, 1]])
  enter(question(3), '7')
  enter(question(5), 'Anna')
  await saveActivity()
  // A text is stored as resultValue 1 with its words in miscValue2, a number as the value itself.
  // Questions nobody answered are stored as well, with -1.
  expect(await answers()).toEqual([
    [2, 0, ''],
    [3, 7, ''],
    [5, 1, 'Anna'],
    [6, -1, ''],
    [8, -1, ''],
  ])
})

it.each([
  ['in one go', false],
  ['after it was broken off', true],
])('is complete with its photos and its signature, answered %s', async (_, isBrokenOff) => {
  // A save before anything is typed stores unanswered rows, so the later one has to update them;
  // in the other case the first save inserts the full set.
  if (isBrokenOff) await saveActivity()
  for (const [kind, entry] of [
    [2, 1],
    [3, '7'],
    [5, 'Anna'],
    [8, true],
  ] as const)
    enter(question(kind), entry)
  setOpened({ signature: 'data:drawing' })
  // Photos are not entered but counted from the files of this store and visit whose refNumber is
  // the question: two files for question 6 give it the value 2.
  await addRows(
    'cFile',
    [1, 2].map((id) => ({
      cFileId: -id,
      cFileTypeId: 3,
      cAccountId: STORE,
      nameFile: `${id}.jpg`,
      refNumber: '6',
      AccountStartEndTimeId: VISIT,
      active: 1,
      SyncFlag: 1,
    })),
  )
  await saveActivity()
  // Saving once more must leave the signature's answer pointing at the same picture and the status
  // complete.
  await saveActivity()
  const [[image]] = await rows("SELECT cImageId FROM cImage WHERE image = 'data:drawing'")
  expect([(await results())[0][0], (await answers()).slice(3)]).toEqual([
    activityStatus.complete,
    [
      [6, 2, ''],
      [8, image, ''],
    ],
  ])
})

it('stays unsaved when it could not be stored', async () => {
  enter(question(2), 1)
  // With the table of answers out of the way the save fails. The result's own row must not remain
  // either, and the screen must still count as unsaved.
  await database.setData('ALTER TABLE cActivityResultDetail RENAME TO gone')
  await expect(saveActivity()).rejects.toThrow()
  expect([isUnsaved(), await results()]).toEqual([true, []])
})

it('is refused once the office has it, and keeps what was typed', async () => {
  enter(question(2), 1)
  await saveActivity()
  // SyncFlag 0 marks the result as received by the office, and from then on a save is refused.
  await database.setData('UPDATE cActivityResult SET SyncFlag = 0')
  enter(question(5), 'too late')
  await expect(saveActivity()).rejects.toThrow('gen_msg_117')
  // The typed text is still on the screen, while the stored answer to question 5 is the untouched
  // -1 of the first save.
  expect([isUnsaved(), question(5).miscValue2, (await answers())[2]]).toEqual([true, 'too late', [5, -1, '']])
})

it('an audit stays with the auditor, however often it is stored', async () => {
  // An audit has a SyncFlag of 0 from the start, which would block any other result. The second
  // round of the loop shows that a stored audit can still be written over.
  await open({ cActivityStatusId: activityStatus.audit, SyncFlag: 0 })
  for (const answer of [0, 1] as const) {
    enter(question(2), answer)
    await saveActivity()
  }
  const [[status, , , SyncFlag]] = await results()
  expect([status, SyncFlag, isUnsaved()]).toEqual([activityStatus.audit, 0, false])
})

it('goes with its answers; an ad hoc result stays to tell the office, and takes along what it took up', async () => {
  enter(question(2), 1)
  await saveActivity()
  await deleteActivity()
  // An ordinary result that was not sent disappears completely, and nothing is left to save.
  expect([await results(), await answers(), isUnsaved()]).toEqual([[], [], false])

  await addRows('cActivityResultDetailHistory', [{ cActivityResultIdH1: 50 }])
  // The result's key is the negative of the number in miscId, and the history row just added
  // belongs to that number.
  await open({ cActivityTypeId: activityType.adHoc, cActivityResultId: -50, miscId: 50 })
  await deleteActivity()
  // The ad hoc result keeps one row, complete and with SyncFlag 2, while the history it had taken
  // up is removed.
  expect([
    await rows('SELECT SyncFlag, miscId, cActivityStatusId FROM cActivityResult'),
    await rows('SELECT 1 FROM cActivityResultDetailHistory'),
  ]).toEqual([[[2, 50, activityStatus.complete]], []])
})

it('makes a contract of its answers only once it is signed, and then for good', async () => {
  const CONTRACT = 7
  await open({ cActivityTypeId: activityType.contract })
  for (const [kind, entry] of [[2, 1], [3, '7'], [5, 'Anna'], [6, 1], [8, true]] as const) enter(question(kind), entry)
  // The photo for question 6, so that no answer is missing and only the signing keeps the contract
  // from being complete.
  await database.setData(`INSERT INTO cFile (cFileId, cFileTypeId, cAccountId, AccountStartEndTimeId, refNumber, active)
    VALUES (-9, 3, ${STORE}, ${VISIT}, '6', 1)`)
  await saveActivity()
  expect(opened.activity.cActivityStatusId).toBe(activityStatus.incomplete)

  // A cContractNumberId of 0 stands for a number not stored yet; the row read at the end has -1 in
  // its place.
  const sign = () =>
    saveSignedContract({
      contract: { cContractId: CONTRACT, parentId: 0, cAccountId: STORE },
      number: { cContractNumberId: 0, number: '0', isFree: 0, isCounted: 0 },
      nameFile: 'signed.pdf',
    })
  // The trigger makes storing the signed file fail. Since signing works after it is dropped, the
  // failed attempt can't have left the contract marked as signed.
  await database.setData("CREATE TRIGGER full BEFORE INSERT ON cFile BEGIN SELECT RAISE(ABORT, 'full'); END")
  await expect(sign()).rejects.toThrow()
  await database.setData('DROP TRIGGER full')
  await sign()
  await expect(sign()).rejects.toThrow('Contract already signed, changes will not be saved!')
  expect(await rows('SELECT cActivityStatusId, miscId FROM cActivityResult')).toEqual([[activityStatus.complete, -1]])
  expect(await rows('SELECT cContractId, cContractNumberId FROM cContractFileXref')).toEqual([[CONTRACT, -1]])
  // Signing and the repeated attempts must not double the answers: there is still one for each of
  // the five questions.
  expect(await answers()).toHaveLength(kinds.length)
})
