/*
 * Saves one position through the `saveGPSData` command and reads back both tables that it writes.
 */
import { expect, it } from 'vitest'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { addRows } from '../testing/memoryDatabase'
import { useDevice } from '../testing/office'

const rows = async (query: string) => (await database.getData(query)).rows

it('a position of an account moves all its contacts', async () => {
  await useDevice()
  await addRows('cAccount', [{ cContactId: 1, cAccountId: 501 }, { cContactId: 2, cAccountId: 501 }, { cContactId: 3, cAccountId: 502 }])
  await handleRequest('saveGPSData', [6, 501, 47.4, 8.5, '2026-12-22T10:00:00+01:00', 1])
  // Contacts 1 and 2 share account 501, so both rows take the latitude; contact 3 of account 502
  // keeps null, which shows that the update is bounded.
  expect(await rows('SELECT latitude FROM cAccount ORDER BY cContactId')).toEqual([[47.4], [47.4], [null]])
  expect(await rows('SELECT pkTypeId, pkId, SyncFlag FROM cGPSData')).toEqual([[6, 501, 1]])
})
