import { MAIN_WAREHOUSE } from '../../database/documentCodes'
import { formatPrice } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { LEAST_MSRP } from '../../database/models'
import { isZOR } from '../../framework/environment'
import { roundMoney } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { documentType, isInventoryType } from '../documents/documentTypes'
import { lineMeaning } from '../documents/lineMeaning'
import { namesDiscount, piecesOn } from '../documents/lineMisc'
import { lineRules } from '../documents/lineRules'
import { amountsOf, packOf, type LineRules } from '../documents/totals'
import { unitType, type Line } from '../documents/types'
import type { PrintRules } from './printRules'

/** A product as both forms print it. Amounts are the document's own, without the deposit, which has a row below. */
export interface PrintedLine {
  /** They begin a part of the list: exchanges, free goods, a vendor. */
  headings: string[]
  /** `short`: what has no price; `suggested`: what a vendor should deliver. */
  form: 'full' | 'short' | 'suggested'
  name: string
  code: string
  upcCode: string
  misc: string
  qty: number
  packSize: number
  /** Of goods by weight the number of pieces. */
  quantity: string
  price: number
  total: number
  /** 0 where none is printed. */
  discount: number
  /** Of the price, in whole percent. */
  discountPercent: number
  msrp?: { price: number; profit: number }
}

function unitPrice(line: Line, rules: LineRules): number {
  if (lineMeaning(line.ItemStatusId, rules.showReasonCodes) === 'exchanged') return 0
  return roundMoney(line.price / packOf(line, rules), 4)
}

function profitOf({ msrp, price, packSize }: Line): PrintedLine['msrp'] {
  const asked = Number(msrp) || 0
  if (asked <= LEAST_MSRP) return undefined
  return { price: asked, profit: Math.round(((asked - price / (packSize || 1)) / asked) * 100) }
}

const isFromSecond = ({ cWarehouseId }: Line): boolean =>
  cWarehouseId > MAIN_WAREHOUSE && cWarehouseId === iZOR.getWarehouse2Id()

function printed(line: Line, type: number, rules: PrintRules, counting: LineRules): PrintedLine {
  const { qty, packSize, cUnitTypeId, discount } = line
  const price = unitPrice(line, counting)
  const amounts = amountsOf(line, counting)
  const hasNoPrice = (qty < 0 && price === 0) || isFromSecond(line)
  const form = hasNoPrice ? 'short' : type === documentType.suggestedOrder ? 'suggested' : 'full'
  const quantity = `${qty}${cUnitTypeId === unitType.units && packSize > 1 ? 'U' : ''}`
  const showsDiscount = type !== documentType.suggestedOrder && !isInventoryType(type) && !iZOR.isMorv()
  return {
    headings: [],
    form,
    name: line.name,
    code: line.code,
    upcCode: line.upcCode,
    // Where it stands for the quantity, nobody takes the number of a discount for it.
    misc: rules.showsWeight && namesDiscount(line) ? quantity : String(line.misc ?? ''),
    qty,
    packSize: packSize || 1,
    quantity: (form === 'full' && piecesOn(line, type)) || quantity,
    price,
    total: roundMoney(amounts.goods - amounts.discount),
    discount: showsDiscount ? amounts.discount : 0,
    discountPercent:
      rules.showsDiscountPercent && discount > 0 && line.price ? Math.trunc((discount / line.price) * 100) : 0,
    msrp: rules.showsProfit ? profitOf(line) : undefined,
  }
}

/** Exchanges and free goods have their heading once, vendors whenever another one follows. */
export function printedLines(lines: readonly Line[], type: number, rules: PrintRules): PrintedLine[] {
  const counting = lineRules()
  const headsFree = !isZOR && type !== documentType.suggestedOrder && !isInventoryType(type)
  const headed = new Set<string>()
  const once = (heading: Phrase, isDue: boolean): string[] => {
    if (!isDue || headed.has(heading)) return []
    headed.add(heading)
    return [`${Lang.trans(heading)} `]
  }
  let vendor: string | undefined
  return lines.map((line) => {
    const product = printed(line, type, rules, counting)
    if (product.form === 'short') {
      return {
        ...product,
        headings: [
          ...once('-- CREDITS/EXCHANGE --', line.qty < 0 && !product.price),
          ...once('-- FREE PRODUCT --', headsFree && isFromSecond(line)),
        ],
      }
    }
    if (product.form === 'full' || product.misc === vendor) return product
    vendor = product.misc
    return { ...product, headings: [vendor] }
  })
}

/** What both forms put before the name of a product. */
export const codeOf = ({ upcCode, code }: PrintedLine, { showsCodes, showsUpc }: PrintRules): string =>
  showsCodes ? `[${showsUpc ? upcCode : code}]` : ''

/** Behind the name: the weight, the line's own text, and the price where it has no column; with `pricesAll` always. */
export function detailsOf({ qty, price, misc }: PrintedLine, rules: PrintRules, pricesAll = false): string {
  const money = rules.showsPriceColumn ? '' : formatPrice(price)
  const weight = rules.showsWeight
    ? ` (${qty}${Lang.trans('LBS')}${money && ` X ${money}`})`
    : pricesAll && money ? ` @${money}` : ''
  return weight + (rules.miscName === undefined ? '' : ` (${rules.miscName}${misc})`)
}
