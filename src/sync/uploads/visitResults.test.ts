import { expect, it } from 'vitest'
import { activityStatus, activityType } from '../../database/activityCodes'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'

const { run, stored } = useSampleOffice(2)

it('the later of two visits has the newest answers, and a custom scan keeps the figures of the office, here and there', async () => {
  await run('Customers', 'Activity', 'ActivityHistory')
  const [[cAccountId, cActivityId, cActivityDetailId, ...figures]] = (await database.getData(`
    SELECT cAccountId, cActivityId, cActivityDetailId, resultValueH3, miscValueH3, miscValue2H3
    FROM cActivityResultDetailHistory JOIN cActivity USING (cActivityId)
    WHERE cActivityTypeId = ${activityType.customScan} AND miscValueH3 > 0 LIMIT 1`)).rows
  // The earlier visit has the higher numbers.
  for (const [id, hour, resultValue] of [[32, '09', 101], [31, '15', 102]] as const) {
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
  expect((await database.getData(history)).rows).toEqual([[102, 101, ...figures]])
  expect(stored(history)).toEqual([[102, 101, ...figures]])
})
