import { command, registerCommands, type CommandsOf } from '../framework/commands'
import { database, type QueryResult } from '../framework/dataAccess'
import { sql, type Sql } from '../framework/sql'
import { signatureOf } from './accountCodes'
import { iZOR } from './iZOR'

/** Signatures, as the pictures that they are. Each belongs to a document or to what a visit recorded. */

type Owner = (typeof signatureOf)[keyof typeof signatureOf]

const ofRecord = (owner: Owner, pkId: number | Sql): Sql => sql`pkTypeId = ${owner} AND pkId = ${pkId}`

/**
 * For the transaction of its record: a new signature takes the place of an earlier one. The empty text takes it back,
 * and without a drawing it stays.
 */
export function storeSignature(owner: Owner, pkId: number | Sql, drawing?: string): Sql[] {
  const own = ofRecord(owner, pkId)
  if (drawing === undefined) return []
  if (!drawing) return [sql`DELETE FROM cImage WHERE ${own}`]
  return [
    sql`UPDATE cImage SET image = ${drawing}, SyncFlag = 1, insertDateTime = ${iZOR.now()}
      WHERE ${own} AND image IS NOT ${drawing}`,
    sql`INSERT INTO cImage (pkTypeId, pkId, image, SyncFlag, insertDateTime)
      SELECT ${owner}, ${pkId}, ${drawing}, 1, ${iZOR.now()} WHERE NOT EXISTS (SELECT 1 FROM cImage WHERE ${own})`,
  ]
}

/** Nothing while nobody has signed. */
export const signatureId = (owner: Owner, pkId: number | Sql): Sql =>
  sql`(SELECT max(cImageId) FROM cImage WHERE ${ofRecord(owner, pkId)})`

/** `records` is a query of their ids. */
export const deleteSignatures = (owner: Owner, records: Sql): Sql =>
  sql`DELETE FROM cImage WHERE pkTypeId = ${owner} AND pkId IN (${records})`

type ImageOwner = [pkId: number, pkTypeId: number]

async function getImageByPkIdBCF([pkId, pkTypeId]: ImageOwner): Promise<QueryResult> {
  return database.getData(sql`SELECT cImageId, pkTypeId, pkId, image, SyncFlag FROM cImage
    WHERE pkId = ${pkId} AND pkTypeId = ${pkTypeId}`)
}

interface StoredImage {
  cImageId: number
  /** As a data URL. */
  image: string
}

const getImageByPkIdVCF = ([found]: [QueryResult]): StoredImage | undefined => found.records<StoredImage>().at(0)

const signatureCommands = registerCommands({
  getImageByPkId: command([getImageByPkIdBCF], getImageByPkIdVCF),
})

declare module '../framework/commands' { interface Commands extends CommandsOf<typeof signatureCommands> {} }
