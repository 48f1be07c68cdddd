import { documents, findDamagedFiles, listDocuments } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { readFile } from '../../device/files'
import { storedPath } from '../../device/storedFiles'
import { DBScript } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { inform, Loading, LoadingDone, tell } from '../../ui'
import { showFile } from '../fileViewer/showFile'

const PATIENCE = 120_000

async function whileChecking<T>(work: () => Promise<T>): Promise<T> {
  Loading(Lang.trans('gen_msg_103'), PATIENCE)
  try {
    return await work()
  } finally {
    LoadingDone()
  }
}

/** What is on the device already, before a synchronisation fetches files. A desktop page keeps none. */
export async function getFiles(ofTasks = false): Promise<void> {
  if (isAppLocal()) await whileChecking(() => listDocuments(ofTasks))
}

/** The next synchronisation fetches these files again, except those that only this device has. */
async function fetchAgain(ids: number[]): Promise<void> {
  const script = new DBScript()
  for (const id of ids) {
    script.addStatement(sql`UPDATE cFile SET SyncFlag = -1 WHERE cFileId = ${id} AND SyncFlag IS NOT 1`)
  }
  if (ids.length) await script.executeSetDataScript()
}

/** A file's name begins with its id. */
const idsOf = (names: string[]): number[] => names.map((name) => Number.parseInt(name, 10)).filter((id) => id > 0)

/** `names` are joined by commas. */
export async function damagedFiles(names = ''): Promise<void> {
  const damaged = names.split(',').filter(Boolean)
  await fetchAgain(idsOf(damaged))
  await inform(damaged.length ? fill(Lang.trans('gen_msg_94'), damaged.length) : Lang.trans('Found 0 damaged files!'))
}

export const checkFiles = async (): Promise<void> => damagedFiles((await whileChecking(findDamagedFiles)).join(','))

/** A saved report can't be fetched again, only made anew. */
export async function missingFile(cFileId: number, name = '', why: Phrase = 'gen_msg_95'): Promise<void> {
  documents.documentList = documents.documentList.filter((known) => known !== name)
  if (name.includes('rpt')) return tell(Lang.trans('Error'), Lang.trans('gen_msg_96'))
  if (cFileId > 0) await fetchAgain([cFileId])
  await tell(Lang.trans('Error'), Lang.trans(why))
}

/** Before a page is shown that lacks some of its pictures. */
export async function missingPictures(names: string[]): Promise<void> {
  await fetchAgain(idsOf(names))
  await inform(Lang.trans('gen_msg_95'))
}

/** What the device lists of a downloaded file begins with the file's number. */
const numberOf = (path: string): number =>
  (path.startsWith(storedPath('photo')) ? 0 : Number.parseInt(nameOf(path), 10) || 0)
const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** Shows a stored file over whatever is open, or says why that can't be. */
export async function openFile(path: string, title = '', cFileId = numberOf(path)): Promise<void> {
  const file = path ? await readFile(path) : undefined
  const name = nameOf(path)
  if (!file) return missingFile(cFileId, name)
  await showFile(file, title || name, () => missingFile(cFileId, name, 'damaged_file'))
}
