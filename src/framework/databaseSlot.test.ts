/*
 * Checks which database a page opens for what local storage holds. `databaseSlot` reads the choice
 * once, while it loads, so each start of a page is played by resetting the modules and importing
 * them again, after storage and edition are set.
 */
import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.resetModules()
})

it('a choice counts for its edition alone, also one that was made while all shared one', async () => {
  const stored = new Map([['dbName', 'QELRovo2']])
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null, setItem: (key: string, value: string) => stored.set(key, value) })
  const open = async (edition: number) => {
    vi.resetModules()
    const { setEdition } = await import('./environment')
    // Must precede the import below, which builds its storage key from the edition's name.
    setEdition(edition)
    return import('./databaseSlot')
  }
  const [ZOR, QEL] = [1, 2]
  ;(await open(ZOR)).chooseSlot(3)
  expect([(await open(ZOR)).databaseName(), (await open(QEL)).databaseName()]).toEqual(['ZORRovo3', 'QELRovo2'])
  ;(await open(QEL)).chooseSlot(1)
  // QEL now has a key of its own, which goes before the shared 'QELRovo2' that is still stored.
  expect([(await open(ZOR)).databaseName(), (await open(QEL)).databaseName()]).toEqual(['ZORRovo3', 'QELRovo'])
})

it.each([
  ['nothing', null, 'ZORRovo', ''],
  ['the main database', 'ZORRovo', 'ZORRovo', ''],
  ['another one', 'ZORRovo3', 'ZORRovo3', 'ZORRovo3/'],
  ['one of another edition', 'QELRovo2', 'ZORRovo', ''],
  ['one that there never was', 'ZORRovo5', 'ZORRovo', ''],
])('a device on which %s was chosen opens what it has', async (_, chosen, name, folder) => {
  vi.resetModules()
  // Gives the same value for every key. A name outside the edition's four, such as 'ZORRovo5',
  // falls back to slot 1.
  vi.stubGlobal('localStorage', { getItem: () => chosen })
  const { databaseName } = await import('./databaseSlot')
  const { storedPath } = await import('../device/storedFiles')
  expect([databaseName(), storedPath('document'), storedPath('photo')]).toEqual([name, folder, `${folder}photos/`])
})
