/*
 * Builds the two SELECTs that put contract rows into a visit's list: one for contracts without a
 * parent, one for additions to them. Both use the account's signed copies as a subquery, and the
 * second ranks those per root contract to find the newest. The shared columns are spread first, so
 * that a query can add its own.
 */
import { raw, sql, type Sql } from '../../framework/sql'
import { withColon } from '../../lang/lang'
import type { Columns, Rows } from './rowColumns'

const columns: Columns = {
  cActivityCycleId: '0',
  cImpActivityResultId: '0',
  miscId: 'result.miscId',
  startDateTime: "''",
  SyncFlag: '1',
  intVal: 'contract.cContractId',
  required: '0',
  sortId: '45000000',
}

const ofContract = (condition: string): Sql =>
  sql`JOIN cContract contract ON contract.cActivityId = activity.cActivityId
    AND contract.active = 1 AND ${raw(condition)}`

/** A copy that was signed on this device has a number below 0, and is newer than all that the office knows. */
const newestFirst = raw('cContractFileXrefId > 0, iif(cContractFileXrefId > 0, -1, 1) * cContractFileXrefId')

/** Contracts, and what can be added to one once it is signed. */
export function contracts({ account, row, activities, result, isAssigned }: Rows, isRecent: Sql): Sql[] {
  const signed = sql`SELECT cContractId, cContractNumberId, cContractFileXrefId, cFileId, nameFile
    FROM cContractFileXref LEFT JOIN cFile USING (cFileId)
    WHERE cContractFileXref.cAccountId = ${account} AND cContractFileXref.active = 1`
  // An addition counts under its parent and a contract without one under itself: 12 with parent 4
  // gives 4, and 4 with parent 0 gives 4 too.
  const root = raw('iif(contract.parentId > 0, contract.parentId, contract.cContractId)')
  // Copies -2, -1, 5 and 9 of one root are ordered -2, -1, 9, 5, so -2 gets place 1. Places are
  // given before the file name is checked.
  const latest = sql`SELECT copy.*, ${root} AS root,
      row_number() OVER (PARTITION BY ${root} ORDER BY ${newestFirst}) AS place
    FROM (${signed}) copy JOIN cContract contract USING (cContractId)`
  const number = raw(
    '(SELECT number FROM cContractNumber WHERE cContractNumber.cContractNumberId = copy.cContractNumberId)',
  )
  // The LEFT JOIN keeps a contract that has no signed copy, with '0' for its file. A missing
  // number makes the joined text NULL, which coalesce turns into ''.
  return [
    row(
      {
        ...columns,
        name: sql`activity.name || coalesce(${`${withColon('')} `} || ${number}, '')`,
        varVal: "coalesce(copy.nameFile, '0')",
        memo: "'0'",
      },
      activities(
        isAssigned,
        sql`${ofContract('contract.parentId = 0')}
          LEFT JOIN (${signed}) copy ON copy.cContractId = contract.cContractId ${result(isRecent)}`,
      ),
    ),
    row(
      {
        ...columns,
        intVal2: 'contract.parentId',
        varVal: sql`coalesce((SELECT own.nameFile FROM (${signed}) own
          WHERE own.cContractId = contract.cContractId ORDER BY ${newestFirst} LIMIT 1), '0')`,
        varVal2: 'copy.nameFile',
        memo: 'copy.cFileId',
      },
      activities(
        sql`${isAssigned} AND copy.nameFile IS NOT NULL AND ${number} IS NOT NULL`,
        sql`${ofContract('contract.parentId > 0')}
        JOIN (${latest}) copy ON copy.root = contract.parentId AND copy.place = 1 ${result(raw('TRUE'))}`,
      ),
    ),
  ]
}
