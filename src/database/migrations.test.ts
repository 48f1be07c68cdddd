/*
 * Runs the start of the program against an in-memory SQLite database and reads back with plain SQL
 * what became of tables, rows and settings. A test first lays down what an older build would have
 * left, then calls `start`, which creates, loads and migrates in that order. The cases cover a new
 * database, old ones at several builds, a migration that breaks off, and starts that must change
 * nothing.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { setEdition } from '../framework/environment'
import { addRows, useMemoryDatabase } from '../testing/memoryDatabase'
import { createDatabase } from './createDatabase'
import { checkDbVersion } from './migrations'
import { columnsOf, indexCreations, tablesOfEdition } from './schema'
import { GetSetting, SaveSetting } from './settings'

const rows = async (query: string) => (await database.getData(query)).rows

/**
 * The given settings are saved after the stored ones are loaded and before the check, so `version:
 * '180'` makes the steps above 180 run. No area is reported for added columns, so a sync date that
 * is set back comes from a migration step and not from `completeTables`.
 */
async function start(settings: Record<string, string> = {}): Promise<void> {
  await createDatabase()
  await handleRequest('loadConfigValues')
  for (const [key, value] of Object.entries(settings)) await SaveSetting(key, value)
  await checkDbVersion(async () => [])
}

// Vitest takes a function returned by this hook for a clean-up, so `void` keeps the engine out of
// the result.
beforeEach(async () => void (await useMemoryDatabase()))
afterEach(() => {
  setEdition(1)
  vi.unstubAllGlobals()
})

describe('a new database', () => {
  it('has every table of its edition and starts with the first settings', async () => {
    setEdition(4)
    await start()
    const tables = (await rows("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'")).flat()
    expect(tables.toSorted()).toEqual(tablesOfEdition().toSorted())
    expect(tables).toEqual(expect.arrayContaining(['cOrderItemXref', 'cItemSalesHistory']))
    expect(tables).not.toContain('cItemPriceLevel')
    // ClickSoundEnable tells the order: the defaults fill it with 'true' and `firstRun` then
    // overwrites it with 'false'.
    expect(['version', 'ClickSoundEnable', 'orderRetention', 'AutoSaveActivities'].map(GetSetting)).toEqual(['346', 'false', '4', 'true'])
  })
  it('speaks the language that the page has begun in', async () => {
    vi.stubGlobal('localStorage', { getItem: () => 'Français' })
    await start()
    expect(GetSetting('lang')).toBe('Français')
  })
  it('replaces a row that comes again, by its key', async () => {
    await start()
    // Both rows have cContactId 7. The second replaces the first only if the created table
    // declares that column unique; otherwise two rows would be left.
    for (const name of ['Adler', 'Bär']) await database.setData('INSERT OR REPLACE INTO cAccount (cContactId, name) VALUES (?, ?)', [7, name])
    expect(await rows('SELECT name FROM cAccount')).toEqual([['Bär']])
  })
})

describe('a database of an older build', () => {
  it('gets the columns it lacks, filled for the rows that are there, and keeps these', async () => {
    await database.setData('CREATE TABLE cAccount (cContactId INTEGER UNIQUE, cAccountId INTEGER, name VARCHAR(120), active TINYINT)')
    await database.setData('CREATE TABLE cActivityResultBak (cActivityResultId INTEGER PRIMARY KEY)')
    await addRows('cAccount', [{ cContactId: 1, cAccountId: 501, name: 'Adler', active: 1 }])
    // The old cAccount lacks customerId, which is filled from cAccountId (501), and cStatusId,
    // balance and address2, which get 1, 0 and ''. The defaults fill only empty settings, so
    // orderRetention stays 8, while step 282 sets lastTaskSync back.
    await start({ version: '180', orderRetention: '8' })
    expect(await rows('SELECT name, customerId, cStatusId, balance, address2 FROM cAccount')).toEqual([['Adler', 501, 1, 0, '']])
    const backup = (await rows("SELECT name FROM pragma_table_info('cActivityResultBak')")).flat()
    expect(backup.toSorted()).toEqual(columnsOf('cActivityResultBak').toSorted())
    expect([GetSetting('version'), GetSetting('orderRetention'), GetSetting('lastTaskSync')]).toEqual(['346', '8', '1/1/2010'])
  })
  it.each([6, 18, 30])('makes up at the next start for one that broke off after %i steps', async (last) => {
    const engine = await useMemoryDatabase()
    await database.setData('CREATE TABLE cAccount (cContactId INTEGER UNIQUE, cAccountId INTEGER, name VARCHAR(120))')
    await createDatabase()
    // The version is written as a row, because `start` gets no settings here and has to load it
    // from the database, as after a real restart.
    await addRows('cConfig', [{ name: 'version', parameter: '180' }])
    await addRows('cAccount', [{ cContactId: 1, cAccountId: 501 }])
    await addRows('cNote', [{ cNoteId: -1, SyncFlag: 1 }])
    let jobs = 0
    // Passes the first `last` jobs on to the engine and fails every later one: with 6, the seventh
    // throws.
    database.reopen(async () => async (job) => {
      if (++jobs > last) throw new Error('out of power')
      return engine.run(job)
    })
    await expect(start()).rejects.toThrow('out of power')
    database.reopen(async () => async (job) => engine.run(job))
    // The version is saved last, so after the break it is still 180 and the steps from 181 on run
    // again. They must bear being repeated, and the unsent note -1 must outlast both runs.
    await start()
    expect(await rows('SELECT customerId, cStatusId, country FROM cAccount')).toEqual([[501, 1, '']])
    expect(await rows('SELECT cNoteId FROM cNote')).toEqual([[-1]])
    expect([GetSetting('version'), GetSetting('lastItemSync'), GetSetting('lastTaskSync')]).toEqual(['346', '1/1/2003', '1/1/2010'])
  })
  it('keeps tasks and contracts that wait for their upload, with what they belong to', async () => {
    await createDatabase()
    const task = { cTaskPriorityId: 2, cTaskStatusId: 1, cTaskTypeId: 1, cTaskCategoryId: 1, name: 'Shelf', createdBy: 5, taskDateTime: '2020', active: 1 }
    // Task -1 stays because it is unsent itself, and task 70 because its note is. Task 71 has
    // nothing waiting and goes, together with its note. Both tasks that stay have priority 2, so
    // 'High' is kept and 'Low' is not.
    await addRows('cTask', [{ ...task, cTaskId: 70, SyncFlag: 0 }, { ...task, cTaskId: 71, SyncFlag: 0 }, { ...task, cTaskId: -1, SyncFlag: 1 }])
    await addRows('cTaskNote', [{ cTaskNoteId: -1, cTaskId: 70, note: 'Call back', SyncFlag: 1 }, { cTaskNoteId: 8, cTaskId: 71, note: 'Old', SyncFlag: 0 }])
    await addRows('cTaskPriority', [{ cTaskPriorityId: 1, name: 'Low' }, { cTaskPriorityId: 2, name: 'High' }])
    await addRows('cContractFileXref', [{ cContractFileXrefId: -1, cContractId: 3, syncFlag: 1 }, { cContractFileXrefId: 9, cContractId: 3, syncFlag: 0 }])
    // Indexes that were replaced.
    await database.setData('CREATE INDEX IX_cItem ON cItem (name)')
    await database.setData('CREATE INDEX cInventoryItem_cItemId_cWarehouseId_cInventoryItemDate ON cInventoryItem (cItemId)')
    await start({ version: '230' })
    expect(await rows('SELECT cTaskId FROM cTask ORDER BY cTaskId')).toEqual([[-1], [70]])
    expect(await rows('SELECT note FROM cTaskNote')).toEqual([['Call back']])
    expect(await rows('SELECT name FROM cTaskPriority')).toEqual([['High']])
    expect(await rows('SELECT cContractFileXrefId FROM cContractFileXref')).toEqual([[-1]])
    // SQLite's own indexes for keys and unique columns have no SQL text and are left out.
    // Comparing the whole list shows both that the old indexes are gone and that the rebuilt
    // tables have theirs again.
    const indexes = await rows("SELECT name FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL")
    expect(indexes.flat().toSorted()).toEqual(indexCreations().map(({ name }) => name).toSorted())
  })
  it('counts the racks of a kind that stand at one place, once', async () => {
    await createDatabase()
    await addRows('cItemRetailRack', [{ cItemRetailRackId: 2 }])
    await addRows('cItemRetailLocation', [{ cItemRetailLocationId: 3 }, { cItemRetailLocationId: 4 }])
    // The front end stands in the grids of two chains.
    const places = [[21, 4], [22, 4], [23, 3]]
    await addRows('cItemRetailRackLocationXref', places.map(([cItemRetailRackLocationXrefId, cItemRetailLocationId]) =>
      ({ cItemRetailRackLocationXrefId, cItemRetailLocationId, cItemRetailRackId: 2 })))
    // Racks 1, 2 and 3 are of one kind at place 4 of account 501, though by two grid entries, so
    // the newest, 3, gets quantity 3 and the others become inactive. Rack 4 is inactive already
    // and stays untouched. Rack 5 stands at another place and 6 at another account. Entry 99 is
    // unknown, so 7 and 8 aren't added up.
    const racks = [[1, 21, 501, 1], [2, 22, 501, 1], [3, 21, 501, 1], [4, 21, 501, 0], [5, 23, 501, 1], [6, 21, 502, 1], [7, 99, 501, 1], [8, 99, 501, 1]]
    await addRows('cActivityRackXref', racks.map(([cActivityRackXrefId, cItemRetailRackLocationXrefId, cAccountId, active]) =>
      ({ cActivityRackXrefId, cItemRetailRackLocationXrefId, cAccountId, active, SyncFlag: 0 })))
    // The second round runs step 99 again. It must skip racks that have a quantity: 3 is now the
    // only active one of its group and would fall back to 1.
    for (let starts = 0; starts < 2; starts++) {
      await start({ version: '98' })
      expect(await rows('SELECT cActivityRackXrefId, quantity, active, SyncFlag FROM cActivityRackXref ORDER BY 1')).toEqual([
        [1, 1, 0, 1], [2, 1, 0, 1], [3, 3, 1, 1], [4, null, 0, 0], [5, 1, 1, 1], [6, 1, 1, 1], [7, 1, 1, 1], [8, 1, 1, 1],
      ])
    }
  })
  it('is completed when another edition or build has used it in between, and otherwise left as it is', async () => {
    const engine = await useMemoryDatabase()
    await start()
    const created: string[] = []
    database.reopen(async () => async (job) => {
      // A job holds either a script of several statements or a single one; both are searched for
      // CREATE.
      const statements = job.kind === 'script' ? job.statements : [job.statement]
      created.push(...statements.map(({ sql }) => sql).filter((sql) => sql.startsWith('CREATE')))
      return engine.run(job)
    })
    await start()
    expect(created).toEqual([])
    setEdition(4)
    await start()
    // The query itself fails if the table is missing, so a count of 0 proves that it was added.
    expect(await rows('SELECT count(*) FROM cOrderItemXref')).toEqual([[0]])
    // The changed user_version plays the part of another build, and the dropped column what that
    // build left different. `completeTables` returns early while `hasThisLayout` holds, so the
    // column comes back only if this start no longer takes the layout for its own.
    await database.setData('PRAGMA user_version = 7')
    await database.setData('ALTER TABLE cNote DROP COLUMN note')
    await start()
    expect(await rows('SELECT count(note) FROM cNote')).toEqual([[0]])
  })
})

it('empties the promotion calendar once, not at every start', async () => {
  // A version has to be given: without one `firstRun` would save the marker itself and the
  // calendar would never be emptied. Step 359 lies above build 346 and so comes up at both starts;
  // only the marker set by the first keeps the second from deleting the new row.
  await start({ version: '346' })
  await addRows('cItemPromoCal', [{ cItemPromoCalId: 1, cItemPromoCalTypeId: 1, cAccountId: 5 }])
  await SaveSetting('lastItemPromoCalSync', '2026-12-01')
  await start()
  expect(await rows('SELECT count(*) FROM cItemPromoCal')).toEqual([[1]])
  expect(GetSetting('lastItemPromoCalSync')).toBe('2026-12-01')
})
