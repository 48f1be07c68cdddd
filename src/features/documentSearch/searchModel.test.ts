/*
 * Exercises the search model together with the database, the shell and the stubbed office: which
 * types and filters it offers, which days it covers, what it repeats when its card is shown again,
 * and how purchase orders are picked and received. Each test begins on the same faked morning with
 * a fresh company, shell and an emptied result store. Most build the model through openSearch,
 * which shows its card as the app would, and then compare the ids left in the shared store. The
 * last tests follow the picked lines into a receive document.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { session } from '../../database/state'
import { setEdition } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import { useOffice } from '../../testing/office'
import { order } from '../orders/document/document'
import { openDocument } from '../orders/saving/opening'
import { receiveItems } from '../orders/saving/receiving'
import { lines } from '../orders/document/lines'
import { changeLine } from '../orders/lines/lineChanges'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { fakeCard, useShell } from '../../testing/shell'
import type { PendingPOItem } from './purchaseOrders'
import { createDocumentSearch, searchForOptions, searchTypeOptions } from './searchModel'

let shell: ReturnType<typeof useShell>
beforeEach(async () => {
  // Months count from zero, so this is 1 March 2026 at nine. Only Date is faked; timers stay real
  // for whatever the tests await.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 1, 9) })
  await openCompany()
  shell = useShell()
  // The store hangs on ZORRovo and outlives a model. Rows left by an earlier test would keep
  // activate from opening the form.
  ZORRovo.SearchStore!.clear()
})
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  // Edition and settings are shared by the tests too, so what one has changed is put back for the
  // next.
  setEdition(1)
  await forgetSettings()
})

const found = (): unknown[] => ZORRovo.SearchStore!.records.map(({ OrderReqId }) => OrderReqId)

function openSearch() {
  const model = createDocumentSearch()
  const card = fakeCard('SearchResult', { onShow: model.activate })
  // The card has to be registered under this name because pickPurchaseOrder switches to
  // ZORRovo.SearchResult, whose onShow must be this model's activate.
  Object.assign(ZORRovo, { SearchResult: card })
  ZORRovo.Main!.switchCards(card)
  return model
}

// The numbers are document types in the order of the offered list, not sorted: credits (4) stand
// before orders (1). A merchandiser with stock gets no 9, since transfers are kept from that
// edition even where stock is kept.
it.each<[string, number, Record<string, string>, number[]]>([
  ['a representative', 1, {}, [4, 1]],
  ['a representative with stock', 1, { KeepInventory: 'true', CreateInvoices: 'true', UserRoles: '3' }, [4, 2, 1, 13, 10, 16, 9, 15, 14, 11, 12]],
  ['a merchandiser', 2, { EnableOrders: 'false' }, [4, 7]],
  ['a merchandiser with stock', 2, { EnableOrders: 'false', KeepInventory: 'true' }, [4, 7, 13, 10, 16, 14, 11, 12]],
  ['a warehouse', 4, { UserRoles: '3', CreateInvoices: 'true' }, [4, 2, 13, 10, 16, 9]],
  ['a driver', 7, {}, [4, 1]],
])('offers %s their documents', async (_, edition, settings, types) => {
  setEdition(edition)
  await set(settings)
  expect(searchTypeOptions().map(({ value }) => value)).toEqual(types)
})

it('finds what the device holds of documents that the company makes no more', async () => {
  const made = { cAccountId: 2000, OrderReqDate: '2026-03-01T10:00:00+01:00' }
  // The void row of type 3 must not add its type to the options, whereas the invoice and the
  // payment below add 2 and 30.
  await addRows('OrderReq', [{ ...made, OrderTypeId: 2, void: 0 }, { ...made, OrderTypeId: 3, void: 1 }])
  await addRows('cPayment', [{ cPaymentId: -1, cAccountId: 2000, paymentDate: '2026-03-01', amount: 12 }])
  const model = openSearch()
  // The held types arrive after the form has opened, so the options have to be polled until they
  // are complete.
  await expect.poll(() => searchTypeOptions(model.search.held).map(({ value }) => value)).toEqual([4, 2, 1, 30])
  model.chooseType(2)
  await model.startSearch()
  expect(found()).toEqual([1])
})

it('searches by the number that users know as the account', async () => {
  // Skips the entry for all and takes the two account filters. The options read the settings on
  // each call, so the same function shows the swap after a setting has changed.
  const codes = (): unknown[] => searchForOptions().slice(1, 3).map(({ value }) => value)
  expect(codes()).toEqual([1, 10])
  await set({ EnableRefNumber: 'true' })
  expect(codes()).toEqual([10, 1])
  await set({ HidecAccountId: 'true' })
  // Of the eight filters, the second account number is the one that goes.
  expect(searchForOptions()).toHaveLength(7)
})

it('finds the documents of the chosen days, also the last minute of the last one, and adds them up', async () => {
  const made = (OrderReqDate: string) => ({ OrderTypeId: 1, cAccountId: 2000, OrderReqDate, totalAmount: 1000.5, void: 0 })
  // The form proposes 1 and 2 March, and the model asks up to 3 March. Row 3, at 23:59 on the 2nd,
  // is therefore in and row 4, a minute past midnight, is out; the total is 2 × 1000.5 = 2001.
  await addRows('OrderReq', ['2026-02-28T23:59:00+01:00', '2026-03-01T00:01:00+01:00', '2026-03-02T23:59:00+01:00', '2026-03-03T00:01:00+01:00'].map(made))
  const model = openSearch()
  // Nothing is awaited between showing the card and setting this flag, so it can be read at once.
  expect(model.search.isFormOpen).toBe(true)
  await model.startSearch()
  expect([found(), model.total(), model.search.isFormOpen]).toEqual([[3, 2], 2001, false])
})

it('finds anew what has changed while the list was out of sight', async () => {
  const model = openSearch()
  // This search finds nothing but still counts as one, which is why showing the card again repeats
  // it.
  await model.startSearch()
  await addRows('OrderReq', [{ OrderTypeId: 1, cAccountId: 2000, OrderReqDate: '2026-03-01T10:00:00+01:00', void: 0 }])
  ZORRovo.Main!.switchCards(fakeCard('Other'))
  ZORRovo.Main!.switchCards(ZORRovo.SearchResult)
  await vi.waitFor(() => expect(found()).toEqual([1]))
  expect(model.search.isFormOpen).toBe(false)
})

it('moves on with the day, unless the user has chosen one', async () => {
  const model = openSearch()
  const days = (): string[] => {
    // Showing the card runs followToday before anything is awaited, so the days can be read
    // straight away.
    ZORRovo.Main!.switchCards(ZORRovo.SearchResult)
    return [model.search.form.startDate, model.search.form.endDate]
  }
  vi.setSystemTime(new Date(2026, 2, 4, 9))
  expect(days()).toEqual(['2026-03-04', '2026-03-05'])
  model.enter({ startDate: '2026-03-01' })
  vi.setSystemTime(new Date(2026, 2, 8, 9))
  // One changed day is enough to stop the proposal: the start no longer equals the proposed 4
  // March, so the end stays on the 5th as well.
  expect(days()).toEqual(['2026-03-01', '2026-03-05'])
  model.reset()
  expect(days()).toEqual(['2026-03-08', '2026-03-09'])
})

it('a driver finds the documents of the day without a search, and a cancelled search changes none of them', async () => {
  const made = (OrderTypeId: number, day: string) =>
    ({ OrderTypeId, cAccountId: 2000, OrderReqDate: `${day}T10:00:00+01:00`, void: 0 })
  await addRows('OrderReq', [made(1, '2026-02-28'), made(1, '2026-03-01'), made(2, '2026-03-01')])
  const { showRound, openForm, enter, cancelForm, startSearch } = createDocumentSearch()
  await showRound()
  // Without a search the round asks for every type, so both documents of 1 March appear and the
  // one of 28 February does not.
  expect(found()).toEqual([3, 2])
  await startSearch()
  openForm()
  enter({ type: 4, startDate: '2026-02-01' })
  // Opening the form has kept a copy of it, and cancelling puts that copy back. The next round
  // therefore repeats the search for orders of today, which finds row 2 alone.
  cancelForm()
  await showRound()
  expect(found()).toEqual([2])
  // A search that found nothing leaves them the whole day.
  enter({ type: 4 })
  await startSearch()
  // The repeated search for credits finds nothing, so showRound resets the form and lists all
  // types again.
  await showRound()
  expect(found()).toEqual([3, 2])
})

it('offers the form again where the last search has nothing left to show', async () => {
  const model = openSearch()
  await model.startSearch()
  expect(model.search.isFormOpen).toBe(false)
  ZORRovo.Main!.switchCards(ZORRovo.SearchResult)
  // The form opens after the repeated search has come back empty, hence the wait.
  await vi.waitFor(() => expect(model.search.isFormOpen).toBe(true))
})

describe('purchase orders', () => {
  const items = [{ cPOItemXrefId: 31, cAccountId: 2001, cItemId: 1, quantityReceived: 6, unitPrice: 7.5 }]
  const orders = [{ cPoId: 900, cAccountId: 2001, accountName: 'Other', PODate: '2026-02-20', totalAmount: 45 }]
  // Answers by procedure name: the pending orders for the one that lists them, the order's lines
  // for any other.
  const office = () => useOffice(({ spName }) =>
    JSON.stringify({ ResultSet: { Result: spName === 'sp_wb_getAllPOPending' ? orders : items } }))
  beforeEach(() => { Object.assign(session, { webservice: 'https://office.example/ws/' }) })

  it('come from the office, from long before the chosen days, and their lines go to the opener', async () => {
    const requests = office()
    const model = openSearch()
    let picked: PendingPOItem[] = []
    await model.pickPurchaseOrder((given) => { picked = given })
    // The window runs from 730 days before 1 March 2026 to 365 days after 2 March 2026. The first
    // two values are the kind, 0 for every one, and an empty text.
    expect(requests[0]).toMatchObject({ table: 'cPO', params: '0||2024-03-01|2027-03-02' })
    await model.searchListTap(model.rows()[0])
    expect(requests[1]).toMatchObject({ table: 'cPOItems', spName: 'sp_wb_GetPOItemsToReceive', params: '900' })
    expect(picked).toMatchObject(items)
  })

  it('are never listed twice, nor among the documents of the device', async () => {
    office()
    const model = openSearch()
    await model.pickPurchaseOrder(() => {})
    // A second search stays with the office, because the mode changes when a card is shown and not
    // when a search starts. Its rows replace the earlier ones, so 900 appears once.
    await model.startSearch()
    expect(found()).toEqual([900])
    ZORRovo.Main!.switchCards(ZORRovo.SearchResult)
    // Showing the card without picking an order leaves the office mode, which empties the store at
    // once.
    expect([found(), shell.shown()]).toEqual([[], 'SearchResult'])
  })

  it("fill a receive document with the vendor's goods", async () => {
    await openDocument({ OrderTypeId: 16 })
    await receiveItems(items as PendingPOItem[])
    expect(order.orderReq.cAccountId).toBe(2001)
    // The order line's id, 31, is kept in misc, and 6 × 7.5 gives the total of 45.
    expect(lines.records).toMatchObject([{ cItemId: 1, qty: 6, price: 7.5, misc: 31, total: 45 }])
  })

  it('keep a line for each of theirs when a product was ordered twice, also when they are picked again', async () => {
    await openDocument({ OrderTypeId: 16 })
    // Both lines are of product 1 and differ in their order line ids, 31 and 32, so matching by
    // product alone would merge them.
    const twice = [items[0], { ...items[0], cPOItemXrefId: 32, quantityReceived: 2, unitPrice: 7 }] as PendingPOItem[]
    for (let turn = 0; turn < 2; turn++) {
      await receiveItems(twice)
      // Checked in both turns: the array must match in length too, so picking the same lines again
      // may not append a third.
      expect(lines.records).toMatchObject([{ cItemId: 1, qty: 6, price: 7.5, misc: 31 }, { cItemId: 1, qty: 2, price: 7, misc: 32 }])
    }
  })

  it('leave alone what the one before has brought of the same products, and how it was corrected', async () => {
    await openDocument({ OrderTypeId: 16 })
    await receiveItems(items as PendingPOItem[])
    const corrected = { qty: 5, cUnitTypeId: 2, ItemStatusId: 2 }
    changeLine(lines.records[0].cItemXrefId, corrected)
    await receiveItems([{ ...items[0], cPOItemXrefId: 41, quantityReceived: 2 }] as PendingPOItem[])
    expect(lines.records).toMatchObject([{ ...corrected, misc: 31 }, { qty: 2, cUnitTypeId: 1, ItemStatusId: 1, misc: 41 }])
  })
})
