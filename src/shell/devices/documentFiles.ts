import { documents, findDamagedFiles, listDocuments } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { displayFile } from '../../device/files'
import { DBScript } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { Loading, LoadingDone, tell } from '../../ui'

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

/** The next synchronisation fetches these files again. */
async function fetchAgain(ids: number[]): Promise<void> {
  const script = new DBScript()
  for (const id of ids) script.addStatement(sql`UPDATE cFile SET SyncFlag = -1 WHERE cFileId = ${id}`)
  if (ids.length) await script.executeSetDataScript()
}

/** `names` are joined by commas; a file's name begins with its id. */
export async function damagedFiles(names = ''): Promise<void> {
  const damaged = names.split(',').filter(Boolean)
  await fetchAgain(damaged.map((name) => Number.parseInt(name, 10)).filter((id) => id > 0))
  await tell(Lang.trans('Info'), damaged.length ? Lang.trans('gen_msg_94').replace('{}', String(damaged.length)) : 'Found 0 damaged files!')
}

export const checkFiles = async (): Promise<void> => damagedFiles((await whileChecking(findDamagedFiles)).join(','))

/** A saved report can't be fetched again, only made anew. */
export async function missingFile(id: string): Promise<void> {
  if (id.includes('rpt')) return tell(Lang.trans('Error'), Lang.trans('gen_msg_96'))
  await fetchAgain([Number.parseInt(id, 10)].filter((number) => number > 0))
  await tell(Lang.trans('Error'), Lang.trans('gen_msg_95'))
}

/** Shows a stored document, or says why it isn't there. */
export async function openFile(path: string): Promise<void> {
  if (await displayFile(path)) return
  const name = path.slice(path.lastIndexOf('/') + 1)
  documents.documentList = documents.documentList.filter((known) => known !== name)
  await missingFile(name)
}
