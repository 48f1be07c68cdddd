import { isReadable } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { readFile, remove, saveFile } from '../../device/files'
import { localName, storedPath } from '../../device/storedFiles'
import { downloadFile } from '../../device/transfer'
import { database, DBScript } from '../../framework/dataAccess'
import { logError } from '../../framework/nativeMessages'
import { Lang } from '../../lang/lang'
import { addJob, QueueSync } from '../syncQueue'
import { syncRun } from '../syncRun'
import { transfersOf, type ListedFile } from './fileNames'
import { TO_FETCH } from './fileSets'

/** With the product that a picture shows first of all. */
const listed = `
  SELECT cFile.cFileId, coalesce(officeName, nameFile), cAccountId, coalesce(cItemId, 0), 0, max(isPrimary)
  FROM cFile LEFT JOIN cItemFileXref ON cItemFileXref.cFileId = cFile.cFileId AND cItemFileXref.active = 1
  WHERE cFile.SyncFlag = ${TO_FETCH} AND cFile.active = 1 GROUP BY cFile.cFileId
  UNION ALL
  SELECT cTaskFileId, nameFile, cAccountId, 0, 1, 0 FROM cTaskFile WHERE SyncFlag = ${TO_FETCH} AND active = 1`

/** Small files take longer to ask for than to arrive. */
const AT_ONCE = 6

interface Files {
  files: ListedFile[]
  /** How far the run is with them. */
  place: string
  /** Other jobs may run before. */
  isFirst: boolean
}

/** Queues every file that is listed and not here: new ones, and those that failed before. */
async function queueFiles(): Promise<void> {
  if (!isAppLocal()) return
  const { rows } = await database.getData(listed)
  const files = rows.map(([id, name, cAccountId, cItemId, isTask]): ListedFile => ({
    id: Number(id), name: String(name), cAccountId: Number(cAccountId), cItemId: Number(cItemId), isTask: isTask === 1,
  }))
  for (let first = 0; first < files.length; first += AT_ONCE) {
    const end = Math.min(first + AT_ONCE, files.length)
    const some: Files = {
      files: files.slice(first, end), place: `${end} ${Lang.trans('of')} ${files.length}`, isFirst: first === 0,
    }
    QueueSync('download', some)
  }
}

/** Once they are there, their products show them. A transaction for each would take longer than the files. */
async function markFetched(files: ListedFile[]): Promise<void> {
  const script = new DBScript()
  for (const { id, name, isTask } of files) {
    if (isTask) {
      script.addStatement('UPDATE cTaskFile SET SyncFlag = 0 WHERE cTaskFileId = ?', [id])
      continue
    }
    script.addStatement('UPDATE cFile SET nameFile = ?, SyncFlag = 0 WHERE cFileId = ?', [localName(id, name), id])
    script.addStatement(
      `UPDATE cItem SET imageName = ?
        WHERE cItemId IN (SELECT cItemId FROM cItemFileXref WHERE cFileId = ? AND isPrimary = 1 AND active = 1)`,
      [localName(id, name), id],
    )
  }
  await script.executeSetDataScript()
}

/** A photo that was taken here and comes back moves to the office's documents: fetched, it would lie here twice. */
async function moveOwnPhoto({ id, name, cAccountId, isTask }: ListedFile): Promise<boolean> {
  // Only customers have photos: thousands of products would be looked for in vain.
  if (isTask || !cAccountId) return false
  const own = storedPath('photo', name)
  const photo = await readFile(own)
  if (!photo || !(await isReadable(photo, name))) return false
  await saveFile(storedPath('document', localName(id, name)), photo)
  return remove(own)
}

/** False when the file didn't arrive. */
async function fetchFile(file: ListedFile, signal: AbortSignal): Promise<boolean> {
  try {
    if (await moveOwnPhoto(file)) return true
    const options = { signal: syncRun.endedBy(signal), onProgress: syncRun.heard }
    await Promise.all(transfersOf(file).map(({ address, path }) => downloadFile(address, path, options)))
    signal.throwIfAborted()
    return true
  } catch (failure) {
    if (syncRun.end.signal.aborted) return false
    logError(failure)
    syncRun.fail(
      `Id: ${file.id} - ${Lang.trans('File')}: ${file.name} - ${Lang.trans('Status')}: ${Lang.trans('gen_msg_5')}`,
    )
    return false
  }
}

async function fetchFiles(param: unknown, signal: AbortSignal): Promise<void> {
  const { files, place, isFirst } = param as Files
  if (isFirst) syncRun.header(Lang.trans('Downloading'))
  syncRun.progress(`${Lang.trans('File')} ${place}`)
  const arrived = await Promise.all(files.map((file) => fetchFile(file, signal)))
  await markFetched(files.filter((_, index) => arrived[index]))
}

addJob('files', queueFiles)
addJob('download', fetchFiles, 2 * AT_ONCE)
