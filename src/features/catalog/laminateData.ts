import { formatStock } from '../../database/formats'
import type { Product } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { isOnSpecial } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isMerchandising } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { priceOf, priceSources } from '../products/priceSources'
import { inStock } from '../products/productConditions'
import { readRequest } from '../products/productRequest'
import { searchBy } from '../products/searchCodes'

/** What a sheet of products can be narrowed to. Those that ask how products stand in a store are for scans. */
export const laminateFilter = {
  off: 0, inStock: 1, ranking: 2, outOfStock: 3, onSale: 4, isNew: 5, outOfStockInHouse: 6, newPoints: 7,
} as const

/** A product that a visit's scan looks for. */
export interface ScannedProduct {
  cActivityId: number
  cItemId: number
}

/** Only what is looked for is shown. Scans have sheets of their own; who orders what they have found uses them all. */
function isScanned({ scanned, isOrdered }: Pick<LaminateParams, 'scanned' | 'isOrdered'>): Sql {
  if (!scanned) return raw('true')
  const products = sql`json_each(${JSON.stringify(scanned.map(({ cActivityId, cItemId }) => [cActivityId, cItemId]))})`
  if (isOrdered) return sql`tile.cItemId IN (SELECT value ->> 1 FROM ${products})`
  return sql`EXISTS (
    SELECT 1 FROM cItemLaminateActivityXref scan WHERE scan.cItemLaminateId = tile.cItemLaminateId AND scan.active = 1
      AND (scan.cActivityId, tile.cItemId) IN (SELECT value ->> 0, value ->> 1 FROM ${products}))`
}

/** A sheet without a product that is still sold isn't offered. */
async function getItemLaminatesByActivitiesBCF(
  wanted: Pick<LaminateParams, 'scanned' | 'isOrdered'>,
): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemLaminateId AS Id, name FROM cItemLaminate sheet
    WHERE active = 1 AND EXISTS (SELECT 1 FROM cItemLaminateXref tile JOIN cItem item ON item.cItemId = tile.cItemId
      WHERE tile.cItemLaminateId = sheet.cItemLaminateId AND tile.active = 1 AND item.active = 1
        AND ${isScanned(wanted)})
    ORDER BY sortId, cItemLaminateId`)
}

export interface Laminate {
  Id: number
  name: string
}

interface LaminateParams {
  cItemLaminateId: number
  /** Whose prices the tiles show. */
  cAccountId: number
  /** One of `laminateFilter`. */
  filter: number
  /** For a scan: what it looks for. */
  scanned?: readonly ScannedProduct[]
  /** It was found already, and is ordered now. */
  isOrdered?: boolean
}

/** Vendors write less for what they don't sell. */
const vendorPrice = (
  item: string,
): Sql => sql`(SELECT max(price) FROM cItemVendor vendor JOIN cAccount account ON account.cAccountId = vendor.cAccountId
  WHERE vendor.cItemId = ${raw(item)} AND vendor.active = 1 AND account.active = 1 AND price > 0.1)`

/** Merchandisers order the single piece that hangs below a product, at its vendor's price. */
const ofPiece = (column: string): Sql =>
  raw(isMerchandising() ? `coalesce(piece.${column}, i.${column})` : `i.${column}`)

const stock = (): Sql => (isMerchandising() ? ofPiece('inStock') : inStock())
/** Goes by the number on the tile. */
const hasStock = (): Sql => sql`${stock()} > 0`

const filters: Record<number, () => Sql> = {
  [laminateFilter.inStock]: hasStock,
  [laminateFilter.outOfStockInHouse]: hasStock,
  [laminateFilter.onSale]: () => isOnSpecial(),
  [laminateFilter.isNew]: () => sql`i.isNew = 1`,
}

/** How the customer's chain calls a product. */
const chainCode = (cAccountId: number): Sql => sql`(SELECT max(code) FROM cItemChainCode chain
  WHERE chain.active = 1 AND chain.cItemId = i.cItemId
    AND chain.cAccountId = (SELECT parentId FROM cAccount WHERE cAccountId = ${cAccountId}))`

async function getItemLaminateBCF({
  cItemLaminateId,
  cAccountId,
  filter,
  scanned,
  isOrdered = !scanned,
}: LaminateParams): Promise<QueryResult> {
  const request = readRequest({ filterBy: searchBy.all, filterValue: '', cAccountId: isOrdered ? cAccountId : 0 })
  const price = isMerchandising()
    ? sql`coalesce(${vendorPrice('i.cItemId')}, ${vendorPrice('piece.cItemId')}, piece.listPrice, i.listPrice)`
    : priceOf(request)
  const onlyItems = isMerchandising()
    ? []
    : priceSources(request).flatMap((source) => (source.onlyItems ? [sql`i.cItemId IN (${source.onlyItems})`] : []))
  const conditions = [
    sql`tile.cItemLaminateId = ${cItemLaminateId} AND tile.active = 1 AND i.active = 1`,
    ...(filter in filters ? [filters[filter]()] : []),
    ...onlyItems,
    isScanned({ scanned, isOrdered }),
  ]
  // Scans look for the product itself, whatever it is ordered as.
  const ordered = (column: string): Sql => (isOrdered ? ofPiece(column) : raw(`i.${column}`))
  return database.getData(sql`
    SELECT DISTINCT layout.name AS layout, tile.row, tile.pos, ${ordered('cItemId')} AS cItemId, i.cItemId AS onShelf,
      i.name, ${ordered('upcCode')} AS upcCode,
      ${bGetSetting('ShowChainCodeInScan') ? sql`coalesce(${chainCode(cAccountId)}, i.code)` : raw('i.code')} AS code,
      ${ofPiece('packSize')} AS packSize, ${price} AS price, ${stock()} AS inStock,
      coalesce(piece.msrp, i.msrp) AS msrp,
      i.imageName, i.note, i.unitType, ${isOnSpecial()} AS inSpecial, i.minPrice, i.isNew, i.parentId,
      groups.name AS category, rating.name AS rating
    FROM cItemLaminateXref tile
    JOIN cItemLaminate sheet ON sheet.cItemLaminateId = tile.cItemLaminateId
    JOIN cItemLaminateType layout ON layout.cItemLaminateTypeId = sheet.cItemLaminateTypeId
    JOIN cItem i ON i.cItemId = tile.cItemId
    JOIN cItemGroup groups ON groups.cItemGroupId = i.cItemGroupId
    LEFT JOIN cItemRating rating ON rating.cItemRatingId = i.cItemRatingId
    LEFT JOIN (SELECT parentId, min(cItemId) AS cItemId FROM cItem WHERE parentId > 0 AND active = 1
    GROUP BY parentId) first
      ON first.parentId = i.cItemId
    LEFT JOIN cItem piece ON piece.cItemId = first.cItemId
    WHERE ${joinSql(conditions, ' AND ')} ORDER BY tile.row, tile.pos`)
}

/** What each tile says, unless the sheet says otherwise. */
async function getItemLaminateConfigBCF({ cItemLaminateId }: LaminateParams): Promise<QueryResult> {
  return database.getData(sql`SELECT name, coalesce(own.parameter, defaultValue) AS parameter
    FROM cItemLaminateConfig usual LEFT JOIN cItemLaminateConfigXref own
      ON own.cItemLaminateConfigId = usual.cItemLaminateConfigId AND own.cItemLaminateId = ${cItemLaminateId}`)
}

interface TileRow {
  layout: string
  cItemId: number
  onShelf: number
  name: string | null
  code: string | null
  price: number | null
  minPrice: number | null
  packSize: number
  inStock: number | null
  rating: string | null
  imageName: string | null
  row: number
  pos: number
}

/** One product on a sheet. Its id is that of what a tap orders. */
export interface Tile extends Product {
  cItemId: number
  /** The product that stands there, of which a piece may be ordered. */
  onShelf: number
  price: number
  packSize: number
  row: number
  pos: number
  rating: string | null
  /** It may be had for less. */
  hasMinimum: boolean
}

export interface Sheet {
  layout: string
  tiles: Tile[]
  parameters: Record<string, boolean>
}

function toTile({ layout: _, ...row }: TileRow): Tile {
  const price = row.price ?? 0
  const minimum = row.minPrice ?? 0
  return {
    ...row,
    price,
    name: row.name || (row.code ?? ''),
    code: row.code ?? '',
    inStock: formatStock(row.inStock, row.packSize),
    minPrice: minimum ? Math.min(minimum, price) : null,
    hasMinimum: minimum > 0 && minimum < price,
  }
}

function getItemLaminateVCF([found, config]: [QueryResult, QueryResult]): Sheet {
  const rows = found.records<TileRow>()
  const parameters = config.records<{ name: string; parameter: string | null }>()
  return {
    layout: rows[0]?.layout ?? '',
    tiles: rows.map(toTile),
    parameters: Object.fromEntries(parameters.map(({ name, parameter }) => [name, parameter === 'true'])),
  }
}

const laminateCommands = registerCommands({
  getItemLaminateByActivities: command([getItemLaminatesByActivitiesBCF], ([found]: [QueryResult]): Laminate[] =>
    found.records(),
  ),
  getItemLaminate: command([getItemLaminateBCF, getItemLaminateConfigBCF], getItemLaminateVCF),
})

declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof laminateCommands> {}
}
