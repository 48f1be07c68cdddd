/*
 * Runs the settings against an in-memory database and looks at both places that hold them: the
 * store in memory, which answers reads at once, and the table `cConfig`, which outlasts a restart.
 * Loading the configuration again stands for that restart, since it empties the store and fills it
 * from the table.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { onProblem } from '../framework/problems'
import { createDatabase } from './createDatabase'
import { GetSetting, SaveSetting, settingsCount } from './settings'

const stored = async () => (await database.getData('SELECT name, parameter FROM cConfig ORDER BY rowid')).rows

beforeEach(async () => {
  // The store belongs to the module and outlives a test; loading from the new, empty table clears
  // what the test before left.
  await useMemoryDatabase()
  await createDatabase()
  await handleRequest('loadConfigValues')
})

describe('a setting', () => {
  it('is read at once, in any letter case, and again after a restart', async () => {
    const logo = 'data:image/png;base64,'.padEnd(5000, 'A')
    const saved = [SaveSetting('username', 'anna'), SaveSetting('printerLogo', logo), SaveSetting('pages', 1000)]
    // Read before the writes are awaited: the store changes first.
    expect([GetSetting('userName'), GetSetting('nobody')]).toEqual(['anna', ''])
    await Promise.all(saved)
    await handleRequest('loadConfigValues')
    expect([GetSetting('USERNAME'), GetSetting('printerLogo'), GetSetting('pages')]).toEqual(['anna', logo, '1000'])
  })
  it('leaves one row, the last written, when it is saved under another letter case', async () => {
    await SaveSetting('pagerSize', '50')
    await SaveSetting('PagerSize', '100')
    expect(await stored()).toEqual([['PagerSize', '100']])
    await handleRequest('loadConfigValues')
    expect(GetSetting('pagerSize')).toBe('100')
  })
  it('costs no write when it stays as it is', async () => {
    await SaveSetting('pagerSize', '1000')
    // Emptied behind the store's back, so that a needless write would show up as a row.
    await database.setData('DELETE FROM cConfig')
    // Values are compared as texts, so 1000 equals '1000'; null never replaces a known value.
    await Promise.all([SaveSetting('pagerSize', 1000), SaveSetting('pagerSize', null)])
    expect(await stored()).toEqual([])
    expect(GetSetting('pagerSize')).toBe('1000')
  })
  it('that could not be written is reported, and written when it is saved again', async () => {
    const problems: unknown[] = []
    onProblem((problem) => problems.push(problem))
    await database.setData('ALTER TABLE cConfig RENAME TO away')
    await expect(SaveSetting('pagerSize', '50')).rejects.toThrow('no such table')
    // Reported once, even though the caller handles the rejection as well.
    expect(problems).toHaveLength(1)
    await database.setData('ALTER TABLE away RENAME TO cConfig')
    // The store holds '50' already; only the remembered failure lets this save through to the
    // table.
    await SaveSetting('pagerSize', '50')
    expect(await stored()).toEqual([['pagerSize', '50']])
  })
})

it('a new device has settings to speak of, a device that could not load them has none', async () => {
  // The one is `dbinit`, which loading adds to whatever rows the table has.
  expect(settingsCount()).toBe(1)
  await database.setData('DROP TABLE cConfig')
  await expect(handleRequest('loadConfigValues')).rejects.toThrow('no such table')
})
