/*
 * Runs the document commands against a small set of folders and files in an in-memory database.
 * Most cases compare only the titles, in order, since order and extra rows such as "Back" are part
 * of the result. The last two tests look at the rows themselves: where a folder's "Back" leads,
 * and which files a product lists.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { handleRequest } from '../../framework/commands'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { folders, type Listing } from './documentData'

const file = (cFileId: number, cFileTypeId: number, title: string, nameFile: string, more = {}) => ({
  cFileId,
  cFileTypeId,
  cAccountId: 0,
  title,
  nameFile,
  active: 1,
  SyncFlag: 0,
  ...more,
})

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cFileType', [
    { cFileTypeId: 5, name: 'Prices', parentId: 0, active: 1 },
    { cFileTypeId: 6, name: 'Winter', parentId: 5, active: 1 },
    { cFileTypeId: 7, name: 'Old', parentId: 0, active: 0 },
  ])
  // The rows cover the edges: an inactive file, a video ending in capitals, files of two accounts,
  // a report with a negative id, and a file in folder 0, which is the top itself.
  await addRows('cFile', [
    file(11, 5, 'Price List', '11.pdf'),
    file(12, 6, 'Cheese', '12.pdf'),
    file(13, 6, 'Gone', '13.pdf', { active: 0 }),
    file(14, 6, 'Display', '14.m4v'),
    file(15, 5, 'Tasting', '15.MOV'),
    file(16, 3, 'Price tag', 'shelf.jpg', { cAccountId: 2000 }),
    file(17, 5, 'Chain prices', '17.xls', { cAccountId: 1900 }),
    file(-1, folders.savedReports, 'Sales', 'rpt1.pdf'),
    file(18, 0, 'Loose', '18.doc'),
  ])
})

const titles = async (listing: Listing): Promise<string[]> =>
  (await handleRequest('getFiles', listing)).map(({ title }) => title)

// Videos and searches ignore folders, so they list no folder rows. An account filter applies to
// files only: folder 5 still shows "Winter", though nothing in it belongs to these accounts.
it.each<[string, Listing, string[]]>([
  ['the top', { folder: folders.top }, ['Prices', 'Loose', 'Saved_Reports']],
  ['a folder', { folder: 5 }, ['Back', 'Winter', 'Chain prices', 'Price List', 'Tasting']],
  ['the videos of every folder', { folder: folders.top, isVideos: true }, ['Display', 'Tasting']],
  ['the saved reports', { folder: folders.savedReports }, ['Back', 'Sales']],
  [
    'what a search finds, of every kind',
    { folder: folders.everywhere, text: 'PRICE' },
    ['Clear Search', 'Chain prices', 'Price List', 'Price tag'],
  ],
  [
    'the files of a customer and its chain',
    { folder: folders.everywhere, accounts: [2000, 1900] },
    ['Clear Search', 'Chain prices', 'Price tag'],
  ],
  ['a folder, for a customer', { folder: 5, accounts: [2000, 1900] }, ['Back', 'Winter', 'Chain prices']],
])('lists %s', async (_, listing, expected) => {
  expect(await titles(listing)).toEqual(expected)
})

it('a folder leads back to the one above it', async () => {
  // The first row is "Back", so the folder is the second.
  const [, winter] = await handleRequest('getFiles', { folder: 5 })
  expect(winter).toMatchObject({ cFileId: 0, cFileTypeId: 6, parentId: 5 })
  // The caller hands the folder's `parentId` on as `parent`; the command doesn't look it up, and
  // "Back" leads wherever it is told.
  const [back] = await handleRequest('getFiles', { folder: winter.cFileTypeId, parent: winter.parentId })
  expect(back).toMatchObject({ cFileTypeId: 5, parentId: 0, typeimg: 'back' })
})

// The pairs are a file and its `isPrimary`. 0 and 2 are listed, and 1 is the product's own
// picture. The null is left out as well, because in SQL a comparison with NULL is never true.
it('a product lists what there is to read about it, without its own picture', async () => {
  await addRows(
    'cItemFileXref',
    [
      [12, 0],
      [11, 2],
      [18, null],
      [14, 1],
    ].map(([cFileId, isPrimary], index) => ({ cItemFileXrefId: index + 1, cItemId: 1, cFileId, isPrimary, active: 1 })),
  )
  expect(await handleRequest('getItemFiles', { cItemId: 1 })).toEqual([
    { title: 'Cheese', nameFile: '12.pdf' },
    { title: 'Price List', nameFile: '11.pdf' },
  ])
})
