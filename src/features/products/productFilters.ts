/*
 * Lists the choices for the product search: what to search by, and which filters to offer. The
 * values are the codes that the search conditions are keyed by, and the labels are translated at
 * each call. Settings, synced data and device features decide which filters appear.
 */
import { iZOR } from '../../database/iZOR'
import { hasData } from '../../database/officeData'
import { bGetSetting } from '../../database/settings'
import { isCatalogEnabled } from '../../device/features'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import type { Option } from '../../ui'
import { productFilter, searchBy } from './searchCodes'

/** What the selector offers to search by. */
const searches: [value: string, phrase: Phrase][] = [
  [searchBy.all, 'All'], [searchBy.category, 'Category'], [searchBy.code, 'Code'], [searchBy.name, 'Name'],
  [searchBy.upc, 'UPC_Code'],
]
export const searchByOptions = (): Option[] =>
  searches.map(([value, phrase]) => ({ value, label: Lang.trans(phrase) }))

/**
 * Puts the number where the translated phrase has its braces.
 */
const over = (least: number): string => fill(Lang.trans('In-Stock Over {}'), least)

/** The filters that this company offers. */
export function filterOptions(): { filter: number; label: string }[] {
  const showsStock = iZOR.showInventory()
  // An entry without a third value is offered: undefined takes the default `true` when the list is
  // filtered, and only false hides it. With inventory hidden, the four stock filters drop out
  // together, while "Custom", "New" and "FilterOff" remain in any case.
  const offered: [filter: number, label: string, isOffered?: boolean][] = [
    [productFilter.custom, Lang.trans('Custom')],
    [productFilter.inStock, Lang.trans('In_Stock'), showsStock],
    [productFilter.over50, over(50), showsStock],
    [productFilter.over100, over(100), showsStock],
    [productFilter.isNew, Lang.trans('New')],
    [productFilter.outOfStock, Lang.trans('Out_Of_Stock'), showsStock],
    [productFilter.onSale, Lang.trans('OnSale'), hasData('CustomerPrice')],
    [productFilter.withPhoto, Lang.trans('wPicture'), isCatalogEnabled()],
    [productFilter.inactive, Lang.trans('In-Active'), bGetSetting('ShowInactiveItems')],
    [productFilter.off, Lang.trans('FilterOff')],
  ]
  return offered.filter(([, , isOffered = true]) => isOffered).map(([filter, label]) => ({ filter, label }))
}
