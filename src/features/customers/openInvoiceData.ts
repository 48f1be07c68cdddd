/*
 * Reads an account's open invoices with one query and answers two commands from it: a list with
 * texts for display and its total, and sums by how late the money is. Both take the balance and
 * the days from the same helpers, so their totals agree. Display texts are made last; the
 * arithmetic works on the raw row.
 */
import { formatDate, formatMoney } from '../../database/formats'
import { isOpenInvoice } from '../../database/openInvoices'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql } from '../../framework/sql'
import { setISO8601 } from '../../framework/utilities'
import { DAY, localDay, roundMoney } from '../../framework/values'

/** What a customer still owes: the open invoices, and their sum by age. */

interface InvoiceRow {
  cInvoiceId: number
  cInvoiceTypeId: number
  cInvoiceStatusId: number
  cAccountId: number
  cInvoiceDate: string | null
  /**
   * When it is null or empty, the invoice date stands in, both on screen and for the age.
   */
  dueDate: string | null
  shipDate: string | null
  refNumber: string | null
  memo: string | null
  taxAmount: number | null
  discountAmount: number | null
  totalAmount: number
  /**
   * Null counts as nothing paid.
   */
  paymentAmount: number | null
  void: number
}

/** Dates and the balance as users read them. */
export interface Invoice extends InvoiceRow {
  cInvoiceDate: string
  dueDate: string
  shipDate: string
  /**
   * Formatted money; the statement's model reads the number back out of it to sum the chosen
   * invoices.
   */
  balance: string
  /** Days past the due date; not above 0 while it lies ahead. */
  days: number
}

async function getOpenInvoicesByAccountBCF({ cAccountId }: { cAccountId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cInvoiceId, cInvoiceTypeId, cInvoiceStatusId, cAccountId,
    cInvoiceDate, dueDate, shipDate, refNumber, memo, taxAmount, discountAmount, totalAmount, paymentAmount, void
    FROM cInvoice WHERE cAccountId = ${cAccountId} AND ${raw(isOpenInvoice)}
    ORDER BY cInvoiceId`)
}

const owed = ({ totalAmount, paymentAmount }: InvoiceRow): number => roundMoney(totalAmount - (paymentAmount ?? 0))
/** On its day an invoice is due, and not late yet. */
const daysPastDue = ({ dueDate, cInvoiceDate }: InvoiceRow): number =>
  (Date.parse(localDay()) - Date.parse(localDay(setISO8601(dueDate || cInvoiceDate)))) / DAY || 0

interface OpenInvoices {
  invoices: Invoice[]
  totalDue: number
}

/**
 * `days` and `balance` come from the raw `row`, not from the texts that replace its dates here.
 */
function getOpenInvoicesByAccountVCF([found]: [QueryResult]): OpenInvoices {
  const rows = found.records<InvoiceRow>()
  return {
    totalDue: roundMoney(rows.reduce((sum, row) => sum + owed(row), 0)),
    invoices: rows.map((row) => ({
      ...row,
      cInvoiceDate: formatDate(row.cInvoiceDate),
      dueDate: formatDate(row.dueDate || row.cInvoiceDate),
      shipDate: formatDate(row.shipDate),
      balance: formatMoney(owed(row)),
      days: daysPastDue(row),
    })),
  }
}

export interface CustomerStatement {
  Current: number
  Days30: number
  Days60: number
  Days90: number
  TotalDue: number
}

/**
 * A limit belongs to the younger bucket: 30 days late is `Days30`, 31 is `Days60`. `Days90` takes
 * everything from 61 days on, also beyond 90.
 */
function bucketOf(days: number): keyof CustomerStatement {
  if (days <= 0) return 'Current'
  if (days <= 30) return 'Days30'
  return days <= 60 ? 'Days60' : 'Days90'
}

function getCustomerStatementVCF([found]: [QueryResult]): CustomerStatement {
  const statement: CustomerStatement = { Current: 0, Days30: 0, Days60: 0, Days90: 0, TotalDue: 0 }
  for (const row of found.records<InvoiceRow>()) {
    // Books the row twice, under its age and in the total: 50 that is 10 days late and 20 not yet
    // due give `Days30` 50, `Current` 20 and `TotalDue` 70.
    for (const bucket of [bucketOf(daysPastDue(row)), 'TotalDue'] as const) {
      statement[bucket] = roundMoney(statement[bucket] + owed(row))
    }
  }
  return statement
}

const openInvoiceCommands = registerCommands({
  getOpenInvoicesByAccount: command([getOpenInvoicesByAccountBCF], getOpenInvoicesByAccountVCF),
  getCustomerStatement: command([getOpenInvoicesByAccountBCF], getCustomerStatementVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof openInvoiceCommands> {} }
