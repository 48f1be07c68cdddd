import { formatPrice, formatStock } from '../../database/formats'
import { inHand, type Product } from '../../database/models'
import type { QueryResult } from '../../framework/dataAccess'
import { Lang } from '../../lang/lang'
import type { FieldValue } from '../customFields/customFieldData'
import type { ProductRow } from './productData'
import { pageSizeOf, type ProductSearch } from './productRequest'

/** A product as lists show it: its price is a money text, its stock is told in cases and units. */
export interface ListedProduct extends Product {
  cItemId: number
  code: string
  name: string
  category: string
  price: string
  minPrice: number | null
  packSize: number
  inStock: string | number
  imageName: string | null
  note: string | number | null
  custom: FieldValue[]
}

interface ProductPage {
  records: ListedProduct[]
  /** "2 of 7" */
  title: string
  /** All products found; while paging, those on the page. */
  count: number
  itemTotalPages: number
}

/** A special price may lie below what is otherwise the least. */
const lowest = (price: number | null, minPrice: number | null): number | null =>
  minPrice === null || price === null ? minPrice : Math.min(price, minPrice)

const shared = (row: ProductRow) => ({
  cItemId: row.cItemId,
  code: row.code ?? '',
  upcCode: row.upcCode,
  packSize: row.packSize,
  msrp: row.msrp || 0,
  inSpecial: row.inSpecial,
  inStock: formatStock(row.inStock, row.packSize),
  imageName: row.imageName as string | null,
  note: row.note ?? null,
  parentId: row.parentId,
  unitType: row.unitType,
  minPrice: lowest(row.listPrice, row.minPrice),
  isNew: row.isNew,
  unitWeight: row.unitWeight,
  grossWeight: row.grossWeight,
  tax1Exempt: row.tax1Exempt,
  tax2Exempt: row.tax2Exempt,
  priceLock: Number(row.priceLock === 1),
})

const toListed = (row: ProductRow, custom: FieldValue[]): ListedProduct => ({
  ...shared(row),
  name: row.itemName || 'NA',
  category: row.itemGroup ?? '',
  price: formatPrice(row.listPrice),
  miscAmount: formatPrice(row.miscAmount),
  custom,
})

export function searchProductsResultsVCF(
  [found, values]: [QueryResult, QueryResult],
  search: ProductSearch,
): ProductPage {
  const rows = found.records<ProductRow>()
  const custom = values.records<FieldValue>()
  const count = search.itemTotalPages ? rows.length : (rows[0]?.totalRecords ?? 0)
  const itemTotalPages = search.itemTotalPages || Math.max(1, Math.ceil(count / pageSizeOf(search)))
  return {
    records: rows.map((row) => toListed(row, custom.filter(({ pkId }) => pkId === row.cItemId))),
    title: `${(search.itemCurrPage || 0) + 1} ${Lang.trans('of')} ${itemTotalPages}`,
    count,
    itemTotalPages,
  }
}

/** A product that was looked up: its amounts are numbers, to reckon with. */
interface FoundProduct extends Omit<ListedProduct, 'price' | 'custom'> {
  price: number
  miscAmount: number
}

/** Fills the current product and answers with what was found; without a find the current product stays. */
export function getItemByCodeResultVCF([found]: [QueryResult]): FoundProduct | undefined {
  const [row] = found.records<ProductRow>()
  if (!row) return undefined
  const product: FoundProduct = {
    ...shared(row),
    name: row.itemName ?? '',
    category: row.itemGroup ?? '',
    price: row.listPrice ?? 0,
    miscAmount: row.miscAmount ?? 0,
    cItemRatingId: row.cItemRatingId,
    expectedDate: row.expectedDate,
  }
  Object.assign(inHand.selectedItem, product)
  return product
}

export interface ItemPrices {
  cItemId: number
  listed: number | null
  /** Nothing for an item that isn't on the customer's template. */
  usual: number | null
}
export const getItemPricesVCF = ([found]: [QueryResult]): ItemPrices[] => found.records()
