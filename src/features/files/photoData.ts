import { iZOR } from '../../database/iZOR'
import { doneVCF } from '../../database/generalDataResult'
import { ownKey } from '../../database/ownKey'
import { GetSetting } from '../../database/settings'
import { remove } from '../../device/files'
import { fileType, storedPath } from '../../device/storedFiles'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'
import { getUniqueTime, GetRamdomNumber } from '../../framework/values'
import type { PhotoOwner } from './screens'

/** Photos of visits and tasks: a file each, and the record that goes to the office with it. */

export interface Photo {
  /** 0 before it is stored, below 0 until the office has it. */
  cFileId: number
  title: string
  nameFile: string
  refNumber: string
  /** Only photos of a visit have notes. */
  cNoteId: number | null
  note: string
  fileDate: string
}

/** Among the notes: one that belongs to a photo. */
const [PHOTO_NOTE, NOTE_GROUP] = [4, 2]
const TASK_PHOTO = 1

const isOfVisit = ({ kind }: PhotoOwner): boolean => kind === 'activity'

export const photoPath = (owner: PhotoOwner, nameFile: string): string =>
  storedPath(isOfVisit(owner) ? 'photo' : 'task', nameFile)

/** No two photos of a device have the same name. */
export function photoName(owner: PhotoOwner): string {
  const user = GetSetting(isOfVisit(owner) ? 'userId' : 'cUserDBId')
  return `${[owner.cAccountId, getUniqueTime(), ...(owner.refNumber ? [owner.refNumber] : []), user].join('_')}.jpg`
}

/** How photos hang on a task, on its lines, and on audit answers that have no task yet. */
const taskLinks = {
  task: {
    linked: ({ Id }: PhotoOwner) => sql`SELECT cTaskFileId FROM cTaskFileXref WHERE active = 1 AND cTaskId = ${Id}`,
    link: ({ Id }: PhotoOwner, photo: number) => sql`INSERT INTO cTaskFileXref (cTaskFileXrefId, cTaskFileId, cTaskId, active, insertDateTime, SyncFlag)
      VALUES (${ownKey('cTaskFileXref')}, ${photo}, ${Id}, 1, ${iZOR.now()}, 1)`,
  },
  taskDetail: {
    linked: ({ Id }: PhotoOwner) => sql`SELECT cTaskFileId FROM cTaskDetailFileXref WHERE active = 1 AND cTaskDetailId = ${Id}`,
    link: ({ Id }: PhotoOwner, photo: number) => sql`INSERT INTO cTaskDetailFileXref (cTaskDetailFileXrefId, cTaskFileId, cTaskDetailId, active, insertDateTime, SyncFlag)
      VALUES (${ownKey('cTaskDetailFileXref')}, ${photo}, ${Id}, 1, ${iZOR.now()}, 1)`,
  },
  taskDetailTemp: {
    linked: ({ Id, answer = 0 }: PhotoOwner) => sql`SELECT cTaskFileId FROM cTaskDetailTmp WHERE cActivityDetailId = ${Id} AND resultValue = ${answer}`,
    link: ({ Id, answer = 0 }: PhotoOwner, photo: number) => sql`INSERT INTO cTaskDetailTmp (cActivityDetailId, resultValue, cTaskFileId, insertDateTime)
      VALUES (${Id}, ${answer}, ${photo}, ${iZOR.now()})`,
  },
}

const ofVisit = ({ cAccountId, Id, refNumber }: PhotoOwner): Sql => sql`
  SELECT cFileId, title, nameFile, coalesce(refNumber, '') AS refNumber, cFile.cNoteId, coalesce(note, '') AS note, fileDate
  FROM cFile LEFT JOIN cNote USING (cNoteId)
  WHERE active = 1 AND cFileTypeId = ${fileType.photo} AND cFile.cAccountId = ${cAccountId}
    ${Id ? sql`AND AccountStartEndTimeId = ${Id}` : raw('')} ${refNumber ? sql`AND refNumber = ${String(refNumber)}` : raw('')}
  ORDER BY title`

const ofTask = (linked: Sql): Sql => sql`
  SELECT cTaskFileId AS cFileId, title, nameFile, coalesce(refNumber, '') AS refNumber, NULL AS cNoteId, '' AS note, insertDateTime AS fileDate
  FROM cTaskFile WHERE active = 1 AND cTaskFileId IN (${linked}) ORDER BY title`

async function getPhotosBCF(owner: PhotoOwner): Promise<QueryResult> {
  return database.getData(owner.kind === 'activity' ? ofVisit(owner) : ofTask(taskLinks[owner.kind].linked(owner)))
}

interface SavedPhoto {
  owner: PhotoOwner
  photo: Photo
}

/** A synchronisation may have given the photo the office's number meanwhile. Its name stays. */
const stored = (table: 'cFile' | 'cTaskFile', column: string, { nameFile }: Photo, otherwise: number): Sql =>
  sql`coalesce((SELECT ${raw(column)} FROM ${raw(table)} WHERE nameFile = ${nameFile}), ${otherwise})`

function storeVisitPhoto({ cAccountId, Id }: PhotoOwner, newId: number, photo: Photo): Sql[] {
  const { title, nameFile, refNumber, cNoteId, note, fileDate } = photo
  const SyncFlag = stored('cFile', 'SyncFlag', photo, 1)
  const noteId = note ? cNoteId || GetRamdomNumber() : null
  return [
    note
      ? sql`INSERT OR REPLACE INTO cNote (cNoteId, cNoteGroupId, cAccountId, note, cNoteTypeId, noteDate, SyncFlag)
          VALUES (${noteId}, ${NOTE_GROUP}, ${cAccountId}, ${note}, ${PHOTO_NOTE}, ${iZOR.now()}, ${SyncFlag})`
      : sql`DELETE FROM cNote WHERE cNoteId = ${cNoteId}`,
    sql`INSERT OR REPLACE INTO cFile (cFileId, cFileTypeId, cAccountId, title, nameFile, refNumber, cNoteId, fileDate, AccountStartEndTimeId, active, SyncFlag)
      VALUES (${stored('cFile', 'cFileId', photo, newId)}, ${fileType.photo}, ${cAccountId}, ${title}, ${nameFile}, ${refNumber}, ${noteId}, ${fileDate}, ${Id}, 1, ${SyncFlag})`,
  ]
}

function storeTaskPhoto(owner: PhotoOwner, newId: number, photo: Photo): Sql[] {
  if (owner.kind === 'activity') return []
  const { cFileId, title, nameFile, refNumber } = photo
  return [
    sql`INSERT OR REPLACE INTO cTaskFile (cTaskFileId, cTaskFileTypeId, cAccountId, title, nameFile, refNumber, active, insertDateTime, SyncFlag)
      VALUES (${stored('cTaskFile', 'cTaskFileId', photo, newId)}, ${TASK_PHOTO}, ${owner.cAccountId}, ${title}, ${nameFile}, ${refNumber}, 1, ${iZOR.now()}, 1)`,
    ...(cFileId ? [] : [taskLinks[owner.kind].link(owner, newId)]),
  ]
}

async function run(statements: Sql[]): Promise<void> {
  const script = new DBScript()
  for (const statement of statements) script.addStatement(statement)
  await script.executeSetDataScript()
}

async function saveFileBCF({ owner, photo }: SavedPhoto): Promise<number> {
  const cFileId = photo.cFileId || -GetRamdomNumber()
  await run(isOfVisit(owner) ? storeVisitPhoto(owner, cFileId, photo) : storeTaskPhoto(owner, cFileId, photo))
  return cFileId
}

async function deleteFileBCF({ owner, photo: { cFileId, nameFile } }: SavedPhoto): Promise<void> {
  const [table, ...linked] = isOfVisit(owner) ? ['cFile'] : ['cTaskFile', 'cTaskFileXref', 'cTaskDetailFileXref', 'cTaskDetailTmp']
  await run([
    ...(isOfVisit(owner) ? [sql`DELETE FROM cNote WHERE cNoteId = (SELECT cNoteId FROM cFile WHERE cFileId = ${cFileId})`] : []),
    ...[...linked, table].map((name) => sql`DELETE FROM ${raw(name)} WHERE ${raw(isOfVisit(owner) ? 'cFileId' : 'cTaskFileId')} = ${cFileId}`),
  ])
  // The office may have taken it meanwhile, under another number: then it stays.
  const { rows } = await database.getData(sql`SELECT 1 FROM ${raw(table)} WHERE nameFile = ${nameFile}`)
  if (!rows.length) await remove(photoPath(owner, nameFile))
}

/** What a visit that is deleted takes along: the photos that the office doesn't have. Their files go once the statements are committed. */
export async function photoDeletion(visit: number): Promise<{ statements: Sql[]; removeFiles: () => Promise<void> }> {
  const photos = sql`cFileTypeId = ${fileType.photo} AND cFileId < 0 AND AccountStartEndTimeId = ${visit}`
  const { rows } = await database.getData(sql`SELECT nameFile FROM cFile WHERE ${photos}`)
  return {
    statements: [sql`DELETE FROM cNote WHERE cNoteId IN (SELECT cNoteId FROM cFile WHERE ${photos})`, sql`DELETE FROM cFile WHERE ${photos}`],
    removeFiles: async () => void (await Promise.all(rows.map(([name]) => remove(storedPath('photo', String(name)))))),
  }
}

const photoCommands = {
  getPhotos: command([getPhotosBCF], ([found]: [QueryResult]): Photo[] => found.records()),
  saveFile: command([saveFileBCF], ([cFileId]: [number]): number => cFileId),
  deleteFile: command([deleteFileBCF], doneVCF),
}

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof photoCommands> {} }
registerCommands(photoCommands)
