/*
 * Drives the document browser against an in-memory database, without rendering anything. The first
 * test reopens it after rows were added and expects the same place with fresh contents. The second
 * changes the customer on the screen and expects the account filter to follow.
 */
import { expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import { openCompany } from '../../testing/company'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../testing/shell'
import { createDocumentBrowser } from './documentBrowser'

it('opened again, the same folder shows what has come meanwhile', async () => {
  await useMemoryDatabase()
  await createDatabase()
  const { browser, isVideo, tap } = createDocumentBrowser()
  const titles = (): string[] => browser.rows.map(({ title }) => title)
  await isVideo({})
  expect(titles()).toEqual(['Saved_Reports'])

  await addRows('cFileType', [{ cFileTypeId: 5, name: 'Prices', parentId: 0, active: 1 }])
  await isVideo({})
  expect(titles()).toEqual(['Prices', 'Saved_Reports'])

  // The row is a folder, so this moves into it; the next opening must stay there instead of
  // returning to the top.
  await tap(browser.rows[0])
  await addRows('cFile', [
    { cFileId: 11, cFileTypeId: 5, cAccountId: 0, title: 'Winter', nameFile: '11.pdf', active: 1, SyncFlag: 0 },
  ])
  await isVideo({})
  expect(titles()).toEqual(['Back', 'Winter'])
})

it('the active account is the one on the screen, with its chain', async () => {
  await openCompany()
  const [SHOP, CHAIN, OTHER] = [2000, 1900, 2001]
  await addRows('cFile', [SHOP, CHAIN, OTHER].map((cAccountId) => ({
    cFileId: cAccountId, cFileTypeId: 5, cAccountId, title: `Contract ${cAccountId}`, nameFile: `${cAccountId}.pdf`,
    active: 1, SyncFlag: 0,
  })))
  useShell()
  const { browser, isVideo, toggleAccount } = createDocumentBrowser()
  const shown = async (account: number): Promise<string[]> => {
    ZORRovo.Main!.switchCards(fakeCard('Order', { record: { whose: () => account, lend: () => () => {} } }))
    await isVideo({})
    // Leaves out the "Clear Search" row and files that belong to other fixtures.
    return browser.rows.map(({ title }) => title).filter((title) => title.startsWith('Contract'))
  }
  // The opening must come before the toggle: it sets the mode, so that later openings count as the
  // same place and keep the listing across all folders.
  await isVideo({})
  await toggleAccount()
  expect([await shown(SHOP), await shown(OTHER)]).toEqual([[`Contract ${CHAIN}`, `Contract ${SHOP}`], [`Contract ${OTHER}`]])
})
