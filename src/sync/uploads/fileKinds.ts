/*
 * Describes how files, contract numbers and the links between them go up to the office. A file
 * takes the text of its caption along, and the answer can bring an id for that caption. A link
 * needs positive ids of both its file and its number, so `kinds` queues those two ahead of it.
 */
import { activityType } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { fileType, pathOfFile } from '../../device/storedFiles'
import { sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { renumber } from './chain'
import { columns, leftOut, uploadKind, waiting } from './uploadKind'

export const refusedFile = { '-2': 'File not Sent', other: 'Data Error' } as const

const file = uploadKind({
  title: 'syncFile', isNumbered: true, announced: true, done: 'Sent', table: 'cFile', key: 'cFileId',
  pending: `${waiting} AND nameFile <> ''`,
  listing: {
    TypeId: 3, type: 'cFileTypeId', typeName: (type) => Lang.trans(type === fileType.photo ? 'Picture' : 'File'),
    name2: 'nameFile', date: 'fileDate',
  },
  request: 'newFile', form: { root: 'DatasetFile' }, seconds: 30, minutes: 2,
  fields: {
    ...columns(
      'cFileId', 'cFileTypeId', 'cAccountId', 'title', 'nameFile', 'refNumber', 'cNoteId', 'fileDate',
      'AccountStartEndTimeId', 'active', 'SyncFlag',
    ),
    note: '(SELECT note FROM cNote WHERE cNote.cNoteId = cFile.cNoteId)', ...leftOut('container', 'officeName'),
  },
  // Only null gets today's date, the first ten characters of `now()`; an empty string goes up as
  // it is.
  shape: (row) => ({ ...row, fileDate: row.fileDate ?? iZOR.now().slice(0, 10) }),
  // `pending` lets no null or empty `nameFile` through, so `String` can't turn a missing name into
  // 'null' here.
  file: ({ cFileId, cFileTypeId, nameFile }) =>
    ({
      path: pathOfFile({ cFileId: Number(cFileId), cFileTypeId: Number(cFileTypeId), nameFile: String(nameFile) }),
      isTask: false,
    }),
  refusals: refusedFile,
  references: [['cContractFileXref', 'cFileId']],
  // With caption -7 and `nId` 52, the file points to 52, the flag is cleared under -7, and only
  // then does -7 become 52: afterwards the old id would match no row. Without a caption the second
  // update compares with NULL and changes nothing.
  alsoChanges: ({ id, row }, answer) => {
    const [caption, nId] = [Number(row.cNoteId), Number(answer.nId)]
    return [
      sql`UPDATE cFile SET cNoteId = ${nId || null} WHERE cFileId = ${id}`,
      sql`UPDATE cNote SET SyncFlag = 0 WHERE cNoteId = ${caption || null}`,
      // Captions made here may have positive ids, too.
      ...(nId && caption && caption !== nId ? renumber({ table: 'cNote', key: 'cNoteId' }, caption, nId) : []),
    ]
  },
})

/**
 * Numbers of up to 20 characters go up unchanged, and the replacement for longer ones isn't
 * stored. `miscId` refers to a contract number only in results of the contract type.
 */
const contractNumber = uploadKind({
  title: 'Contract #', announced: true, done: 'Synchronized', table: 'cContractNumber', key: 'cContractNumberId',
  pending: waiting, request: 'syncContractNumber', form: 'record',
  fields: {
    ...columns('cContractNumberId', 'cContractId'),
    number: "CASE WHEN length(number) > 20 THEN '9999-0000' ELSE number END", ...columns('active'),
  },
  references: [
    ['cContractFileXref', 'cContractNumberId'],
    ['cActivityResult', 'miscId', `cActivityTypeId = ${activityType.contract}`],
  ],
})

/**
 * Number 12 with file -3 waits, and so does a null id, which counts as 0. A null account fails the
 * length test as well, so it is also taken from the file.
 */
const contractFile = uploadKind({
  title: 'Contract', announced: true, done: 'Synchronized', table: 'cContractFileXref',
  key: 'cContractFileXrefId', pending: waiting,
  waits: 'NOT (coalesce(cContractNumberId, 0) > 0 AND coalesce(cFileId, 0) > 0)', request: 'syncContractFileXref',
  form: 'record',
  fields: {
    ...columns('cContractFileXrefId', 'cContractId'),
    // Some links hold no account but a long key; the file knows whose it is.
    cAccountId: `CASE WHEN length(cContractFileXref.cAccountId) < 20 THEN cContractFileXref.cAccountId
      ELSE (SELECT cFile.cAccountId FROM cFile WHERE cFile.cFileId = cContractFileXref.cFileId) END`,
    ...columns('cContractNumberId', 'cFileId', 'active'),
  },
})

export const fileKinds = { file, contractNumber, contractFile }
