import { GetSetting } from '../../database/settings'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import type { Row } from '../../sync/protocol'
import { warning } from '../../ui'
import type { CountLine } from './counting'
import { read, sendEach, write } from './office'

/** The lines of invoices, as the office has them. */

const toLine = (row: Row): CountLine => ({
  lineId: Number(row.cInvoiceItemXrefId), lineStatusId: Number(row.cItemStatusId), documentId: Number(row.cInvoiceId),
  cItemId: Number(row.cItemId), itemCode: String(row.itemCode ?? ''), upcCode: String(row.upcCode ?? ''),
  itemName: String(row.itemName ?? ''), packSize: Number(row.packSize), unitTypeCode: String(row.unitTypeCode ?? ''),
  quantity: Number(row.quantity), quantitySnt: String(row.quantitySnt ?? ''), qtySent: Number(row.qtySent) || 0,
  grossWeight: Number(row.grossWeight) || 0, location: String(row.location ?? ''), cStatusId: Number(row.cStatusId),
  // What others have counted is no count of this device.
  SyncFlag: 0,
})

export const readLines = async (ids: number[]): Promise<CountLine[]> =>
  (await read('getInvoicesToTruckItems', [ids.join(','), GetSetting('cContactId')])).map(toLine)

export const sendCount = ({ lineId, lineStatusId, qtySent }: CountLine, userId?: string): Promise<unknown> =>
  write('spUpdateInvoiceItemXrefQtySent', [lineId, lineStatusId, qtySent], userId)

export const linesMissing = (count: number, total: number): string => fill(Lang.trans('lines_missing'), count, total)

/** A line that the office was sent: its first count, and all that may have reached it since. */
export interface SentLine {
  documentId: number
  lineId: number
  counts: number[]
}

/** The same lines as the office has them now. */
async function readAgain(sent: SentLine[]): Promise<(CountLine & Pick<SentLine, 'counts'>)[]> {
  if (!sent.length) return []
  const countsOf = new Map(sent.map(({ lineId, counts }) => [lineId, counts]))
  return (await readLines([...new Set(sent.map(({ documentId }) => documentId))]))
    .map((line) => ({ ...line, counts: countsOf.get(line.lineId) ?? [line.qtySent] }))
}

/** A count that this device has neither found nor sent is a colleague's, who has loaded the invoice since. */
export const loadedByOthers = async (sent: SentLine[]): Promise<number[]> =>
  [...new Set((await readAgain(sent)).filter(({ qtySent, counts }) => !counts.includes(qtySent))
    .map(({ documentId }) => documentId))]

/**
 * The next loader would read them as loaded. An answer that is lost says nothing, so the office is asked what it has,
 * as long as that helps.
 */
export async function takeCountsBack(sent: SentLine[], userId: string, before = Infinity): Promise<void> {
  const lines = (await readAgain(sent)).filter(({ qtySent, counts: [first] }) => qtySent !== first)
  if (!lines.length) return
  if (lines.length >= before) throw warning(linesMissing(lines.length, sent.length))
  await sendEach(lines, ({ counts: [first], ...line }) => sendCount({ ...line, qtySent: first }, userId))
  return takeCountsBack(sent, userId, lines.length)
}
