import { beforeEach, expect, it, vi } from 'vitest'
import '../../../commands'
import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import '../../../database/models'
import { SaveSetting } from '../../../database/settings'
import { database } from '../../../framework/dataAccess'
import { ZORRovo } from '../../../framework/zorRovo'
import { storeCheck } from '../../../testing/activity'
import { addRows } from '../../../testing/memoryDatabase'
import { document, useDevice, useOffice } from '../../../testing/office'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import { showFailure } from '../../../ui'
import '../../printing/screens'
import { createCommitment } from './commitmentModel'
import { commit, commitment, note } from './openCommitment'

/**
 * These keys tie the rows together: MILL sells FLOUR, and SURVEY offers it to STORE.
 */
const [STORE, SURVEY, MILL, FLOUR] = [2000, 6, 601, 11]
const MERCHANDISING = 2

let model: ReturnType<typeof createCommitment>
const next = vi.fn()
const rows = async (query: string) => (await database.getData(query)).rows

async function open(SyncFlag = 1, isReadOnly = false): Promise<void> {
  // Without a stored result the defaults give 0, which opens a new commitment; after a save, a
  // second call opens the stored one.
  const [[result = 0] = []] = await rows('SELECT cActivityResultId FROM cActivityResult')
  const activity = storeCheck({
    cActivityId: SURVEY, cAccountId: STORE, cActivityTypeId: activityType.commitment,
    cActivityResultId: Number(result), SyncFlag,
  })
  await model.initActivityCommSurvey({ activity, cAccountStartEndTimeId: 31, isReadOnly })
}

/** What the way back does once all is settled. */
async function goBack(): Promise<boolean> {
  // Calls from an earlier way back must not count, as the answer is whether next was called this
  // time.
  next.mockClear()
  // A refusal goes to showFailure, so that its message ends up in user.read instead of failing the
  // test.
  await model.leave(next).catch(showFailure)
  return next.mock.calls.length > 0
}

// One vendor with one group makes exactly one offer, so opening doesn't stop to ask for a vendor.
// With AutoSaveActivities on, leaving tries to save without asking first.
beforeEach(async () => {
  await useDevice(undefined, MERCHANDISING)
  await SaveSetting('AutoSaveActivities', 'true')
  await addRows('cAccount', [
    { cAccountId: STORE, cContactId: 1, name: 'Adler', email: 'anna@adler.example', active: 1 },
    { cAccountId: MILL, cContactId: 2, name: 'Mill' },
  ])
  await addRows('cItem', [{ cItemId: FLOUR, cItemGroupId: 1, code: 'F', active: 1 }])
  await addRows('cItemVendor', [{ cItemId: FLOUR, cAccountId: MILL, price: 5 }])
  await addRows('cActivityDetail', [
    { cActivityDetailId: 1, cActivityId: SURVEY, cItemId: FLOUR, lineNumber: 1, details: 'Flour', active: 1 },
  ])
  useShell()
  Object.assign(ZORRovo, { CommitmentSurvey: fakeCard('CommitmentSurvey') })
  model = createCommitment()
})

// A memo alone commits to nothing, so checkCommitment refuses with gen_msg_84 and next isn't
// called. On the second try the user says no to gen_msg_58, gets away, and no result is stored.
it('nobody leaves behind what can be stored, and nobody is kept by what can not', async () => {
  await open()
  note({ memo: 'Before noon' })
  expect([await goBack(), user.read]).toEqual([false, ['gen_msg_84']])
  Object.assign(user, { says: 'no', read: [] })
  model.leave(next)
  await vi.waitFor(() => expect(next).toHaveBeenCalled())
  expect([user.read, await rows('SELECT * FROM cActivityResult')]).toEqual([['gen_msg_58'], []])
})

const [ANNA, BEN] = ['anna@adler.example', 'ben@adler.example']
// The last column lists the stored recipients, the memo and the recipients of the recap. With
// SyncFlag 1 the new memo is stored; with 0 only the address changes, from ANNA to BEN, and the
// memo stays empty.
it.each<[string, number, Parameters<typeof note>[0], unknown[]]>([
  ['more notes until the office has it', 1, { memo: 'Ring first' }, [ANNA, 'Ring first', ANNA]],
  ['then only who gets the recap', 0, { recipients: BEN }, [BEN, '', BEN]],
])('after the visit a commitment takes %s', async (_, SyncFlag, typed, stored) => {
  await open()
  commit(1, 5)
  next.mockClear()
  model.leave(next)
  await vi.waitFor(() => expect(next).toHaveBeenCalled())
  expect(user.read, 'and signs first').toEqual(['gen_msg_86'])
  await database.setData(`UPDATE cActivityResult SET SyncFlag = ${SyncFlag}`)
  // Emptied so that the check below shows that the second way back said nothing.
  user.read = []
  await open(SyncFlag, true)
  commit(1, 7)
  note(typed)
  expect([await goBack(), user.read]).toEqual([true, []])
  expect(await rows(`SELECT varVal2, memo, recipients FROM cActivityResultMisc
    LEFT JOIN cActivityRecap USING (cActivityResultId)`)).toEqual([stored])
  // The 7 entered after the visit is not stored in either case; the signed 5 stays.
  expect(await rows('SELECT resultValue FROM cActivityResultDetail')).toEqual([[5]])
})

// Read-only without a result counts as missed, so isUnsaved is false despite the memo, and the way
// back is free at once.
it('a visit that ended without a commitment has nothing to store', async () => {
  await open(1, true)
  note({ memo: 'Too late' })
  expect([await goBack(), user.read]).toEqual([true, []])
})

// The model asks for the customer with active 'any'; a search among active ones would not find
// Adler here.
it('opens for a customer whom the office has closed since the visit began', async () => {
  await database.setData('UPDATE cAccount SET active = 0')
  await open()
  expect(commitment.customer?.name).toBe('Adler')
})

// Mailing from the menu first has the commitment signed and stored, which puts the recap in the
// table. An answer with Id 1 removes it again; with Id 0 the failure comes before forgetRecap, and
// ANNA's recap stays for later.
it.each<[string, object, string[], string[]]>([
  ['is done with', { Id: 1 }, [], ['gen_msg_86', 'gen_msg_97']],
  ['waits for the synchronisation', { Id: 0, msg: 'Unknown' }, [ANNA], ['gen_msg_86', 'gen_msg_98: Unknown']],
])('a recap that is mailed from the menu %s, as the office says', async (_, answer, toMail, told) => {
  Object.assign(iZOR, { LoggedIn: () => true })
  useOffice(() => document('Result', [answer]))
  await open()
  commit(1, 5)
  user.picks = 'email'
  await model.showMenu().catch(showFailure)
  expect([user.read, (await rows('SELECT recipients FROM cActivityRecap')).flat()]).toEqual([told, toMail])
})

// An incomplete address counts as none, so the menu refuses before anything is signed or stored
// and opens the tab where the address is entered.
it('leads to the address that a mail lacks', async () => {
  await open()
  note({ recipients: 'anna@' })
  user.picks = 'email'
  await expect(model.showMenu()).rejects.toThrow('invalid_email')
  expect([commitment.tab, commitment.sendsMail]).toEqual(['misc', true])
})
