import type { LastSync } from '../../database/lastSync'
import { iZOR } from '../../database/iZOR'
import { session } from '../../database/state'
import { documents } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { localName, withoutFolders } from '../../device/storedFiles'
import type { DBScript } from '../../framework/dataAccess'
import type { Phrase } from '../../lang/lang'
import type { Row } from '../protocol'
import { syncRun } from '../syncRun'
import { transfersOf } from './fileNames'
import { always, emptyIsNull, notSent, setsOf, type SetOf, type Source } from './setForm'

/** Listed, and still to be fetched. */
export const TO_FETCH = -1

/** A new database finds the files of the one before it. */
const findsFiles = (): boolean => (session.syncFlag === -1 || syncRun.isDBRefresh) && !syncRun.fetchesFilesAgain

/** The folder that was looked at last: thousands of rows ask for its names. */
let folder = { list: [] as string[], names: new Set<string>() }
function isHere(list: string[], name: string): boolean {
  if (folder.list !== list) folder = { list, names: new Set(list) }
  return folder.names.has(name)
}

const ownName = ({ Id, n }: Row): string => localName(Number(Id), String(n))
/** What lies here can be opened until the newer one has come. */
const nameNow = (row: Row): Row[string] => (isHere(documents.documentList, ownName(row)) ? ownName(row) : row.n)
/** A picture without its thumbnail comes again. */
const isDocumentHere = ({ Id, n, aId, iId }: Row): boolean =>
  findsFiles() && transfersOf({ id: Number(Id), name: String(n), cAccountId: Number(aId), cItemId: Number(iId) })
    .every(({ path }) => isHere(documents.documentList, withoutFolders(path)))
const isTaskFileHere = (row: Row): boolean =>
  findsFiles() && isHere(documents.documentListTask, withoutFolders(String(row.n)))
const fetchUnless = (isThere: (row: Row) => boolean): Source =>
  (row) => (isThere(row) || Number(row.a) !== 1 ? 0 : TO_FETCH)

/** The caption of a file is a note of its own. One that was changed here stays until it has gone up. */
function storeCaptions(script: DBScript, rows: Row[]): void {
  const captions = rows.filter(({ nId }) => Number(nId) > 0)
  const [written, emptied] = [captions.filter(({ nt }) => nt), captions.filter(({ nt }) => !nt)]
  script.addRows(
    `INSERT OR REPLACE INTO cNote (cNoteId, cNoteGroupId, cAccountId, note, cNoteTypeId, noteDate, SyncFlag)
      SELECT ?1, 2, 0, ?2, 4, ?3, 0 WHERE NOT EXISTS (SELECT 1 FROM cNote WHERE cNoteId = ?1 AND SyncFlag IN (1, -1))`,
    written.map(({ nId, nt }) => [Number(nId), String(nt), iZOR.now()]),
  )
  script.addRows(
    'DELETE FROM cNote WHERE cNoteId = ? AND coalesce(SyncFlag, 0) NOT IN (1, -1)',
    emptied.map(({ nId }) => [Number(nId)]),
  )
}

/** Products no longer show a picture that the office has withdrawn. */
function withdrawPictures(script: DBScript, rows: Row[]): void {
  const withdrawn = rows.filter(({ a, iId }) => Number(a) !== 1 && Number(iId) > 0)
  script.addRows('UPDATE cItem SET imageName = NULL WHERE cItemId = ? AND imageName = ?', withdrawn.map((row) => [
    Number(row.iId), ownName(row),
  ]))
}

const listedFiles = (area: LastSync, log: Phrase): SetOf<'cFile'> => ({
  table: 'cFile', area, log: [log],
  // A desktop page keeps no files.
  select: ({ Result }) => (isAppLocal() ? Result.filter(({ fId }) => Number(fId) > 0) : []),
  columns: {
    cFileId: 'Id', cFileTypeId: 'fId', cAccountId: 'aId', title: 'tl',
    nameFile: nameNow, refNumber: emptyIsNull('rf'), cNoteId: emptyIsNull('nId'), active: 'a',
    SyncFlag: fetchUnless(isDocumentHere),
    // Kept under another name, it is asked for under its own when it has to come again.
    officeName: 'n', fileDate: notSent, AccountStartEndTimeId: notSent, container: notSent,
  },
  after: (script, { set }) => {
    storeCaptions(script, set.Result)
    withdrawPictures(script, set.Result)
  },
})

/** Pictures and documents of the company, and the files of tasks. They are fetched after the other downloads. */
export const fileSets = setsOf({
  cFile: listedFiles('lastCatalogSync', 'gen_msg_69'),
  cFiles: listedFiles('lastFileSync', 'Saving Documents'),
  cItemFileXref: {
    table: 'cItemFileXref', area: 'lastCatalogSync', log: ['Saving Catalog Xref'], keeps: [],
    columns: {
      cItemFileXrefId: 'Id', cItemId: 'iId', cFileId: 'fId', isPrimary: 'p', active: 'a', SyncFlag: always(1),
    },
  },
  cTask9: {
    table: 'cTaskFile', area: 'lastTaskSync', log: ['gen_msg_142', 10],
    columns: {
      cTaskFileId: 'Id', cTaskFileTypeId: notSent, cAccountId: 'aId', title: 't',
      nameFile: (row) => withoutFolders(String(row.n)), refNumber: 'r', modifyDateTime: notSent,
      insertDateTime: 'idt', active: 'a', SyncFlag: fetchUnless(isTaskFileHere),
    },
  },
})
