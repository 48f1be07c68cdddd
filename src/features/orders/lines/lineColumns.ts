import { formatMoney, formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { device, isMerchandising } from '../../../framework/environment'
import { roundMoney, roundPrice } from '../../../framework/values'
import { Lang, type Phrase } from '../../../lang/lang'
import { documentType, showsDiscount, showsPrices } from '../../documents/documentTypes'
import { holdsPieces, piecesOn } from '../../documents/lineMisc'
import { lineRules } from '../../documents/lineRules'
import { packOf, weightOf } from '../../documents/totals'
import type { Line } from '../../documents/types'

/** What a document's list says of a line beside its product, quantity and total. */
export interface LineColumn {
  heading: string
  text: (line: Line) => string
  /** Texts, where others are amounts. */
  isWide?: true
  /** A phone shows it under the product's name; `labelled`: with its heading, since it doesn't speak for itself. */
  underName?: 'plain' | 'labelled'
  /** What was there before stands left of what is there now. */
  isBefore?: true
}

/** Single units show what one of them costs, to the cent. */
function perUnit(amount: number, line: Line): string {
  const pack = packOf(line, lineRules())
  return pack > 1 ? formatMoney(roundPrice(amount / pack)) : formatPrice(amount)
}

/** Keeps a sum on one line. */
const NO_BREAK = '\u00a0'
const isInCents = (amount: number): boolean => Math.abs(amount - roundMoney(amount)) < 1e-9

/**
 * What lacks beside price, discount and quantity to come to the line's total with a
 * calculator: "$19.14 / 12", "+ $0.25".
 */
export function restOfSum(line: Line): string[] {
  const { price, discount, miscAmount, qty } = line
  const rules = lineRules()
  const pack = packOf(line, rules)
  const isRounded = pack > 1 && (!isInCents(price / pack) || !isInCents(discount / pack))
  const whole = discount ? `(${formatPrice(price)} − ${formatPrice(discount)})` : formatPrice(price)
  const weight = weightOf(line, rules)
  const deposit = isInCents(miscAmount / pack) ? formatPrice(miscAmount / pack) : `${formatPrice(miscAmount)} / ${pack}`
  const texts = [
    ...(isRounded ? [`${whole} / ${pack}`] : []),
    ...(weight === 1 ? [] : [`× ${weight}`]),
    ...(miscAmount && qty > 0 ? [`+ ${deposit}`] : []),
  ]
  return texts.map((text) => text.replaceAll(' ', NO_BREAK))
}

const misc = ({ misc: text }: Line): string => String(text)
const usual = (phone: Phrase, tablet: Phrase): string => Lang.trans(device.isPhone ? phone : tablet)

/** Some companies sell by weight: then the quantity is one, and the pieces have a column of their own. */
export const quantityHeading = (type: number): string => {
  if (type === documentType.physicalCount) return Lang.trans('NewQty')
  return iZOR.orderShowWeightCol() ? Lang.trans('Weight') : usual('Qty', 'Quantity')
}

/** One company's suggested orders name no vendor. */
const suggestionHeading = (): string =>
  Lang.trans(iZOR.suggestedOrderTemplate() === 1 && !iZOR.suggestedTagsHeader() ? 'Vendor' : 'Tags')

export function lineColumns(type: number): LineColumn[] {
  const hasPrices = showsPrices(type)
  const columns: [isShown: boolean, column: LineColumn][] = [
    [type === documentType.physicalCount, { heading: Lang.trans('Prev-Qty'), text: misc, isBefore: true }],
    [
      type === documentType.suggestedOrder,
      { heading: suggestionHeading(), text: misc, isWide: true, underName: 'labelled' },
    ],
    [hasPrices, { heading: Lang.trans('Price'), text: (line) => perUnit(line.price, line), underName: 'plain' }],
    [showsDiscount(type), {
      heading: usual('Disc', 'Discount'), text: (line) => (line.discount ? perUnit(line.discount, line) : ''),
      underName: 'labelled',
    }],
    [
      hasPrices && iZOR.showLastPrice(),
      {
        heading: Lang.trans('Last Price'), text: ({ lastprice }) => (lastprice ? formatPrice(lastprice) : ''),
        underName: 'labelled',
      },
    ],
    [
      hasPrices && holdsPieces(type),
      { heading: usual('Qty', 'Quantity'), text: (line) => piecesOn(line, type), underName: 'labelled' },
    ],
    [!hasPrices, { heading: Lang.trans('UPC'), text: ({ upcCode }) => upcCode, isWide: true, underName: 'plain' }],
    [type === documentType.suggestedOrder && isMerchandising(), {
      heading: Lang.trans('Dept'), text: ({ deptCode }) => deptCode ?? '', underName: 'labelled',
    }],
    [type === documentType.transfer, { heading: Lang.trans('Ship Date'), text: misc, underName: 'labelled' }],
  ]
  return columns.filter(([isShown]) => isShown).map(([, column]) => column)
}
