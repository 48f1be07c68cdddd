import { config } from '../../../config'
import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { holdsToday, isOnSpecial } from '../../../database/validToday'
import { joinSql, raw, sql, type Sql } from '../../../framework/sql'
import { UNANSWERED } from '../lines'
import { rackLines } from '../racks/rackQueries'
import { statusId } from './scanLine'

export interface ScanWanted {
  cActivityId: number
  cActivityTypeId: number
  cAccountId: number
  /** The chain that the customer belongs to: its codes. */
  chain: number
  /** 0 without a result. */
  cActivityResultId: number
  /** Of a rack authorisation: the store's rack. */
  miscId: number
}

interface Piece {
  joins: Sql
  columns: Sql
}

const text = (column: string, name = column.split('.')[1]): string => `coalesce(${column}, '') AS ${name}`
const number = (column: string, name = column.split('.')[1]): string => `coalesce(${column}, 0) AS ${name}`

const product: Piece = {
  joins: raw(`LEFT JOIN cItem item ON item.cItemId = detail.cItemId
    LEFT JOIN cItemGroup itemGroup ON itemGroup.cItemGroupId = item.cItemGroupId
    LEFT JOIN cItemRating rating ON rating.cItemRatingId = detail.cActivityLegendId`),
  columns: raw(
    [
      'detail.cActivityId',
      'detail.cActivityDetailId',
      'detail.cItemId',
      // A product without a name is known by its code.
      "coalesce(nullif(detail.details, ''), nullif(item.name, ''), item.code, '') AS details",
      number('detail.isNew'),
      text('item.upcCode'),
      text('item.imageName'),
      text('item.manufacturer'),
      number('item.parentId'),
      `${isOnSpecial('item.cItemId').text} AS inSpecial`,
      text('itemGroup.name', 'legendname'),
      text('itemGroup.OrgChartPathLabel', 'categoryPath'),
      number('detail.cActivityLegendId'),
      text('rating.name', 'ratingName'),
      '0 AS shelf',
      '0 AS place',
    ].join(', '),
  ),
}

const visits = [1, 2, 3]

/** What the last visits found: of a product anywhere, or of a line of a custom scan. */
const historyOf = ({ cAccountId, cActivityTypeId }: ScanWanted): Piece => {
  const isCustom = cActivityTypeId === activityType.customScan
  const found = visits.flatMap((n) => [number(`history.resultValueH${n}`), text(`history.resultValueDisplayH${n}`)])
  const worked = isCustom
    ? [text('history.miscValueH3'), text('history.miscValue2H3')]
    : ["'' AS miscValueH3", "'' AS miscValue2H3"]
  return {
    joins: isCustom
      ? sql`LEFT JOIN cActivityResultDetailHistory history ON history.cAccountId = ${cAccountId}
          AND history.cActivityId = detail.cActivityId AND history.cActivityDetailId = detail.cActivityDetailId`
      : sql`LEFT JOIN cActivityResultScanHistory history
          ON history.cAccountId = ${cAccountId} AND history.cItemId = detail.cItemId`,
    columns: raw([...found, ...worked].join(', ')),
  }
}

/** What the chain's racks call its products, where that chain goes by them. */
const rackCodes = (chain: number): Sql => sql`SELECT position.cItemId, max(position.chainCode) AS code
  FROM cItemRetailAuthGrid grid JOIN cItemRetailRackLocationXref place USING (cItemRetailAuthGridId)
    JOIN cItemRetailRackLocationItemXref position USING (cItemRetailRackLocationXrefId)
  WHERE grid.cAccountId = ${chain} AND ${chain} = ${config.authGridChainAccountId}
    AND grid.active = 1 AND place.active = 1 AND position.active = 1 GROUP BY position.cItemId`

/** The product's own code, or the one by which the customer's chain knows it. */
function codes({ chain, cActivityTypeId }: ScanWanted): Piece {
  if (cActivityTypeId === activityType.rackScan || !bGetSetting('ShowChainCodeInScan')) {
    return {
      joins: raw(''),
      columns: raw("coalesce(item.code, '') AS code, 0 AS cItemChainCodeGroupId, '' AS chainGroupName"),
    }
  }
  return {
    joins: sql`LEFT JOIN (
      SELECT cItemId, max(code) AS code, max(cItemChainCodeGroupId) AS cItemChainCodeGroupId FROM cItemChainCode
      WHERE cAccountId = ${chain} AND active = 1 GROUP BY cItemId) chain ON chain.cItemId = detail.cItemId
      LEFT JOIN cItemChainCodeGroup chainGroup ON chainGroup.cItemChainCodeGroupId = chain.cItemChainCodeGroupId
      LEFT JOIN (${rackCodes(chain)}) onRack ON onRack.cItemId = detail.cItemId`,
    columns: raw(`coalesce(nullif(onRack.code, ''), chain.code, item.code, '') AS code,
      ${number('chain.cItemChainCodeGroupId')}, ${text('chainGroup.name', 'chainGroupName')}`),
  }
}

const numbersRecorded = ['resultValueTypeId', 'resultValue', 'resultValue2'] as const
const textsRecorded = [
  'resultValueDisplay', 'resultValue2Display', 'miscValue', 'miscValue2', 'auditValue', 'auditValueDisplay',
  'miscValueDisplay',
] as const
const recorded: Piece = {
  joins: raw(''),
  columns: raw(
    [...numbersRecorded.map((name) => `answer.${name}`), ...textsRecorded.map((name) => text(`answer.${name}`))]
      .join(', '),
  ),
}

/** Products that the company never sells under a rating start as void. */
function notRecorded({ cActivityTypeId }: ScanWanted): Piece {
  const rating = cActivityTypeId === activityType.productScan ? iZOR.defaultVoidRating() : ''
  const isVoid = rating ? sql`detail.cActivityLegendId = ${Number(rating)}` : raw('false')
  const value = sql`iif(${isVoid}, ${statusId.void}, ${UNANSWERED})`
  const display = sql`iif(${isVoid}, 'VO', '')`
  const values: Partial<Record<string, Sql>> = {
    resultValueTypeId: raw('3'), resultValue: value, resultValue2: value, resultValueDisplay: display,
    resultValue2Display: display,
  }
  // In the order of `recorded`: lines of both kinds stand in one list, where only the place of a column counts.
  const columns = [...numbersRecorded, ...textsRecorded]
  return { joins: raw(''), columns: joinSql(columns.map((name) => sql`${values[name] ?? raw("''")} AS ${raw(name)}`)) }
}

/** What the scans of an activity are about, or with 0 those of all. */
const named = (members: string): Sql => raw(`(SELECT scan.cActivityId, ${members} FROM cActivityItemGroup itemGroups
  JOIN cActivityItemGroupActXref scan USING (cActivityItemGroupId)
  JOIN cActivityItemGroupXref member USING (cActivityItemGroupId)
  WHERE itemGroups.active = 1 AND scan.active = 1 AND member.active = 1
    AND ${holdsToday('itemGroups.startDate', 'itemGroups.endDate').text})`)
const [namedGroups, namedMakers] = [named('member.cItemGroupId, member.manufacturerId'), named('member.manufacturerId')]

/** Scans can be about certain groups of a manufacturer only; those of whom nothing is said are looked for whole. */
const isAuthorized = (activity: number | Sql): Sql => sql`coalesce(item.manufacturerId, 0) <> 0 AND (
  (0, item.cItemGroupId, item.manufacturerId) IN ${namedGroups}
  OR (${activity}, item.cItemGroupId, item.manufacturerId) IN ${namedGroups}
  OR NOT ((0, item.manufacturerId) IN ${namedMakers} OR (${activity}, item.manufacturerId) IN ${namedMakers}))`

const isSold = raw('detail.active = 1 AND item.active = 1 AND itemGroup.cItemGroupId IS NOT NULL')

/** Whether the scan `activity` of a query has a product to look for. */
export const hasProducts = sql`EXISTS (SELECT 1 FROM cActivityDetail detail
  JOIN cItem item ON item.cItemId = detail.cItemId LEFT JOIN cItemGroup itemGroup USING (cItemGroupId)
  WHERE detail.cActivityId = activity.cActivityId AND ${isSold}
    AND (activity.cActivityTypeId <> ${activityType.productScan} OR ${isAuthorized(raw('activity.cActivityId'))}))`

/** Whether the custom scan `activity` of a query has an answer to give. */
export const hasAnswers = sql`EXISTS (SELECT 1 FROM cActivityDetail question
  JOIN cActivityLegendXref choice USING (cActivityLegendId)
  WHERE question.cActivityId = activity.cActivityId AND question.lineNumber = 1 AND question.active = 1
    AND choice.active = 1)`

/** Of all scans together: the user goes along one shelf. */
function orderOf(wanted: ScanWanted[]): Sql {
  const [{ cActivityTypeId }] = wanted
  if (cActivityTypeId === activityType.customScan) return raw('legendname, details')
  if (cActivityTypeId === activityType.rackScan) return raw('details')
  // Grocery stores look at what is there last.
  if (iZOR.isKIVGrocery() && wanted.some(({ cActivityResultId }) => cActivityResultId)) {
    return sql`iif(resultValue = ${statusId.inStock}, 100, resultValue), details`
  }
  return raw(`${iZOR.showScanManufacturer() ? 'manufacturer, ' : ''}resultValue, details`)
}

/** The products of a scan: as they were stored, or as the company has planned them. */
function linesOf(wanted: ScanWanted): Sql {
  const { cActivityId, cActivityTypeId, cActivityResultId: result } = wanted
  const pieces = [product, codes(wanted), historyOf(wanted), result ? recorded : notRecorded(wanted)]
  const columns = joinSql(pieces.map((piece) => piece.columns))
  const joins = joinSql(
    pieces.map((piece) => piece.joins),
    ' ',
  )
  const isPlanned = cActivityTypeId === activityType.productScan ? isAuthorized(cActivityId) : raw('true')
  // What was recorded stays, whatever became of its product.
  return result
    ? sql`SELECT ${columns} FROM cActivityResultDetail answer
      JOIN cActivityDetail detail USING (cActivityDetailId) ${joins} WHERE answer.cActivityResultId = ${result}`
    : sql`SELECT ${columns} FROM cActivityDetail detail ${joins}
        WHERE detail.cActivityId = ${cActivityId} AND ${isSold} AND ${isPlanned}`
}

/** Scans of one type, worked on as one. */
export const scanLines = (wanted: ScanWanted[]): Sql =>
  wanted[0].cActivityTypeId === activityType.rackAuthorization
    ? rackLines(wanted[0])
    : sql`SELECT * FROM (${joinSql(wanted.map(linesOf), ' UNION ALL ')}) ORDER BY ${orderOf(wanted)}`
