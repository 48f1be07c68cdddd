/*
 * Checks how results are stored and deleted together with their answers and signature, by sending
 * the commands and then reading the tables directly. The helpers build a line and a result with
 * just the fields that matter varied. The key of a line decides its way through storeLine: a
 * positive one updates the stored row, any other inserts a new one.
 */
import { beforeEach, expect, test } from 'vitest'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { makeActivity } from '../visits/activity'
import { DRAWN } from './lines'
import './resultData'

beforeEach(() => useDevice(undefined, 2))

/**
 * Without a third argument the key is negative, as for a line that was never stored; passing the
 * stored key makes the next save an update.
 */
const line = (cActivityDetailId: number, resultValue: number, cActivityResultDetailId = -cActivityDetailId) => ({
  cActivityResultDetailId,
  cActivityDetailId,
  resultValue,
  resultValueTypeId: 1,
  cItemId: 0,
  miscValue2: '',
  resultValue2: -1,
  miscValue: '' as const,
  resultValueDisplay: String(resultValue),
  resultValue2Display: '',
  code: '',
  auditValue: '',
  auditValueDisplay: '',
  miscValueDisplay: '',
})
const result = (cActivityResultId: number, cActivityCycleId = 0) =>
  makeActivity({
    cActivityResultId,
    cActivityId: 2,
    cActivityTypeId: 2,
    cAccountId: 5,
    cActivityCycleId,
    cActivityStatusId: 3,
  })
const rows = async (query: string) => (await database.getData(query)).rows

test('a result that is saved again keeps its lines and its signature', async () => {
  await handleRequest('saveActivityDetail', {
    activity: result(31),
    lines: [line(1, 1), line(2, DRAWN)],
    signature: 'data:first',
  })
  const stored = await rows('SELECT cActivityResultDetailId, resultValue FROM cActivityResultDetail ORDER BY 1')
  const [[image]] = await rows('SELECT cImageId FROM cImage')
  // The second line was sent with DRAWN, and the save replaced that marker with the number of the
  // stored picture.
  expect(stored.map(([, value]) => value)).toEqual([1, image])

  // Rebuilds the lines with their stored keys and values, as a screen would have them after
  // reading them again.
  const [first, signed] = stored.map(([key, value], index) => line(index + 1, Number(value), Number(key)))
  await handleRequest('saveActivityDetail', {
    activity: result(31),
    lines: [{ ...first, resultValue: 0 }, signed, line(3, 7)],
    signature: 'data:second',
  })
  // Three rows and not five: the first two were updated in place and only the third was inserted.
  // The signed line keeps the picture's number, although it no longer holds the marker.
  expect(await rows('SELECT resultValue FROM cActivityResultDetail ORDER BY cActivityResultDetailId')).toEqual([
    [0],
    [image],
    [7],
  ])
  // The new drawing takes the place of the old one under the same cImageId, so the answer that
  // refers to it stays right.
  expect(await rows('SELECT cImageId, pkId, image FROM cImage')).toEqual([[image, 31, 'data:second']])

  // Leaving the signature out means that nothing was drawn since, so the picture stays; an empty
  // string further down means that it was taken back, and removes it.
  await handleRequest('saveActivityDetail', { activity: result(31), lines: [first] })
  expect(await rows('SELECT image FROM cImage')).toHaveLength(1)
  await handleRequest('saveActivityDetail', { activity: result(31), lines: [first], signature: '' })
  expect(await rows('SELECT image FROM cImage')).toEqual([])
})

test('nothing of a result is stored when a part of it is refused', async () => {
  // An object where a string belongs makes the second line fail, after the statements for the
  // result and the first line. That the result is absent too shows that all of them share one
  // transaction.
  const refused = { ...line(2, 1), code: {} as string }
  await expect(
    handleRequest('saveActivityDetail', { activity: result(31), lines: [line(1, 1), refused] }),
  ).rejects.toThrow()
  expect(await rows('SELECT * FROM cActivityResult')).toEqual([])
})

test('an activity of two cycles has a result in each, and deleting one leaves the other', async () => {
  await handleRequest('saveActivityDetail', { activity: result(31, 1), lines: [line(1, 1)], signature: 'data:one' })
  await handleRequest('saveActivityDetail', { activity: result(32, 2), lines: [line(1, 0)], signature: 'data:other' })
  await handleRequest('deleteActivityDetail', { activity: result(31, 1) })
  expect(await rows('SELECT cActivityResultId, cActivityCycleId FROM cActivityResult')).toEqual([[32, 2]])
  // UNION ALL keeps duplicates, so the two rows of 32 are one answer and one picture, both of the
  // result that remains.
  expect(await rows('SELECT cActivityResultId FROM cActivityResultDetail UNION ALL SELECT pkId FROM cImage')).toEqual([
    [32],
    [32],
  ])
})

test("an auditor's notes outlive the activity that is deleted: another one may ask the same", async () => {
  const [AUDIT, VISIT] = [3, 7]
  setEdition(AUDIT)
  await addRows('cActivityDetail', [{ cActivityDetailId: 1, cActivityId: 2 }])
  await addRows('cTaskFile', [{ cTaskFileId: -5 }])
  // The note hangs on the question and the visit, not on a result, and points to its file. The
  // join at the end finds it only if both rows are still there.
  await addRows('cTaskDetailTmp', [{ cActivityDetailId: 1, cAccountStartEndTimeId: VISIT, note: 'Dirty', cTaskFileId: -5 }])
  await handleRequest('deleteActivityDetail', { activity: { ...result(31), cAccountStartEndTimeId: VISIT } })
  expect(await rows('SELECT note FROM cTaskDetailTmp JOIN cTaskFile USING (cTaskFileId)')).toEqual([['Dirty']])
})
