/*
 * Runs the photo commands through `handleRequest` against an in-memory database; only the removal
 * of files is replaced, by a list of the paths asked for. The tests check that each kind of owner
 * sees only its own photos, that saving again changes a photo instead of adding one, and that
 * numbers changed by a synchronisation don't break an open editor.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { useMemoryDatabase } from '../../testing/memoryDatabase'
import './photoData'
import type { PhotoOwner } from './screens'

/**
 * `vi.mock` is moved above the imports, so the list its factory uses has to be hoisted, too.
 * Nothing resets it between tests: the first ones empty it with `splice(0)`, and the last expects
 * it empty.
 */
const removed = vi.hoisted(() => [] as string[])
vi.mock('../../device/files', () => ({ remove: async (path: string) => removed.push(path) }))

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})

const photo = {
  cFileId: 0,
  title: 'Shelf',
  nameFile: '7_1.jpg',
  refNumber: '',
  note: '',
  fileDate: '2026-03-05T14:07:09+01:00',
}
const visit: PhotoOwner = { kind: 'activity', cAccountId: 7, Id: 31 }
const titles = async (owner: PhotoOwner) => (await handleRequest('getPhotos', owner)).map(({ title }) => title)

// Each pair differs in one respect: visit, question, task, kind, answer, or the visit of an audit
// answer.
it.each<[PhotoOwner, PhotoOwner]>([
  [visit, { ...visit, Id: 32 }],
  [
    { ...visit, refNumber: 12 },
    { ...visit, refNumber: 13 },
  ],
  [
    { kind: 'task', cAccountId: 7, Id: 5 },
    { kind: 'task', cAccountId: 7, Id: 6 },
  ],
  [
    { kind: 'taskDetail', cAccountId: 7, Id: 5 },
    { kind: 'task', cAccountId: 7, Id: 5 },
  ],
  [
    { kind: 'taskDetailTemp', cAccountId: 7, visit: 31, Id: 5, answer: 2 },
    { kind: 'taskDetailTemp', cAccountId: 7, visit: 31, Id: 5, answer: 3 },
  ],
  [
    { kind: 'taskDetailTemp', cAccountId: 7, visit: 31, Id: 5 },
    { kind: 'taskDetailTemp', cAccountId: 7, visit: 32, Id: 5 },
  ],
])("a photo of %o is nobody else's, hangs there once, and goes whole", async (owner, other) => {
  // A visit's photos are filtered by the owner's question, so the photo must carry the same number
  // to be found.
  const own = { ...photo, refNumber: String(owner.refNumber ?? '') }
  const cFileId = await handleRequest('saveFile', { owner, photo: own })
  await handleRequest('saveFile', { owner, photo: { ...own, cFileId, title: 'Left side' } })
  expect([cFileId < 0, await titles(owner), await titles(other)]).toEqual([true, ['Left side'], []])
  await handleRequest('deleteFile', { owner, photo: { ...own, cFileId } })
  expect([await titles(owner), removed.splice(0)]).toEqual([[], [expect.stringContaining('7_1.jpg')]])
})

it('a photo that went up while it was open stays one, and what is written on it from then on goes up, too', async () => {
  const cFileId = await handleRequest('saveFile', { owner: visit, photo: { ...photo, note: 'lft sde' } })
  // Plays a synchronisation: the rows get new numbers and cleared flags while the caller still
  // holds the negative number.
  await database.setData('UPDATE cFile SET cFileId = 900, cNoteId = 400, SyncFlag = 0')
  await database.setData('UPDATE cNote SET cNoteId = 400, SyncFlag = 0')
  const written = async (note: string) => {
    await handleRequest('saveFile', { owner: visit, photo: { ...photo, cFileId, note } })
    // The full join would also show a note that no file points to, so a single row with nulls
    // proves that the note is gone.
    return (await database.getData(`SELECT cFileId, cFile.SyncFlag, cNote.cNoteId, note, cNote.SyncFlag
      FROM cFile FULL JOIN cNote USING (cNoteId)`)).rows
  }
  expect(await written('left side')).toEqual([[900, 1, 400, 'left side', 1]])
  expect(await written('')).toEqual([[900, 1, null, null, null]])
  // The old negative number matches no row any more, so the photo and its file both stay.
  await handleRequest('deleteFile', { owner: visit, photo: { ...photo, cFileId } })
  expect([await titles(visit), removed]).toEqual([['Shelf'], []])
})
