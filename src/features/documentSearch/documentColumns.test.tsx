/*
 * Checks the columns of the document list in a real browser, where widths can be measured, and the
 * number by which an invoice is known.
 */
import { render } from 'solid-js/web'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { config } from '../../config'
import type { Search } from '../../database/models'
import { clearSettings, rememberSetting } from '../../database/settings'
import { ColumnList } from '../../ui'
import '../../ui/styles/index.css'
import { documentColumns, numberOf } from './documentColumns'

it('the total of a large order is read whole on a tablet', async () => {
  await page.viewport(800, 600)
  const order = { OrderReqId: 1001, CompanyName: 'Ackermann Butchery', OrderReqDate: '2026-12-23', totalAmount: '$195,941.26' } as Search
  const columns = () => documentColumns({ isRemote: false, hasPayments: false })
  const dispose = render(() => (
    <main class="page"><ColumnList each={[order]} columns={columns}>{(cells) => <div class="listRow">{cells}</div>}</ColumnList></main>
  ), document.body)
  const total = page.getByText('$195,941.26').element()
  // Text that overflows its cell has a `scrollWidth` above the `clientWidth`, so this fails as
  // soon as the amount is cut.
  expect(total.scrollWidth).toBeLessThanOrEqual(total.clientWidth)
  dispose()
})

it('invoices are known by their reference, but for the companies that keep a card there', () => {
  const invoice = { OrderReqId: 7, OrderTypeId: 2, refNumber: 'R-1' } as Search
  expect(numberOf(invoice)).toBe('R-1')
  rememberSetting('cAccountId', config.accounts.morv[0])
  // The reference is passed over here: the device's number 7 stands in, and the office's 9 goes
  // before it once there is one.
  expect([numberOf(invoice), numberOf({ ...invoice, OrderId: 9 })]).toEqual(['7', '9'])
  clearSettings()
})
