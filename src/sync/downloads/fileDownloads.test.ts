/*
 * Checks the job that fetches listed files, from a sync run down to the rows and files that it
 * leaves behind. The device's functions for reading, saving, removing and downloading are replaced
 * by ones that work on a map from path to content, while the runs go through a sample office.
 * Tests steer single downloads through two shared objects: one delays or throws before a file is
 * asked for, the other names a path that breaks off after the answer. These objects and the map
 * outlive a test, so tests put back or clear what later ones rely on.
 */
import { expect, it, vi } from 'vitest'
import { NEVER } from '../../database/lastSync'
import { SaveSetting } from '../../database/settings'
import { documents } from '../../device/documents'
import { localName, storedPath, withoutFolders } from '../../device/storedFiles'
import { database } from '../../framework/dataAccess'
import { HttpFailure, NoConnection } from '../../framework/http'
import { isPicture, transfersOf } from './fileNames'
import { useSampleOffice } from '../../testing/sampleOffice'

/**
 * Path to content, one latin1 character per byte, so that binary files survive the way through a
 * string. It has to be hoisted because vitest lifts the mocks below above the imports, where an
 * ordinary constant would not be set yet.
 */
const folder = vi.hoisted(() => new Map<string, string>())
const broken = vi.hoisted(() => ({ path: '' }))
/** What happens to a file on its way. */
const road = vi.hoisted(() => ({ take: async (_path: string): Promise<void> => {} }))
vi.mock('../../device/files', () => ({
  readFile: async (path: string) =>
    folder.has(path) ? new File([Buffer.from(folder.get(path)!, 'latin1')], path) : undefined,
  saveFile: async (path: string, content: Blob) =>
    void folder.set(path, Buffer.from(await content.arrayBuffer()).toString('latin1')),
  // Tells whether there was anything to delete, which moveOwnPhoto hands on as its own result.
  remove: async (path: string) => folder.delete(path),
}))
vi.mock('../../framework/pause', () => ({ pause: async () => {} }))
// Without this the job would find no missing files, and the file sets would drop every row of
// cFile.
vi.mock('../../device/features', async (original) => ({ ...(await original<object>()), isAppLocal: () => true }))
vi.mock('../../device/transfer', async (original) => ({
  ...(await original<object>()),
  downloadFile: async (address: string, path: string) => {
    await road.take(path)
    const reply = await fetch(address)
    if (!reply.ok || path === broken.path) throw new Error('It broke off')
    // Four characters are enough to tell a PDF from a PNG, and they set a downloaded file apart
    // from one that was saved whole.
    folder.set(path, Buffer.from(await reply.arrayBuffer()).toString('latin1').slice(0, 4))
  },
}))

const { run, startDevice } = useSampleOffice()
const count = async (condition: string) => (await database.getData(`SELECT count(*) FROM ${condition}`)).rows[0][0]

it.each([
  [1, '90002.pdf'],
  // The merchandising edition fetches its files from the cloud.
  [2, 'tasks/T-1002.png'],
])('edition %i fetches pictures and documents, and what failed comes with the next run', async (edition, path) => {
  folder.clear()
  broken.path = path
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await startDevice(edition)
  expect(await run('Products', 'Catalog', 'Files', 'cTask')).toEqual([])
  // Leaves only a handful of pictures and the documents above 90000, so that the run stays short.
  await database.setData('DELETE FROM cFile WHERE cFileId BETWEEN 6 AND 90000')
  // The file that broke off is reported once, and the others arrive all the same. Its row keeps
  // SyncFlag -1, by which the next run finds it again.
  expect(await run('files')).toEqual([expect.stringContaining('gen_msg_5')])
  expect(new Set([...folder].filter(([name]) => name.endsWith('.png')).map(([, start]) => start))).toEqual(new Set(['\x89PNG']))
  expect(folder.get(storedPath('document', '90001.pdf'))).toBe('%PDF')
  expect(await count("cItem WHERE imageName = '1.png'")).toBe(1)
  expect(await count('cNote WHERE cNoteTypeId = 4')).toBe(2)

  broken.path = ''
  expect(await run('files')).toEqual([])
  expect(folder.has(path)).toBe(true)
  expect([await count('cFile WHERE SyncFlag <> 0'), await count('cTaskFile WHERE SyncFlag <> 0')]).toEqual([0, 0])
})

it('what the office sends anew is shown as it was until the newer one has come', async () => {
  folder.clear()
  await startDevice(2)
  await run('Products', 'Catalog', 'Files')
  await database.setData('DELETE FROM cFile WHERE cFileId BETWEEN 3 AND 90000')
  expect(await run('files')).toEqual([])
  documents.documentList = [...folder.keys()].map(withoutFolders)
  // With these times set back, the office sends the same files again although the device has them.
  await Promise.all(['lastCatalogSync', 'lastFileSync'].map((area) => SaveSetting(area, NEVER)))
  road.take = async () => { throw new NoConnection('No connection') }
  // The result is not looked at, since the line is down on purpose. What counts is that the rows
  // were stored before the files could follow.
  await run('Products', 'Catalog', 'Files', 'files')
  road.take = async () => {}
  documents.documentList = []
  const shown = async () => [
    await count("cFile WHERE nameFile = '90001.pdf'"), (await database.getData("SELECT imageName FROM cItem WHERE imageName <> '' ORDER BY 1")).rows.flat(),
  ]
  // Files 1 and 90001 are marked for fetching again, yet the document keeps the name it has on the
  // device and both products keep their pictures.
  expect([await shown(), await count('cFile WHERE SyncFlag = -1 AND cFileId IN (1, 90001)')]).toEqual([[1, ['1.png', '2.png']], 2])
})

it('a slow file holds up no other, and a drop of the line loses none', async () => {
  await run('Products', 'Catalog')
  const listed = Number(await count('cFile WHERE SyncFlag = -1'))
  folder.clear()
  const lost = new Set<string>()
  // Once more than half of the paths are there, six different ones fail a single time each. The
  // set of lost paths lets the second attempt through. The first picture waits for all others, its
  // own thumbnail included, so the run would get stuck if one slow file blocked the rest.
  road.take = async (path) => {
    // The first one comes last.
    if (path === storedPath('document', '1.png')) await vi.waitUntil(() => folder.size === 2 * listed - 1, 60_000)
    else if (folder.size > listed && lost.size < 6 && !lost.has(path)) {
      lost.add(path)
      throw new NoConnection('No connection')
    }
  }
  // Each listed file is a picture with a thumbnail, hence two paths for each row.
  expect([await run('files'), lost.size, folder.size]).toEqual([[], 6, 2 * listed])
  road.take = async () => {}
  expect(await count('cFile WHERE SyncFlag = -1')).toBe(0)
})

it('what has taken its time is not fetched again when the app is closed during the next file', async () => {
  await run('Products', 'Catalog')
  await database.setData('DELETE FROM cFile WHERE cFileId > 2')
  road.take = async (path) => {
    // File 2 goes on only when file 1 has been marked in the database. The first arrival is marked
    // at once, because the time of the last marking starts at 0. If marking waited for the end of
    // the run, this would time out and the run would report a failure.
    if (path === storedPath('document', '2.png')) await vi.waitUntil(async () => (await count('cFile WHERE SyncFlag = -1')) === 1, 3000)
  }
  expect(await run('files')).toEqual([])
  road.take = async () => {}
})

it('files that nobody sends end the run after three, and come with the next one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await run('Products', 'Catalog')
  folder.clear()
  road.take = async () => { throw new HttpFailure('No reply in time', 0, true) }
  // Two files are reported one by one, then the silence ends the run with a status. Notes, queued
  // behind them, adds no message of its own.
  expect(await run('files', 'Notes')).toEqual([expect.stringContaining('gen_msg_5'), expect.stringContaining('gen_msg_5'), 'Status: office_silent'])
  road.take = async () => {}
  expect(await run('files')).toEqual([])
})

it('a full device says so once, and keeps what still fits', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await run('Products', 'Catalog')
  await database.setData('DELETE FROM cFile WHERE cFileId > 20')
  folder.clear()
  road.take = async (path) => {
    if (!path.includes('20')) throw new DOMException('No room', 'QuotaExceededError')
  }
  // Many files find no room, but the job keeps the failure and throws it once after the last file.
  // That is why picture 20 still gets its turn.
  expect(await run('files')).toEqual([expect.stringContaining('err_full')])
  expect(folder.has(storedPath('document', '20.png'))).toBe(true)
  road.take = async () => {}
})

it('a device without documents has the forms of contracts, and still asks for all documents', async () => {
  folder.clear()
  expect(await run('Activity', 'cContract', 'ContractForms', 'files')).toEqual([])
  expect([...folder]).toEqual([[storedPath('document', '90201.pdf'), '%PDF']])
  // Contracts that were signed elsewhere can be amended here.
  expect(await run('ActivityAccount', 'ContractForms', 'files')).toEqual([])
  // Files arrive in no fixed order, so the names are sorted. The first is the form that the
  // earlier run brought.
  expect([...folder.keys()].toSorted().slice(1)).toEqual(['90202.pdf', '90203.pdf'].map((name) => storedPath('document', name)))
  expect(await run('Files')).toEqual([])
  expect(await count('cFile WHERE cFileTypeId > 1')).toBeGreaterThan(5)
})

it('a photo that was taken here, and comes back from the office, lies here once', async () => {
  const PHOTO = '\xff\xd8photo'
  folder.clear()
  const own = storedPath('photo', '5_17_2.jpg')
  folder.set(own, PHOTO)
  await database.setData(`INSERT INTO cFile (cFileId, cFileTypeId, cAccountId, nameFile, officeName, active, SyncFlag)
    VALUES (870, 3, 5, '5_17_2.jpg', '5_17_2.jpg', 1, -1)`)
  expect(await run('files')).toEqual([])
  // All seven characters are still there. A download would have kept four, so the photo was moved
  // and not fetched, and its old path is gone.
  expect([...folder]).toEqual([[storedPath('document', '870.jpg'), PHOTO]])
  expect(await count("cFile WHERE nameFile = '870.jpg' AND SyncFlag = 0")).toBe(1)
})

it('keeps files under names of its own', () => {
  const [{ path }] = transfersOf({ id: 1, name: '../../x\\y.png', cAccountId: 0, cItemId: 0, isTask: true })
  // Folders in a sent name never reach the path, and a document is named by its id with a plain
  // extension: "logo.JPEG" with id 870 becomes "870.jpg".
  expect([localName(870, 'logo.JPEG'), localName(12, 'a/b.P/DF'), path]).toEqual(['870.jpg', '12.pdf', 'tasks/y.png'])
  expect([isPicture('shelf.jpg', 0), isPicture('shelf.jpg', 5), isPicture('report.PDF.jpg', 0)]).toEqual([true, false, false])
})
