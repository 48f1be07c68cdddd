import { isValidToday } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import type { ItemParams } from './productData'
import { fullText, shortText, type SpecialRow } from './specialTexts'

/** What the company has on sale, and for whom. */

const specialsInForce = sql`
  SELECT special.cItemSpecialId, special.cItemId, cCalculationTypeId, special.name, special.amount, special.miscAmount,
    startDate, endDate, special.refNumber, special.note, item.listPrice, item.code AS itemCode, item.name AS itemName
  FROM cItemSpecial special JOIN cItem item ON item.cItemId = special.cItemId
  WHERE special.active = 1 AND ${isValidToday}`

/** `cAccountId` leaves out what that account is excluded from. */
async function getItemSpecialByIdBCF(
  { cItemId, cAccountId = 0 }: ItemParams & { cAccountId?: number },
): Promise<QueryResult> {
  return database.getData(sql`${specialsInForce} AND special.cItemId = ${cItemId} AND special.cItemSpecialId NOT IN (
      SELECT cItemSpecialId FROM cItemSpecialExclude
      WHERE active = 1 AND cItemSpecialId IS NOT NULL AND cAccountId = ${cAccountId || null})
    ORDER BY endDate, special.name, item.name`)
}

/** All offers for an item, to read; empty when there is none. */
const getItemSpecialByIdResultsVCF = ([specials]: [QueryResult]): string =>
  specials.records<SpecialRow>().map(fullText).join('')

async function getItemsOnSaleBCF(): Promise<QueryResult> {
  return database.getData(sql`${specialsInForce}
    ORDER BY endDate, special.name, cCalculationTypeId, special.amount, special.miscAmount, special.cItemSpecialId`)
}

interface ItemsOnSale {
  /** The offer, to read. */
  special: string
  items: { code: string; name: string }[]
}

/** One entry for each run of rows with the same offer: the same name may stand for several. */
function getItemsOnSaleVCF([specials]: [QueryResult]): ItemsOnSale[] {
  const entries: (ItemsOnSale & { of: string | null })[] = []
  for (const row of specials.records<SpecialRow>()) {
    const special = shortText(row)
    const last = entries.at(-1)
    const isSame = last?.of === row.name && last.special === special
    const entry = isSame ? last : { of: row.name, special, items: [] }
    if (!isSame) entries.push(entry)
    entry.items.push({ code: row.itemCode ?? '', name: row.itemName ?? '' })
  }
  return entries.map(({ special, items }) => ({ special, items }))
}

const specialCommands = registerCommands({
  getItemSpecialById: command([getItemSpecialByIdBCF], getItemSpecialByIdResultsVCF),
  getItemsOnSale: command([getItemsOnSaleBCF], getItemsOnSaleVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof specialCommands> {} }
