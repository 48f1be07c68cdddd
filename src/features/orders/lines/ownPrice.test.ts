/*
 * Takes lines through whole documents on a database in memory and compares their prices after
 * quantity, customer, day or offer has changed. A price of the app's own has to move along, a
 * typed one has to stay, and the two must still be told apart once a document was saved and opened
 * again. Each test begins with one offer, one customer price and an open document of customer
 * 2000; some change the settings or open another document first.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { addRows } from '../../../testing/memoryDatabase'
import { setAccount } from '../customer/account'
import { order, setOrder } from '../document/document'
import { followDay } from '../saving/firstDates'
import { openDocument } from '../saving/opening'
import { saveDocument, saveWithSpecials } from '../saving/saving'
import { noteSigned } from '../document/signature'
import { handleRequest } from '../../../framework/commands'
import { addLine, joinLine } from './itemEntry'
import { createItemEntry } from './itemEntryModel'
import { deleteLine, setPrice, setQuantity } from './lineChanges'
import { settleInvoice } from './lineSpecials'
import { lines } from '../document/lines'
import { followCustomer } from './ownPrice'

const always = { startDate: '2020-01-01', endDate: '2999-01-01' }
/**
 * Without this mark customerPrice returns the price it was given and never asks for an offer.
 */
const onSpecial = product(1, { inSpecial: 1 })
const prices = (): number[] => lines.records.map(({ price }) => price)

/** Ten cost 9 apiece; customer 2001 pays 7 whatever the quantity. */
beforeEach(async () => {
  await openCompany()
  await addRows('cItemSpecial', [
    { cItemSpecialId: 1, cItemSpecialGroupId: 3, cItemId: 1, cCalculationTypeId: 4, amount: 10, miscAmount: 9, active: 1, ...always },
  ])
  await addRows('cCustomerPrice', [{ cAccountId: 2001, cItemId: 1, newPrice: 7, ...always }])
  // With it an offer counts as soon as a line has the quantity. Tests that turn it off get the
  // offer's price from saveWithSpecials instead.
  await set({ AutoApplySpecials: 'true' })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(forgetSettings)

const reopen = async (): Promise<void> => openDocument({ OrderReqId: await saveDocument() })
const toOther = async (): Promise<void> => {
  await setAccount((await handleRequest('getCustomerDetails', { key: 2001 }))!)
  // It reads the customer from the document, so it has to come after setAccount.
  await followCustomer()
}

describe.each([['at once', async () => {}], ['after the document was opened again', reopen]])('%s, the app\'s own price', (_, between) => {
  it('follows the quantity', async () => {
    const first = await addLine(onSpecial, { quantity: 1 })
    // Nine scans on top of the first make 10, just what the offer asks. The line is looked up each
    // time because `first` still has the quantity 1.
    for (let scan = 0; scan < 9; scan++) await joinLine(lines.find(first.cItemXrefId)!, onSpecial, { quantity: 1 })
    expect(prices()).toEqual([9])
    await between()
    await setQuantity(lines.records[0].cItemXrefId, 1)
    expect(prices()).toEqual([10])
  })

  it('follows the customer', async () => {
    await addLine(onSpecial, { quantity: 10 })
    await between()
    // Even if the offer holds for this customer as well, customerPrice takes the smaller of 9 and
    // 7.
    await toOther()
    expect(prices()).toEqual([7])
  })

  it('is none that was typed: that one stays', async () => {
    // The app comes to neither 8.5 nor 9.5 from the listed 10, so after reopening baseOf finds no
    // base for these lines and they count as typed.
    await setPrice((await addLine(onSpecial, { quantity: 1 })).cItemXrefId, 8.5)
    await addLine(onSpecial, { quantity: 1, price: 9.5 })
    await between()
    await toOther()
    // Twenty pieces would bring the price to 9 or less if the app still set it.
    for (const { cItemXrefId } of lines.records) await setQuantity(cItemXrefId, 20)
    expect(prices()).toEqual([8.5, 9.5])
  })
})

it('follows every key, however fast they come', async () => {
  const { cItemXrefId } = await addLine(onSpecial, { quantity: 1 })
  // All five changes are under way together. The last quantity is 1, so an answer of 9 for 12 or
  // 120 must not be left standing: followQuantity drops a price whose quantity is no longer the
  // line's.
  await Promise.all([1, 12, 120, 12, 1].map((quantity) => setQuantity(cItemXrefId, quantity)))
  expect(prices()).toEqual([10])
})

it('whoever saves right after the last key stores the price that the screen shows then', async () => {
  await addLine(onSpecial, { quantity: 1 })
  await saveDocument()
  // The save starts while the new price is still being worked out, and has to store the 9 that ten
  // pieces cost, not the 10 from before.
  await Promise.all([setQuantity(lines.records[0].cItemXrefId, 10), saveDocument()])
  expect([prices(), await rows('SELECT unitPrice FROM ItemXref')]).toEqual([[9], [[9]]])
})

describe('free goods', () => {
  const nextDay = async (): Promise<void> => {
    setOrder('proposed', { day: '2020-01-01' })
    await followDay()
  }
  // The offer below gives one piece for every five, so 10 bought ones bring a second line of 2 at
  // no price.
  const goods = (): number[][] => lines.records.map(({ qty, price }) => [qty, price])
  it.each<[string, price: number | undefined, () => Promise<void>, expected: number[][]]>([
    ['stay free for another customer', undefined, toOther, [[10, 10], [2, 0]]],
    ['stay free on the next day', undefined, nextDay, [[10, 10], [2, 0]]],
    ['grow with nothing, also beside a typed price', 8, nextDay, [[10, 8], [2, 0]]],
    ['go where the next customer gets none', undefined, () => exclude().then(toOther), [[10, 10]]],
    ['go there beside a typed price, too', 8, () => exclude().then(toOther), [[10, 8]]],
  ])('%s', async (_, price, change, expected) => {
    await addRows('cItemSpecial', [{ cItemSpecialId: 2, cItemId: 2, cCalculationTypeId: 3, amount: 5, miscAmount: 1, active: 1, ...always }])
    await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
    await addLine(product(2), { quantity: 10, price })
    // This does nothing unless the document is an invoice, hence the other OrderTypeId. The free
    // line has to be there before the change is tried.
    await settleInvoice()
    await change()
    expect(goods()).toEqual(expected)
  })
  // The table above can name it although it is declared later, because its functions run only when
  // the tests do.
  const exclude = () => addRows('cItemSpecialExclude', [{ cItemSpecialExcludeId: 1, cItemSpecialId: 2, cAccountId: 2001, active: 1 }])
})

it('an order whose specials were applied keeps a typed price with its next save', async () => {
  await set({ AutoApplySpecials: 'false' })
  const { cItemXrefId } = await addLine(onSpecial, { quantity: 10 })
  await saveWithSpecials()
  expect(prices()).toEqual([9])
  const line = lines.records[0]
  // Applying the specials has given the line another id, so the one from addLine can't be used
  // from here on.
  expect(line.cItemXrefId).not.toBe(cItemXrefId)
  await setQuantity(line.cItemXrefId, 9)
  expect(prices()).toEqual([10])
  await setPrice(line.cItemXrefId, 9.5)
  await saveDocument()
  // Ten pieces earn the offer's 9 again, but the price typed in between is no longer the app's to
  // change.
  await setQuantity(line.cItemXrefId, 10)
  expect(prices()).toEqual([9.5])
})

it('a product that is added brings the prices of its group along, and the signature comes back as it goes', async () => {
  await set({ AutoApplySpecials: 'false' })
  await addRows('cItemSpecial', [
    { cItemSpecialId: 2, cItemSpecialGroupId: 3, cItemId: 2, cCalculationTypeId: 4, amount: 10, miscAmount: 9, active: 1, ...always },
  ])
  await addLine(onSpecial, { quantity: 6 })
  await saveWithSpecials()
  setOrder('orderReq', { sign: 'data:signature' })
  noteSigned()
  // Both offers belong to group 3, so 6 and 4 pieces together reach the 10 that neither has alone.
  // The first line falls to 9, the new one stays without specials, and the signature goes because
  // it was given for another total.
  const added = await addLine(product(2), { quantity: 4 })
  expect([prices(), order.orderReq.sign]).toEqual([[9, 10], ''])
  // Without the 4 pieces the first line costs 10 again, as when the customer signed.
  await deleteLine(added)
  expect([prices(), order.orderReq.sign]).toEqual([[10], 'data:signature'])
})

it.each([
  ['as the product was added', 'true', saveDocument],
  ['as the order was saved', 'false', saveWithSpecials],
])('what an offer gave %s stays on an order that is changed after the offer has ended', async (_, AutoApplySpecials, save) => {
  await set({ AutoApplySpecials })
  await addLine(onSpecial, { quantity: 10 })
  const OrderReqId = await save()
  // Where the offer counted as the product was added, origPrice is 9. Once it has ended, nothing
  // leads from the listed 10 to that 9, so the reopened line gets no basePrice and its price is
  // left alone.
  await rows("UPDATE cItemSpecial SET endDate = '2020-12-31'")
  await openDocument({ OrderReqId })
  await setQuantity(lines.records[0].cItemXrefId, 12)
  expect(prices()).toEqual([9])
})

it.each([[6.5, 6.5], ['', 7]])('at a price of "%s" on the customer\'s template a product costs %f', async (CurrentPrice, price) => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2001, cItemId: 1, CurrentPrice, active: 1 }])
  await set({ OrderShowTemplate: 'true' })
  await addLine(onSpecial, { quantity: 1 })
  // followCustomer takes the first price known for the product: the template's 6.5, or the
  // customer's own 7 where the template names none.
  await toOther()
  expect(prices()).toEqual([price])
})

it('what a customer bought at their template\'s price is credited at it', async () => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 6.5, active: 1 }])
  await set({ OrderShowTemplate: 'true' })
  await openDocument({ OrderTypeId: 4, cAccountId: 2000 })
  const entry = createItemEntry(() => {})
  entry.pick(product(1))
  await entry.add()
  await reopen()
  // Even if the offer counts for twelve pieces, its 9 is above 6.5, and customerPrice keeps the
  // smaller.
  await setQuantity(lines.records[0].cItemXrefId, 12)
  expect(prices()).toEqual([6.5])
})
