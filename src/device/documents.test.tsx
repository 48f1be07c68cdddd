/*
 * Checks in a real browser how stored documents are listed, judged, cleared for a new owner,
 * replaced by downloads and protected when room runs out. Files, settings and the edition outlast
 * a single test, so the tests have to set up or put back what the next one relies on.
 */
import { expect, it } from 'vitest'
import { cdp } from 'vitest/browser'
import { rememberSetting } from '../database/settings'
import { setEdition } from '../framework/environment'
import { documents, findDamagedFiles, keepOwnDocuments, listDocuments } from './documents'
import { readFile, remove, saveFile } from './files'
import { storedPath } from './storedFiles'
import { downloadFile } from './transfer'
import { zipFile } from './zip'

it('each edition lists its own documents, and tells the damaged ones', async () => {
  await saveFile(storedPath('document', '12.pdf'), new Blob(['of the order edition']))
  // From here the same document name leads to another file. The order edition's 12.pdf must come
  // through untouched, which is read back after the switch to edition 1.
  setEdition(5)
  await listDocuments()
  expect(documents.documentList).toEqual([])
  // Only this one begins as its extension demands. The 13.pdf holds a web page, and 14.mp4, whose
  // kind has no known beginning, is damaged because it is empty.
  await saveFile(storedPath('document', '12.pdf'), new Blob(['%PDF-1.7 …']))
  await saveFile(storedPath('document', '13.pdf'), new Blob(['<html>Not found</html>']))
  await saveFile(storedPath('document', '14.mp4'), new Blob([]))
  await listDocuments()
  expect(documents.documentList.toSorted()).toEqual(['12.pdf', '13.pdf', '14.mp4'])
  expect((await findDamagedFiles()).toSorted()).toEqual(['13.pdf', '14.mp4'])
  for (const name of documents.documentList) await remove(storedPath('document', name))
  setEdition(1)
  expect(await (await readFile(storedPath('document', '12.pdf')))!.text()).toBe('of the order edition')
  await remove(storedPath('document', '12.pdf'))
})

const [EMPLOYEE, CUSTOMER] = ['2', '7']

it.each([
  ['another start keeps', '5001', EMPLOYEE, '1', false], ['the set-up after a reset keeps', '', '', '', false],
  ['a colleague keeps', '5001', EMPLOYEE, '2', false], ['another company removes', '55', EMPLOYEE, '1', true],
  ["a customer's own user removes", '5001', CUSTOMER, '3', true],
])('%s the documents that were here', async (_, company, roles, userId, areGone) => {
  const isOwnedBy = (...values: string[]): void =>
    ['cAccountId', 'UserRoles', 'userId'].forEach((name, index) => rememberSetting(name, values[index]))
  isOwnedBy('5001', EMPLOYEE, '1')
  // Must come before the file is saved: it notes 5001 as the owner, and clears what an earlier
  // case left under another one.
  await keepOwnDocuments()
  await saveFile('12.pdf', new Blob(['%PDF-1.7 …']))
  isOwnedBy(company, roles, userId)
  // The owner is the company alone for employees, so a colleague changes nothing; for a customer
  // it is "5001 3", which differs from "5001". Without a company nothing is compared or removed.
  // The call stands first because the file is read after it.
  expect([await keepOwnDocuments(), !(await readFile('12.pdf'))]).toEqual([areGone, areGone])
})

it('a download replaces the whole file; one that fails changes nothing', async () => {
  // Far longer than the icon, so a write that didn't cut the old content off would leave x's after
  // the closing tag.
  await saveFile('tasks/7.svg', new Blob(['x'.repeat(100_000)]))
  await downloadFile(`${location.origin}/icon.svg`, 'tasks/7.svg')
  const text = await (await readFile('tasks/7.svg'))!.text()
  expect(text.trim().endsWith('</svg>')).toBe(true)
  await expect(downloadFile('http://files.example/7.svg', 'tasks/7.svg')).rejects.toThrow('https')
  await expect(downloadFile('https://localhost:1/7.svg', 'tasks/7.svg')).rejects.toThrow('No connection')
  await expect(downloadFile(location.href, 'tasks/7.svg')).rejects.toThrow('A page came instead')
  // Compares bytes with characters, which agree as long as the icon is plain ASCII.
  expect((await readFile('tasks/7.svg'))!.size).toBe(text.length)

  expect(await zipFile('tasks/7.zip', 'tasks/7.svg')).toBe(true)
  expect((await readFile('tasks/7.zip'))!.size).toBeGreaterThan(100)
  for (const path of ['tasks/7.svg', 'tasks/7.zip']) await remove(path)
  expect(await zipFile('tasks/7.zip', 'tasks/7.svg')).toBe(false)
})

it('on a full device a photo stays as it was', async () => {
  await saveFile('photos/9.jpg', new Blob(['the shelf']))
  const { origin } = location
  // Goes through the browser's debugging protocol. The photo of 2,000,000 bytes is twenty times
  // the room allowed.
  await cdp().send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 100_000 })
  const large = new Blob([new Uint8Array(2_000_000)])
  await expect(saveFile('photos/9.jpg', large)).rejects.toMatchObject({ name: 'QuotaExceededError' })
  await expect(saveFile('photos/10.jpg', large)).rejects.toMatchObject({ name: 'QuotaExceededError' })
  // Without a size the limit is lifted again; it holds for the whole origin, not just this test.
  await cdp().send('Storage.overrideQuotaForOrigin', { origin })
  expect(await (await readFile('photos/9.jpg'))!.text()).toBe('the shelf')
  expect(await readFile('photos/10.jpg')).toBeUndefined()
  await remove('photos/9.jpg')
})
