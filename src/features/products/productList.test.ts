/*
 * Runs the product list against a real database in memory, from the controls of the screen down to
 * the SQL. Each test starts a list over the same four products, acts as a user would by typing,
 * scanning, tapping or turning pages, and compares the names in `ProductsStore`. Settings and the
 * `products` and `shell` states outlive a list, so a second `startedList` within a test shows what
 * is remembered at the next start.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings, GetSetting, SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import { shell } from '../../shell/state'
import '../stock/stockData'
import './productData'
import './productLookupData'
import { filterOptions } from './productFilters'
import { groupOf } from './productGroups'
import { createProductList } from './productList'
import { productFilter, searchBy } from './searchCodes'
import { products } from './state'

/**
 * The names on the current page only, in the order of the store.
 */
const shown = (): unknown[] => ZORRovo.ProductsStore!.records.map(({ name }) => name)
/**
 * Stock is the id less one: Ale has 0, Beer 1, Cider 2 and Bread 3. Codes run from C1 and barcodes
 * from 761.
 */
const item = (cItemId: number, name: string, cItemGroupId = 1) => ({
  cItemId, name, cItemGroupId, code: `C${cItemId}`, upcCode: `76${cItemId}`, packSize: 1, listPrice: 10, inStock: cItemId - 1, active: 1, parentId: 0,
})

// Pages hold two products, so four products make two pages. Only customer 2000 has a price of its
// own, 5 instead of 10 for Ale. The shared states are reset at the end because tests change them.
beforeEach(async () => {
  setEdition(1)
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  for (const [key, value] of [['pagerSize', '2'], ['ShowInventory', 'true'], ['AutoApplySpecials', 'true']]) await SaveSetting(key, value)
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'Drinks', active: 1 }, { cItemGroupId: 2, name: 'Food', active: 1 }])
  await addRows('cItem', [item(1, 'Ale'), item(2, 'Beer'), item(3, 'Cider'), item(4, 'Bread', 2)])
  await addRows('cCustomerPrice', [{ cItemId: 1, cAccountId: 2000, newPrice: 5, startDate: '2000-01-01', endDate: '2999-12-31' }])
  Object.assign(products, { itemInvFlt: 0, openWarehouseId: 0, customPrFilter: [], documentInHand: () => undefined })
  shell.callbackfn = null
  ZORRovo.ProductsStore!.clear()
})

async function startedList() {
  const model = createProductList()
  await model.activate()
  return model
}

it('starts with everything, pages within what there is, and shows what changed meanwhile', async () => {
  const { list, turnPage, activate } = await startedList()
  expect([shown(), list.title, list.count]).toEqual([['Ale', 'Beer'], '1 of 2', 4])
  // Turning back from the first page stays there, and so does the second turn forward on the last
  // page.
  await turnPage(-1)
  await turnPage(1)
  await turnPage(1)
  expect([shown(), list.title, list.count]).toEqual([['Bread', 'Cider'], '2 of 2', 4])
  // Absinthe sorts first and moves the others down by one. Page 2 goes from Bread and Cider to
  // Beer and Bread, and five products need three pages.
  await addRows('cItem', [item(5, 'Absinthe')])
  await activate()
  expect([shown(), list.title, list.count]).toEqual([['Beer', 'Bread'], '2 of 3', 5])
})

it('searches as its controls say, and remembers how', async () => {
  const { list, enter, chooseSearchBy, category } = await startedList()
  // Choosing the category search takes the first category at once, without waiting for input.
  await chooseSearchBy(searchBy.category)
  expect([category(), shown()]).toEqual(['1', ['Ale', 'Beer']])
  await enter({ category: '2' })
  expect(shown()).toEqual(['Bread'])
  await chooseSearchBy(searchBy.name)
  await enter({ text: 'ci' })
  expect([shown(), GetSetting('ddfilterby')]).toEqual([['Cider'], searchBy.name])
  // When searching by name, an emptied field leaves the last result in place.
  await enter({ text: '' })
  expect(shown()).toEqual(['Cider'])
  await chooseSearchBy(searchBy.code)
  // The blank at the end must go before the search, since a code starting with "C4 " doesn't
  // exist.
  await enter({ text: 'C4 ' })
  expect(shown()).toEqual(['Bread'])
  expect((await startedList()).list.filterBy).toBe(list.filterBy)
})

it('a filter narrows the last search from its top, and holds at the next start', async () => {
  const { list, enter, chooseFilter } = await startedList()
  // Finds Beer and Bread. Both have stock, so the filter for what is out of stock leaves nothing,
  // and `searches` goes up by one.
  await enter({ text: 'b' })
  const { searches } = list
  await chooseFilter(productFilter.outOfStock)
  expect([shown(), list.searches]).toEqual([[], searches + 1])
  // The filter still holds for the next text: Ale has a stock of 0 and passes.
  await enter({ text: 'ale' })
  expect(shown()).toEqual(['Ale'])
  expect((await startedList()).list.filter).toBe(productFilter.outOfStock)
  // Without inventory the remembered filter is no longer offered, so the next start falls back to
  // no filter.
  await SaveSetting('ShowInventory', 'false')
  expect(filterOptions().map(({ filter }) => filter)).toEqual([productFilter.custom, productFilter.isNew, productFilter.onSale, productFilter.off])
  expect((await startedList()).list.filter).toBe(productFilter.off)
})

it('picks at the prices of the document, and returns to list prices', async () => {
  const { activate, ItemListTap } = await startedList()
  const price = () => ZORRovo.ProductsStore!.records[0].price
  expect(price()).toBe('$10.00')
  let picked: unknown
  shell.callbackfn = (product) => (picked = product?.name)
  // With customer 2000 on the document, the customer's price of 5 goes before the list price of
  // 10.
  products.documentInHand = () => ({ cAccountId: 2000, OrderTypeId: 1 })
  await activate()
  expect(price()).toBe('$5.00')
  await ItemListTap(ZORRovo.ProductsStore!.records[1])
  expect(picked).toBe('Beer')
  // The document is still there, but without a callback nothing is being picked, and list prices
  // return.
  shell.callbackfn = null
  await activate()
  expect(price()).toBe('$10.00')
})

it('opens a product once, however often it is tapped', async () => {
  const { ItemListTap } = await startedList()
  const back: unknown[] = []
  // Only as much of the main screen as a tap uses; `switchCards` notes the card that was opened.
  const ui = { currentCard: undefined as unknown }
  Object.assign(ZORRovo, {
    ProductDetail: { id: 'ProductDetail', updateProductDetail: async () => {} },
    Main: { ui, getTitle: () => '', showBackButton: (title: string) => back.push(title), switchCards: (card: unknown) => (ui.currentCard = card) },
  })
  const [ale] = ZORRovo.ProductsStore!.records
  // Both taps start before either has finished, and the back button may be set only once.
  await Promise.all([ItemListTap(ale), ItemListTap(ale)])
  expect([ui.currentCard, back]).toEqual([ZORRovo.ProductDetail, ['Products']])
  delete ZORRovo.Main
})

it('shows the stock of a warehouse while it is asked for', async () => {
  setEdition(7)
  await SaveSetting('KeepInventory', 'true')
  // Beer has 70 in warehouse 3 but 1 in its own record, so the list must take the number from the
  // warehouse.
  await addRows('cInventoryItem', [{ cInventoryItemId: 1, cItemId: 2, cWarehouseId: 3, cInventoryItemDate: '2026-01-01', runningQty: 70 }])
  await addRows('cWarehouse', [{ cWarehouseId: 3, name: 'Van', active: 1 }])
  const { stock, activate, enter, warehouseName } = await startedList()
  // The text must not narrow the warehouse list that follows, or Beer would be missing.
  await enter({ text: 'ale' })
  products.openWarehouseId = 3
  await activate()
  expect([warehouseName(), ZORRovo.ProductsStore!.records.map(({ name, inStock }) => [name, inStock])]).toEqual(['Van', [['Beer', 70]]])
  // The warehouse holds for one showing. The next activation starts again with everything, and
  // without the earlier text.
  await activate()
  expect([stock.warehouse, shown()]).toEqual([0, ['Ale', 'Beer']])
})

it('finds a scanned product, and looks for the next one as usual', async () => {
  const { scanned, list, activate, enter } = await startedList()
  await scanned('763')
  expect([shown(), list.filterBy]).toEqual([['Cider'], searchBy.upc])
  // Typing after a scan goes back to the search used before it.
  await enter({ text: 'al' })
  expect([shown(), list.filterBy]).toEqual([['Ale'], searchBy.all])
  await scanned('763')
  // A new pick also clears the scan, so the user starts from the full list.
  shell.callbackfn = () => undefined
  await activate()
  expect([shown(), list.filterBy, list.text]).toEqual([['Ale', 'Beer'], searchBy.all, ''])
})

it('finds by its number what is typed behind a scan and is no barcode, while barcodes are found as before', async () => {
  // Perry's barcode begins with Mead's code 4711, so the two kinds of number can be mistaken for
  // each other.
  await addRows('cItem', [{ ...item(6, 'Mead'), code: '4711' }, { ...item(7, 'Perry'), code: '4712', upcCode: '4711000020026' }])
  const { scanned, list, enter } = await startedList()
  await scanned('763')
  // 4711 finds Mead by its code and not Perry by the start of its barcode, while 471 begins both
  // codes and finds both. The search stays on barcodes throughout.
  for (const [text, names] of [['4711', ['Mead']], ['4711000020026', ['Perry']], ['471', ['Mead', 'Perry']], ['999', []], ['762', ['Beer']]] as const) {
    await enter({ text })
    expect([shown(), list.filterBy], text).toEqual([names, searchBy.upc])
  }
  await scanned('4711')
  expect(shown(), 'a scanned code is no number').toEqual([])
  // The same number entered by hand, with `true`, is found as a code where the scan found nothing.
  await enter({ text: '4711' }, true)
  expect(shown()).toEqual(['Mead'])
})

it('finds the products that a slow scanner types, one after the other', async () => {
  await addRows('cItem', [{ ...item(6, 'Mead'), upcCode: '7610000020019' }, { ...item(7, 'Perry'), upcCode: '7610000020026' }])
  const { list, enter } = await startedList()
  // Each barcode comes twice, first as typed text and then again with `true`. The second call must
  // keep both the product and the text, and the next barcode must replace the text, not extend it.
  for (const [text, name] of [['7610000020019', 'Mead'], ['7610000020026', 'Perry']]) {
    await enter({ text })
    await enter({ text }, true)
    expect([shown(), list.text]).toEqual([[name], text])
  }
})

it('offers everything for the next pick, also to whoever searches by name', async () => {
  const { list, activate, chooseSearchBy, enter } = await startedList()
  await chooseSearchBy(searchBy.name)
  await enter({ text: 'ci' })
  // Emptying the field by hand would keep Cider on the list; a new pick clears the text and lists
  // everything, yet stays with the search by name.
  shell.callbackfn = () => undefined
  await activate()
  expect([shown(), list.filterBy, list.text]).toEqual([['Ale', 'Beer'], searchBy.name, ''])
})

it('starts with all products even where it waits for a name, and offers the categories that have some', async () => {
  await SaveSetting('ddfilterby', searchBy.name)
  // An active category that no product belongs to, so it must not be offered.
  await addRows('cItemGroup', [{ cItemGroupId: 3, name: 'All that we sell', active: 1 }])
  const { list, categories } = await startedList()
  expect([list.filterBy, shown()]).toEqual([searchBy.name, ['Ale', 'Beer']])
  expect(categories().map(({ label }) => label)).toEqual(['Drinks', 'Food'])
})

it('shows products once there are some, also by category', async () => {
  await SaveSetting('ddfilterby', searchBy.category)
  // With no active category there is nothing to choose, and the list stays empty. The next
  // activation has to look for categories again, or it would remain so.
  await database.setData('UPDATE cItemGroup SET active = 0')
  const { activate } = await startedList()
  expect(shown()).toEqual([])
  await database.setData('UPDATE cItemGroup SET active = 1')
  await activate()
  expect(shown()).toEqual(['Ale', 'Beer'])
})

it('looks up price levels where prices need a reason, and picks elsewhere', async () => {
  const lookedUp: unknown[] = []
  // Notes what it is asked and answers undefined, as if no level had been chosen.
  ZORRovo.PriceLevels = { getPriceLevels: async (...asked) => void lookedUp.push(asked) }
  const { showPriceLevels } = await startedList()
  const picked: unknown[] = []
  shell.callbackfn = (product) => picked.push(product?.name)
  const [ale, beer] = ZORRovo.ProductsStore!.records
  // The setting is still off here, so Ale is picked. Once it is on, Beer is looked up by its id 2
  // and the number 10, made from "$10.00", and is not picked.
  await showPriceLevels(ale)
  await SaveSetting('ShowReasonCodes', 'true')
  await showPriceLevels(beer)
  expect([picked, lookedUp]).toEqual([['Ale'], [[2, 10]]])
})

// The first product is Ale with code C1 in Drinks, so name, category and code each give another
// letter.
it.each([['', 'A'], ['itemGroup, itemName', 'D'], ['code', 'C']])('sorted by %j a product stands under %s', async (order, letter) => {
  await SaveSetting('OrderPrintSortField', order)
  await startedList()
  expect(groupOf(ZORRovo.ProductsStore!.records[0])).toBe(letter)
})
