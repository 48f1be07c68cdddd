/*
 * Runs the device's commands against a sample office and checks that the figures on the device's
 * side agree with those printed on the office's report pages. Each test first calls run, which has
 * to return an empty list, and reads the report's sum with totalOf. The second test adds documents
 * of its own, so it reads the report before and after sending them.
 */
import { expect, test } from 'vitest'
import '../../src/commands'
import { GetSetting } from '../../src/database/settings'
import { session } from '../../src/database/state'
import { reportPage } from '../../src/features/reports/office'
import { handleRequest } from '../../src/framework/commands'
import { encodePairs } from '../../src/framework/http'
import { localDay } from '../../src/framework/values'
import { addRows } from '../../src/testing/memoryDatabase'
import { useSampleOffice } from '../../src/testing/sampleOffice'

const { run } = useSampleOffice()

/** The sum at the end of a report. */
async function totalOf(path: string, given: Record<string, string> = {}): Promise<number> {
  const [params, values] = [Object.keys(given).join('|'), Object.values(given).join('|')]
  const address = reportPage(`Viewer.aspx?${encodePairs([['path', path], ['params', params], ['values', values]])}`)
  const page = await (await fetch(address + session.loginData)).text()
  // The last cell of the foot holds the sum. Its thousands separators have to go, as Number would
  // turn "1,234.50" into NaN.
  return Number(/>([\d,.]+)<\/td><\/tr><\/tfoot>/.exec(page)![1].replaceAll(',', ''))
}

test("the office's stock is worth what the inventory report of a device says", async () => {
  expect(await run('Products', 'InventoryItem')).toEqual([])
  const { inventoryValue } = await handleRequest('getInventoryControl', { endDate: '2999-01-01', cWarehouseId: 1 })
  // Without this, two empty stocks would agree at 0 and prove nothing.
  expect(inventoryValue).toBeGreaterThan(1000)
  expect(await totalOf('/Warehouse/Stock')).toBe(inventoryValue)
})

test('what a device has invoiced is in its sales report; an order and what waits for its approval are not', async () => {
  expect(await run('Customers', 'Products')).toEqual([])
  const [day, now] = [localDay(), new Date().toISOString()]
  const sold = () =>
    totalOf('/Sales/Sales by Representative', { employeeIds: GetSetting('cContactId'), startDate: day, endDate: day })
  const before = await sold()
  const [APPROVED, WAITING] = [2, 0]
  // Only the first two may count: 49.95 + 0.1 = 50.05. The third waits with status 0, and the
  // fourth is of type 1 with a SyncFlag that does not begin with 2; either would add 1000.
  const documents = [
    { OrderTypeId: 2, cStatusId: APPROVED, SyncFlag: 200, totalAmount: 49.95 },
    { OrderTypeId: 2, cStatusId: APPROVED, SyncFlag: 200, totalAmount: 0.1 },
    { OrderTypeId: 2, cStatusId: WAITING, SyncFlag: 200, totalAmount: 1000 },
    { OrderTypeId: 1, cStatusId: APPROVED, SyncFlag: 100, totalAmount: 1000 },
  ]
  await addRows('OrderReq', documents.map((document, index) =>
    ({
      OrderReqId: 1001 + index, cAccountId: 1001, CompanyName: 'NA', OrderReqDate: now, insertDateTime: now,
      ...document,
    })))
  await addRows('ItemXref', documents.map((_, index) =>
    ({
      ItemXrefId: index + 1, OrderReqId: 1001 + index, cItemId: 2001, ItemStatusId: 1, qty: 1, packSize: 1,
      cUnitTypeId: 1, cWarehouseId: 1,
    })))
  expect(await run()).toEqual([])
  expect(await sold() - before).toBeCloseTo(50.05)
})
