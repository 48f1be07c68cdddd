/*
 * Finds payments in the device's database and returns them in the row shape of documents, so that
 * the same list can show both. The query step turns the search into conditions and reads raw
 * values; the second step formats them for display. Registering the pair as a command on import
 * lets the search model reach it by name.
 */
import { documentSearchBy } from '../../database/documentCodes'
import { formatDate, formatMoney } from '../../database/formats'
import type { Search } from '../../database/models'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { Lang } from '../../lang/lang'
import { equals, limitOf, type DocumentSearch } from './documentSearchData'

/** Payments, listed like documents. */

const conditions: Record<string, (value: string) => Sql> = {
  [documentSearchBy.all]: () => sql`TRUE`,
  // Both joined tables have a cAccountId and a refNumber, so the columns here need their table's
  // name to be unambiguous.
  [documentSearchBy.account]: (value) => equals(raw('cPayment.cAccountId'), value),
  // The account's reference number must match exactly, while the company name and the payment's
  // own reference go through contains.
  [documentSearchBy.accountRefNumber]: (value) => sql`account.refNumber = ${value}`,
  [documentSearchBy.companyName]: (value) => contains(raw('account.name'), value),
  [documentSearchBy.refNumber]: (value) => contains(raw('cPayment.refNumber'), value),
}

/**
 * The result is in the order of the raw dates, newest first, then by the size of the id without
 * its sign, so -3 comes before -2 on equal dates.
 */
async function searchPaymentsBCF(search: DocumentSearch): Promise<QueryResult> {
  const filterBy = String(search.filterBy ?? documentSearchBy.all)
  const value = String(search.filterValue ?? '')
  // Dates compare as text, so the caller passes the day after the last one wanted. An unknown
  // filter code falls back to all, and a payment without a syncFlag counts as pending. Conditions
  // that don't apply become TRUE, which keeps the join with AND valid.
  const isWanted = [
    sql`paymentDate BETWEEN ${search.startDate} AND ${search.endDate}`,
    (conditions[filterBy] ?? conditions[documentSearchBy.all])(value),
    search.isPending ? sql`coalesce(cPayment.syncFlag, 1) = 1` : sql`TRUE`,
  ]
  // An account has a row for each of its contacts.
  return database.getData(sql`SELECT cPaymentId AS OrderReqId, cPaymentSourceId AS OrderTypeId, cPaymentId AS refNumber,
      cPayment.cAccountId, name AS CompanyName, contact AS ContactName, account.refNumber AS accountrefNumber,
      note AS Memo, paymentDate AS OrderReqDate, amount AS totalAmount, 1 AS totalLines,
      iif(coalesce(cPayment.syncFlag, 1) = 1, 'Pending', 'Sent') AS status
    FROM cPayment JOIN cAccount account
      ON account.rowid = (SELECT min(rowid) FROM cAccount WHERE cAccount.cAccountId = cPayment.cAccountId)
    WHERE ${joinSql(isWanted, ' AND ')} ORDER BY paymentDate DESC, abs(cPaymentId) DESC
    LIMIT ${limitOf(filterBy, value)}`)
}

/**
 * Formatting waits until here because sorting and the date range need the raw values. The query's
 * 'Pending' and 'Sent' serve as phrase keys, which Lang.trans turns into the user's language.
 */
const searchPaymentsVCF = ([found]: [QueryResult]): Search[] =>
  found.records<Search & { status: 'Pending' | 'Sent' }>().map((row) => ({
    ...row, OrderReqDate: formatDate(row.OrderReqDate), totalAmount: formatMoney(row.totalAmount),
    status: Lang.trans(row.status),
  }))

const paymentSearchCommands = registerCommands({
  searchPayments: command([searchPaymentsBCF], searchPaymentsVCF),
})

/**
 * Adds the command to the types that handleRequest knows, without any effect at run time.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof paymentSearchCommands> {} }
