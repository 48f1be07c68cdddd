/*
 * Checks when the recap of an activity result is mailed, over several synchronisations of one
 * device. The setup stores a visit, a result with one detail, and a recap under the result's id.
 * Each case then plays its runs against a scripted office, counting the mail requests in each. The
 * database carries over from run to run, so a later count shows what the earlier run left waiting.
 */
import { beforeEach, expect, it } from 'vitest'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import { document, useDevice, useOffice } from '../../testing/office'
import { StartSync } from '../syncQueue'
import { queueUploads } from './index'

const MERCHANDISING = 2
const RESULT = 41

beforeEach(async () => {
  await useDevice('2024-05-01T08:00:00+02:00', MERCHANDISING)
  await addRows('cAccountStartEndTime', [
    { cAccountStartEndTimeId: 31, cAccountId: 2000, endDateTime: '2024-05-02T08:00:00+02:00', SyncFlag: 0 },
  ])
  await addRows('cActivityResult', [
    {
      cActivityResultId: RESULT, cAccountId: 2000, cActivityTypeId: 6, cActivityStatusId: 3,
      cAccountStartEndTimeId: 31, SyncFlag: 1,
    },
  ])
  await addRows('cActivityResultDetail', [{ cActivityResultId: RESULT, cActivityDetailId: 1, resultValue: 5 }])
  await addRows('cActivityRecap', [{ cActivityResultId: RESULT, recipients: 'anna@berg.example', page: 'You take 5', SyncFlag: 1 }])
})

/** One run after the other, with what the office says to the result and to the mail; gives the mails of each. */
async function runs(...answers: { iId?: number; mail?: object | Error }[]): Promise<number[]> {
  const counts: number[] = []
  // An empty object stands for a run in which the office accepts both: the result gets 1041 and
  // the mail gets `Id` 1.
  for (const { iId = 1041, mail = { Id: 1 } } of answers) {
    let count = 0
    useOffice(async (_, url) => {
      const request = new URL(url).searchParams
      if (request.get('table') !== 'sendEmail') return document('Result', [{ Id: RESULT, iId, arId: 5 }])
      // Counted before the answer is given, so a mail whose connection breaks counts too. That is
      // why the broken case expects 1, 1, 0.
      if (request.get('to') === 'anna@berg.example') count++
      return mail instanceof Error ? mail : document('Result', [mail])
    })
    // Queued anew for each run, since the queue is filled from what the database still holds as
    // waiting.
    await queueUploads()
    await StartSync()
    counts.push(count)
  }
  return counts
}

// A result answered with -1 holds its recap back, hence 0 first and 1 in the next run. A refused
// mail counts once and isn't repeated.
it.each<[string, Parameters<typeof runs>, number[]]>([
  ['goes out once, with the result', [{}, {}], [1, 0]],
  ['waits until the office takes the result', [{ iId: -1 }, {}, {}], [0, 1, 0]],
  ['goes with the next run when the connection broke', [{ mail: new TypeError('No network') }, {}, {}], [1, 1, 0]],
  ['is not offered again to an office that refused to mail it', [{ mail: { Id: 0, msg: 'Unknown address' } }, {}], [1, 0]],
])('the recap of a commitment %s', async (_, answers, mails) => {
  expect(await runs(...answers)).toEqual(mails)
  // However a case went, no recap may remain at its end, not even a refused one.
  expect((await database.getData('SELECT count(*) FROM cActivityRecap')).rows).toEqual([[0]])
})
