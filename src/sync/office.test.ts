/*
 * Drives whole downloads, office procedures and product searches against a sample office, then
 * compares what the office holds with what reaches the local database and the search results. The
 * tests expect an empty list from run, so a problem in an area fails at that step and not later in
 * a puzzling count. Tests that depend on a device's settings start one first, as the downloads and
 * the search work with what is stored there.
 */
import { expect, it } from 'vitest'
import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import '../features/products/productSearchData'
import { productFilter, searchBy } from '../features/products/searchCodes'
import { handleRequest } from '../framework/commands'
import { database } from '../framework/dataAccess'
import { storedSets } from './downloads/resultSets'
import { useSampleOffice } from '../testing/sampleOffice'
import { getItemInventoryHistoryData } from './stockHistory'

const { run, fail, stored, startDevice } = useSampleOffice()

const areas = [
  'Customers', 'Notes', 'cCustomField', 'RefTables', 'Routes', 'cTaxRate', 'SyncOpenInvoices', 'CustomerTemplate', 'Products', 'CustomerPrice',
  'ItemVendor', 'cItemMisc', 'GetUserConfig', 'InventoryItem', 'cRMAItem', 'cItemPriceLevel', 'cItemPromoCal', 'cImageMap', 'cContract', 'cChat', 'cAudit', 'cTask', 'Messages', 'ItemLaminate',
  'Activity', 'ActivityAccount', 'ActivityGrid', 'ActivityHistory', 'ActivityScanHistory', 'ActivityRackXref',
]

it("refuses a bar in a value, which would shift the others of an office's procedure", async () => {
  // joinValues puts a bar between parameters, so these two would go out as 1|a|b and be read as
  // three.
  await expect(iZOR.runDBScript('spGetEmployeeLocation', [1, 'a|b'])).rejects.toThrow('err_bar')
})

it('does not take an unreadable answer for a product without movements', async () => {
  await fail('notJson', 'InventoryItemGetLast')
  // readSets throws the first problem it meets instead of returning the rows it has; an empty list
  // would look like a product that never moved.
  await expect(getItemInventoryHistoryData(2001, 1, 7)).rejects.toThrow('no JSON')
  await fail('none')
})

it('shows the stock of the main warehouse where the office writes 0 for none', async () => {
  await startDevice(1, 'usual', { WarehouseId: '0' })
  expect(await run('Products', 'InventoryItem')).toEqual([])
  const { records } = await handleRequest('searchProducts', { filterBy: searchBy.all, filterValue: '', prodFilter: productFilter.inStock })
  // Counts the records with a stock other than zero, so products that come back without stock
  // can't make up the number.
  expect(records.filter(({ inStock }) => inStock)).toHaveLength(50)
})

it('offers on a purchase what its vendor sells, at the price that the vendor asks', async () => {
  await startDevice(2)
  expect(await run('Customers', 'Products', 'ItemVendor')).toEqual([])
  // There is one row for each vendor, and the first is taken. DISTINCT matters because an account
  // can have several contact rows, and the join repeats its products for each. The check at the
  // end relies on price belonging to the product in max(cItemId).
  const [[cAccountId, offered, cItemId, price]] = (await database.getData(`SELECT cAccountId, count(DISTINCT cItemId), max(cItemId), cItemVendor.price
    FROM cItemVendor JOIN cAccount USING (cAccountId) JOIN cItem USING (cItemId)
    WHERE cContactTypeId = 2 AND cItem.active = 1 GROUP BY cAccountId`)).rows
  const { count, records } = await handleRequest('searchProducts', {
    filterBy: searchBy.all, filterValue: '', cAccountId: Number(cAccountId), OrderTypeId: 10, itemInvFlt: -1,
  })
  expect(count).toBe(offered)
  // The search gives prices as text: 12.5 has to come back as $12.50.
  expect(records.find((record) => record.cItemId === cItemId)?.price).toBe(`$${Number(price).toFixed(2)}`)
})

it('lists a customer once, also when only a further contact of theirs has changed', async () => {
  const counts = 'SELECT count(*), count(DISTINCT cAccountId) FROM cAccount WHERE cContactTypeId = 1'
  const customers = async () => (await database.getData(counts)).rows[0]
  expect(await run('Customers')).toEqual([])
  const [count, accounts] = await customers()
  // Equal counts mean that no account has two rows of this contact type. The lower limit keeps an
  // empty table, where 0 equals 0, from passing.
  expect([count, Number(count) > 100]).toEqual([accounts, true])
  // The new time of change makes this contact part of the next download.
  stored(`UPDATE cAccount SET phone = '0445550000', changed = ${Date.now()} WHERE contact = 'Night Desk'`)
  expect(await run('Customers')).toEqual([])
  expect(await customers()).toEqual([count, accounts])
})

it('understands every set of the back office, and fetches only changes the second time', async () => {
  expect(await run(...areas)).toEqual([])
  // Files are for phones and tablets, and the history of sales is kept by the warehouse edition only.
  const filled = new Set(Object.values(storedSets).map(({ table }) => table).filter((table) => !/^cFile$|FileXref$|^cItemSalesHistory$/.test(table)))
  // Each query gives back its table's name only when the table is empty, so a failure lists the
  // tables that were not filled.
  const empty = (await Promise.all([...filled].map((table) => database.getData(`SELECT '${table}' FROM (SELECT count(*) AS n FROM ${table}) WHERE n = 0`)))).flatMap(({ rows }) => rows.flat())
  expect(empty).toEqual([])
  expect(await getItemInventoryHistoryData(2001, 1, 7)).toEqual([expect.objectContaining({ name: expect.stringMatching(/^Invoice #R\d+$/), misc: expect.stringMatching(/^-\d/) })])

  const date = GetSetting('lastCustSync')

  // Once emptied, these tables would fill again if the second run fetched everything; a count of 0
  // shows that it asked for changes only.
  for (const table of ['cAccount', 'cAccountContact']) await database.setData(`DELETE FROM ${table}`)
  expect(await run(...areas)).toEqual([])
  expect((await database.getData('SELECT count(*) FROM cAccount')).rows).toEqual([[0]])
  expect(GetSetting('lastCustSync') > date).toBe(true)
})
