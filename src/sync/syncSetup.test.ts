/*
 * Checks what start-up and wiping leave in the settings and tables of a test database. Most cases
 * first bring the device into some state, such as a missing column or an unfinished run, then call
 * restart(), which reloads the settings and runs Init as a new start would. The settings by area
 * then tell what the next run will fetch: NEVER means everything, while COMPLETE, the stamp given
 * to useDevice, means that the area was left alone.
 */
import { beforeEach, expect, it } from 'vitest'
import { config } from '../config'
import { lastSyncKeys, NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { clearSettings, GetSetting, SaveSetting } from '../database/settings'
import { session, slots } from '../database/state'
import { database } from '../framework/dataAccess'
import { handleRequest } from '../framework/commands'
import { callTimeBtn, startCallTimer, stopCallTimer } from '../shell/devices/callTimer'
import { addRows } from '../testing/memoryDatabase'
import './syncMembers'
import { document, useDevice, useOffice } from '../testing/office'
import { isUnfinished, QueueSync, StartSync } from './syncQueue'
import { Init, lossWarning, NewDB, resetDB, wipe } from './syncSetup'

const COMPLETE = '2024-05-01T08:00:00+02:00'

/** What the next start of the app finds. */
async function restart(): Promise<void> {
  // Init has to replace both values from the settings. A syncFlag left at 1 would make NewDB()
  // false, so a true result shows that Init read the stored one.
  Object.assign(session, { webservice: '', syncFlag: 1 })
  await handleRequest('loadConfigValues')
  await Init()
}

beforeEach(() => useDevice(COMPLETE))

it('starts a new device with every area to fetch', async () => {
  await database.setData('DELETE FROM cConfig')
  await restart()
  expect([NewDB(), session.webservice, GetSetting('pagerSize'), ...lastSyncKeys.map(GetSetting)]).toEqual(
    [true, config.centralService, '50', ...lastSyncKeys.map(() => NEVER)])
})

it('writes nothing when the settings were never loaded', async () => {
  clearSettings()
  await expect(Init()).rejects.toThrow('err_loading_cfg')
  // Init throws before its first SaveSetting, so the default syncFlag of '-1' never reaches the
  // table.
  expect((await database.getData("SELECT count(*) FROM cConfig WHERE name = 'syncFlag'")).rows).toEqual([[0]])
})

it('goes on where the first synchronisation broke off', async () => {
  await SaveSetting('syncFlag', -1)
  // NEVER is still a value, so Init takes the tables as created. Were the setting empty,
  // neverSynchronised would overwrite lastRouteSync too, and areas already fetched would be
  // fetched again.
  await SaveSetting('lastCustSync', NEVER)
  await restart()
  expect([NewDB(), GetSetting('lastCustSync'), GetSetting('lastRouteSync')]).toEqual([true, NEVER, COMPLETE])
})

it('brings the tables of an older build up to date before the first synchronisation fills them', async () => {
  await SaveSetting('syncFlag', -1)
  await database.setData('DROP TABLE cAccount')
  await database.setData('CREATE TABLE cAccount (cContactId INTEGER UNIQUE, cAccountId INTEGER, name VARCHAR(120))')
  await restart()
  // The insert is the check: it fails unless Init has added customerId and cInvoiceTemplateId to
  // the old table.
  await addRows('cAccount', [{ cContactId: 1, customerId: 501, cInvoiceTemplateId: 1 }])
})

it.each([
  ['column', 'ALTER TABLE cAccount DROP COLUMN terms'],
  ['table', 'DROP TABLE cAccountContact'],
])('asks the office in full for an area that has a new %s, and for no other', async (_, asBefore) => {
  // cNote loses a column as well, yet lastNoteSync has to stay COMPLETE: not every new column
  // calls for a full download.
  for (const statement of [asBefore, 'ALTER TABLE cNote DROP COLUMN mayHaveArrived']) await database.setData(statement)
  await database.setData('PRAGMA user_version = 7')
  await restart()
  expect(['lastCustSync', 'lastNoteSync', 'lastRouteSync'].map(GetSetting)).toEqual([NEVER, COMPLETE, COMPLETE])
  await SaveSetting('lastCustSync', COMPLETE)
  await restart()
  expect(GetSetting('lastCustSync')).toBe(COMPLETE)
})

it('names the manufacturers at the next start when the page was closed before the run came to it', async () => {
  await addRows('cItem', [{ cItemId: 1, manufacturerId: 3 }])
  await addRows('cAccount', [{ cContactId: 3, cAccountId: 3, name: 'Alpina' }])
  let stored = ''
  useOffice(async ({ table }) => {
    // Read while the request is under way, after doJob has set the mark and before SyncCompleted
    // clears it. Putting this value back later imitates a page closed at that moment; Init then
    // starts a run with an empty queue, which only derives what is missing.
    stored = GetSetting('isSyncUnfinished')
    return document(table, [])
  })
  QueueSync('Notes')
  await StartSync()
  expect(isUnfinished()).toBe(false)
  const named = async () => (await database.getData('SELECT manufacturer FROM cItem')).rows.flat()
  await restart()
  expect(await named()).toEqual([null])
  await SaveSetting('isSyncUnfinished', stored)
  await restart()
  expect([await named(), isUnfinished()]).toEqual([['Alpina'], false])
})

it('empties the database but keeps the company, and fetches everything next', async () => {
  await SaveSetting('Company', 'Alpina')
  await addRows('cAccount', [{ cContactId: 1 }])
  await addRows('cNote', [{ cNoteId: 1, SyncFlag: 1 }])
  expect(await lossWarning()).toContain('gen_msg_82')
  await wipe()
  await restart()
  expect([NewDB(), GetSetting('Company'), GetSetting('lastCustSync'), await lossWarning()]).toEqual([true, 'Alpina', NEVER, ''])
  expect((await database.getData('SELECT * FROM cAccount')).rows).toEqual([])
})

it('a shift and an open visit go with their data: whoever comes next has to clock in, and finds nothing to go on with', async () => {
  let hasPending = true
  // Starts as true, so that only a call from wipe() can turn it off. That call passes false, which
  // leaves the outcome to activityInProgress(): the setting must be emptied before the button is
  // updated.
  slots.showPendingBtn = (hide) => { hasPending = !hide && iZOR.activityInProgress() !== '' }
  await SaveSetting('ActivityInProgress', '77|1')
  iZOR.IsClockedIn(true)
  startCallTimer(new Date())
  await wipe()
  expect([iZOR.IsClockedIn(), hasPending, callTimeBtn.isShown]).toEqual([false, false, false])
  stopCallTimer(true)
})

it('warns of no loss for a route that was made and deleted on the device', async () => {
  // The office never knew route -1, so nothing is lost with it. Route 5 below has an id from the
  // office, and its deletion is still to be sent.
  await addRows('cRoute', [{ cRouteId: -1, active: 0, SyncFlag: 1 }])
  expect(await lossWarning()).toBe('')
  await addRows('cRoute', [{ cRouteId: 5, active: 0, SyncFlag: 1 }])
  expect(await lossWarning()).toContain('gen_msg_82')
})

it('wipes nothing while a synchronisation could still fill it', async () => {
  // StartSync sets `current` before it returns, so wipe() refuses at once, even though the queue
  // is empty.
  const run = StartSync()
  await expect(wipe()).rejects.toThrow('sync_running')
  await run
  await wipe()
})

it('keeps the device usable while a refresh is due', async () => {
  // Writes settings only; session.syncFlag keeps its value, and so NewDB() stays false.
  await resetDB()
  expect([NewDB(), GetSetting('lastCustSync')]).toEqual([false, NEVER])
})
