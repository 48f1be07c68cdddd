/*
 * Checks the order that byLetter gives to names and the arguments that open hands to the detail
 * screen. The second test fills the tables, puts a fake card and a mocked initActivityDetail on
 * ZORRovo, and then reads the outcome from the mock's calls.
 */
import { expect, it, vi } from 'vitest'
import '../../commands'
import '../../database/models'
import { ZORRovo } from '../../framework/zorRovo'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { fakeCard, useShell } from '../../testing/shell'
import { makeActivity } from './activity'
import { byLetter, createAdHoc } from './adHocModel'

/**
 * Shops 5 and 6 have the same parent, 80, so a survey taken at 5 also lists what 6 answered.
 */
const [SHOP, SISTER, CHAIN] = [5, 6, 80]
const initActivityDetail = vi.fn()
const [EARLIER, START] = ['2026-05-03T09:00:00+00:00', '2026-05-04T09:00:00+00:00']
const survey = {
  activity: makeActivity({
    cActivityId: 7, cActivityTypeId: 7, cAccountId: SHOP, name: 'Competitor', startDateTime: START,
  }),
  cAccountStartEndTimeId: 3,
  isReadOnly: false,
}

// letterOf keeps case and accents, so a, A, Ä and B are four groups here; the full name decides
// within a group, as with aare before alp.
it('lists entries under their letters, the small ones by themselves', () => {
  const names = ['Bio', 'alp', 'Alpine', 'Äpfel', 'aare', 'Aebi']
  expect(byLetter(names.map((name) => ({ name }))).map(({ name }) => name)).toEqual(
    ['aare', 'alp', 'Aebi', 'Alpine', 'Äpfel', 'Bio'],
  )
})

it('opens what the store answered to be changed, and what its sister answered to be read', async () => {
  await useDevice(undefined, 2)
  await addRows(
    'cAccount',
    [SHOP, SISTER].map((id) => ({ cAccountId: id, cContactId: id, parentId: CHAIN, cContactTypeId: 1, active: 1 })),
  )
  await addRows('cActivityDetail', [{ cActivityDetailId: 1, cActivityId: 7, lineNumber: 1, details: 'Who?', active: 1 }])
  await addRows(
    'cActivityResult',
    [SHOP, SISTER].map((id) => ({
      cActivityResultId: id, cActivityId: 7, cAccountId: id, SyncFlag: 1, startDateTime: EARLIER,
    })),
  )
  await addRows(
    'cActivityResultDetail',
    [SHOP, SISTER].map((id) => ({ cActivityResultId: id, cActivityDetailId: 1, resultValueDisplay: `Seen by ${id}` })),
  )
  useShell()
  Object.assign(ZORRovo, { ActivityAdHoc: fakeCard('ActivityAdHoc'), ActivityDetail: { initActivityDetail } })

  const model = createAdHoc()
  await model.initActivityAdHoc(survey, () => {})
  expect(model.list.entries.map(({ name }) => name)).toEqual(['Seen by 5', 'Seen by 6'])
  // The mock switches no card, so the list stays current and open does not return early. The last
  // turn passes undefined, a new entry: id 0, and the survey's own start because it has none yet.
  for (const entry of [...model.list.entries, undefined]) await model.open(entry)
  // The account is SHOP even for the sister's entry, because resultOf drops the store before the
  // result is laid over the activity.
  expect(
    initActivityDetail.mock.calls.map(([{ activity, isReadOnly, title }]) => [
      activity.cActivityResultId, activity.cAccountId, isReadOnly, title, activity.startDateTime,
    ]),
  ).toEqual([
    [SHOP, SHOP, false, 'Seen by 5', EARLIER],
    [SISTER, SHOP, true, 'Seen by 6', EARLIER],
    [0, SHOP, false, 'New_Product', START],
  ])
})
