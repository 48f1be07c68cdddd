/*
 * Reads and writes commitments in the device's database and registers each access as a named
 * command. Such a command pairs a function that queries or changes the database with one that
 * shapes what comes back for the caller. Reading brings the lines on offer together with the
 * answers already stored, the vendors to choose from, and the notes, whose absence means that
 * nothing is stored yet. Saving hands lines, signature, notes and recap to one call of
 * replaceResults, and its boolean answer goes back to the caller unchanged. The recap in
 * cActivityRecap can also be replaced or removed alone, after a commitment is stored.
 */
import { iZOR } from '../../../database/iZOR'
import { upsert } from '../../../database/rows'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { raw, sql, type Sql } from '../../../framework/sql'
import { forgetKept } from '../../../shell/keptWork'
import type { Recap } from '../../../sync/emailFiles'
import type { ActivityResult } from '../openActivity'
import { replaceResults, signResult } from '../resultData'
import type { CommitmentLine, CommitmentNotes, Offer } from './commitment'

interface CommitmentWanted {
  cActivityId: number
  /** 0 for one that isn't stored yet. */
  cActivityResultId: number
}

/** The terms of each line, where the office has given it some. */
const terms = raw(`(SELECT cActivityDetailId, decVal, decVal2, dateVal, max(active) FROM cActivityDetailMisc
  GROUP BY cActivityDetailId)`)
/**
 * The subquery refers to the alias item of the query around it, so it only works where cItem is
 * joined under that name. It gives the vendors as one text such as '601,602', which
 * getCommitmentLinesVCF takes apart.
 */
const vendors =
  raw('(SELECT group_concat(DISTINCT cAccountId) FROM cItemVendor sold WHERE sold.cItemId = item.cItemId)')

/** What can be taken, of all vendors, and what was taken, whether it is still offered or not. */
async function getCommitmentLinesBCF({ cActivityId, cActivityResultId }: CommitmentWanted): Promise<QueryResult> {
  // The comma belongs to the fragment, since shipDate follows it in ORDER BY; an empty fragment
  // leaves the order to shipDate and cItemId. A commitment with result 0 isn't sorted by
  // manufacturer, whatever the setting says.
  const byMaker = cActivityResultId && iZOR.showScanManufacturer() ? raw('item.manufacturer,') : raw('')
  // An answer keeps its line in the list even after the office has made the detail or the item
  // inactive; without an answer both must be active. Empty details fall back to the item's name,
  // so '' with the item 'Flour' reads 'Flour'. For the terms, SQLite takes the bare columns from
  // the row that has max(active), so an active row goes before an inactive one.
  return database.getData(sql`
    SELECT 0 AS cActivityResultDetailId, detail.cActivityDetailId, detail.cItemId,
      coalesce(nullif(detail.details, ''), item.name, '') AS details, coalesce(item.code, answer.code, '') AS code,
      coalesce(item.upcCode, '') AS upcCode, item.packSize, item.imageName, item.cItemGroupId,
      coalesce(${vendors}, '') AS vendors,
      terms.decVal AS cost, terms.decVal2 AS retail, coalesce(terms.dateVal, '') AS shipDate,
      answer.cActivityResultDetailId IS NOT NULL AS isCommitted, 3 AS resultValueTypeId,
      coalesce(answer.resultValue, 0) AS resultValue, coalesce(answer.resultValueDisplay, '') AS resultValueDisplay,
      -1 AS resultValue2, '' AS resultValue2Display, '' AS miscValue, '' AS miscValue2, '' AS auditValue,
      '' AS auditValueDisplay, '' AS miscValueDisplay
    FROM cActivityDetail detail LEFT JOIN cItem item ON item.cItemId = detail.cItemId
    LEFT JOIN ${terms} terms ON terms.cActivityDetailId = detail.cActivityDetailId
    LEFT JOIN cActivityResultDetail answer ON answer.cActivityResultId = ${cActivityResultId}
      AND answer.cActivityDetailId = detail.cActivityDetailId
    WHERE detail.cActivityId = ${cActivityId} AND CAST(coalesce(detail.cItemId, 0) AS INTEGER) <> 0
      AND (answer.cActivityResultDetailId IS NOT NULL OR (detail.active = 1 AND item.active = 1))
    ORDER BY ${byMaker} shipDate, detail.cItemId`)
}

/**
 * As the database returns it: vendors is text joined by commas, and isCommitted is 0 or 1.
 */
type LineRow = Omit<CommitmentLine, 'vendors' | 'isCommitted'> & { vendors: string; isCommitted: number }

/**
 * '601,602' becomes [601, 602]. Splitting an empty text gives [''], which filter(Boolean) must
 * drop, or Number('') would add a vendor 0.
 */
const getCommitmentLinesVCF = ([found]: [QueryResult]): CommitmentLine[] =>
  found.records<LineRow>().map(({ vendors, isCommitted, ...line }) => ({
    ...line,
    vendors: vendors.split(',').filter(Boolean).map(Number),
    isCommitted: isCommitted === 1,
  }))

/** Each vendor with each group of products that the activity offers of theirs. */
async function getCommSrvVendorsBCF(cActivityId: number): Promise<QueryResult> {
  // Grouping turns several products of one vendor in one group into a single offer, and a vendor
  // with two groups gets two. The inner joins leave out products that nobody sells, while a
  // missing group still counts and gives a name such as 'Mill - '. Inactive lines make no offer,
  // although getCommitmentLinesBCF still returns them once they are taken.
  return database.getData(sql`
    SELECT vendor.cAccountId AS Id, item.cItemGroupId,
      min(coalesce(vendor.name, '') || ' - ' || coalesce(groups.name, '')) AS name
    FROM cActivityDetail detail JOIN cItem item ON item.cItemId = detail.cItemId AND item.active = 1
    JOIN cItemVendor sold ON sold.cItemId = item.cItemId JOIN cAccount vendor ON vendor.cAccountId = sold.cAccountId
    LEFT JOIN cItemGroup groups ON groups.cItemGroupId = item.cItemGroupId
    WHERE detail.cActivityId = ${cActivityId} AND detail.active = 1
    GROUP BY vendor.cAccountId, item.cItemGroupId ORDER BY name`)
}

async function getCommitmentNotesBCF(cActivityResultId: number): Promise<QueryResult> {
  // Null columns come back as '' or 0, so the caller need not check them one by one. No row at all
  // is different: the command then answers undefined, and the model opens the commitment as a new
  // one.
  return database.getData(sql`SELECT coalesce(varVal, '') AS refNumber, coalesce(varVal2, '') AS recipients,
      coalesce(memo, '') AS memo, coalesce(intVal, 0) AS supplier
    FROM cActivityResultMisc WHERE cActivityResultId = ${cActivityResultId}`)
}

interface CommitmentToSave {
  activity: ActivityResult
  lines: CommitmentLine[]
  notes: CommitmentNotes
  signature: string
  /** What hasn't changed keeps its recap: on its way, or mailed already. */
  isChanged: boolean
  recap: Recap
}

/**
 * The columns have general names, and their meaning is set here: varVal is the reference number,
 * varVal2 the recipients, intVal the supplier. getCommitmentNotesBCF reads by the same mapping and
 * saveRecipientsBCF writes varVal2 by itself, so the three must change together.
 */
const storeNotes = (result: number, { refNumber, recipients, memo, supplier }: CommitmentNotes): Sql =>
  upsert('cActivityResultMisc', {
    cActivityResultId: result, intVal: supplier, intVal2: 0, varVal: refNumber, varVal2: recipients, memo,
  })

/** The one recap that the next synchronisation mails, to whoever gets it. */
const storeRecap = ({ cActivityResultId, recipients, page }: Recap): Sql[] => [
  sql`DELETE FROM cActivityRecap WHERE cActivityResultId = ${cActivityResultId}`,
  sql`INSERT INTO cActivityRecap (cActivityResultId, recipients, page, SyncFlag)
    SELECT ${cActivityResultId}, ${recipients}, ${page}, 1 WHERE ${recipients} <> ''`,
]

/** False once the office has the commitment: nothing is stored then. */
async function saveCommitmentBCF(saved: CommitmentToSave): Promise<boolean> {
  const { activity, lines, notes, signature, isChanged, recap } = saved
  const { cActivityResultId: result } = activity
  // An unchanged commitment must skip storeRecap, which would put a recap that was mailed already
  // back into the table with SyncFlag 1.
  return replaceResults([{ activity, lines }], [
    ...signResult(result, signature),
    storeNotes(result, notes),
    ...(isChanged ? storeRecap(recap) : []),
    forgetKept('CommitmentSurvey'),
  ])
}

/** Of a commitment that the office has, others may still get the recap. */
async function saveRecipientsBCF(recap: Recap): Promise<void> {
  const { cActivityResultId: result, recipients } = recap
  // Lines, signature and the other notes stay as they were signed. With empty recipients
  // storeRecap only deletes, so no recap remains waiting.
  await new DBScript().addStatements([
    ...storeRecap(recap),
    sql`UPDATE cActivityResultMisc SET varVal2 = ${recipients} WHERE cActivityResultId = ${result}`,
    forgetKept('CommitmentSurvey'),
  ]).executeSetDataScript()
}

/** Whoever has the recap gets no second one with the next synchronisation. */
async function forgetRecapBCF({ cActivityResultId, recipients }: Recap): Promise<QueryResult> {
  // The recipients are compared as well, so a recap that was meanwhile stored for somebody else
  // stays and still gets mailed.
  return database.setData(sql`DELETE FROM cActivityRecap
    WHERE cActivityResultId = ${cActivityResultId} AND recipients = ${recipients}`)
}

const commitmentCommands = registerCommands({
  getCommitmentLines: command([getCommitmentLinesBCF], getCommitmentLinesVCF),
  getCommSrvVendors: command([getCommSrvVendorsBCF], ([found]: [QueryResult]): Offer[] => found.records()),
  getCommitmentNotes: command([getCommitmentNotesBCF], ([found]: [QueryResult]): CommitmentNotes | undefined =>
    found.records<CommitmentNotes>().at(0),
  ),
  saveCommitment: command([saveCommitmentBCF], ([isStored]: [boolean]): boolean => isStored),
  saveRecipients: command([saveRecipientsBCF], doneVCF),
  forgetRecap: command([forgetRecapBCF], doneVCF),
})

/**
 * Declaration merging adds the commands to the shared interface; as the type is derived from
 * commitmentCommands, a command registered above needs no entry here.
 */
declare module '../../../framework/commands' {
  interface Commands extends CommandsOf<typeof commitmentCommands> {}
}
