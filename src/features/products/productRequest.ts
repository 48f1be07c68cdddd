import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { hasData } from '../../database/officeData'
import { pagerSize } from '../../database/settings'
import { isZOR } from '../../framework/environment'
import type { CustomFilter } from '../customFields/customFilter'
import { searchBy } from './searchCodes'

export interface ProductSearch {
  /** One of `searchBy`. */
  filterBy: string | number
  filterValue: string | number
  /** Counted from 0. */
  itemCurrPage?: number
  /** Known while paging; a search without it also counts what it finds. */
  itemTotalPages?: number
  /** Whose prices apply: the document's customer, or the vendor of a purchase. */
  cAccountId?: number
  /** One of `productFilter`. */
  prodFilter?: number
  customPrFilter?: CustomFilter[]
  /** A warehouse, or one of `warehouseFilter`. */
  itemInvFlt?: number
  /** The kind of document being filled. */
  OrderTypeId?: number
  /** The distributor or vendor chosen on the document. */
  selectedDistId?: number
  /** A search by code wants this code and no longer one. */
  isExactCode?: boolean
}

/** A search with what follows from the company's settings. */
export interface ProductRequest extends ProductSearch {
  isRMA: boolean
  isCredit: boolean
  isEOrder: boolean
  account: number
  /** 0 when stock and vendors don't matter. */
  warehouse: number
}

export function readRequest(search: ProductSearch): ProductRequest {
  const type = Number(search.OrderTypeId) || 0
  const usual = isZOR && iZOR.keepInventory() ? iZOR.getWarehouseId() : 0
  const warehouse = Number(search.itemInvFlt) || usual
  // What a warehouse holds, its movements tell.
  const isKnown = warehouse < 0 || hasData('InventoryItem')
  const hasNoWarehouse = type === documentType.rma || type === documentType.transfer
  return {
    ...search,
    isRMA: type === documentType.rma,
    isCredit: type === documentType.credit && !iZOR.creditSearchAsOrder(),
    isEOrder: type === documentType.eOrder,
    account: Number(search.cAccountId) || 0,
    warehouse: hasNoWarehouse || !isKnown ? 0 : warehouse,
  }
}

/** With few letters typed, many products match and the user types on: a short page answers sooner. */
const SHORT_PAGE = 50
const FEW_LETTERS = 2

export function pageSizeOf({ filterBy, filterValue }: ProductSearch): number {
  const isTyped = ([searchBy.code, searchBy.name, searchBy.upc] as string[]).includes(String(filterBy))
  return isTyped && String(filterValue).length <= FEW_LETTERS ? SHORT_PAGE : pagerSize()
}
