/*
 * Answers the calculator's request for the products of one manufacturer.
 */
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import type { SoldProduct } from './profit'

/** What stores sell of a manufacturer. A product without a name is known by its code. */
async function getIRIProductsBCF(manufacturerId: number): Promise<QueryResult> {
  // The rows go out as `SoldProduct` without being mapped, so the column names here must match its
  // fields. Inactive products and those without an amount above 0 are left out.
  return database.getData(sql`
    SELECT cItemId AS Id, code, coalesce(nullif(name, ''), code) AS name, miscAmount AS sales,
      coalesce(imageName, '') AS imageName
    FROM cItem WHERE active = 1 AND miscAmount > 0 AND manufacturerId = ${manufacturerId}`)
}

const profitCommands = registerCommands({
  getIRIProducts: command([getIRIProductsBCF], ([found]: [QueryResult]): SoldProduct[] => found.records()),
})

/**
 * Makes the command known to the types of `handleRequest`.
 */
declare module '../../../framework/commands' {
  interface Commands extends CommandsOf<typeof profitCommands> {}
}
