import '../../database/models'
import type { General } from '../../database/models'
import type { QueryResult } from '../../framework/dataAccess'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import type { SpecialRow } from './productLookups'
import { fullText, shortText } from './specialTexts'

export function getItemGroupResultsVCF([groups]: [QueryResult]): void {
  ZORRovo.CategoryStore?.load(groups.records())
}

export function getItemStatusResultsVCF([statuses]: [QueryResult]): void {
  ZORRovo.ItemStatus?.load(statuses.records())
}

/** Nothing for an item that isn't there. */
export const getInStockResultsVCF = ([found]: [QueryResult]): number | undefined =>
  found.records<{ inStock: number }>()[0]?.inStock

export const getVendorCodesVCF = ([codes]: [QueryResult]): Pick<General, 'Id' | 'code'>[] => codes.records()
export const getItemChainCodesVCF = ([codes]: [QueryResult]): Pick<General, 'Id' | 'name' | 'code' | 'miscId'>[] =>
  codes.records()
export const getManufacturersVCF = ([makers]: [QueryResult]): Pick<General, 'Id' | 'name'>[] => makers.records()
/** `Id` is the invoice, `name` its date, `miscId2` the quantity and `miscId3` the price. */
export const getRMAItemsVCF = ([lines]: [QueryResult]): General[] => lines.records()

/** All offers for an item, to read; empty when there is none. */
export const getItemSpecialByIdResultsVCF = ([specials]: [QueryResult]): string =>
  specials.records<SpecialRow>().map(fullText).join('')

const MONTHS_SHOWN = 6

interface Month {
  year: number
  month: number
  qtyOrdered: number
  qtySold: number
}

const monthLine = ({ year, month, qtyOrdered, qtySold }: Month): string => {
  const quantity = (value: number): string => String(value ?? 0).padEnd(9)
  return `${String(month).padStart(2, '0')}/${year}      ${quantity(qtyOrdered)}          ${quantity(qtySold)}\n`
}

/** The last months' quantities as a table in text; empty when nothing was sold. */
export function getItemSalesHistoryByIdVCF([months]: [QueryResult]): string {
  const newest = months.records<Month>().slice(0, MONTHS_SHOWN)
  return newest.length ? `${Lang.trans('DATE        ORDERED        INVOICED')}\n${newest.map(monthLine).join('')}` : ''
}

interface ItemsOnSale {
  /** The offer, to read. */
  special: string
  items: { code: string; name: string }[]
}

/** One entry for each run of rows with the same offer: the same name may stand for several. */
export function getItemsOnSaleVCF([specials]: [QueryResult]): ItemsOnSale[] {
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
