import { isValidToday } from '../../../database/validToday'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import { getSpecialsBCF } from '../../documents/specials'

/** Prices that a line can take beside the product's own, and the lists to pick them from. */

interface ItemParams {
  cItemId: number
}
interface AccountParams {
  cAccountId: number
}

/** The fixed roles of the company's price levels. */
const level = { belowCase: 1, fullCase: 2, privileged: 3 } as const
const PRIVILEGED_GROUP = 5

const groupsOf = (cAccountId: number) =>
  sql`SELECT cCustomerGroupId FROM cCustomerGroupAccountXref WHERE cAccountId = ${cAccountId}`

interface AssignedLevelParams extends ItemParams, AccountParams {
  /** The quantity fills a case. */
  isFullCase: boolean
}

/** An account of several groups counts for the one it joined first. */
export async function getAssignedPriceLevelBCF({ cAccountId }: AssignedLevelParams): Promise<QueryResult> {
  return database.getData(sql`${groupsOf(cAccountId)} ORDER BY cCustomerGroupAccountXrefId LIMIT 1`)
}

export function assignedLevel(group: number, isFullCase: boolean): number {
  if (group > 1) return group === PRIVILEGED_GROUP ? level.privileged : level.fullCase
  return isFullCase ? level.fullCase : level.belowCase
}

export async function getAssignedPriceLevel2BCF(
  { cItemId, isFullCase }: AssignedLevelParams, [groups]: [QueryResult],
): Promise<QueryResult> {
  return database.getData(sql`SELECT price FROM cItemPriceLevelXref WHERE active = 1 AND cItemId = ${cItemId}
    AND cItemPriceLevelId = ${assignedLevel(Number(groups.rows[0]?.[0] ?? 1), isFullCase)}`)
}

export async function getParentCurrentTemplatePriceBCF(
  { cItemId, parentId }: ItemParams & { parentId: number },
): Promise<QueryResult> {
  return database.getData(sql`SELECT CurrentPrice FROM cCustomerTemplate
    WHERE cAccountId = ${parentId} AND cItemId = ${cItemId}`)
}

export async function getItemMinPriceByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT minPrice FROM cItem WHERE cItemId = ${cItemId}`)
}

export async function getItemSpecialPriceBCF(
  { cItemId, cAccountId }: ItemParams & AccountParams & { quantity: number },
): Promise<QueryResult> {
  return getSpecialsBCF({ items: [cItemId], cAccountId })
}

export async function getItemPriceLevelsBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT name, price FROM cItemPriceLevel JOIN cItemPriceLevelXref USING (cItemPriceLevelId)
    WHERE cItemId = ${cItemId} ORDER BY name`)
}

export async function getCustPriceLevelsBCF({ cAccountId }: ItemParams & AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT name FROM cCustomerGroup JOIN cCustomerGroupAccountXref USING (cCustomerGroupId)
    WHERE cAccountId = ${cAccountId} ORDER BY cCustomerGroupAccountXrefId`)
}

/** Groups that belong together share the part of their names before the "-". */
export async function getCustPriceLevels2BCF(
  { cItemId }: ItemParams & AccountParams,
  [groups]: [QueryResult],
): Promise<QueryResult> {
  const name = String(groups.rows[0]?.[0] ?? '')
  const family = name.includes('-') ? name.split('-')[0].trim() : ''
  return database.getData(sql`SELECT name, newPrice AS price FROM cCustomerGroup
    JOIN cCustomerGroupPrice USING (cCustomerGroupId)
    WHERE ${family !== ''} AND cItemId = ${cItemId} AND lower(substr(name, 1, ${family.length})) = lower(${family})
    ORDER BY newPrice DESC`)
}

export async function getMinPriceLevelsBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT coalesce(listPrice, 0) AS listPrice, coalesce(minPrice, 0) AS minPrice FROM cItem
    WHERE cItemId = ${cItemId}`)
}

/** The kinds of special that take something off a line's price; the others set the price itself. */
export const discountKind = { percent: 2, amount: 6 } as const

export async function getItemSpecialDiscountBCF(
  { cItemId, cAccountId }: ItemParams & AccountParams,
): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemSpecialId AS Id, name, amount AS price, cCalculationTypeId AS miscId
    FROM cItemSpecial special
    WHERE active = 1 AND cItemId = ${cItemId} AND ${isValidToday}
      AND (${cAccountId > 0} OR cCalculationTypeId = ${discountKind.amount})
      AND NOT EXISTS (SELECT 1 FROM cItemSpecialExclude out
        WHERE out.active = 1 AND out.cItemSpecialId = special.cItemSpecialId AND out.cAccountId = ${cAccountId || null})
    ORDER BY endDate, cItemSpecialId`)
}

/** `refNumber` is the customer number that users type. */
export async function getCustomerPricesBCF({ refNumber }: { refNumber: string }): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemId AS Id, CurrentPrice AS code
    FROM cAccount account JOIN cCustomerTemplate template USING (cAccountId) JOIN cItem item USING (cItemId)
    WHERE account.refNumber = ${refNumber} AND template.active = 1 AND item.active = 1`)
}
