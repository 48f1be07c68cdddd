/*
 * Registers the database reads that scans are built on: lines, statuses, categories and the
 * question of a custom scan. Each command pairs a query with a function that turns its rows into
 * objects. getScanLines does the most there: it repeats a row by its quantity, gives each copy a
 * key and words its stored value through shownMisc.
 */
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import { Lang } from '../../../lang/lang'
import type { ScanLine, Status } from './scanLine'
import { hasTags } from './scanMode'
import { scanLines, type ScanWanted } from './scanQueries'

async function getScanLinesBCF(wanted: ScanWanted[]): Promise<QueryResult> {
  return database.getData(scanLines(wanted))
}

const isCounted = (value: number | ''): value is number => value !== ''

/** How a stored quantity or tag is shown: single units as they were entered, a tag in the words of today. */
function shownMisc({ miscValue: value, miscValueDisplay: entered }: ScanLine, type: number): string {
  // A stored 0 passes this check and shows as 'No' or '0'; only '' means that nothing was counted.
  if (!isCounted(value)) return ''
  if (hasTags(type)) return Lang.trans(value ? 'Yes' : 'No')
  // '7U' parses to 7 and is kept; a text such as 'Yes' parses to NaN, so a value of 1 shows as
  // '1'.
  return parseFloat(entered) > 0 ? entered : String(value)
}

/** Each line with a key of its own. Of several racks of a kind each has its own line for a product. */
function getScanLinesVCF([found]: [QueryResult], [{ cActivityTypeId }]: ScanWanted[]): ScanLine[] {
  // Counts the copies of each cActivityDetailId across all rows of one read: the first gets the
  // key '11', the next '11.2'. Whether values are worded as tags follows from the type of the
  // first wanted scan, so the list can't be empty.
  const copies = new Map<number, number>()
  const lineOf = (line: ScanLine): ScanLine => {
    const { cActivityDetailId: id } = line
    const copy = (copies.get(id) ?? 0) + 1
    copies.set(id, copy)
    const miscValueDisplay = shownMisc(line, cActivityTypeId)
    return { ...line, key: copy > 1 ? `${id}.${copy}` : String(id), cActivityResultDetailId: 0, miscValueDisplay }
  }
  // A row without a quantity gives one line, and a quantity of 0 gives none.
  return found
    .records<ScanLine & { quantity?: number }>()
    .flatMap(({ quantity = 1, ...line }) => Array.from({ length: quantity }, () => lineOf(line)))
}

export interface OfferedStatus extends Status {
  name: string
  defaultValue: number
}

async function getItemRetailStatusBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemRetailStatusId AS Id, code, shortDescription AS name, defaultValue
    FROM cItemRetailStatus WHERE active = 1 ORDER BY cItemRetailStatusId`)
}

export interface Category {
  Id: number
  name: string
  path: string
}

async function getScanCategoriesBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemGroupId AS Id, name, OrgChartPathLabel AS path FROM cItemGroup
    WHERE OrgChartPathLabel <> '' ORDER BY OrgChartPathLabel`)
}

/** The question of a custom scan, which every one of its products answers. */
async function getCustomScanQuestionBCF(cActivityId: number): Promise<QueryResult> {
  // The join drops a line without a legend; the command then gives undefined, as it does for a
  // scan without a first line.
  return database.getData(sql`SELECT cActivityLegendId, coalesce(legend.name, '') AS name FROM cActivityDetail
    JOIN cActivityLegend legend USING (cActivityLegendId)
    WHERE cActivityId = ${cActivityId} AND lineNumber = 1 AND cActivityDetail.active = 1`)
}

const scanCommands = registerCommands({
  getScanLines: command([getScanLinesBCF], getScanLinesVCF),
  getItemRetailStatus: command([getItemRetailStatusBCF], ([found]: [QueryResult]): OfferedStatus[] => found.records()),
  getScanCategories: command([getScanCategoriesBCF], ([found]: [QueryResult]): Category[] => found.records()),
  getCustomScanQuestion: command(
    [getCustomScanQuestionBCF],
    ([found]: [QueryResult]): { cActivityLegendId: number; name: string } | undefined => found.records<never>()[0],
  ),
})

declare module '../../../framework/commands' {
  interface Commands extends CommandsOf<typeof scanCommands> {}
}
