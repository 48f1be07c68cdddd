/*
 * Reads, stores and deletes photo records in the local database and settles what their files are
 * called. A visit's photo is a cFile row with its note in cNote; a task's photo is a cTaskFile
 * row, tied to its owner by a link that `taskLinks` chooses by kind. The commands registered at
 * the end build the statements and run them as one script. A new record gets a negative number
 * that may be replaced later, so `nameFile` is what later saves find the row by. The caller writes
 * the file before `saveFile`; `deleteFile` removes it after the record.
 */
import { noteType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { upsert } from '../../database/rows'
import { GetSetting } from '../../database/settings'
import { remove } from '../../device/files'
import { fileType, pathOfFile, storedPath } from '../../device/storedFiles'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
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
  note: string
  /**
   * For task photos `ofTask` fills it from insertDateTime.
   */
  fileDate: string
}

const NOTE_GROUP = 2
const TASK_PHOTO = 1

/**
 * Every other kind belongs to a task and goes through `taskLinks`.
 */
const isOfVisit = ({ kind }: PhotoOwner): boolean => kind === 'activity'

export const photoPath = (owner: PhotoOwner, { cFileId, nameFile }: Pick<Photo, 'cFileId' | 'nameFile'>): string =>
  isOfVisit(owner) ? pathOfFile({ cFileId, cFileTypeId: fileType.photo, nameFile }) : storedPath('task', nameFile)

/** No two photos of a device have the same name. */
export function photoName(owner: PhotoOwner): string {
  // Account 7 and question 12 give `7_<time>_12_<user>.jpg`; without a question that part is left
  // out.
  const user = GetSetting(isOfVisit(owner) ? 'userId' : 'cUserDBId')
  return `${[owner.cAccountId, getUniqueTime(), ...(owner.refNumber ? [owner.refNumber] : []), user].join('_')}.jpg`
}

/** What says that a photo hangs on a task or on one of its lines. */
function linkedBy(table: 'cTaskFileXref' | 'cTaskDetailFileXref', owner: 'cTaskId' | 'cTaskDetailId') {
  // `linked` selects the photos of an owner and `link` adds one to it. Table and column names go
  // into the statement as raw text, so they have to stay fixed names like those the parameter
  // types admit.
  return {
    linked: ({ Id }: PhotoOwner): Sql =>
      sql`SELECT cTaskFileId FROM ${raw(table)} WHERE active = 1 AND ${raw(owner)} = ${Id}`,
    link: ({ Id }: PhotoOwner, cTaskFileId: number): Sql => upsert(table, {
      [`${table}Id`]: ownKey(table), cTaskFileId, [owner]: Id, active: 1, insertDateTime: iZOR.now(), SyncFlag: 1,
    }),
  }
}

/**
 * Indexed by `owner.kind`: a new kind of task owner needs an entry here with both functions.
 */
const taskLinks = {
  task: linkedBy('cTaskFileXref', 'cTaskId'),
  taskDetail: linkedBy('cTaskDetailFileXref', 'cTaskDetailId'),
  /** Audit answers that have no task yet. */
  taskDetailTemp: {
    // The defaults must equal those in `link`: a photo stored without an answer is kept under 0
    // and looked for under 0.
    linked: ({ visit = 0, Id, answer = 0 }: PhotoOwner): Sql => sql`SELECT cTaskFileId FROM cTaskDetailTmp
      WHERE cAccountStartEndTimeId = ${visit} AND cActivityDetailId = ${Id} AND resultValue = ${answer}`,
    link: ({ visit = 0, Id, answer = 0 }: PhotoOwner, cTaskFileId: number): Sql =>
      upsert('cTaskDetailTmp', {
        cAccountStartEndTimeId: visit, cActivityDetailId: Id, resultValue: answer, cTaskFileId,
        insertDateTime: iZOR.now(),
      }),
  },
}

/**
 * An `Id` of 0 or no question drops that condition, so the result widens to the whole account or
 * the whole visit.
 */
function ofVisit({ cAccountId, Id, refNumber }: PhotoOwner): Sql {
  const visit = Id ? sql`AND AccountStartEndTimeId = ${Id}` : raw('')
  const question = refNumber ? sql`AND refNumber = ${String(refNumber)}` : raw('')
  // The left join keeps photos without a note, and `coalesce` turns their nulls into the empty
  // strings that `Photo` promises.
  return sql`
    SELECT cFileId, title, nameFile, coalesce(refNumber, '') AS refNumber, coalesce(note, '') AS note, fileDate
    FROM cFile LEFT JOIN cNote USING (cNoteId)
    WHERE active = 1 AND cFileTypeId = ${fileType.photo} AND cFile.cAccountId = ${cAccountId} ${visit} ${question}
    ORDER BY title`
}

/**
 * The aliases give task photos the same columns as `ofVisit`, so both become `Photo` records.
 */
const ofTask = (linked: Sql): Sql => sql`
  SELECT cTaskFileId AS cFileId, title, nameFile, coalesce(refNumber, '') AS refNumber, '' AS note,
    insertDateTime AS fileDate
  FROM cTaskFile WHERE active = 1 AND cTaskFileId IN (${linked}) ORDER BY title`

async function getPhotosBCF(owner: PhotoOwner): Promise<QueryResult> {
  return database.getData(owner.kind === 'activity' ? ofVisit(owner) : ofTask(taskLinks[owner.kind].linked(owner)))
}

interface SavedPhoto {
  owner: PhotoOwner
  photo: Photo
}

/** A synchronisation may have given the photo and its note the office's numbers meanwhile. The file's name stays. */
const stored = (table: 'cFile' | 'cTaskFile', column: string, { nameFile }: Photo, otherwise: number | null): Sql =>
  sql`coalesce((SELECT ${raw(column)} FROM ${raw(table)} WHERE nameFile = ${nameFile}), ${otherwise})`

function storeVisitPhoto({ cAccountId, Id }: PhotoOwner, newId: number, photo: Photo): Sql[] {
  const { title, nameFile, refNumber, note, fileDate } = photo
  // A piece of SQL, looked up anew in each statement that contains it. The random number is drawn
  // once, here, so a first note and its file agree on it.
  const cNoteId = stored('cFile', 'cNoteId', photo, note ? GetRamdomNumber() : null)
  const written = {
    cNoteId, cNoteGroupId: NOTE_GROUP, cAccountId, note, cNoteTypeId: noteType.file, noteDate: iZOR.now(), SyncFlag: 1,
  }
  // The note comes first: an emptied one is found through the cFile row, which the second
  // statement then sets to null. The number is looked up by name as well: if -5 has become 900
  // meanwhile, row 900 is updated and no second row is made under -5.
  return [
    note ? upsert('cNote', written) : sql`DELETE FROM cNote WHERE cNoteId = ${cNoteId}`,
    upsert('cFile', {
      cFileId: stored('cFile', 'cFileId', photo, newId), cFileTypeId: fileType.photo, cAccountId, title, nameFile,
      refNumber, cNoteId: note ? cNoteId : null, fileDate, AccountStartEndTimeId: Id, active: 1, SyncFlag: 1,
    }),
  ]
}

function storeTaskPhoto(owner: PhotoOwner, newId: number, photo: Photo): Sql[] {
  // `saveFileBCF` doesn't come here with a visit; the check narrows `kind` to the keys of
  // `taskLinks`.
  if (owner.kind === 'activity') return []
  const { cFileId, title, nameFile, refNumber } = photo
  // Only the first save, with `cFileId` still 0, adds a link; a later one would hang the photo
  // there again.
  return [
    upsert('cTaskFile', {
      cTaskFileId: stored('cTaskFile', 'cTaskFileId', photo, newId), cTaskFileTypeId: TASK_PHOTO,
      cAccountId: owner.cAccountId, title, nameFile, refNumber, active: 1, insertDateTime: iZOR.now(), SyncFlag: 1,
    }),
    ...(cFileId ? [] : [taskLinks[owner.kind].link(owner, newId)]),
  ]
}

async function run(statements: Sql[]): Promise<void> {
  await new DBScript().addStatements(statements).executeSetDataScript()
}

async function saveFileBCF({ owner, photo }: SavedPhoto): Promise<number> {
  // 0 gets a new negative number; any other is kept and returned, even if the row has another by
  // now.
  const cFileId = photo.cFileId || -GetRamdomNumber()
  await run(isOfVisit(owner) ? storeVisitPhoto(owner, cFileId, photo) : storeTaskPhoto(owner, cFileId, photo))
  return cFileId
}

async function deleteFileBCF({ owner, photo }: SavedPhoto): Promise<void> {
  const { cFileId, nameFile } = photo
  // The first entry is the key column. The table of the photo itself has to stay last, since the
  // check for a remaining row uses `tables.at(-1)`.
  const [key, ...tables] = isOfVisit(owner)
    ? ['cFileId', 'cFile']
    : ['cTaskFileId', 'cTaskFileXref', 'cTaskDetailFileXref', 'cTaskDetailTmp', 'cTaskFile']
  // The note goes before the cFile row that leads to it. For a task the comparison is with null,
  // which matches nothing, so no note is touched.
  await run([
    sql`DELETE FROM cNote WHERE cNoteId = (
      SELECT cNoteId FROM cFile WHERE cFileId = ${isOfVisit(owner) ? cFileId : null})`,
    ...tables.map((table) => sql`DELETE FROM ${raw(table)} WHERE ${raw(key)} = ${cFileId}`),
  ])
  // The office may have taken it meanwhile, under another number: then it stays.
  const { rows } = await database.getData(sql`SELECT 1 FROM ${raw(tables.at(-1)!)} WHERE nameFile = ${nameFile}`)
  if (!rows.length) await remove(photoPath(owner, photo))
}

/**
 * What a visit that is deleted takes along: the photos that the office doesn't have. Their files go once the statements
 * are committed.
 */
export async function photoDeletion(visit: number): Promise<{ statements: Sql[]; removeFiles: () => Promise<void> }> {
  const photos = sql`cFileTypeId = ${fileType.photo} AND cFileId < 0 AND AccountStartEndTimeId = ${visit}`
  // The names are read now, because the rows are gone by the time `removeFiles` runs.
  const { rows } = await database.getData(sql`SELECT nameFile FROM cFile WHERE ${photos}`)
  return {
    statements: [
      sql`DELETE FROM cNote WHERE cNoteId IN (SELECT cNoteId FROM cFile WHERE ${photos})`,
      sql`DELETE FROM cFile WHERE ${photos}`,
    ],
    removeFiles: async () => void (await Promise.all(rows.map(([name]) => remove(storedPath('photo', String(name)))))),
  }
}

/**
 * What the first functions return reaches the last one as a tuple. `records` makes objects of the
 * rows, so the column names in the queries must match the fields of `Photo`.
 */
const photoCommands = registerCommands({
  getPhotos: command([getPhotosBCF], ([found]: [QueryResult]): Photo[] => found.records()),
  saveFile: command([saveFileBCF], ([cFileId]: [number]): number => cFileId),
  deleteFile: command([deleteFileBCF], doneVCF),
})

/**
 * Merges these commands into the shared interface, so that `handleRequest` knows their parameters
 * and results.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof photoCommands> {}
}
