/*
 * Says which filters a sheet of products offers and arranges its tiles by the chosen one. A filter
 * may work in the database query, here through keeps, or in both. The tiles come in already
 * narrowed by the query, and only a scan's findings change them further.
 */
import { iZOR } from '../../database/iZOR'
import { isBOJ, isQEL, isZOR } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { laminateFilter, type Tile } from './laminateData'
import type { FoundOnShelf, ProductStanding } from './screens'

interface SheetFilter {
  Id: number
  name: string
  look?: 'confirm'
  isOffered: boolean
  /** What is left on the sheet of a scan. */
  keeps?: (standing: ProductStanding) => boolean
}

const isOut = ({ isInStock }: ProductStanding): boolean => !isInStock

/**
 * Built anew on each call, because the edition flags can change while the program runs.
 */
function allFilters(isScan: boolean): SheetFilter[] {
  const isVisit = isScan && (isQEL || isBOJ)
  return [
    { Id: laminateFilter.outOfStockInHouse, name: Lang.trans('OS & On Inventory'), isOffered: isVisit, keeps: isOut },
    { Id: laminateFilter.outOfStock, name: Lang.trans('Out of Stock'), isOffered: isVisit, keeps: isOut },
    { Id: laminateFilter.isNew, name: Lang.trans('New'), isOffered: isZOR },
    { Id: laminateFilter.ranking, name: Lang.trans('Priority Ranking'), isOffered: isVisit },
    { Id: laminateFilter.inStock, name: isZOR ? Lang.trans('In_Stock') : Lang.trans('On Inventory'), isOffered: true },
    {
      Id: laminateFilter.newPoints,
      name: Lang.trans('True NPOD'),
      isOffered: isScan && iZOR.isKIVCStore(),
      keeps: ({ tone }) => tone === 'red',
    },
    { Id: laminateFilter.onSale, name: Lang.trans('OnSale'), isOffered: isZOR },
    { Id: laminateFilter.off, name: Lang.trans('FilterOff'), look: 'confirm', isOffered: true },
  ]
}

export const sheetFilters = (isScan: boolean): SheetFilter[] => allFilters(isScan).filter(({ isOffered }) => isOffered)

/** Of a scan, what is still to be looked for comes first. */
export function arrangeTiles(tiles: Tile[], filter: number, found?: FoundOnShelf): Tile[] {
  // Without findings the order from the database stays, by row and then by pos.
  if (!found) return tiles
  if (filter === laminateFilter.ranking) return tiles.toSorted((a, b) => a.pos - b.pos)
  // Asks about the product on the shelf, since a tile's cItemId may be that of the piece to order.
  // The tile objects are the keys, so every lookup below finds its standing.
  const standings = new Map(tiles.map((tile) => [tile, found.standing({ ...tile, cItemId: tile.onShelf })]))
  if (filter === laminateFilter.off) {
    return tiles.toSorted((a, b) => Number(standings.get(b)!.isOpen) - Number(standings.get(a)!.isOpen))
  }
  // Searches all filters, not just those on offer. One without keeps leaves the tiles as they are.
  const keeps = allFilters(true).find(({ Id }) => Id === filter)?.keeps
  return keeps ? tiles.filter((tile) => keeps(standings.get(tile)!)) : tiles
}
