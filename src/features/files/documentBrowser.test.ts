import { expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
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

  await tap(browser.rows[0])
  await addRows('cFile', [
    { cFileId: 11, cFileTypeId: 5, cAccountId: 0, title: 'Winter', nameFile: '11.pdf', active: 1, SyncFlag: 0 },
  ])
  await isVideo({})
  expect(titles()).toEqual(['Back', 'Winter'])
})
