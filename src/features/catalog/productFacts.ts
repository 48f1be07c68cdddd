/*
 * Turns a product into the labelled texts that stand beside its picture. One of two lists is
 * built, for a vendor's commitment or for any other product, and a scan's product shows fewer
 * prices. Rows are built whether or not they may be seen, and `factsOf` drops the hidden ones at
 * the end, so a new row needs its condition in `isShown`.
 */
import { formatMoney, formatUPC } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { LEAST_MSRP, type Product } from '../../database/models'
import { getNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { shell } from '../../shell/state'
import type { Pictures } from './screens'

export interface Fact {
  label: string
  value: string
  isShown: boolean
}

/**
 * What gives no number, NaN included, counts as 0, so sums and comparisons below need no check of
 * their own.
 */
const amountOf = (value: unknown): number => Number(getNumber(value)) || 0
/** Lists write a missing text as the word. */
const textOf = (value: unknown): string =>
  value === null || value === undefined || value === 'null' ? '' : String(value)

const row = (label: string, value: unknown, isShown = true): Fact => ({ label, value: textOf(value), isShown })
/**
 * Line breaks come as the text `<BR/>` and are shown as real ones; a note that is empty or the
 * word null hides the row.
 */
const notes = ({ note }: Product): Fact =>
  row(Lang.trans('Notes'), textOf(note).replaceAll('<BR/>', '\n'), textOf(note) !== '')

/** Of the retail price, what is left after the cost. */
const marginOf = (retail: number, cost: number): string => `${Math.round(((retail - cost) / retail) * 100)}%`

function productFacts(product: Product, isScan: boolean): Fact[] {
  const { packSize, upcCode, unitType, inStock } = product
  const [price, msrp, pack, minimum] = [
    amountOf(product.price),
    amountOf(product.msrp),
    Number(packSize),
    amountOf(product.minPrice),
  ]
  // The list price is for the whole pack: 12.00 for a pack of 6 gives 2.00, and with a retail
  // price of 3.00 a profit of 33%. A pack size that is no number fails the comparison and leaves
  // the price as it is.
  const unitPrice = pack > 1 ? price / pack : price
  const showsPrices = !iZOR.hideCatalogPrices() && !iZOR.isKIVGrocery()
  // Profit is shown only along with the retail price, as it would give away the cost's share of
  // it.
  const showsRetail = showsPrices && !isScan && msrp > LEAST_MSRP
  return [
    row(Lang.trans('Code'), product.code),
    row(Lang.trans('Name'), product.name),
    row(Lang.trans('Category'), product.category),
    row(Lang.trans('List_Price'), formatMoney(price), showsPrices),
    row(Lang.trans('UPrice'), formatMoney(unitPrice), showsPrices && !isScan),
    row(Lang.trans('MSRP'), formatMoney(msrp), showsRetail),
    row(Lang.trans('Profit'), marginOf(msrp, unitPrice), showsRetail && !iZOR.hideProfit()),
    row(
      Lang.trans('minPrice'),
      formatMoney(minimum),
      showsPrices && !isScan && iZOR.showCatMinPrice() && !shell.isPLOV && minimum > 0,
    ),
    row(Lang.trans('UPC'), formatUPC(textOf(upcCode))),
    row(iZOR.unitOfSaleLabel() ? Lang.trans('Unit Of Sale') : Lang.trans('Pack_Size'), packSize),
    row(Lang.trans('UM'), unitType, !['', '0'].includes(textOf(unitType))),
    // Of a scan's product, the list holds what was found before.
    row(Lang.trans(isScan ? 'Qty' : 'In_Stock'), inStock),
    notes(product),
  ]
}

/** On what terms a vendor offers the product. */
function commitmentFacts(product: Product): Fact[] {
  // Both amounts become 0 when missing, so the margin also checks the texts: without a retail
  // price it would divide by 0, and without a cost it would claim 100%.
  const [cost, retail] = [amountOf(product.misc1), amountOf(product.misc2)]
  // A missing amount stays blank instead of reading as a price of zero.
  const money = (value: unknown): string => (textOf(value) ? formatMoney(amountOf(value)) : '')
  return [
    row(Lang.trans('Ship_Date'), product.misc3),
    row(Lang.trans('Code'), product.code),
    row(Lang.trans('Description'), product.name),
    row(Lang.trans('UPC'), formatUPC(textOf(product.upcCode))),
    row(Lang.trans('Pk_Size'), product.packSize),
    notes(product),
    row(Lang.trans('Unit_Cost'), money(product.misc1)),
    row(Lang.trans('SRP'), money(product.misc2)),
    row(Lang.trans('GMP'), retail && textOf(product.misc1) ? marginOf(retail, cost) : ''),
    row(Lang.trans('Comments'), product.misc4, textOf(product.misc4) !== ''),
    row(Lang.trans('PreBookQty'), product.inStock),
  ]
}

/** What stands beside a product's picture, where customers look on. */
export const factsOf = (product: Product, of?: Pictures['of']): Fact[] =>
  (of === 'commitment' ? commitmentFacts(product) : productFacts(product, of === 'customScan')).filter(
    ({ isShown }) => isShown,
  )
