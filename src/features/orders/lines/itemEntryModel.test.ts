/*
 * Runs the product entry of an order against database rows and compares what its preview promises
 * with the lines that are then stored. A test picks, types or scans a product into the model,
 * reads the preview and adds it, then looks at the shared `lines` and at the messages collected in
 * `user.read`. Settings and template rows have to be in place before the step that depends on
 * them, because documents, lines and entry are module state that outlives a single call.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import * as sounds from '../../../device/sounds'
import { addRows } from '../../../testing/memoryDatabase'
import '../../products/productData'
import { products } from '../../products/state'
import { loadLines, openDocument } from '../saving/opening'
import { saveDocument } from '../saving/saving'
import { changeLine, discountAll } from './lineChanges'
import { settleInvoice } from './lineSpecials'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { user } from '../../../testing/user'
import { addLine } from './itemEntry'
import { createItemEntry, type ItemEntry } from './itemEntryModel'
import { lines } from '../document/lines'

// With `spy` the module keeps its real functions and merely records their calls, which the last
// test counts.
vi.mock('../../../device/sounds', { spy: true })

const showTab = vi.fn()
let model: ItemEntry
/**
 * The reset comes after the opening, so that the entry starts from the document now open and not
 * from the one before.
 */
async function open(OrderTypeId = 1): Promise<void> {
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  model.reset()
}
/**
 * Expected rows follow this order: product, quantity, price, unit. So [1, 4, 6, 2] is product 1,
 * four of them, at 6, in unit type 2.
 */
const shown = () => lines.records.map(({ cItemId, qty, price, cUnitTypeId }) => [cItemId, qty, price, cUnitTypeId])

beforeEach(async () => {
  await openCompany()
  // Codes and barcodes follow from the id: product 1 is A1 and 7601. Neither A9 nor 7609 belongs
  // to a product here.
  await rows("UPDATE cItem SET code = 'A' || cItemId, upcCode = '760' || cItemId")
  // Questions are declined unless a test says otherwise, so a line that needs consent, such as a
  // duplicate, isn't stored.
  user.says = 'no'
  showTab.mockClear()
  model = createItemEntry(showTab)
  await open()
})
// Settings made by one test would otherwise decide how the next one joins, prices or refuses its
// lines.
afterEach(forgetSettings)

describe('a product is added with two taps', () => {
  it.each([['', 1], ['6', 6]])('in the usual quantity "%s"', async (DefaultOrderQty, qty) => {
    await set({ DefaultOrderQty })
    model.pick(product(1))
    // The quantity in the entry is text, as typed into a field, while the total is a number: "6"
    // at a price of 10 gives 60.
    expect([model.entry.quantity, model.preview.total()]).toEqual([String(qty), qty * 10])
    await model.add()
    expect(shown()).toEqual([[1, qty, 10, 1]])
  })

  // No usual quantity is filled in on this type of document, so adding stores nothing and tells
  // the user instead.
  it('but a count waits for what was counted', async () => {
    await open(13)
    model.pick(product(1))
    await model.add()
    expect([shown(), user.read]).toEqual([[], ['ord_msg_2']])
  })
})

it('shows the product behind a code, and what is offered with it, before it is added', async () => {
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 1, amount: 8, startDate: '2020-01-01', endDate: '2090-01-01', active: 1 }])
  model.typeCode('a1')
  await model.enterCode()
  expect(model.entry).toMatchObject({ code: 'A1', quantity: '1', product: { cItemId: 1, inStock: 1000 } })
  // Offers may still be on their way when `enterCode` resolves, so the test polls for them.
  await vi.waitFor(() => expect(model.preview.offers()).toContain('prc_discount'))
  // The codes all begin with A, so this shows that the beginning of a code isn't enough: the
  // product shown before is dropped and the code field gets the focus.
  model.typeCode('a')
  await model.enterCode()
  expect([user.read, model.entry.product, model.entry.focus.field]).toEqual([['gen_msg_2'], undefined, 'code'])
})

// Quantity 1 in both runs is the point: where the scan has already added its product, `addScanned`
// must not add it a second time.
it.each(['', 'true'])('a barcode that a slow scanner types as a code is scanned (UPCAutoAddOne "%s")', async (UPCAutoAddOne) => {
  await set({ UPCAutoAddOne })
  for (const code of ['7601', '7602']) {
    model.typeCode(code)
    await model.enterCode()
    await model.addScanned()
  }
  expect([shown(), user.read, model.entry.code]).toEqual([[[1, 1, 10, 1], [2, 1, 10, 1]], [], ''])
})

it('gives a template\'s line its quantity, at the price and in the unit that the customer saw', async () => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 6, cUnitTypeId: 2, active: 1 }])
  await loadLines({ from: 'template', cAccountId: 2000 })
  model.pick(product(1))
  await model.typeQuantity('4')
  // The total is 2 and not 4 × 6 = 24, since the price is for a case and the quantity counts
  // single units, 12 to a case.
  expect([model.preview.price(), model.preview.total()]).toEqual([6, 2])
  await model.add()
  // With 4 on it the line no longer waits, and repeated entries aren't joined here, so
  // `entryProblems` finds a duplicate and the user is asked.
  model.typeCode('A1')
  await model.typeQuantity('3')
  await model.add()
  // Asked, the user didn't want it twice, and has nothing left to correct.
  expect([shown(), user.read, model.entry.code]).toEqual([[[1, 4, 6, 2]], ['ord_msg_3'], ''])
})

// At half price 4 × 6 comes to 12. The typed 2 lies below the discounted 3, so the discount goes
// and 4 × 2 makes 8; had it stayed, the preview would say 4.
it('tells what a template\'s line comes to at a price below its discount', async () => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 6, cUnitTypeId: 1, active: 1 }])
  await loadLines({ from: 'template', cAccountId: 2000 })
  discountAll(50)
  model.pick(product(1))
  await model.typeQuantity('4')
  const told = [model.preview.total()]
  await model.typePrice('2')
  told.push(model.preview.total())
  await model.add()
  expect([told, lines.records[0].total]).toEqual([[12, 8], 8])
})

it.each([['credit', 4, 0], ['quote', 3, 30]])('tells what an exchanged product of a %s comes to once it has a quantity again', async (_, type, total) => {
  await open(type)
  const { cItemXrefId } = await addLine(product(1), { quantity: 2 })
  // At quantity 0 the line counts as waiting, so the entry joins it. The preview has to use the
  // status that the line will have at quantity 3: worth nothing on the credit, 3 × 10 on the
  // quote.
  changeLine(cItemXrefId, { ItemStatusId: 9, qty: 0 })
  model.pick(product(1))
  await model.typeQuantity('3')
  const told = model.preview.total()
  await model.add()
  expect([told, lines.records.map((line) => line.total)]).toEqual([total, [total]])
})

it('tells the price that a template\'s line gets with its group', async () => {
  const always = { startDate: '2020-01-01', endDate: '2090-01-01', active: 1 }
  // The group's price of 7 starts at a quantity of 6. Five still cost 5 × 9 = 45 and six cost 6 ×
  // 7 = 42, so the total falls while the quantity rises.
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemSpecialGroupId: 3, cItemId: 1, cCalculationTypeId: 4, amount: 6, miscAmount: 7, ...always }])
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 9, cUnitTypeId: 1, active: 1 }])
  await open(2)
  await loadLines({ from: 'template', cAccountId: 2000 })
  await settleInvoice()
  model.pick(product(1))
  const told = []
  for (const quantity of ['5', '6']) {
    await model.typeQuantity(quantity)
    told.push(model.preview.total())
  }
  await model.add()
  expect([told, shown()]).toEqual([[45, 42], [[1, 6, 7, 1]]])
})

describe('where usual products are listed on a new document', () => {
  // This runs after the outer setup, which has already opened a document, so another is opened
  // once the template and the settings exist. The customer's 6 is below the minimum of 8 and must
  // still pass without a message.
  beforeEach(async () => {
    await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 6, cUnitTypeId: 1, active: 1 }])
    await set({ OrderShowTemplate: 'true', CheckMinPrice: 'true' })
    await rows('UPDATE cItem SET minPrice = 8')
    await openDocument({ cAccountId: 2000 })
    await loadLines({ from: 'template', cAccountId: 2000 })
  })

  // Before the save the entry fills the template's waiting line. Afterwards product 1 stands
  // behind product 2 on a new line, so its price of 6 has to come from what the customer usually
  // pays.
  it.each<[string, () => unknown, unknown[]]>([
    ['before the save', () => {}, [[1, 2, 6, 1]]],
    ['after it', async () => {
      await addLine(product(2), { quantity: 1 })
      await saveDocument()
    }, [[2, 1, 10, 1], [1, 2, 6, 1]]],
  ])('a product costs %s what the customer is used to', async (_, between, expected) => {
    await between()
    model.typeCode('A1')
    await model.enterCode()
    await model.typeQuantity('2')
    const told = model.preview.total()
    await model.add()
    expect([told, shown(), user.read]).toEqual([12, expected, []])
  })
})

it('shows the price of the line that a repeated product joins', async () => {
  await set({ UPCAutoAddOne: 'true' })
  model.pick(product(1))
  await model.typePrice('8')
  await model.add()
  model.pick(product(1))
  await model.typeQuantity('3')
  // No price is typed the second time, so the entry matches the line at 8. The preview covers the
  // three being added, 3 × 8 = 24, not the four that the line will hold.
  expect(model.preview.total()).toBe(24)
  await model.add()
  expect(shown()).toEqual([[1, 4, 8, 1]])
})

it.each([['sale', 1, 11], ['credit', 0, -10]] as const)('shows in mode %s a deposit of %d and a total of %d', (mode, deposit, total) => {
  model.setScanMode(mode)
  // The deposit arrives as money text and must be read as 1. Pack size 1 makes a returned single
  // unit worth as much as a case, hence -10.
  model.pick(product(1, { miscAmount: '$1.00', packSize: 1 }))
  expect([model.preview.deposit(), model.preview.total()]).toEqual([deposit, total])
})

it('takes back what was scanned for return', async () => {
  await set({ UPCAutoAddOne: 'true' })
  model.setScanMode('credit')
  // The second scan starts before the first has finished. Both must count on one line; if they
  // overlapped, each could find no line to join and add its own.
  await Promise.all(['7601', '7601'].map((code) => model.scanned(code)))
  expect(shown()).toEqual([[1, -2, 10, 2]])
})

it('looks for free goods in their own warehouse, and for others in the usual one again', async () => {
  await set({ CheckInventory: 'true', Warehouse2Id: '5', WarehouseId: '3' })
  await open(2)
  const warehouses = (['free', 'sale'] as const).map((mode) => {
    model.setScanMode(mode)
    // The order matters: free goods come first, so the 3 proves that the filter is set back and
    // not just left alone.
    return products.itemInvFlt
  })
  expect(warehouses).toEqual([5, 3])
})

it.each([['false', 1], ['true', 0]])('goes back to the code of the next product unless that is to be scanned: %s', async (EnableScannerBT2, calls) => {
  await set({ EnableScannerBT: 'true', EnableScannerBT2 })
  const before = model.entry.focus.calls
  model.typeCode('A1')
  await model.typeQuantity('2')
  await model.add()
  expect([shown(), model.entry.focus.calls - before]).toEqual([[[1, 2, 10, 1]], calls])
})

it('says which barcode no product has, until the next one', async () => {
  const seen: string[] = []
  for (const code of ['7609', '7601']) {
    await model.scanned(code)
    seen.push(model.entry.unknown)
  }
  expect(seen).toEqual(['7609', ''])
})

// Without `UPCAutoAddOne` a scan merely shows its product, and a later step adds it. That is why
// 7602 is missing from the expected rows: it is now the one that waits.
describe('a scanned product without its Enter isn\'t lost', () => {
  it.each<[string, string, () => unknown, unknown[]]>([
    ['the next scan adds it', '', () => model.scanned('7602'), [[1, 1, 10, 1]]],
    ['the next scan adds it as typed', '5', () => model.scanned('7602'), [[1, 5, 10, 1]]],
    ['the same code again changes nothing', '5', () => model.scanned('7601'), []],
    ['a code that no product has changes nothing', '5', () => model.scanned('7609'), []],
    ['whoever goes on adds it', '5', () => model.addScanned(), [[1, 5, 10, 1]]],
  ])('%s', async (_, quantity, goOn, expected) => {
    await model.scanned('7601')
    if (quantity) await model.typeQuantity(quantity)
    await goOn()
    expect([shown(), user.read]).toEqual([expected, []])
  })

  it('what can\'t be added stays to be corrected, and is told once', async () => {
    await set({ CheckInventory: 'true', ForceStockCheck: 'true' })
    await model.scanned('7601')
    // One more than the 1000 in stock. The refusal also holds up the scan of 7602, which would
    // otherwise replace the quantity still to be corrected.
    await model.typeQuantity('1001')
    await model.scanned('7602')
    expect([shown(), model.entry.product?.cItemId, model.entry.quantity, user.read]).toEqual([[], 1, '1001', ['Product 1\nord_msg_16']])
    await model.addScanned()
    await model.addScanned()
    expect([shown(), model.entry.quantity, user.read]).toEqual([[], '1001', Array(2).fill('Product 1\nord_msg_16')])
  })

  it('a product that was only picked waits for its Enter', async () => {
    model.pick(product(1))
    await model.addScanned()
    expect([shown(), model.entry.product?.cItemId]).toEqual([[], 1])
  })

  // Typing a quantity is what makes a picked product count as meant; the scan then stores it with
  // its 5 before adding its own product.
  it('nor is a picked one whose quantity was typed, where scans add one at once', async () => {
    await set({ UPCAutoAddOne: 'true' })
    model.pick(product(1))
    await model.typeQuantity('5')
    await model.scanned('7602')
    expect([shown(), model.entry.product]).toEqual([[[1, 5, 10, 1], [2, 1, 10, 1]], undefined])
  })
})

it('a typed code that no product has goes with the next scan', async () => {
  await set({ UPCAutoAddOne: 'true' })
  model.typeCode('A9')
  await model.add()
  // The unknown code stays after the message so that it can be corrected, but it must not get in
  // the way of a scan.
  expect([user.read, model.entry.code]).toEqual([['gen_msg_2'], 'A9'])
  await model.scanned('7601')
  expect([shown().length, model.entry.code]).toEqual([1, ''])
})

it('asks for the distributor before it looks for its products', async () => {
  await open(5)
  await model.scanned('7601')
  model.typeCode('A1')
  await model.add()
  expect([shown(), user.read, model.entry.code]).toEqual([[], ['Please select a distributor', 'Please select a distributor'], 'A1'])
  expect(showTab).toHaveBeenCalledWith('misc')
})

it.each([['', 1], ['true', 2]])('a scan is answered with a sound, a tap only where keys have one: "%s"', async (ClickSoundEnable, heard) => {
  await set({ UPCAutoAddOne: 'true', ClickSoundEnable })
  // The key sound is set up after the setting it depends on, and calls up to here are cleared so
  // that just the tap and the scan are counted.
  sounds.setKeySound()
  vi.mocked(sounds.playScan).mockClear()
  model.pick(product(1))
  await model.add()
  await model.scanned('7602')
  expect(sounds.playScan).toHaveBeenCalledTimes(heard)
})
