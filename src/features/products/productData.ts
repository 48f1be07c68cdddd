import { inHand } from '../../database/models'
import { isOnSpecial } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { list, sql } from '../../framework/sql'
import { priceOf } from './priceSources'
import { readRequest, type ProductSearch } from './productRequest'
import { searchProductsBCF, shared, type ListedProduct, type ProductRow } from './productSearchData'

/** One product, looked up to reckon with, and what items cost a customer. */

export interface ItemParams {
  cItemId: number
}

/** An active item with its list price, whoever it is for. */
async function getProductByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT i.*, ${isOnSpecial()} AS inSpecial, i.name AS itemName, g.name AS itemGroup
    FROM cItem i JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId WHERE i.active = 1 AND i.cItemId = ${cItemId}`)
}

/** A product that was looked up: its amounts are numbers, to reckon with. */
interface FoundProduct extends Omit<ListedProduct, 'price'> {
  price: number
  miscAmount: number
}

/** Fills the current product and answers with what was found; without a find the current product stays. */
function getItemByCodeResultVCF([found]: [QueryResult]): FoundProduct | undefined {
  const [row] = found.records<ProductRow>()
  if (!row) return undefined
  const product: FoundProduct = {
    ...shared(row),
    name: row.itemName ?? '',
    category: row.itemGroup ?? '',
    price: row.listPrice ?? 0,
    miscAmount: row.miscAmount ?? 0,
  }
  Object.assign(inHand.selectedItem, product)
  return product
}

/** What items cost a customer: as the product list says, and as their template does, where they have one. */
async function getItemPricesBCF(
  { items, ...search }: ProductSearch & { items: number[] },
): Promise<QueryResult> {
  const request = readRequest(search)
  return database.getData(sql`SELECT i.cItemId, ${priceOf(request)} AS listed, ${isOnSpecial()} AS inSpecial,
      (SELECT nullif(CurrentPrice, '') FROM cCustomerTemplate WHERE active = 1 AND cItemId = i.cItemId
      AND cAccountId = ${request.account}) AS usual
    FROM cItem i WHERE i.cItemId IN (${list(items)})`)
}

interface ItemPrices {
  cItemId: number
  listed: number | null
  /** Nothing for an item that isn't on the customer's template. */
  usual: number | null
  inSpecial: number
}
const getItemPricesVCF = ([found]: [QueryResult]): ItemPrices[] => found.records()

const productCommands = registerCommands({
  getItemByCode: command([searchProductsBCF], getItemByCodeResultVCF),
  getProductById: command([getProductByIdBCF], getItemByCodeResultVCF),
  getItemPrices: command([getItemPricesBCF], getItemPricesVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof productCommands> {} }
