import { database, DBScript } from '../framework/dataAccess'
import { creation, indexCreations, layoutNumber, tablesOfEdition } from './schema'

/** With the database come the commands of whole tables and of settings: the app starts with no others. */
import './tableData'

/** The columns that the stored tables really have, by table. An older build may have made them with fewer. */
export async function storedColumns(): Promise<Map<string, Set<string>>> {
  const { rows } = await database.getData(`
    SELECT stored.name, lower(info.name) FROM sqlite_master stored JOIN pragma_table_info(stored.name) info
    WHERE stored.type = 'table'`)
  const columns = new Map<string, Set<string>>()
  for (const [table, column] of rows as string[][]) {
    if (!columns.has(table)) columns.set(table, new Set())
    columns.get(table)!.add(column)
  }
  return columns
}

export const hasColumn = (stored: Map<string, Set<string>>, table: string, column: string): boolean =>
  stored.get(table)?.has(column.replace(/[[\]]/g, '').toLowerCase()) ?? false

/** Leaves out an index whose table still lacks a column; the migrations add both. */
export async function createDbIndexes(): Promise<void> {
  const stored = await storedColumns()
  const script = new DBScript()
  for (const { table, columns, statement } of indexCreations()) {
    if (columns.every((column) => hasColumn(stored, table, column))) script.addStatement(statement)
  }
  await script.executeSetDataScript()
}

/** Whether this build, or one with the same tables, has completed the stored ones: most starts need ask for no more. */
export async function hasThisLayout(): Promise<boolean> {
  const { rows } = await database.getData('PRAGMA user_version')
  return rows[0][0] === layoutNumber()
}

export const noteThisLayout = async (): Promise<void> =>
  void (await database.setData(`PRAGMA user_version = ${layoutNumber()}`))

/** A start needs no more before it knows what the stored tables lack. */
export const createSettings = (): Promise<unknown> => database.setData(creation('cConfig'))

/** Creates every table that is missing; what exists keeps its rows and columns. */
export async function createDatabase(): Promise<void> {
  if (await hasThisLayout()) return
  // On its own, so that the settings have their table whatever happens to the others.
  await createSettings()
  const script = new DBScript()
  for (const table of tablesOfEdition()) script.addStatement(creation(table))
  await script.executeSetDataScript()
  await createDbIndexes()
}
