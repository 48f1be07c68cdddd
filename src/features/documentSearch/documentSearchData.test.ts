/*
 * Runs the document commands against a small database that is set up before each test. Its five
 * documents get the numbers 1 to 5 in the order they are added, and the expectations name them by
 * these. Document 5 is void and must turn up nowhere.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { documentSearchBy } from '../../database/documentCodes'
import { handleRequest } from '../../framework/commands'
import { addRows } from '../../testing/memoryDatabase'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { orderTitle } from '../documents/documentTitle'
import type { DocumentSearch } from './documentSearchData'

beforeEach(async () => {
  await openCompany()
  await addRows('cWarehouse', [{ cWarehouseId: 3, name: 'North' }])
  // The late hour tells whether the end of a day is still found. Without an `OrderId` the document
  // counts as pending.
  const document = { OrderTypeId: 1, cAccountId: 2000, CompanyName: 'Berg Bakery', OrderReqDate: '2026-03-01T23:10:00+01:00', totalAmount: 10, void: 0, SyncFlag: 100 }
  await addRows('OrderReq', [
    { ...document },
    { ...document, OrderReqDate: '2026-03-02T08:00:00+01:00', OrderId: 70, InvoiceId: 71, SyncFlag: 0, refNumber: 'A-2', cStatusId: 2 },
    { ...document, OrderTypeId: 11, cDistributorId: 3, cAccountId: 1001 },
    { ...document, OrderTypeId: 4, totalAmount: 4, accountStartEndTimeId: 9, InvoiceId: 0 },
    { ...document, void: 1 },
  ])
  // Lines for the sum of cases: 2 cases and 6 units of 12 make 2 + 6 / 12 = 2.5. The 9 on void
  // document 5 must not count.
  await addRows('ItemXref', [
    { OrderReqId: 1, qty: 2, cUnitTypeId: 1, packSize: 12 }, { OrderReqId: 1, qty: 6, cUnitTypeId: 2, packSize: 12 }, { OrderReqId: 5, qty: 9 },
  ])
})
afterEach(forgetSettings)

const search = (wanted: DocumentSearch) => handleRequest('searchOrders', wanted)

// Document 2 has the latest date; the others share theirs, so the higher number goes first: 2, 4,
// 3, 1. The empty invoice number is tried because document 4 holds `InvoiceId` 0, which an empty
// text turned into a number would find.
describe('a document search', () => {
  it.each<[string, DocumentSearch, number[]]>([
    ['everything but what is void, newest first', {}, [2, 4, 3, 1]],
    ['one type', { OrderTypeId: '4' }, [4]],
    ['a customer', { filterBy: documentSearchBy.account, filterValue: 2000 }, [2, 4, 1]],
    ['part of a name', { filterBy: documentSearchBy.companyName, filterValue: 'BAK' }, [2, 4, 3, 1]],
    ["the office's number", { filterBy: documentSearchBy.orderId, filterValue: '70' }, [2]],
    ["the invoice's number", { filterBy: documentSearchBy.invoiceId, filterValue: 71 }, [2]],
    ['a reference number', { filterBy: documentSearchBy.refNumber, filterValue: 'a-' }, [2]],
    ["the device's number", { filterBy: documentSearchBy.documentId, filterValue: '3' }, [3]],
    ['a visit', { filterBy: documentSearchBy.visit, filterValue: 9 }, [4]],
    ['nothing for an empty number', { filterBy: documentSearchBy.invoiceId, filterValue: '' }, []],
    ['a status', { filterBy: documentSearchBy.status, filterValue: 2 }, [2]],
    ['one day', { startDate: '2026-03-01', endDate: '2026-03-02' }, [4, 3, 1]],
    ['what the office lacks', { isPending: true }, [4, 3, 1]],
  ])('finds %s', async (_, wanted, ids) => expect((await search(wanted)).map((row) => row.OrderReqId)).toEqual(ids))

  it.each([
    ['its own number', {}, { refNumber: '10045', OrderId: 70 }],
    ["the office's", {}, { refNumber: '', OrderId: 70 }],
    ["the device's", {}, { refNumber: '', OrderId: 0 }],
    ["the office's, beside that of a card", { cAccountId: '1102' }, { refNumber: '4111', OrderId: 70 }],
  ])('finds an invoice by the number in its title: %s', async (_, settings, numbers) => {
    await set(settings)
    const invoice = { OrderReqId: 20, OrderTypeId: 2, ...numbers }
    // 71 is in none of the titles, so a hit can't come from `InvoiceId` and must come from the
    // number that the title shows.
    await addRows('OrderReq', [{ ...invoice, void: 0, InvoiceId: 71 }])
    // Taking the number out of the title keeps the query in step with it: 10045, 70, 20 and, where
    // the reference is passed over, 70.
    const filterValue = orderTitle(invoice).split('# ')[1]
    const found = await search({ OrderTypeId: 2, filterBy: documentSearchBy.invoiceId, filterValue })
    expect(found.map(({ OrderReqId }) => OrderReqId)).toEqual([20])
  })

  it('writes amounts and dates as users read them', async () => {
    await set({ DateFormat: 'd.m.Y' })
    // The newest of type 1 is document 2: `SyncFlag` 0 makes it sent, and having no lines gives an
    // empty text, not 0.
    expect((await search({ OrderTypeId: 1 }))[0]).toMatchObject({ totalAmount: '$10.00', status: 'Sent', totalLines: '' })
    // Also among documents of every type, as on a driver's round.
    for (const wanted of [{ OrderTypeId: 11 }, { filterBy: documentSearchBy.documentId, filterValue: 3 }]) {
      expect((await search(wanted))[0]).toMatchObject({ CompanyName: 'toWarehouse: North', status: 'Pending' })
    }
  })

  it('sums what was sold, units as parts of a case', async () => {
    const period = { OrderTypeId: 1, startDate: '2026-03-01', endDate: '2026-03-03' }
    // Documents 1 and 2 make $20.00. Pending are 1, 3 and 4, whatever their type.
    expect(await handleRequest('getOrderTotals', period)).toEqual(
      { documents: 2, documentsAmount: '$20.00', credits: 1, creditsAmount: '$4.00', cases: 2.5, pending: 3 })
    // No match gives sums of 0, not null. `pending` isn't compared, as the period doesn't touch
    // it.
    expect(await handleRequest('getOrderTotals', { ...period, startDate: '2027-01-01', endDate: '2027-01-02' })).toMatchObject(
      { documents: 0, documentsAmount: '$0.00', cases: 0 })
    expect(await handleRequest('getCustomerDetail', period)).toEqual([{ cAccountId: 2000, CompanyName: 'Berg Bakery', totalAmount: 20 }])
  })
})
