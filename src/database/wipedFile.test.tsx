/*
 * Checks that wiping a table also removes its text from the files in the browser's private file
 * system, not just from query results. It fills a stored database, wipes it, and searches the raw
 * files before and after.
 */
import { afterAll, expect, it } from 'vitest'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { openStoredDatabase } from '../framework/storedDatabase'
import { addRows } from '../testing/memoryDatabase'
import { createDatabase } from './createDatabase'
import './tableData'

/**
 * The time in the name keeps a run away from files that an earlier one left behind.
 */
const name = `test-wiped-${Date.now()}`
const folder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle(name)
afterAll(async () => (await navigator.storage.getDirectory()).removeEntry(name, { recursive: true }).catch(() => {}))

/** All that the browser keeps for the database, whatever it is for. */
async function kept(handle: FileSystemDirectoryHandle): Promise<string> {
  let text = ''
  for await (const entry of handle.values()) {
    text += entry.kind === 'directory' ? await kept(entry as FileSystemDirectoryHandle) : await (await (entry as FileSystemFileHandle).getFile()).text()
  }
  return text
}

it('what was wiped is gone from the files as well', async () => {
  database.reopen(() => openStoredDatabase(name))
  await createDatabase()
  await addRows('cAccount', Array.from({ length: 5000 }, (_, index) => ({ cContactId: index, name: `Kiosk am Ring ${index}` })))
  // Rewrites every name, so that the files have seen changed rows as well as new ones.
  await database.setData("UPDATE cAccount SET name = name || ' AG'")
  // Without this, the last check would also pass if the search looked in the wrong place.
  expect(await kept(await folder())).toContain('Kiosk am Ring')
  await handleRequest('clearTableData', ['0'])
  expect(await kept(await folder())).not.toContain('Kiosk am Ring')
})
