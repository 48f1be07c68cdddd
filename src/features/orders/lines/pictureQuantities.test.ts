/*
 * Checks that setting a quantity for a product creates, changes or removes the right line of the
 * open document. Before each test a company is opened, a new entry model is made and a document of
 * type 1 is opened for account 2000. Quantities then go in through model.quantities or a scan, and
 * the outcome is read from the shared lines store, which the document, the model and the tests all
 * use.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { addRows } from '../../../testing/memoryDatabase'
import { user } from '../../../testing/user'
import '../../products/productData'
import { loadLines, openDocument } from '../saving/opening'
import { lines } from '../document/lines'
import { addLine } from './itemEntry'
import { createItemEntry, type ItemEntry } from './itemEntryModel'
import { changeLine } from './lineChanges'

let model: ItemEntry
async function open(OrderTypeId = 1): Promise<void> {
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  model.reset()
}
const shown = () => lines.records.map(({ cItemId, qty, price, cUnitTypeId }) => [cItemId, qty, price, cUnitTypeId])

beforeEach(async () => {
  await openCompany()
  // Gives each item a code that ends in its own id, so that scanning 7601 further down finds item
  // 1.
  await rows("UPDATE cItem SET upcCode = '760' || cItemId")
  user.says = 'no'
  model = createItemEntry(() => {})
  await open()
})
afterEach(forgetSettings)

it("a quantity becomes a line at the customer's price, whatever the sheet shows", async () => {
  await set({ AutoApplySpecials: 'true' })
  await addRows('cItemSpecial', [
    {
      cItemSpecialId: 1,
      cItemId: 1,
      cCalculationTypeId: 1,
      amount: 8,
      startDate: '2020-01-01',
      endDate: '2090-01-01',
      active: 1,
    },
  ])
  const { quantities } = model
  const [first, second] = [product(1, { price: 99 }), product(2)]
  // The first product is set twice: the second time its line is found and goes from 3 to 5,
  // instead of a second line being added.
  expect([await quantities.set(first, 3), await quantities.set(second, 2), await quantities.set(first, 5)]).toEqual([
    true,
    true,
    true,
  ])
  // The sheet's price of 99 is ignored: a new line takes the product as found for the customer,
  // here at the special's 8. Item 2 has no special and costs 10.
  expect([shown(), quantities.of(first), quantities.badge(second)]).toEqual([
    [
      [1, 5, 8, 1],
      [2, 2, 10, 1],
    ],
    5,
    { text: '2', tone: 'green' },
  ])
  // On an order, 0 removes the line. After that no line is found for the product, so its quantity
  // reads as 0 and its badge is red.
  await quantities.set(first, 0)
  expect([shown(), quantities.badge(first).tone, user.read]).toEqual([[[2, 2, 10, 1]], 'red', []])
})

it("a template's line keeps its price and unit", async () => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 6, cUnitTypeId: 2, active: 1 }])
  await loadLines({ from: 'template', cAccountId: 2000 })
  await model.quantities.set(product(1), 4)
  expect(shown()).toEqual([[1, 4, 6, 2]])
})

it('what comes back stands beside what is sold', async () => {
  await set({ CreditsEnabled: 'true' })
  model.setScanMode('credit')
  await model.quantities.set(product(1), 2)
  model.setScanMode('sale')
  // The credit is stored as -2, and a negative line is not meant while selling, so the sale starts
  // from 0 and gets a line of its own.
  expect(model.quantities.of(product(1))).toBe(0)
  await model.quantities.set(product(1), 3)
  expect(lines.records.map(({ qty }) => qty)).toEqual([-2, 3])
})

it('a discount that was picked keeps its number, also when a scan raises the quantity', async () => {
  await set({ OrderShowWeightCol: 'true', ShowDiscountLevels: 'true', UPCAutoAddOne: 'true' })
  await model.quantities.set(product(1), 3)
  expect(lines.records[0].misc).toBe(3)
  const deal = { discount: 2, misc: 77 }
  changeLine(lines.records[0].cItemXrefId, deal)
  await model.quantities.set(product(1), 4)
  await model.scanned('7601')
  expect(lines.records).toMatchObject([{ ...deal, qty: 5 }])
})

it('the number of the ordered line stays with received goods, also where others are sold by weight', async () => {
  await set({ OrderShowWeightCol: 'true', UPCAutoAddOne: 'true' })
  await openDocument({ OrderTypeId: 16, cAccountId: 2001 })
  await addLine(product(1), { quantity: 3 })
  changeLine(lines.records[0].cItemXrefId, { misc: 7001 })
  await model.scanned('7601')
  await model.quantities.set(product(1), 5)
  expect(lines.records).toMatchObject([{ misc: 7001, qty: 5 }])
})

it('of a count, 0 is a result', async () => {
  await open(13)
  await model.quantities.set(product(1), 7)
  // Type 13 is a count, where the line stays at 0 instead of being removed.
  await model.quantities.set(product(1), 0)
  expect(shown()).toEqual([[1, 0, 10, 1]])
})

it.each([
  ['2[6U]', 'true', 1, 2],
  ['2[6U]', 'false', 1, undefined],
  ['', 'true', 1, 0],
  [5, 'true', 4, undefined],
])(
  'a stock of "%s", forced: %s, on a document of type %i limits to %s',
  async (inStock, ForceStockCheck, type, most) => {
    await set({ ForceStockCheck })
    await open(type)
    // Undefined means no limit, as without the forced check or on a document of type 4. Otherwise
    // whole cases count: "2[6U]" allows 2, an empty stock 0.
    expect(model.quantities.limit(product(1, { inStock }))).toBe(most)
  },
)
