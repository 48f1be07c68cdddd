/*
 * Builds the sales reports and holds the state of the screen that shows them. A period goes
 * through `boundsOf` into a command, and the answer becomes a `SalesReport` of finished text,
 * which serves the screen and the printed page alike. `createSales` keeps kind, days and the last
 * report in one store: `open` sets the kind and drops the old report, and `generate` picks the
 * builder from `reports` by that kind.
 */
import { createStore } from 'solid-js/store'
import { documentType } from '../../database/documentCodes'
import { formatDate, formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { keptSince, retentionWeeks } from '../../database/tableData'
import { handleRequest } from '../../framework/commands'
import { createFollowToday } from '../../framework/followToday'
import { getNumber } from '../../framework/utilities'
import { dayAfter, fill, localDay, roundMoney } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang, withColon } from '../../lang/lang'
import { createRequests } from '../../ui'

/** What was sold in a period: in all, or to each customer. */
export type SalesKind = 'summary' | 'customerOrderDetail' | 'customerInvoiceDetail'

interface Period {
  /** YYYY-MM-DD, both included. */
  startDate: string
  endDate: string
}

/**
 * One customer's line. `total` is already formatted, so sums have to be taken from the raw amounts
 * before.
 */
export interface CustomerSales {
  cAccountId: number
  CompanyName: string
  total: string
}

export interface SalesLine {
  label: string
  value: string
  isStrong?: boolean
}

export interface SalesReport {
  title: string
  /** Which days it is about, by whom and when it was written. */
  facts: SalesLine[]
  /** Missing where sales aren't told by customer. */
  customers?: CustomerSales[]
  totals: SalesLine[]
}

/** Why a longer report lacks its first days. */
const retention = (): SalesLine =>
  ({ label: Lang.label('order_retention'), value: fill(Lang.trans('x_weeks'), retentionWeeks()) })

/**
 * Days are YYYY-MM-DD, so comparing them as text compares them as dates. A start on the very day
 * that `keptSince` gives is still covered and adds no line.
 */
const factsOf = (title: string, { startDate, endDate }: Period): SalesLine[] => [
  { label: withColon(title), value: `${formatDate(startDate)} - ${formatDate(endDate)}`, isStrong: true },
  ...(startDate < keptSince() ? [retention()] : []),
  { label: Lang.label('Sales Rep'), value: GetSetting('username') },
  { label: Lang.label('Printed'), value: formatDate(new Date(), true) },
]

/** The commands take the day after the last one, since documents carry a time. */
const boundsOf = ({ startDate, endDate }: Period): Period => ({ startDate, endDate: dayAfter(endDate, 1) })

async function summaryReport(period: Period): Promise<SalesReport> {
  // Where inventory is kept, invoices are what was sold; elsewhere it is the orders. The label of
  // the first total follows the same choice.
  const isOfInvoices = iZOR.keepInventory()
  const OrderTypeId = isOfInvoices ? documentType.invoice : documentType.order
  // For a period from the 1st to the 2nd the command gets the 3rd as its end: a document of
  // 23:59:59 on the 2nd counts, one of midnight after it doesn't.
  const sold = await handleRequest('getOrderTotals', { ...boundsOf(period), OrderTypeId })
  // Both amounts arrive as formatted text and have to become numbers again before they are
  // subtracted: $1,250.20 less $50.05 gives $1,200.15.
  const net = Number(getNumber(sold.documentsAmount)) - Number(getNumber(sold.creditsAmount))
  const title = Lang.trans('SALES SUMMARY')
  return {
    title,
    facts: factsOf(title, period),
    totals: [
      { label: isOfInvoices ? Lang.trans('# Invoices') : Lang.trans('NoOrders'), value: String(sold.documents) },
      { label: Lang.trans('rpt_msg_1'), value: String(sold.credits) },
      { label: Lang.trans('rpt_msg_2'), value: String(roundMoney(sold.cases)) },
      { label: Lang.trans('rpt_msg_3'), value: String(sold.pending) },
      { label: Lang.trans('rpt_msg_4'), value: sold.documentsAmount },
      { label: Lang.trans('rpt_msg_5'), value: sold.creditsAmount },
      { label: Lang.trans('rpt_msg_6'), value: formatMoney(net), isStrong: true },
    ],
  }
}

/**
 * Takes the document type first and the period later, so one function serves orders and invoices
 * in `reports`.
 */
const customerReport = (OrderTypeId: number) => async (period: Period): Promise<SalesReport> => {
  const found = await handleRequest('getCustomerDetail', { ...boundsOf(period), OrderTypeId })
  // Added up from the numbers, before they are formatted for the customers' lines. Without any
  // customer the total is 0.
  const total = found.reduce((sum, { totalAmount }) => sum + totalAmount, 0)
  const title = Lang.trans('SALES DETAIL')
  return {
    title,
    facts: factsOf(title, period),
    customers: found.map(({ totalAmount, ...customer }) => ({ ...customer, total: formatMoney(totalAmount) })),
    totals: [{ label: Lang.label('TOTAL'), value: formatMoney(total), isStrong: true }],
  }
}

/**
 * A new `SalesKind` doesn't compile until it has its builder here.
 */
const reports: Record<SalesKind, (period: Period) => Promise<SalesReport>> = {
  summary: summaryReport,
  customerOrderDetail: customerReport(documentType.order),
  customerInvoiceDetail: customerReport(documentType.invoice),
}

export function createSales() {
  const { ask } = createRequests()
  const followToday = createFollowToday()
  const [sales, setSales] = createStore({
    kind: 'summary' as SalesKind,
    startDate: localDay(),
    endDate: localDay(),
    report: undefined as SalesReport | undefined,
    hasPrinter: false,
  })

  async function generate(): Promise<SalesReport> {
    // Taken out before the wait, so the report is made for the kind and days of the moment it was
    // asked for, whatever changes in the store meanwhile.
    const { kind, startDate, endDate } = sales
    const report = await ask(() => reports[kind]({ startDate, endDate }))
    // Reached only with an answer: if the request fails, the store keeps the report it had, and
    // the caller gets the error.
    setSales({ report })
    return report
  }

  return {
    sales,
    setSales,
    generate,
    /** The days stay as the user chose them last. */
    open(kind: SalesKind): void {
      const { startDate, endDate } = sales
      const hasPrinter = GetSetting('PinterIpAddress') !== ''
      // The old report goes, since it belongs to the kind or days shown before. The days come from
      // `followToday`: one that was left at an earlier today moves on to the present one, a chosen
      // one stays.
      setSales({ kind, report: undefined, hasPrinter, ...followToday({ startDate, endDate }) })
    },
    // Makes the report anew instead of printing the one on screen, so the paper has the present
    // data. If that fails, nothing is printed.
    print: async (): Promise<void> => (await load('Print')).printSales(await generate()),
  }
}

export type SalesModel = ReturnType<typeof createSales>
