import { formatMoney, formatUPC } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Product } from '../../database/models'
import { getNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'

interface Fact {
  label: string
  value: string
  isShown: boolean
}

/** Retail prices up to here only fill the field. */
const NO_PRICE = 0.05

const amountOf = (value: unknown): number => Number(getNumber(value)) || 0
/** Lists write a missing text as the word. */
const textOf = (value: unknown): string =>
  value === null || value === undefined || value === 'null' ? '' : String(value)

/** What stands beside a product's picture, where customers look on. */
export function productFacts(product: Product): Fact[] {
  const { packSize, upcCode, unitType, inStock, note } = product
  const [price, msrp, pack, minimum] = [
    amountOf(product.price),
    amountOf(product.msrp),
    Number(packSize),
    amountOf(product.minPrice),
  ]
  const unitPrice = pack > 1 ? price / pack : price
  const showsPrices = !iZOR.hideCatalogPrices() && !iZOR.isKIVGrocery()
  const showsRetail = showsPrices && msrp > NO_PRICE
  const row = (label: string, value: unknown, isShown = true): Fact => ({ label, value: textOf(value), isShown })
  const rows = [
    row(Lang.trans('Code'), product.code),
    row(Lang.trans('Name'), product.name),
    row(Lang.trans('Category'), product.category),
    row(Lang.trans('List_Price'), formatMoney(price), showsPrices),
    row(Lang.trans('UPrice'), formatMoney(unitPrice), showsPrices),
    row(Lang.trans('MSRP'), formatMoney(msrp), showsRetail),
    row('Profit', `${Math.round(((msrp - unitPrice) / msrp) * 100)}%`, showsRetail && !iZOR.hideProfit()),
    row(Lang.trans('minPrice'), formatMoney(minimum), showsPrices && iZOR.showCatMinPrice() && minimum > 0),
    row(Lang.trans('UPC'), formatUPC(textOf(upcCode))),
    row(iZOR.unitOfSaleLabel() ? 'Unit Of Sale' : Lang.trans('Pack_Size'), packSize),
    row(Lang.trans('UM'), unitType, !['', '0'].includes(textOf(unitType))),
    row(Lang.trans('In_Stock'), inStock),
    row(Lang.trans('Notes'), textOf(note).replaceAll('<BR/>', '\n'), textOf(note) !== ''),
  ]
  return rows.filter(({ isShown }) => isShown)
}
