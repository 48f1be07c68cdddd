/*
 * Supplies the rows for the pickers of prices and discounts, as commands that other code runs by
 * name. Each command pairs one or more queries with a function that turns their results into rows;
 * a later query also receives the results of the earlier ones. What `price` means differs between
 * commands: a price to charge, a sum to take off, or a special's amount.
 */
import { bGetSetting } from '../../../database/settings'
import { isValidToday } from '../../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import { fill, roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { lessPercent } from '../../documents/specials'
import type { AccountParams, ItemParams } from './priceData'

/** The lists from which a line's price or discount is picked. */

/** A row of a price or discount picker. */
export interface PriceChoice {
  name: string
  /**
   * In a cancel row this is `CANCEL`, so compare with that before using it as money.
   */
  price: number
  /** The place of its level among all that the product ever had a price at. */
  tier?: number
}

export interface DiscountChoice extends PriceChoice {
  /** Kept in the line's `misc`. */
  Id: number
  /** The percentage, or the special's kind. */
  miscId: number
}

/** The picker's last row changes nothing. */
export const CANCEL = 9111
/**
 * Built on each call, so the name follows the language in use at that moment.
 */
const cancel = (): PriceChoice => ({ name: Lang.trans('Cancel'), price: CANCEL })

const levels = (found: QueryResult): PriceChoice[] => {
  const choices = found.records<PriceChoice>()
  // With the setting on, a product without levels still gets a list, holding just the cancel row.
  return bGetSetting('ShowOtherMinPrice') ? [...choices, cancel()] : choices
}

/**
 * The rank is taken before inactive rows are filtered out, so a level keeps its number when
 * another is switched off: with A, B and C, and B inactive, the result has tiers 1 and 3.
 */
async function getItemPriceLevelsBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT name, price, tier FROM (
      SELECT name, price, cItemPriceLevelXref.active, dense_rank() OVER (ORDER BY name, cItemPriceLevelId) AS tier
      FROM cItemPriceLevel JOIN cItemPriceLevelXref USING (cItemPriceLevelId) WHERE cItemId = ${cItemId})
    WHERE active = 1 ORDER BY tier`)
}

const getItemPriceLevelsResultsVCF = ([found]: [QueryResult]): PriceChoice[] => levels(found)

/**
 * The order matters, because the next query looks at the first group only.
 */
async function getCustPriceLevelsBCF({ cAccountId }: ItemParams & AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT name FROM cCustomerGroup JOIN cCustomerGroupAccountXref USING (cCustomerGroupId)
    WHERE cAccountId = ${cAccountId} ORDER BY cCustomerGroupAccountXrefId`)
}

/** Groups that belong together share the part of their names before the "-". */
async function getCustPriceLevels2BCF(
  { cItemId }: ItemParams & AccountParams,
  [groups]: [QueryResult],
): Promise<QueryResult> {
  // An account without a group gives an empty name, and so no family.
  const name = String(groups.rows[0]?.[0] ?? '')
  // "Retail - East" gives "Retail"; a name without "-" gives an empty family.
  const family = name.includes('-') ? name.split('-')[0].trim() : ''
  // The family test inside the condition keeps the result empty when there is none. Without it, a
  // prefix of length 0 would match every group.
  return database.getData(sql`SELECT name, newPrice AS price FROM cCustomerGroup
    JOIN cCustomerGroupPrice USING (cCustomerGroupId)
    WHERE ${family !== ''} AND cItemId = ${cItemId} AND lower(substr(name, 1, ${family.length})) = lower(${family})
    ORDER BY newPrice DESC`)
}

const getCustPriceLevelsResultsVCF = ([, found]: [QueryResult, QueryResult]): PriceChoice[] => levels(found)

/**
 * Serves two commands. Missing prices become 0, which `discountSteps` takes as having no room for
 * a discount.
 */
async function getMinPriceLevelsBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT coalesce(listPrice, 0) AS listPrice, coalesce(minPrice, 0) AS minPrice FROM cItem
    WHERE cItemId = ${cItemId}`)
}

/** From the list price down to the lowest that may be given, in steps that keep the list short. */
export function discountSteps(listPrice: number, minPrice: number): PriceChoice[] {
  // The largest discount as a fraction; a minimum above the list price makes it negative, which
  // the count below turns into 0 steps.
  const most = listPrice && minPrice > 0 ? (listPrice - minPrice) / listPrice : 0
  const step = most > 0.5 ? 5 : 1
  // For a list price of 20 and a minimum of 8, the fraction is 0.6, the step 5 and the count 12,
  // so the rows run from 5% to 60%, the last at 8.
  const count = Math.max(Math.floor(roundMoney(most * 100, 0) / step), 0)
  const steps = Array.from({ length: count }, (_, index) => (index + 1) * step)
  return [
    { name: Lang.trans('0 - List Price'), price: listPrice },
    ...steps.map((percent) => ({
      name: fill(Lang.trans('{}% Discount'), percent), price: roundMoney(lessPercent(listPrice, percent)),
    })),
    cancel(),
  ]
}

interface Prices {
  listPrice: number
  minPrice: number
}

function getMinPriceLevelsVCF([found]: [QueryResult]): PriceChoice[] {
  const [item] = found.records<Prices>()
  // An unknown product gets no rows at all, not even the one to cancel.
  return item ? discountSteps(item.listPrice, item.minPrice) : []
}

const TEN_DISCOUNTS = Array.from({ length: 10 }, (_, index) => (index + 1) * 5)

/**
 * Here `price` is what comes off, not what remains: 20% of a list price of 30 gives 6.
 */
function get5_50DiscountsVCF([found]: [QueryResult]): DiscountChoice[] {
  const [item] = found.records<Prices>()
  if (!item) return []
  return TEN_DISCOUNTS.map((percent) => ({
    Id: percent, name: fill(Lang.trans('{}% Discount'), percent), price: roundMoney((percent / 100) * item.listPrice),
    miscId: percent,
  }))
}

/** The kinds of special that take something off a line's price; the others set the price itself. */
export const discountKind = { percent: 2, amount: 6 } as const

/**
 * Without a customer only specials of the amount kind are offered. The account is then compared as
 * null, which equals nothing in SQL, so no exclusion applies.
 */
async function getItemSpecialDiscountBCF(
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

/**
 * Typed as plain numbers so that `includes` accepts whatever kind a row holds.
 */
const offeredKinds: number[] = Object.values(discountKind)

const getItemSpecialDiscountVCF = ([found]: [QueryResult]): DiscountChoice[] =>
  found.records<DiscountChoice>().filter(({ miscId }) => offeredKinds.includes(miscId))

/**
 * The order of the queries in a command is the order in which its result function unpacks them.
 */
const priceChoiceCommands = registerCommands({
  getItemPriceLevels: command([getItemPriceLevelsBCF], getItemPriceLevelsResultsVCF),
  getCustPriceLevels: command([getCustPriceLevelsBCF, getCustPriceLevels2BCF], getCustPriceLevelsResultsVCF),
  getMinPriceLevels: command([getMinPriceLevelsBCF], getMinPriceLevelsVCF),
  get5_50Discounts: command([getMinPriceLevelsBCF], get5_50DiscountsVCF),
  getItemSpecialDiscount: command([getItemSpecialDiscountBCF], getItemSpecialDiscountVCF),
})

/**
 * Merges these commands into the shared interface, so their names and types are known wherever
 * commands are called.
 */
declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof priceChoiceCommands> {} }
