/*
 * Checks the sales reports against a small database: which documents count into a period, how
 * orders, invoices and credits add up, and how the model treats its days. Each test starts from
 * the rows and the clock that `beforeEach` sets, so a changed amount there changes the sums
 * expected further down. `reportOf` sets the days, opens a kind and only then generates, since the
 * model reads all of these from its store.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { printRules } from '../printing/printRules'
import { salesPage } from '../printing/salesPage'
import { createSales, type SalesKind } from './salesReport'

const [order, invoice, credit] = [1, 2, 4]

beforeEach(async () => {
  // Only `Date` is faked, so awaited work that needs real timers still goes on. Months count from
  // 0 here: 2 is March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 4, 22) })
  await openCompany()
  await set({ username: 'anna', DateFormat: 'd.m.Y' })
  const document = { cAccountId: 2000, CompanyName: 'Berg & Sons', OrderReqDate: '2026-03-02T08:00:00+01:00', void: 0 }
  // The orders of 1249.9 and 0.2 lie in the first and the last second of the period, the one of 70
  // a second after it, and the one of 80 is void. So three orders count: 1249.9 + 0.2 + 0.1 =
  // 1250.20.
  await addRows('OrderReq', [
    { ...document, OrderTypeId: order, totalAmount: 1249.9, OrderReqDate: '2026-03-01T00:00:00+01:00' },
    { ...document, OrderTypeId: order, totalAmount: 0.2, OrderReqDate: '2026-03-02T23:59:59+01:00', OrderId: 7 },
    { ...document, OrderTypeId: order, totalAmount: 70, OrderReqDate: '2026-03-03T00:00:00+01:00' },
    { ...document, OrderTypeId: order, totalAmount: 80, void: 1 },
    { ...document, OrderTypeId: order, totalAmount: 0.1, cAccountId: 2001, CompanyName: 'Other' },
    { ...document, OrderTypeId: invoice, totalAmount: 5 },
    { ...document, OrderTypeId: credit, totalAmount: 50.05 },
  ])
  // Ids follow the order of the rows above: 1 and 2 are orders, 6 is the invoice. Six units of a
  // pack of 12 are half a case, and with three whole ones they make the 3.5 of the summary.
  await addRows('ItemXref', [
    { OrderReqId: 1, qty: 6, cUnitTypeId: 2, packSize: 12 }, { OrderReqId: 2, qty: 3, cUnitTypeId: 1, packSize: 12 },
    { OrderReqId: 6, qty: 1, cUnitTypeId: 1 },
  ])
})
afterEach(async () => {
  vi.useRealTimers()
  await forgetSettings()
})

async function reportOf(kind: SalesKind, startDate = '2026-03-01') {
  const { setSales, open, generate } = createSales()
  setSales({ startDate, endDate: '2026-03-02' })
  open(kind)
  return generate()
}
const totalsOf = async (kind: SalesKind): Promise<string[]> =>
  (await reportOf(kind)).totals.map(({ label, value }) => `${label} ${value}`)

/** Without a phrase book phrases read as their keys. */
it('the summary counts both days whole, and what was credited against them', async () => {
  expect(await totalsOf('summary')).toEqual([
    'NoOrders 3', 'rpt_msg_1 1', 'rpt_msg_2 3.5', 'rpt_msg_3 5',
    'rpt_msg_4 $1,250.20', 'rpt_msg_5 $50.05', 'rpt_msg_6 $1,200.15',
  ])
  // Now the invoice of 5 is counted instead of the orders, and the same credit is taken off: 5 -
  // 50.05 = -45.05.
  await set({ KeepInventory: 'true', CreateInvoices: 'true' })
  const ofInvoices = ['# Invoices 1', 'rpt_msg_2 1', 'rpt_msg_6 -$45.05']
  expect(await totalsOf('summary')).toEqual(expect.arrayContaining(ofInvoices))
})

it.each([
  ['nobody has chosen', {}, ['2026-03-05', '2026-03-05']],
  ['were chosen', { startDate: '2026-03-01' }, ['2026-03-01', '2026-03-05']],
  ['both were chosen', { startDate: '2026-02-01', endDate: '2026-02-28' }, ['2026-02-01', '2026-02-28']],
])('days that %s, as the report finds them on the next day', (_, chosen, expected) => {
  const { sales, setSales, open } = createSales()
  open('summary')
  setSales(chosen)
  // The model was opened on the 4th, so a day nobody chose still holds the 4th and moves along to
  // the 5th. A chosen day stays.
  vi.setSystemTime(new Date(2026, 2, 5, 7))
  open('customerInvoiceDetail')
  expect([sales.startDate, sales.endDate]).toEqual(expected)
})

it.each<[string, string[]]>([
  ['2026-02-04', []], ['2026-02-03', ['order_retention: x_weeks']],
])('a report from %s on says where sent documents are missing', async (startDate, expected) => {
  await set({ orderRetention: '4' })
  const { facts } = await reportOf('summary', startDate)
  // Cuts off the period in front and the two facts on user and printing at the end. Four weeks
  // before the clock's day is the 4th of February, which is still kept; a start one day earlier
  // adds the line.
  expect(facts.slice(1, -2).map(({ label, value }) => `${label} ${value}`)).toEqual(expected)
})

it('new customers have a line each', async () => {
  const entered = { cAccountId: 999, OrderReqDate: '2026-03-02T08:00:00+01:00', OrderTypeId: invoice, void: 0 }
  // New customers share one cAccountId, so misc2Id has to tell them apart: 10 + 20 for the first,
  // 40 for the second.
  await addRows('OrderReq', [[1001, 'Corner Shop', 10], [1001, 'Corner Shop', 20], [1002, 'Dairy', 40]].map(
    ([misc2Id, CompanyName, totalAmount]) => ({ ...entered, misc2Id, CompanyName, totalAmount })))
  const { customers } = await reportOf('customerInvoiceDetail')
  expect(customers!.map(({ CompanyName, total }) => [CompanyName, total])).toEqual(
    [['Corner Shop', '$30.00'], ['Dairy', '$40.00'], ['Berg & Sons', '$5.00']])
})

it('sales by customer add up, on screen and on paper', async () => {
  const report = await reportOf('customerOrderDetail')
  expect(report.customers).toMatchObject([
    { CompanyName: 'Berg & Sons', total: '$1,250.10' },
    { CompanyName: 'Other', total: '$0.10' },
  ])
  expect(report.totals).toMatchObject([{ label: 'TOTAL:', value: '$1,250.20' }])
  // Tags and runs of blanks go, so the words are compared and not the markup.
  const text = salesPage(report, printRules()).content.replace(/<[^>]+>|&nbsp;/g, ' ').replace(/\s+/g, ' ')
  expect(text).toContain('SALES DETAIL: 01.03.2026 - 02.03.2026 Sales Rep: anna Printed: ')
  expect(text).toContain('Acct# Company Total 2000 Berg &amp; Sons $1,250.10 2001 Other $0.10 TOTAL: $1,250.20')
  expect(await totalsOf('customerInvoiceDetail')).toEqual(['TOTAL: $5.00'])
})
