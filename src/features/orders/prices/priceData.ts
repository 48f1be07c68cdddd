/*
 * Looks up prices and specials for order lines and registers the lookups as commands. A command
 * pairs a list of queries with a closing function that turns their results into the value the
 * caller gets. Where there are two queries, the second also receives the result of the first, so
 * their order in the list matters. The closing functions get the results as a tuple in that same
 * order, and the request's own parameters after it.
 */
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import { entryPrice, getSpecialsBCF, type Special } from '../../documents/specials'

/** Prices that a line can take beside the product's own. */

export interface ItemParams {
  cItemId: number
}
export interface AccountParams {
  cAccountId: number
}

/**
 * No row, an empty value and text that is no number all become 0, so callers can't tell them from
 * a stored price of 0.
 */
const firstNumber = (found: QueryResult): number => Number(found.rows[0]?.[0]) || 0

/** The fixed roles of the company's price levels. */
const level = { belowCase: 1, fullCase: 2, privileged: 3 } as const
const PRIVILEGED_GROUP = 5

/**
 * A fragment without an order or limit. Whoever builds on it must add both when a single group is
 * wanted.
 */
const groupsOf = (cAccountId: number) =>
  sql`SELECT cCustomerGroupId FROM cCustomerGroupAccountXref WHERE cAccountId = ${cAccountId}`

interface AssignedLevelParams extends ItemParams, AccountParams {
  /** The quantity fills a case. */
  isFullCase: boolean
}

/** An account of several groups counts for the one it joined first. */
async function getAssignedPriceLevelBCF({ cAccountId }: AssignedLevelParams): Promise<QueryResult> {
  return database.getData(sql`${groupsOf(cAccountId)} ORDER BY cCustomerGroupAccountXrefId LIMIT 1`)
}

/**
 * A group above 1 decides alone, and the quantity then plays no part: group 5 gets level 3, group
 * 7 level 2. For group 1 a full case gets level 2 and anything less level 1.
 */
export function assignedLevel(group: number, isFullCase: boolean): number {
  if (group > 1) return group === PRIVILEGED_GROUP ? level.privileged : level.fullCase
  return isFullCase ? level.fullCase : level.belowCase
}

async function getAssignedPriceLevel2BCF(
  { cItemId, isFullCase }: AssignedLevelParams, [groups]: [QueryResult],
): Promise<QueryResult> {
  // A customer without a group is treated as group 1, so the quantity picks the level. Only an
  // active price at exactly that level counts; there is no fallback to another level.
  return database.getData(sql`SELECT price FROM cItemPriceLevelXref WHERE active = 1 AND cItemId = ${cItemId}
    AND cItemPriceLevelId = ${assignedLevel(Number(groups.rows[0]?.[0] ?? 1), isFullCase)}`)
}

/** 0: no such price, the line keeps its own. */
const getAssignedPriceLevelVCF = ([, prices]: [QueryResult, QueryResult]): number => firstNumber(prices)

async function getParentCurrentTemplatePriceBCF(
  { cItemId, parentId }: ItemParams & { parentId: number },
): Promise<QueryResult> {
  // Reads the row of `parentId`, not of the customer on the order; the caller has to know the
  // parent.
  return database.getData(sql`SELECT CurrentPrice FROM cCustomerTemplate
    WHERE cAccountId = ${parentId} AND cItemId = ${cItemId}`)
}

const getParentCurrentTemplatePriceVCF = ([prices]: [QueryResult]): number => firstNumber(prices)

async function getItemMinPriceByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT minPrice FROM cItem WHERE cItemId = ${cItemId}`)
}

const getItemMinPriceByIdVCF = ([prices]: [QueryResult]): number => firstNumber(prices)

async function getItemSpecialPriceBCF(
  { cItemId, cAccountId }: ItemParams & AccountParams & { quantity: number },
): Promise<QueryResult> {
  // The quantity has no part in the query. It is needed afterwards, when the price is picked from
  // the specials found.
  return getSpecialsBCF({ items: [cItemId], cAccountId })
}

const getItemSpecialPriceVCF = ([found]: [QueryResult], { quantity }: { quantity: number }): number =>
  entryPrice(found.records<Special>(), quantity)

/** `refNumber` is the customer number that users type. */
async function getCustomerPricesBCF({ refNumber }: { refNumber: string }): Promise<QueryResult> {
  // An empty agreed price counts as none, and the list price takes its place: '' with a list price
  // of 10 gives 10.
  return database.getData(sql`SELECT cItemId AS Id, coalesce(nullif(CurrentPrice, ''), listPrice) AS code
    FROM cAccount account JOIN cCustomerTemplate template USING (cAccountId) JOIN cItem item USING (cItemId)
    WHERE account.refNumber = ${refNumber} AND template.active = 1 AND item.active = 1`)
}

/** Another customer's prices, by item. */
const getCustomerPricesVCF = ([found]: [QueryResult]): { Id: number; code: number }[] => found.records()

const priceCommands = registerCommands({
  getSpecials: command([getSpecialsBCF], ([found]: [QueryResult]): Special[] => found.records()),
  getItemSpecialPrice: command([getItemSpecialPriceBCF], getItemSpecialPriceVCF),
  getAssignedPriceLevel: command([getAssignedPriceLevelBCF, getAssignedPriceLevel2BCF], getAssignedPriceLevelVCF),
  getParentCurrentTemplatePrice: command([getParentCurrentTemplatePriceBCF], getParentCurrentTemplatePriceVCF),
  getItemMinPriceById: command([getItemMinPriceByIdBCF], getItemMinPriceByIdVCF),
  getCustomerPrices: command([getCustomerPricesBCF], getCustomerPricesVCF),
})

/**
 * Derives the command types from the registration above, so a command added there needs no second
 * entry here.
 */
declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof priceCommands> {} }
