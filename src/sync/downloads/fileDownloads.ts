import { isReadable } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { readFile, remove, saveFile } from '../../device/files'
import { localName, storedPath } from '../../device/storedFiles'
import { downloadFile } from '../../device/transfer'
import { database, DBScript } from '../../framework/dataAccess'
import { logError } from '../../framework/nativeMessages'
import { severalAtOnce } from '../../framework/severalAtOnce'
import { Lang, withColon } from '../../lang/lang'
import { acrossDrops, ConnectionLost, noteAnswer } from '../acrossDrops'
import { addJob } from '../syncQueue'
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

/** So many are always under way: small files take longer to ask for than to arrive. */
const AT_ONCE = 6
/** In milliseconds. A transaction for each of many small files would take longer than the files. */
const MARKED_EVERY = 1000
/** In milliseconds: so long may nothing be heard of a file. */
const PATIENCE = 60_000

/** Every file that is listed and not here: new ones, and those that failed before. */
async function missingFiles(): Promise<ListedFile[]> {
  if (!isAppLocal()) return []
  const { rows } = await database.getData(listed)
  return rows.map(([id, name, cAccountId, cItemId, isTask]) => ({
    id: Number(id), name: String(name), cAccountId: Number(cAccountId), cItemId: Number(cItemId), isTask: isTask === 1,
  }))
}

/** Once they are there, their products show them. */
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

const isFull = (failure: unknown): boolean => failure instanceof DOMException && failure.name === 'QuotaExceededError'

/** False when the file didn't arrive. One that finds no room rejects. */
async function fetchFile(file: ListedFile, signal: AbortSignal): Promise<boolean> {
  const options = { signal, timeout: PATIENCE, onProgress: syncRun.heard }
  try {
    if (await moveOwnPhoto(file)) return true
    await Promise.all(transfersOf(file).map(({ address, path }) =>
      acrossDrops(() => downloadFile(address, path, options))))
    noteAnswer()
    return !signal.aborted
  } catch (caught) {
    const failure = noteAnswer(caught)
    if (failure instanceof ConnectionLost || isFull(failure)) throw failure
    if (signal.aborted) return false
    logError(failure)
    const status = `${Lang.label('Status')} ${Lang.trans('gen_msg_5')}`
    syncRun.fail(`${withColon('Id')} ${file.id} - ${Lang.label('File')} ${file.name} - ${status}`)
    return false
  }
}

async function fetchFiles(_: unknown, signal: AbortSignal): Promise<void> {
  const files = await missingFiles()
  if (!files.length) return
  syncRun.header(Lang.trans('Downloading'))
  let begun = 0
  const arrived: ListedFile[] = []
  let marked = 0
  let lackOfRoom: unknown
  try {
    await severalAtOnce(files, { count: AT_ONCE, calledOff: syncRun.endedBy(signal) }, async (file, end) => {
      syncRun.progress(`${Lang.trans('File')} ${++begun} ${Lang.trans('of')} ${files.length}`)
      // A smaller one may still fit.
      const isHere = await fetchFile(file, end).catch((failure) => {
        if (!isFull(failure)) throw failure
        lackOfRoom = failure
      })
      if (isHere) arrived.push(file)
      if (!arrived.length || Date.now() - marked < MARKED_EVERY) return
      marked = Date.now()
      await markFetched(arrived.splice(0))
    })
  } finally {
    await markFetched(arrived.splice(0))
  }
  if (lackOfRoom) throw lackOfRoom
}

addJob('files', fetchFiles, 5)
