/*
 * Reads grids, their locations, racks and products, and offers these reads as commands that
 * screens run by name through handleRequest. Each query function builds one SELECT, and the
 * function registered beside it turns the result into choices, products or a number. The queries
 * for locations and racks share one fragment of joins, so they agree on what counts as active.
 */
import { formatStock } from '../../../database/formats'
import { isOnSpecial } from '../../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { raw, sql } from '../../../framework/sql'

/** The grids of a chain: what it wants on which rack, and where in its stores the racks stand. */

export interface Choice {
  /**
   * What it identifies depends on the query: a grid, a location, a kind of rack, or a rack at its
   * place. Screens use 0 for no choice.
   */
  Id: number
  name: string
}

/**
 * Records take their keys from the column names, so a query used with this has to call its columns
 * `Id` and `name`.
 */
export const choicesVCF = ([found]: [QueryResult]): Choice[] => found.records()

/** The grid that an activity is about; nothing when the office has forgotten it. */
async function getActivityGridBCF(cActivityId: number): Promise<QueryResult> {
  // The detail line of such an activity carries the grid's key in cItemId. When no line matches,
  // the command below turns the missing row into 0, which callers test for.
  return database.getData(
    sql`SELECT cItemId FROM cActivityDetail WHERE cActivityId = ${cActivityId} AND active = 1 AND cItemId > 0 LIMIT 1`,
  )
}

/** Where a grid has racks, and of which kinds they are. */
const places = raw(`FROM cItemRetailRackLocationXref place JOIN cItemRetailRack rack USING (cItemRetailRackId)
  JOIN cItemRetailLocation location USING (cItemRetailLocationId)
  WHERE place.active = 1 AND rack.active = 1 AND location.active = 1`)

async function getItemRetailAuthGridBCF(): Promise<QueryResult> {
  return database.getData(
    'SELECT cItemRetailAuthGridId AS Id, name FROM cItemRetailAuthGrid WHERE active = 1 ORDER BY name',
  )
}

async function getItemRetailLocationBCF(grid: number): Promise<QueryResult> {
  // The joins give a row for each rack, so a location with three racks would come three times
  // without DISTINCT. `places` ends inside its WHERE clause, so further conditions follow with
  // AND.
  return database.getData(sql`SELECT DISTINCT cItemRetailLocationId AS Id, location.name ${places}
    AND cItemRetailAuthGridId = ${grid} ORDER BY location.name`)
}

interface Place {
  grid: number
  location: number
}

/** Each rack that the grid has there, with the products of its own. */
async function getItemRetailRackBCF({ grid, location }: Place): Promise<QueryResult> {
  // Not grouped: two places of the same kind of rack give two rows of the same name, told apart by
  // their Id.
  return database.getData(sql`SELECT cItemRetailRackLocationXrefId AS Id, rack.name ${places}
    AND cItemRetailAuthGridId = ${grid} AND cItemRetailLocationId = ${location} ORDER BY rack.name`)
}

/** Each kind of rack once: `Id` is the newest place that has it. */
async function getItemRackLocationXrefBCF({ grid, location }: Place): Promise<QueryResult> {
  // Places 12 and 15 of one kind of rack give a single row with Id 15. The rack editor offers
  // these as its sizes.
  return database.getData(sql`SELECT max(cItemRetailRackLocationXrefId) AS Id, rack.name ${places}
    AND cItemRetailAuthGridId = ${grid} AND cItemRetailLocationId = ${location} GROUP BY cItemRetailRackId
      ORDER BY rack.name`)
}

export interface AuthorizedProduct {
  cItemId: number
  code: string
  upcCode: string
  name: string
  packSize: number
  price: number
  row: number
  col: number
  manufacturer: string
  manufacturerId: number
  isNew: number
  /** For its picture, and what stands beside it. */
  category: string | null
  /**
   * The query gives a number or null; the command replaces it with what formatStock makes of it
   * and the pack size.
   */
  inStock: string | number
  inSpecial: number | null
  note: string | null
  imageName: string | null
}

async function getItemRetailRackItemXrefBCF(place: number): Promise<QueryResult> {
  // A product without a name goes by its own code, while `code` is the chain's code from the
  // position. Manufacturer 0 stands for none, which the screen relies on to leave it out of its
  // choices. The group is joined with LEFT JOIN, so a product without one stays, with a null
  // category; an inactive product drops out with its position.
  return database.getData(sql`
    SELECT item.cItemId, position.chainCode AS code, coalesce(item.upcCode, '') AS upcCode,
      coalesce(nullif(item.name, ''), item.code) AS name, item.packSize, position.price,
      position.row, position.col, coalesce(item.manufacturer, '') AS manufacturer,
      coalesce(item.manufacturerId, 0) AS manufacturerId, position.isNew, itemGroup.name AS category, item.inStock,
      ${isOnSpecial('item.cItemId')} AS inSpecial, item.note, item.imageName
    FROM cItemRetailRackLocationItemXref position JOIN cItem item USING (cItemId)
    LEFT JOIN cItemGroup itemGroup USING (cItemGroupId)
    WHERE position.cItemRetailRackLocationXrefId = ${place} AND position.active = 1 AND item.active = 1
      ORDER BY item.name`)
}

const gridCommands = registerCommands({
  getActivityGrid: command([getActivityGridBCF], ([found]: [QueryResult]): number => Number(found.rows[0]?.[0] ?? 0)),
  getItemRetailAuthGrid: command([getItemRetailAuthGridBCF], choicesVCF),
  getItemRetailLocation: command([getItemRetailLocationBCF], choicesVCF),
  getItemRetailRack: command([getItemRetailRackBCF], choicesVCF),
  getItemRackLocationXref: command([getItemRackLocationXrefBCF], choicesVCF),
  getItemRetailRackItemXref: command([getItemRetailRackItemXrefBCF], ([found]: [QueryResult]): AuthorizedProduct[] =>
    found
      .records<AuthorizedProduct & { inStock: number | null }>()
      .map((product) => ({ ...product, inStock: formatStock(product.inStock, product.packSize) })),
  ),
})

/**
 * Merges the types of these commands into the framework's own interface, so they are known
 * wherever commands are requested.
 */
declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof gridCommands> {} }
