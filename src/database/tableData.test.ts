/*
 * Sends the wipe, clean-up and numbering commands to a database in memory, then reads the tables
 * back with SQL. Each test starts from newly created tables with the settings loaded from them, so
 * the order in the setup matters. Settings live both in cConfig and in memory, which is why some
 * tests read them, load them again and expect the same values. The edition is shared state outside
 * the database and has to be set back separately.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { setEdition } from '../framework/environment'
import { addRows, useMemoryDatabase } from '../testing/memoryDatabase'
import { createDatabase } from './createDatabase'
import { retentionWeeks } from './tableData'
import { GetSetting, SaveSetting } from './settings'

/**
 * Each row is an array of its column values, so [[0]] means one row with one column.
 */
const rows = async (query: string) => (await database.getData(query)).rows
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await handleRequest('loadConfigValues')
})
// The edition outlasts a test: left at 2, it would make later clean-ups move results to the backup
// as well.
afterEach(() => setEdition(1))

describe('the wipe', () => {
  it.each([1, 2] as const)('leaves empty tables that ask for everything, and the settings, in edition %i', async (edition) => {
    setEdition(edition)
    // The tables depend on the edition, and those of the common setup were created before it was
    // set here.
    await useMemoryDatabase()
    await createDatabase()
    await addRows('cAccount', [{ cContactId: 1, name: 'Adler' }])
    await SaveSetting('username', 'anna')
    await SaveSetting('lastCustSync', '2026-12-01')
    // SQLite drops a table's indexes along with the table, so the wipe has to create them again;
    // the names from before serve as the measure.
    const indexes = await rows("SELECT name FROM sqlite_master WHERE type = 'index' ORDER BY name")
    await handleRequest('clearTableData', ['0'])
    expect(await rows("SELECT name FROM sqlite_master WHERE type = 'index' ORDER BY name")).toEqual(indexes)
    expect(await rows('SELECT count(*) FROM cAccount')).toEqual([[0]])
    // The settings stay with "0", yet the sync date just saved is overwritten: the marks for a
    // full synchronisation are written with either flag.
    expect(['username', 'syncFlag', 'lastCustSync'].map(GetSetting)).toEqual(['anna', '-1', '1/1/2010'])
    await handleRequest('loadConfigValues')
    expect(['username', 'syncFlag', 'lastCustSync'].map(GetSetting)).toEqual(['anna', '-1', '1/1/2010'])
  })
  it('takes the settings too when asked, save those that it is told to keep', async () => {
    await SaveSetting('username', 'anna')
    // What is to be kept is written after cConfig is emptied, in the same script, so the 5001
    // survives.
    await handleRequest('clearTableData', ['1', { cAccountId: '5001' }])
    const read = () => ['username', 'cAccountId', 'syncFlag', 'lastItemSync'].map(GetSetting)
    expect(read()).toEqual(['', '5001', '-1', '1/1/2010'])
    await handleRequest('loadConfigValues')
    expect(read()).toEqual(['', '5001', '-1', '1/1/2010'])
  })
  it('changes nothing when a part of it fails', async () => {
    await addRows('cAccount', [{ cContactId: 1, name: 'Adler' }])
    await database.setData('DROP TABLE cTask')
    // SQLite refuses DROP TABLE on a view, even with IF EXISTS, so the script fails at this name.
    // The account must then still be there, whether its table was dropped before that point or
    // not.
    await database.setData('CREATE VIEW cTask AS SELECT 1')
    await expect(handleRequest('clearTableData', ['1'])).rejects.toThrow()
    expect(await rows('SELECT name FROM cAccount')).toEqual([['Adler']])
  })
})

describe('the clean-up', () => {
  // "soon" becomes NaN and, like -3, fails the test for zero or more, so 12 holds. "0" is a valid
  // wish to keep no weeks, and 80000 is cut to 5200.
  it.each([['', 12], ['4', 4], ['0', 0], ['-3', 12], ['soon', 12], ['80000', 5200]])('keeps documents for "%s" = %i weeks', async (setting, weeks) => {
    await SaveSetting('orderRetention', setting)
    expect(retentionWeeks()).toBe(weeks)
  })
  it('deletes old documents that were sent, never one whose payment still waits', async () => {
    // With 12 weeks, the cut-off lies 84 days back: 100 days is too old, 50 is not. Each document
    // below departs from this one in at most one respect.
    const sentOrder = { OrderReqDate: daysAgo(100), OrderId: 900, SyncFlag: 0 }
    await addRows('OrderReq', [
      { ...sentOrder, OrderReqId: 1 }, { ...sentOrder, OrderReqId: 2, OrderReqDate: daysAgo(50) }, { ...sentOrder, OrderReqId: 3, SyncFlag: 100 },
      { ...sentOrder, OrderReqId: 4, OrderId: null }, { ...sentOrder, OrderReqId: 5 }, { ...sentOrder, OrderReqId: 6, SyncFlag: 1 },
    ])
    await addRows('ItemXref', [{ OrderReqId: 1, name: 'Water' }, { OrderReqId: 5, name: 'Honey' }])
    // The payment is as old as its document, but its flag 1 says that it still waits. So it stays,
    // and through the link below it holds back document 5.
    await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 3, paymentDate: daysAgo(100), syncFlag: 1 }])
    await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 5, syncFlag: 1 }])
    await handleRequest('dbCleanUp')
    // Document 1 goes, and so does 3, since a flag other than 1 counts as sent. The others stay: 2
    // is recent, 4 has no OrderId, 5 has the waiting payment and 6 itself waits.
    expect((await rows('SELECT OrderReqId FROM OrderReq ORDER BY 1')).flat()).toEqual([2, 4, 5, 6])
    expect(await rows('SELECT name FROM ItemXref')).toEqual([['Honey']])
  })
  it("keeps what was sent today when the device's clock is a year ahead", async () => {
    // Saved before the clock moves, this is the date from which the clean-up counts back.
    await SaveSetting('lastCustSync', daysAgo(0))
    await addRows('OrderReq', [0, 100].map((days) => ({ OrderReqId: days + 1, OrderReqDate: daysAgo(days), OrderId: 900, SyncFlag: 0 })))
    // Counted from the shifted clock, the cut-off would be 365 - 84 = 281 days after the real
    // today, and both documents would go. Only Date is faked, so real timers go on running while
    // the command is awaited.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 365 * 86_400_000 })
    await handleRequest('dbCleanUp').finally(() => vi.useRealTimers())
    expect(await rows('SELECT OrderReqId FROM OrderReq')).toEqual([[1]])
  })
  it('moves sent results to the backup after two days, for merchandisers', async () => {
    setEdition(2)
    // Four days is past the two that sent results stay, but short of the 30 after which the same
    // run would delete the copy from the backup.
    await addRows('cActivityResult', [{ cActivityResultId: 1, startDateTime: daysAgo(4), SyncFlag: 0 }, { cActivityResultId: 2, startDateTime: daysAgo(4), SyncFlag: 1 }])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1, code: 'A' }])
    await handleRequest('dbCleanUp')
    expect(await rows('SELECT cActivityResultId FROM cActivityResult')).toEqual([[2]])
    // The join finds a row only if the result and its answer both arrived under the same id.
    expect(await rows('SELECT code FROM cActivityResultDetailBak JOIN cActivityResultBak USING (cActivityResultId)')).toEqual([['A']])
  })
})

it('document numbers go on from the one that the office names', async () => {
  // The second round must replace the first counter: sqlite_sequence doesn't keep names unique, so
  // without the delete there would be two rows for OrderReq. The next number is 3000 + 1.
  for (const counter of ['2500', '3000']) await handleRequest('resetTblSeq', ['OrderReq', counter])
  expect((await database.setData("INSERT INTO OrderReq (CompanyName) VALUES ('Adler')")).insertedID).toBe(3001)
})
