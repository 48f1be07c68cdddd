/*
 * Exercises the inventory control model without its screen: the fund summary, filtering and
 * paging, and the day on show. The company is opened anew before each case and its settings are
 * forgotten afterwards. Stock comes from rows added to the database in memory, so the figures pass
 * through the real commands.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import { createInventoryControl, fundSummary } from './inventoryControl'

beforeEach(async () => {
  await openCompany()
  // The rows added below lie in this same warehouse.
  await set({ ShowInventory: 'true', WarehouseId: '1' })
  useShell()
})
afterEach(forgetSettings)

const nothing = { totalSales: 0, totalPurchase: 0, inventoryValue: 0, totalDeals: 0, totalExchange: 0 }

it.each([
  [{ CashOnHand: '100', CarFund: '150' }, nothing, { cash: '$100.00', total: '$100.00', overage: '$0.00', shortage: '$50.00' }],
  [{ CashOnHand: '100.5', DeficitBalance: '5', CarFund: '20' }, { ...nothing, totalSales: 20.25, totalPurchase: 10.1, totalDeals: 0.1, totalExchange: 0.2 },
    { cash: '$110.65', total: '$115.95', overage: '$95.95', shortage: '$0.00' }],
])('the funds %j are set against the car fund', async (settings, sums, expected) => {
  await set({ DeficitBalance: '', ...settings })
  const amounts = fundSummary(sums).map(({ amount }) => amount)
  // The amounts are picked by position, so a line inserted in fundSummary shifts these indexes.
  expect({ cash: amounts[4], total: amounts[6], overage: amounts[8], shortage: amounts[9] }).toEqual(expected)
})

it('a filter looks at every product, and a new report at all again', async () => {
  const ids = Array.from({ length: 1100 }, (_, index) => 100 + index)
  await addRows('cItem', ids.map((cItemId) => ({ cItemId, cItemGroupId: 1, name: `Thing ${cItemId}`, listPrice: 1, packSize: 6, active: 1 })))
  await addRows('cInventoryItem', ids.map((cItemId) => ({
    cInventoryItemId: cItemId, cItemId, cWarehouseId: 1, cInventoryItemDate: '2020-01-01T00:00:00+00:00', cInventoryItemSourceId: 1, quantity: 2,
  })))
  const last = 1199
  // Half a pack of six, expected below as three units sold. The item is the last of 1100, so a
  // filter that looked only at the first thousand would miss it.
  await addRows('cInventoryItem', [{
    cInventoryItemId: 9000, cItemId: last, cWarehouseId: 1, cInventoryItemDate: '2020-01-02T00:00:00+00:00', cInventoryItemSourceId: 2,
    cInventoryItemAdjustTypeId: 10, quantity: -0.5,
  }])
  const { report, activate, chooseFilter, shown, pages, turn, generate } = createInventoryControl()
  await activate()
  expect([shown().length, pages()]).toEqual([25, 44])
  turn(-1)
  expect(report.page).toBe(1)
  // Set beforehand, as the answer to the choice that chooseFilter offers.
  user.picks = 'Sold'
  await chooseFilter()
  expect(shown().map(({ cItemId, salesQty }) => [cItemId, salesQty])).toEqual([[last, '[3U]']])
  turn(1)
  expect([report.page, pages()]).toEqual([1, 1])
  await generate()
  expect([report.filter, shown().length]).toEqual([undefined, 25])
})

it('the stock of today is shown on the next day too, that of a chosen day until another one is', async () => {
  // Only Date is faked; timers keep running, so awaited work can finish. Month 2 is March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 4, 22) })
  onTestFinished(() => void vi.useRealTimers())
  const { report, setReport, activate, generate } = createInventoryControl()
  const shownOn = async (day: number): Promise<string> => {
    vi.setSystemTime(new Date(2026, 2, day, 7))
    await activate()
    return report.shownDay
  }
  expect([await shownOn(4), await shownOn(5)]).toEqual(['2026-03-04', '2026-03-05'])
  setReport({ day: '2026-02-28' })
  // Changing the form alone leaves the day on show as it was.
  expect(report.shownDay).toBe('2026-03-05')
  await generate()
  expect([report.shownDay, await shownOn(6)]).toEqual(['2026-02-28', '2026-02-28'])
})
