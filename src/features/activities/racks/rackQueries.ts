/*
 * Builds the SELECT that yields the lines of one rack. A result that already has a number is read
 * back from its stored answers; otherwise the active products placed on the store's rack give
 * unanswered lines. Both branches share the same product and history columns and name the others
 * alike, so one reader can take either. The shared fragments refer to the aliases item and
 * position, which both FROM clauses therefore have to define.
 */
import { isOnSpecial } from '../../../database/validToday'
import { joinSql, raw, sql, type Sql } from '../../../framework/sql'
import { UNANSWERED } from '../lines'

/** What every line of a rack tells of its product. */
const product = raw(`item.cItemId, coalesce(item.upcCode, '') AS upcCode,
    coalesce(nullif(item.name, ''), item.code, '') AS details,
  coalesce(item.manufacturer, '') AS manufacturer, coalesce(item.parentId, 0) AS parentId,
    ${isOnSpecial('item.cItemId').text} AS inSpecial,
  coalesce(position.isNew, 0) AS isNew, coalesce(position.row, 0) AS shelf, coalesce(position.col, 0) AS place,
  '' AS imageName, '' AS legendname, '' AS categoryPath, 0 AS cActivityLegendId, '' AS ratingName,
  0 AS cItemChainCodeGroupId, '' AS chainGroupName, '' AS miscValueH3, '' AS miscValue2H3`)
/**
 * Constant columns for three earlier visits: 0 AS resultValueH1, '' AS resultValueDisplayH1, and
 * so on up to H3.
 */
const noHistory = raw([1, 2, 3].map((n) => `0 AS resultValueH${n}, '' AS resultValueDisplayH${n}`).join(', '))

interface RackWanted {
  cActivityId: number
  /**
   * Zero when nothing has been stored yet; it decides which of the two queries is built.
   */
  cActivityResultId: number
  /** The store's rack. */
  miscId: number
}

/** The lines of a store's rack: as they were stored, or a line for each product, to be copied for each of the racks. */
export function rackLines({ cActivityId, cActivityResultId: result, miscId: rack }: RackWanted): Sql {
  const columns = joinSql([sql`${cActivityId} AS cActivityId`, product, noHistory])
  if (result) {
    // The position is joined with LEFT JOIN and no active flag is asked for, so a stored answer
    // still shows after its product was taken off the rack; shelf and place are then 0.
    return sql`SELECT ${columns}, coalesce(nullif(answer.code, ''), position.chainCode, item.code, '') AS code,
      1 AS quantity, answer.cActivityDetailId, answer.resultValueTypeId,
      answer.resultValue, answer.resultValue2, coalesce(answer.resultValueDisplay, '') AS resultValueDisplay,
        coalesce(answer.resultValue2Display, '') AS resultValue2Display, coalesce(answer.miscValue, '') AS miscValue,
        coalesce(answer.miscValue2, '') AS miscValue2, coalesce(answer.auditValue, '') AS auditValue,
        coalesce(answer.auditValueDisplay, '') AS auditValueDisplay,
        coalesce(answer.miscValueDisplay, '') AS miscValueDisplay
      FROM cActivityResultDetail answer JOIN cItem item USING (cItemId)
      LEFT JOIN cItemRetailRackLocationItemXref position
      ON position.cItemRetailRackLocationItemXrefId = answer.cActivityDetailId
      WHERE answer.cActivityResultId = ${result} ORDER BY answer.cActivityResultDetailId`
  }
  // One row for each product, not for each unit: the quantity goes along so that the reader can
  // make the copies.
  return sql`SELECT ${columns}, coalesce(position.chainCode, item.code, '') AS code, store.quantity,
      position.cItemRetailRackLocationItemXrefId AS cActivityDetailId,
      position.cItemRetailRackLocationXrefId AS resultValueTypeId, ${UNANSWERED} AS resultValue,
      ${UNANSWERED} AS resultValue2, '' AS resultValueDisplay,
      '' AS resultValue2Display, '' AS miscValue, '' AS miscValue2, '' AS auditValue, '' AS auditValueDisplay,
      '' AS miscValueDisplay
    FROM cActivityRackXref store JOIN cItemRetailRackLocationItemXref position USING (cItemRetailRackLocationXrefId)
    JOIN cItem item USING (cItemId)
    WHERE store.cActivityRackXrefId = ${rack} AND store.active = 1 AND position.active = 1 AND item.active = 1
    ORDER BY position.row, position.col, item.upcCode`
}
