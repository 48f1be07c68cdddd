import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { isZOR } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import type { Tile } from './laminateData'

export type TileParameters = Record<string, boolean>

/** A company that orders from its visits in this way shows customers retail prices only. */
const RETAIL_ONLY = 7

/** What tiles say before a sheet has spoken. */
export function usualParameters(): TileParameters {
  const isForCustomers = Number(iZOR.showActivityNewOrderIconAction()) === RETAIL_ONLY
  const hidesPrices = iZOR.hideCatalogPrices() || isForCustomers
  return {
    ShowPrice: !hidesPrices,
    ShowUPCCode: true,
    ShowItemCode: hidesPrices || iZOR.laminteShowCode(),
    ShowInventory: iZOR.showInventory(),
    ShowUM: !hidesPrices && iZOR.laminteShowUM(),
    ShowMSRP: isForCustomers || (!hidesPrices && iZOR.laminteShowMSRP()),
    ShowItemRating: false,
  }
}

/** The first of them that is wanted and known. */
function leadingFacts({ price, packSize, upcCode, code }: Tile, shows: TileParameters): string[] {
  if (shows.ShowPrice) {
    const ofUnit = packSize > 1 ? `${Lang.label('U/PR')} ${formatMoney(price / packSize)}` : ''
    return [`${Lang.label('PR')} ${formatMoney(price)}`, ofUnit]
  }
  if (shows.ShowUPCCode && upcCode) return [`${Lang.label('UPC')} ${String(upcCode)}`]
  return [shows.ShowItemCode ? `[${String(code)}]` : '']
}

/** What stands below a tile's picture: the facts, then the name. */
export function tileTexts(tile: Tile, shows: TileParameters): { facts: string[]; name: string } {
  const { name, code, msrp, hasMinimum, inStock, unitType, packSize } = tile
  const facts = [
    ...leadingFacts(tile, shows),
    shows.ShowInventory ? `${Lang.label('Inv')} ${String(inStock)}` : '',
    shows.ShowUM ? `${Lang.label('UM')} ${String(unitType ?? '')}` : `${Lang.label('Pk')} ${packSize}`,
  ]
  const showsCode = isZOR || (shows.ShowItemCode && shows.ShowUPCCode)
  const askedPrice = shows.ShowMSRP ? `${Lang.label('asked_price')} ${formatMoney(msrp)}  ` : ''
  const before = showsCode ? `[${String(code)}] ` : askedPrice
  return { facts: facts.filter(Boolean), name: `${before}${hasMinimum ? '*' : ''}${String(name)}` }
}
