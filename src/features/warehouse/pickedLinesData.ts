/*
 * Keeps rows of cOrderItemXref in the local database and reports picked orders to the office. Each
 * command runs its BCF steps in order, and a later step gets the results of the earlier ones, as
 * does the closing VCF. Fulfilling reads the stored rows, sends them as XML and turns the answer
 * into a number, so counts must be saved before it runs.
 */
import { rowsOf } from '../../database/rows'
import { columnsOf, type ColumnOf } from '../../database/schema'
import { session } from '../../database/state'
import { XMLWriter } from '../../database/xmlWriter'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { encodePairs } from '../../framework/http'
import { NO_ANSWER, ServerAccessObject } from '../../framework/serverAccess'
import { list, raw, sql, type SqlValue } from '../../framework/sql'
import { addressOf, readDocument } from '../../sync/protocol'

/** The lines of the orders that are being picked, with what was picked so far: they outlive the page. */

const columns = columnsOf('cOrderItemXref')
export type PickedLine = Record<ColumnOf<'cOrderItemXref'>, SqlValue>

interface OrdersParams {
  orders: number[]
}

async function getLocalOrderItemXrefBCF({ orders }: OrdersParams): Promise<QueryResult> {
  // As the office sends them: by their place in the warehouse.
  return database.getData(sql`SELECT ${raw(columns.join(', '))} FROM cOrderItemXref WHERE cOrderId IN (${list(orders)})
    ORDER BY location, cOrderItemXrefId`)
}
const getLocalOrderItemXrefVCF = ([found]: [QueryResult]): PickedLine[] => found.records<PickedLine>()

/**
 * A line that is saved again replaces the row with the same key, so repeated saves of one pick
 * don't pile up.
 */
async function saveOrderItemXrefBCF({ lines }: { lines: PickedLine[] }): Promise<QueryResult> {
  return new DBScript()
    .addRows(...rowsOf('INSERT OR REPLACE', 'cOrderItemXref', columns, lines))
    .executeSetDataScript()
}

async function deleteLocalOrderItemXrefBCF({ orders }: OrdersParams): Promise<QueryResult> {
  return database.setData(sql`DELETE FROM cOrderItemXref WHERE cOrderId IN (${list(orders)})`)
}

async function fulfillOrderBCF({ orders }: OrdersParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cOrderItemXrefId, cOrderItemStatusId, cOrderId, qtySent FROM cOrderItemXref
    WHERE cOrderId IN (${list(orders)}) ORDER BY cOrderId`)
}

const SECONDS = 20

/** Nothing where there is nothing to send, or no answer. */
async function fulfillOrderSendBCF({ orders }: OrdersParams, [found]: [QueryResult]): Promise<string> {
  // The empty answer becomes NO_ANSWER in fulfillOrderSentVCF: orders without stored lines look
  // just like a silent office, and no request goes out.
  if (!found.rows.length) return ''
  const xml = new XMLWriter()
  xml.BeginNode('DatasetOrder')
  for (const line of found.records<Record<string, string | number | null>>()) {
    xml.BeginNode('DatasetOrder')
    // The columns of the SELECT in fulfillOrderBCF become the node names, so a change there
    // changes what the office receives.
    for (const [name, value] of Object.entries(line)) xml.Node(name, value)
    xml.EndNode()
  }
  xml.Close()
  // The ids travel apart from the lines, joined by a bar: orders 11 and 12 go as "11|12" before
  // encoding.
  const parameters = `table=fufillOrder${session.loginData}&${encodePairs([['orderIds', orders.join('|')]])}`
  return (await new ServerAccessObject(addressOf(session.webservice), SECONDS).setData(parameters, xml.ToString())).data
}

/** Above 0 the office has taken it; -100 without a readable answer; anything else is its reason to refuse. */
function fulfillOrderSentVCF([, answer]: [QueryResult, string]): number {
  if (!answer) return NO_ANSWER
  try {
    // An answer that can be read but has no first row, or no iId in it, counts as NO_ANSWER too.
    return Number(readDocument(answer).Result[0]?.iId ?? NO_ANSWER)
  } catch {
    return NO_ANSWER
  }
}

const pickedLineCommands = registerCommands({
  getLocalOrderItemXref: command([getLocalOrderItemXrefBCF], getLocalOrderItemXrefVCF),
  saveOrderItemXref: command([saveOrderItemXrefBCF], doneVCF),
  deleteLocalOrderItemXref: command([deleteLocalOrderItemXrefBCF], doneVCF),
  fulfillOrder: command([fulfillOrderBCF, fulfillOrderSendBCF], fulfillOrderSentVCF),
})
/**
 * Makes these commands known by name and type to handleRequest, which the picking calls.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof pickedLineCommands> {}
}
