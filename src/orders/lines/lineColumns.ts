import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { device, isMerchandising } from '../../framework/environment'
import { roundMoney } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { documentType, showsDiscount, showsPrices } from '../document/documentTypes'
import { unitType, type Line } from '../document/types'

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

/** Single units show what one of them costs. */
const perUnit = (amount: number, { cUnitTypeId, packSize }: Line): string =>
  formatMoney(cUnitTypeId === unitType.units && packSize > 1 ? roundMoney(amount / packSize, 4) : amount)

const misc = ({ misc: text }: Line): string => String(text)
const usual = (phone: string, tablet: string): string => Lang.trans(device.isPhone ? phone : tablet)

/** Some companies sell by weight: then the quantity is one, and the pieces have a column of their own. */
export const quantityHeading = (type: number): string => {
  if (type === documentType.physicalCount) return Lang.trans('NewQty')
  return iZOR.orderShowWeightCol() ? 'Weight' : usual('Qty', 'Quantity')
}

/** One company's suggested orders name no vendor. */
const suggestionHeading = (): string => (iZOR.suggestedOrderTemplate() === 1 && !iZOR.suggestedTagsHeader() ? 'Vendor' : 'Tags')

export function lineColumns(type: number): LineColumn[] {
  const hasPrices = showsPrices(type)
  const columns: [isShown: boolean, column: LineColumn][] = [
    [type === documentType.physicalCount, { heading: 'Prev-Qty', text: misc, isBefore: true }],
    [type === documentType.suggestedOrder, { heading: suggestionHeading(), text: misc, isWide: true, underName: 'labelled' }],
    [hasPrices, { heading: Lang.trans('Price'), text: (line) => perUnit(line.price, line), underName: 'plain' }],
    [showsDiscount(type), {
      heading: usual('Disc', 'Discount'), text: (line) => (line.discount ? perUnit(line.discount, line) : ''), underName: 'labelled',
    }],
    [hasPrices && iZOR.showLastPrice(), { heading: 'Last Price', text: ({ lastprice }) => String(lastprice ?? ''), underName: 'labelled' }],
    [hasPrices && iZOR.orderShowWeightCol(), { heading: usual('Qty', 'Quantity'), text: misc, underName: 'labelled' }],
    [!hasPrices, { heading: 'UPC', text: ({ upcCode }) => upcCode, isWide: true, underName: 'plain' }],
    [type === documentType.suggestedOrder && isMerchandising(), {
      heading: Lang.trans('Dept'), text: ({ H1 }) => String(H1 ?? ''), underName: 'labelled',
    }],
    [type === documentType.transfer, { heading: Lang.trans('Ship Date'), text: misc }],
  ]
  return columns.filter(([isShown]) => isShown).map(([, column]) => column)
}
