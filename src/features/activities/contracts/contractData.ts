import { iZOR } from '../../../database/iZOR'
import { ownKey } from '../../../database/ownKey'
import { insert, upsert } from '../../../database/rows'
import { fileType } from '../../../device/storedFiles'
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { raw, sql, type Sql } from '../../../framework/sql'
import { storeResult, type ResultToSave } from '../resultData'
import { highestNumber, nextAmendment, storableNumber, type SignedNumber } from './contractNumbers'
import type { FieldDefinition } from './fieldMap'

/** What a contract is filled with, and what is stored of a signed one. */

/** A contract of a customer. */
export interface ContractOf {
  cContractId: number
  /** The contract that it amends; 0 for one of its own. */
  parentId: number
  cAccountId: number
}

export interface ContractNumber extends SignedNumber {
  /** 0 without a number. */
  cContractNumberId: number
  /** Nobody has it yet. */
  isFree: number
}

/** A signed contract's file. */
interface SignedCopy {
  cFileId: number
  nameFile: string
}

const filled = (columns: string[], empty: string): Sql =>
  raw(columns.map((column) => `coalesce(${column}, ${empty}) AS ${column}`).join(', '))
const texts = filled(['name', 'source1', 'formatfn'], "''")
const place = ['pageNumber', 'posx', 'posy', 'width', 'height', 'fontSize']
const numbers = filled(['required', 'misc1Id', 'misc2Id', ...place], '0')

async function getContractDataBCF(cContractId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cContractDataId, cContractFieldTypeId, ${texts}, ${numbers}
    FROM cContractData JOIN cContractField USING (cContractFieldId)
    WHERE cContractId = ${cContractId} AND cContractData.active = 1 AND cContractField.active = 1
    ORDER BY cContractFieldTypeId, cContractDataId`)
}

/**
 * An amendment's number has one. Some offices file amendments under their contract: its number without one is known.
 */
const isCounted = raw(`(EXISTS (SELECT 1 FROM cContract WHERE cContractId = copy.cContractId AND parentId > 0)
  OR EXISTS (SELECT 1 FROM cContractNumber contract
    WHERE contract.cContractId = own.cContractId AND contract.number || '-' = rtrim(own.number, '0123456789')))`)

/**
 * The customer's copies of a contract and its amendments, the latest first: one that was signed on this device has a
 * number below 0, and is newer than all that the office knows.
 */
const copiesOfGroup = ({ parentId, cAccountId }: ContractOf): Sql => sql`
  SELECT *, row_number() OVER (
    ORDER BY cContractFileXrefId > 0, iif(cContractFileXrefId > 0, -1, 1) * cContractFileXrefId) AS place
  FROM cContractFileXref
  WHERE active = 1 AND cAccountId = ${cAccountId} AND cContractId IN (
    SELECT cContractId FROM cContract
    WHERE coalesce(nullif(parentId, 0), cContractId) = (
      SELECT coalesce(nullif(parentId, 0), cContractId) FROM cContract WHERE cContractId = ${parentId}))`

const numbersOfGroup = (contract: ContractOf): Sql => sql`
  SELECT own.number, cContractNumberId, 0 AS isFree, ${isCounted} AS isCounted
  FROM (${copiesOfGroup(contract)}) copy JOIN cContractNumber own USING (cContractNumberId) ORDER BY place`

/** The contract as it was before an amendment that its latest copy holds already; nothing for any other amendment. */
async function getUnamendedCopyBCF(contract: ContractOf): Promise<QueryResult> {
  const { cContractId, parentId } = contract
  return database.getData(sql`WITH copies AS (${copiesOfGroup(contract)})
    SELECT cFileId, nameFile FROM copies JOIN cFile USING (cFileId)
    WHERE place = (SELECT min(place) FROM copies WHERE cContractId = ${parentId})
      AND place > (SELECT min(place) FROM copies WHERE cContractId = ${cContractId})`)
}

/** A free number, or that of a copy that the customer has signed already, with the count of these. */
const nextNumber = ({ cContractId, cAccountId }: ContractOf): Sql => {
  const copies = sql`SELECT cContractNumberId FROM cContractFileXref
    WHERE cContractId = ${cContractId} AND cAccountId = ${cAccountId} AND active = 1`
  // A copy without a number makes IN unknown, and no number would be free.
  const isUsed = sql`coalesce(cContractNumberId IN (${copies}), 0)`
  return sql`SELECT iif(active = 1, number, number || '.' || (SELECT count(*) FROM (${copies}))) AS number,
      cContractNumberId, active AS isFree, 0 AS isCounted
    FROM cContractNumber WHERE cContractId = ${cContractId} AND number <> '' AND (active = 0) = ${isUsed}
      AND (active = 0 OR EXISTS (SELECT 1 FROM cContract WHERE cContractId = ${cContractId} AND parentId = 0))
    ORDER BY cContractNumberId LIMIT 1`
}

async function getContractNumberBCF(contract: ContractOf): Promise<QueryResult> {
  return database.getData(contract.parentId > 0 ? numbersOfGroup(contract) : nextNumber(contract))
}

const getContractNumberVCF = ([found]: [QueryResult]): ContractNumber =>
  highestNumber(found.records<ContractNumber>()) ?? { cContractNumberId: 0, number: '0', isFree: 0, isCounted: 0 }

interface SignedContract extends ResultToSave {
  contract: ContractOf
  /** What `getContractNumber` found for it. */
  number: ContractNumber
  nameFile: string
}

/** A number that was free is used up; an amendment, and a contract that is signed again, get one of their own. */
function storeNumber({ contract, number, activity }: SignedContract): [Sql, key: Sql] {
  const { cContractNumberId, isFree } = number
  const isAmendment = contract.parentId > 0
  const text = storableNumber(isAmendment ? nextAmendment(number) : number.number, activity.cActivityResultId)
  return [
    upsert('cContractNumber', {
      cContractNumberId: isFree ? cContractNumberId : ownKey('cContractNumber'),
      cContractId: contract.parentId || contract.cContractId, number: text, active: 0, SyncFlag: 1,
    }),
    isFree ? sql`${cContractNumberId}` : raw('(SELECT min(cContractNumberId) FROM cContractNumber)'),
  ]
}

/** Number, file, their link and the result are stored together or not at all. Gives the key of the number. */
async function saveContractBCF(signed: SignedContract): Promise<QueryResult> {
  const { contract, nameFile, activity } = signed
  const { cActivityResultId: result, cAccountId, cAccountStartEndTimeId } = activity
  const [storedNumber, key] = storeNumber(signed)
  const statements = [
    storedNumber,
    insert('cContractFileXref', {
      cContractFileXrefId: ownKey('cContractFileXref'), cContractId: contract.cContractId, cAccountId,
      cContractNumberId: key, cFileId: -result, active: 1, syncFlag: 1,
    }),
    insert('cFile', {
      cFileId: -result, cFileTypeId: fileType.contract, cAccountId, title: nameFile, nameFile,
      refNumber: String(result), fileDate: iZOR.now(), AccountStartEndTimeId: cAccountStartEndTimeId, active: 1,
      SyncFlag: 1,
    }),
    ...storeResult(signed),
    sql`UPDATE cActivityResult SET miscId = ${key} WHERE cActivityResultId = ${result}`,
  ]
  await new DBScript().addStatements(statements).executeSetDataScript()
  return database.getData(sql`SELECT miscId FROM cActivityResult WHERE cActivityResultId = ${result}`)
}

const contractCommands = registerCommands({
  getContractData: command([getContractDataBCF], ([found]: [QueryResult]): FieldDefinition[] => found.records()),
  getContractNumber: command([getContractNumberBCF], getContractNumberVCF),
  getUnamendedCopy: command([getUnamendedCopyBCF], ([found]: [QueryResult]): SignedCopy | undefined =>
    found.records<SignedCopy>()[0],
  ),
  saveContract: command([saveContractBCF], ([found]: [QueryResult]): number => Number(found.rows[0][0])),
})

declare module '../../../framework/commands' {
  interface Commands extends CommandsOf<typeof contractCommands> {}
}
