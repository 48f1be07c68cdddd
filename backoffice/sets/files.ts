import type { ResultSet } from '../resultSets'

/** The company's own files are for everybody. */
const forCustomers = 'cAccountId IN (0, ?)'

const listed = {
  Id: 'cFileId', fId: 'cFileTypeId', aId: 'cAccountId', iId: 'cItemId', tl: 'title', n: 'nameFile', rf: 'refNumber',
  nId: 'cNoteId', nt: 'note', a: 'active',
}

/** Pictures of products, the company's documents, and the photos of tasks. */
export const fileSets: Record<string, ResultSet> = {
  cFile: { table: 'cPicture', forCustomers, columns: listed },
  cFiles: { table: 'cFile', forCustomers, columns: listed },
  cItemFileXref: {
    table: 'cItemFileXref',
    columns: { Id: 'cItemFileXrefId', iId: 'cItemId', fId: 'cFileId', p: 'isPrimary', a: 'active' },
  },
  cTask9: {
    table: 'cTaskFile', account: 'cAccountId',
    columns: {
      Id: 'cTaskFileId', aId: 'cAccountId', t: 'title', n: 'nameFile', r: 'refNumber', idt: 'insertDateTime',
      a: 'active',
    },
  },
}
