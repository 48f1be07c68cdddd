/*
 * Follows the answers of a visit from the device's tables to the office and back into what the
 * next visit shows. Each test first fetches customers, activities and their history, and picks a
 * store and an activity from them. It then writes the visit, its result and its answers straight
 * into the tables, without a screen, because the upload needs all three linked by their ids. After
 * a run the history or the list of findings is compared with what was written, in the first test
 * on the office's side as well.
 */
import { expect, it } from 'vitest'
import { activityStatus, activityType } from '../../database/activityCodes'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'
import '../../features/activities/adHocData'
import { fullRun, optionsOnOpening } from '../syncPlan'

const { run, stored } = useSampleOffice(2)

it('the later of two visits has the newest answers, and a custom scan keeps the figures of the office, here and there', async () => {
  await run('Customers', 'Activity', 'ActivityHistory')
  // Takes a question whose third place in the history already holds figures. Without `miscValueH3
  // > 0` they might all be zero, and a run that wiped them would go unnoticed. `figures` keeps the
  // last three columns in the order in which the query after the run reads them.
  const [[cAccountId, cActivityId, cActivityDetailId, ...figures]] = (await database.getData(`
    SELECT cAccountId, cActivityId, cActivityDetailId, resultValueH3, miscValueH3, miscValue2H3
    FROM cActivityResultDetailHistory JOIN cActivity USING (cActivityId)
    WHERE cActivityTypeId = ${activityType.customScan} AND miscValueH3 > 0 LIMIT 1`)).rows
  // The earlier visit has the higher numbers.
  for (const [id, hour, resultValue] of [[32, '09', 101], [31, '15', 102]] as const) {
    // Id 32 gets 09:00 and the value 101, id 31 gets 15:00 and 102. Sorting by id instead of time
    // would put 101 first and fail.
    const time = `2026-12-22T${hour}:00:00+01:00`
    const times = { startDateTime: time, endDateTime: time, insertDateTime: time }
    await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: id, cAccountId, startDateTime: time, endDateTime: time, SyncFlag: 1 }])
    await addRows('cActivityResult', [{
      cActivityResultId: id, cAccountId, cActivityId, cActivityTypeId: activityType.customScan, cActivityStatusId: activityStatus.complete,
      cAccountStartEndTimeId: id, SyncFlag: 1, ...times,
    }])
    await addRows('cActivityResultDetail', [{ cActivityResultDetailId: id, cActivityResultId: id, cActivityDetailId, resultValue }])
  }
  expect(await run()).toEqual([])
  const history = `SELECT resultValueH1, resultValueH2, resultValueH3, miscValueH3, miscValue2H3 FROM cActivityResultDetailHistory
    WHERE cAccountId = ${cAccountId} AND cActivityDetailId = ${cActivityDetailId}`
  // 102 from 15:00 is the newest, 101 from 09:00 comes second, and the three figures are what they
  // were before the run.
  expect((await database.getData(history)).rows).toEqual([[102, 101, ...figures]])
  expect(stored(history)).toEqual([[102, 101, ...figures]])
})

it('the next visit shows what the first one found in a store that was never asked before', async () => {
  await run('Customers', 'Activity', 'ActivityHistory')
  const cActivityDetailId = 9
  // The store must have no row in the history at all: the answer then can't go into an existing
  // one, and the run has to create it.
  const [[cAccountId, cActivityId]] = (await database.getData(`SELECT cAccountId, question.cActivityId FROM cAccount, cActivityDetail question
    WHERE cActivityDetailId = ${cActivityDetailId} AND cAccountId NOT IN (SELECT cAccountId FROM cActivityResultDetailHistory) LIMIT 1`)).rows
  const time = '2026-12-22T09:00:00+01:00'
  const times = { startDateTime: time, endDateTime: time }
  await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 31, cAccountId, SyncFlag: 1, ...times }])
  await addRows('cActivityResult', [{
    cActivityResultId: 31, cAccountId, cActivityId, cActivityTypeId: activityType.survey, cActivityStatusId: activityStatus.complete,
    cAccountStartEndTimeId: 31, SyncFlag: 1, ...times,
  }])
  await addRows('cActivityResultDetail', [{ cActivityResultDetailId: 31, cActivityResultId: 31, cActivityDetailId, resultValue: 1, resultValueDisplay: '4.5' }])
  expect(await run()).toEqual([])
  // The key comes out of the plan of a full run and isn't simply named, so this step rests on that
  // plan containing the history.
  const evening = fullRun(optionsOnOpening(undefined, false), false)
  expect(await run(...evening.filter((key) => key === 'ActivityHistory'))).toEqual([])
  // One row and no other: fetching the history again neither loses the answer nor doubles it.
  expect((await database.getData(`SELECT cActivityDetailId, resultValueDisplayH1 FROM cActivityResultDetailHistory
    WHERE cAccountId = ${cAccountId}`)).rows).toEqual([[cActivityDetailId, '4.5']])
})

it('what was found in a store stands in its list once, sent or not, with all its answers', async () => {
  await run('Customers', 'Activity', 'ActivityHistory')
  const [[cAccountId, cActivityId]] = (await database.getData(`SELECT cAccountId, cActivityId FROM cActivityResultDetailHistory
    JOIN cActivity USING (cActivityId) WHERE cActivityTypeId = ${activityType.adHoc} LIMIT 1`)).rows.map((row) => row.map(Number))
  const lines = (await database.getData(`SELECT cActivityDetailId FROM cActivityDetail WHERE cActivityId = ${cActivityId} AND active = 1 ORDER BY lineNumber`)).rows.flat()
  const time = '2026-12-22T09:00:00+01:00'
  await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 31, cAccountId, startDateTime: time, endDateTime: time, SyncFlag: 1 }])
  // Writes one finding with an answer to each active line. The values count up from the id: for
  // 100 the first line gets 100, the second 101. The list shows the first answer as the name, so
  // '100' tells which finding an entry is.
  const find = async (id: number, miscId = 0) => {
    await addRows('cActivityResult', [{
      cActivityResultId: id, cAccountId, cActivityId, cActivityTypeId: activityType.adHoc, cActivityStatusId: activityStatus.complete,
      cAccountStartEndTimeId: 31, miscId, SyncFlag: 1, startDateTime: time,
    }])
    await addRows('cActivityResultDetail', lines.map((cActivityDetailId, index) =>
      ({ cActivityResultId: id, cActivityDetailId, resultValue: id + index, miscValue2: '', resultValueDisplay: String(id + index) })))
  }
  // An entry with a negative result id can be taken up by a new finding; of the others the sync
  // flag is shown, 1 before sending and 0 after. Sorting makes the comparison independent of the
  // list's own order.
  const listed = async () => (await handleRequest('getActivityAdHock', { cActivityId, cAccountId, chainId: 0 }))
    .map(({ name, answers, SyncFlag, cActivityResultId }) => [name, answers.length, cActivityResultId < 0 ? 'to take up' : SyncFlag])
    .toSorted()
  const others = lines.length - 1
  await find(100)
  await find(200)
  expect(await run()).toEqual([])
  const found = [['100', others, 0], ['200', others, 'to take up']]
  expect(await listed()).toEqual(found)
  expect(await run('ActivityHistory')).toEqual([])
  expect(await listed()).toEqual(found)

  // The first entry is the one to take up, here 200. A finding that carries its `miscId` replaces
  // it, so 300 stands in the list instead of 200, while 100 stays.
  const [{ miscId }] = await handleRequest('getActivityAdHock', { cActivityId, cAccountId, chainId: 0 })
  await find(300, miscId)
  expect(await listed()).toEqual([['100', others, 0], ['300', others, 1]])
  await run()
  expect(await listed()).toEqual([['100', others, 0], ['300', others, 'to take up']])

  // Nothing is left of what has been taken up.
  const [taken] = (await handleRequest('getActivityAdHock', { cActivityId, cAccountId, chainId: 0 })).filter(({ name }) => name === '300')
  await find(400, taken.miscId)
  await run()
  // 200 was taken up by 300, and 300 by 400, so only the answers of 100 and 400 remain.
  expect((await database.getData('SELECT DISTINCT cActivityResultId FROM cActivityResultDetail ORDER BY 1')).rows).toEqual([[100], [400]])
})
