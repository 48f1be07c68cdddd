/*
 * Checks what happens to lines once they are in a document: new quantities, prices, discounts and
 * units, removal, and what of it the database holds after saving. Each test starts with a fresh
 * company and an open order, adds its lines with addLine and then changes them, mostly by their
 * cItemXrefId. The lines are shared state that opening a document fills anew, so saving and
 * reopening shows what was really stored. Settings are forgotten after each test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { addRows } from '../../../testing/memoryDatabase'
import { user } from '../../../testing/user'
import { namesDiscount } from '../../documents/lineMisc'
import { openDocument } from '../saving/opening'
import { saveChanges, saveDocument, saveWithSpecials } from '../saving/saving'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { pickDiscount } from '../prices/pricePickers'
import { addLine, joinLine } from './itemEntry'
import { changeLine, changeUnit, deleteLine, discountAll, setPrice, setQuantity } from './lineChanges'
import { unitName } from './lineEditing'
import { lines } from '../document/lines'

beforeEach(async () => {
  await openCompany()
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(forgetSettings)

it('takes free goods off an order with the last line that earned them', async () => {
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 3, amount: 5, miscAmount: 1, active: 1,
    startDate: '2020-01-01', endDate: '2999-01-01' }])
  // addLine doesn't join: product 1 twice gives two lines, and each earns free goods of its own.
  for (const [id, quantity] of [[1, 5], [1, 5], [2, 3]]) await addLine(product(id), { quantity })
  await saveWithSpecials()
  const shown = (): unknown => lines.records.map(({ cItemId, misc }) => `${cItemId}${misc}`)
  expect(shown()).toEqual(['1', '1FREE', '1', '1FREE', '2'])
  await deleteLine(lines.records[0])
  expect(shown()).toEqual(['1', '1FREE', '2'])
  // The second line of product 1 has moved up to index 0, so the record is read again.
  await deleteLine(lines.records[0])
  expect(shown()).toEqual(['2'])
  await saveWithSpecials()
  // Saving again neither brings the free goods back nor leaves rows of deleted lines behind.
  expect(await rows('SELECT cItemId FROM ItemXref')).toEqual([[2]])
})

it('takes a new price only from the lowest on, and follows the quantity where cases have their own', async () => {
  await set({ CheckMinPrice: 'true', cAccountId: '1430' })
  await addRows('cItem', [{ cItemId: 9, minPrice: 5.004 }])
  await addRows('cItemPriceLevelXref', [{ cItemPriceLevelId: 2, cItemId: 9, price: 6, active: 1 }])
  const { cItemXrefId } = await addLine(product(9), { quantity: 1 })
  // At 12 pieces the price of the level applies: 12 times 6 makes 72.
  await setQuantity(cItemXrefId, 12)
  expect(lines.records[0]).toMatchObject({ price: 6, total: 72 })
  // 5 is below 5.004 and is refused with the unrounded limit in the message; the line keeps its 6.
  // The limit itself is accepted below.
  await expect(setPrice(cItemXrefId, 5)).rejects.toThrow('$5.004')
  expect(lines.records[0].price).toBe(6)
  await setPrice(cItemXrefId, 5.004)
  await setQuantity(cItemXrefId, 1)
  // The price set by hand outlasts the change of quantity.
  expect(lines.records[0].price).toBe(5.004)
})

it('stores a price that was typed right before the document was left', async () => {
  await set({ CheckMinPrice: 'true' })
  await addLine(product(1), { quantity: 1 })
  await saveDocument()
  // saveChanges starts while setPrice is still unfinished, and has to store the 12 all the same.
  // The document was saved before, so there is a row to change.
  await Promise.all([setPrice(lines.records[0].cItemXrefId, 12), saveChanges()])
  expect(await rows('SELECT unitPrice FROM ItemXref')).toEqual([[12]])
})

it('takes what a vendor asks, however little customers may be given', async () => {
  await set({ CheckMinPrice: 'true' })
  await addRows('cItem', [{ cItemId: 9, minPrice: 5 }])
  // The lowest price of 5 holds towards customers; on this vendor's document 4 is accepted.
  await openDocument({ OrderTypeId: 10, cAccountId: 2001 })
  await setPrice((await addLine(product(9), { quantity: 1 })).cItemXrefId, 4)
  expect(lines.records[0].price).toBe(4)
})

it('takes the discount that all lines get', async () => {
  await addLine(product(1, { price: 12 }), { quantity: 2 })
  await addLine(product(2, { price: 40.85 }), { quantity: 2 })
  discountAll(15)
  // The discount is rounded per piece before it is multiplied: 15% of 40.85 is 6.1275, so 6.13,
  // and 34.72 times 2 makes 69.44. Rounding only the total could give another cent.
  expect(lines.records.map(({ discount, total }) => [discount, total])).toEqual([[1.8, 20.4], [6.13, 69.44]])
})

it.each([[0, 0], [1.19, 0], [1.2, 1.2]])('at a price of %f a discount of 1.2 becomes %f: no line pays the customer', async (price, discount) => {
  const { cItemXrefId } = await addLine(product(1, { price: 12 }), { quantity: 2 })
  // 10% of 12 is 1.2. At a price of 1.19 that would be more than the price, so the discount falls
  // to 0 and isn't cut to 1.19; at 1.2 it just fits and the total is 0.
  discountAll(10)
  await setPrice(cItemXrefId, price)
  expect(lines.records[0]).toMatchObject({ price, discount, total: (price - discount) * 2 })
})

it.each([['text', '', ''], ['number of pieces', 'true', 4]])('a discount on all lines leaves no deal to pay back, and each line its %s', async (_, OrderShowWeightCol, misc) => {
  await set({ ShowDiscountLevels: 'true', OrderShowWeightCol })
  await addRows('cItemSpecial', [{ cItemSpecialId: 54, cItemId: 1, name: 'Deal', amount: 2, cCalculationTypeId: 6, active: 1,
    startDate: '2020-01-01', endDate: '2999-01-01' }])
  for (const id of [1, 2]) await addLine(product(id), { quantity: 4 })
  // The answer has to stand ready before pickDiscount asks for it.
  user.picks = 'Deal ($2.00)'
  await pickDiscount(lines.records[0])
  const OrderReqId = await saveDocument()
  await openDocument({ OrderReqId })
  // misc has two uses: it holds the id of a picked deal, here 54, or else the number of pieces if
  // that column is on. After reopening it is text, hence String.
  expect(lines.records.map((line) => [line.misc, namesDiscount(line)])).toEqual([['54', true], [String(misc), false]])
  await setQuantity(lines.records[0].cItemXrefId, 0)
  // Joining a line that was set to 0 takes the new price and drops the deal with its discount;
  // misc then counts the 6 pieces or stays empty.
  await joinLine(lines.records[0], product(1), { quantity: 6, price: 1 })
  expect(lines.records[0]).toMatchObject({ price: 1, discount: 0, misc: misc && 6 })
  // Puts price and quantity back, so that 10% gives both lines a discount of 1.
  changeLine(lines.records[0].cItemXrefId, { price: 10, qty: 4, misc })
  discountAll(10)
  await saveDocument()
  await openDocument({ OrderReqId })
  expect(lines.records).toMatchObject([1, 2].map(() => ({ discount: 1, misc: String(misc) })))
  expect(lines.records.some(namesDiscount)).toBe(false)
})

it('leaves free goods alone', async () => {
  const bought = await addLine(product(1), { quantity: 1 })
  lines.add({ ...bought, cItemXrefId: -9, name: 'Product 1 (SPECIAL 1 FREE)', misc: 'FREE', price: 0 })
  // The change is passed over without an error, and the free line keeps the 1 it copied from the
  // bought one.
  changeLine(-9, { qty: 5 })
  expect(lines.find(-9)?.qty).toBe(1)
})

it('makes a line of units that are not in the order yet one unit', async () => {
  await set({ AllowUnitSale: 'true' })
  const line = await addLine(product(1), { quantity: 0 })
  // A line of 0 would stay empty in its new unit, so it becomes 1.
  changeUnit(line, 2)
  expect(lines.records[0]).toMatchObject({ cUnitTypeId: 2, qty: 1, total: 0.83 })
  expect(unitName(lines.records[0])).toBe('EA')
  // The line is already in units, and the 5 of the copy passed in isn't taken over.
  changeUnit({ ...lines.records[0], qty: 5 }, 2)
  expect(lines.records[0].qty).toBe(1)
})

it('never calls cases by the name of a template\'s units', async () => {
  await set({ AllowUnitSale: 'true', ShowReasonCodes: 'true' })
  // Stands for a line whose unit name came from a template; changing to cases must not keep that
  // EA.
  const line = { ...(await addLine(product(1), { quantity: 1, inUnits: true })), unitTypeCode: 'EA' }
  lines.load([line])
  changeUnit(line, 1)
  expect(unitName(lines.records[0])).toBe('CS')
})

describe('a quantity below 0', () => {
  // Reads the record at each call, so that the checks see the line as it is after the change.
  const line = () => lines.records[0]

  it('is a return, and sold again above 0', async () => {
    const { cItemXrefId } = await addLine(product(1), { quantity: 2 })
    // The sign decides the status: -3 turns it to 4, and 5 turns it back to 1.
    await setQuantity(cItemXrefId, -3)
    expect(line()).toMatchObject({ qty: -3, ItemStatusId: 4 })
    await setQuantity(cItemXrefId, 5)
    expect(line()).toMatchObject({ qty: 5, ItemStatusId: 1 })
  })

  it('is refused where nothing is taken back', async () => {
    await set({ CreditsEnabled: 'false' })
    const { cItemXrefId } = await addLine(product(1), { quantity: 2 })
    // A refusal leaves both quantity and status as they were.
    await expect(setQuantity(cItemXrefId, -3)).rejects.toThrow('ord_msg_14')
    expect(line()).toMatchObject({ qty: 2, ItemStatusId: 1 })
  })

  it('is one above it on a credit', async () => {
    await openDocument({ OrderTypeId: 4, cAccountId: 2000 })
    // A credit takes goods back anyway, so the minus is dropped: -3 becomes 3, still with status
    // 4.
    await setQuantity((await addLine(product(1), { quantity: 2 })).cItemXrefId, -3)
    expect(line()).toMatchObject({ qty: 3, ItemStatusId: 4 })
  })
})
