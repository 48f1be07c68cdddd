/*
 * Runs the searchPayments command against an in-memory database and checks which payments it
 * finds, in which order and in what form. Each test starts from the same four payments, and the
 * import of paymentSearchData is there for its side effect of registering the command.
 */
import { beforeEach, expect, it } from 'vitest'
import { documentSearchBy } from '../../database/documentCodes'
import { handleRequest } from '../../framework/commands'
import { openCompany } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import type { DocumentSearch } from './documentSearchData'
import './paymentSearchData'

beforeEach(async () => {
  await openCompany()
  const payment = { cPaymentSourceId: 2, cAccountId: 2000, amount: 1200.5, syncFlag: 1 }
  // Three payments fall on 1 March, at its first minute, at nine and at its last minute, and one
  // just after midnight. The one with syncFlag 0 is the one that no longer waits.
  await addRows('cPayment', [
    { ...payment, cPaymentId: -1, paymentDate: '2026-03-01T00:01:00+01:00', refNumber: 'CH-7' },
    { ...payment, cPaymentId: -2, paymentDate: '2026-03-01T23:59:00+01:00', cAccountId: 2001 },
    { ...payment, cPaymentId: 1001, paymentDate: '2026-03-01T09:00:00+01:00', syncFlag: 0 },
    { ...payment, cPaymentId: -3, paymentDate: '2026-03-02T00:01:00+01:00' },
  ])
  // Another person of the same customer.
  await addRows('cAccount', [{ cAccountId: 2000, cContactId: 2005, name: 'Berg Bakery', refNumber: 'B1' }])
})

// The ids are expected newest first: -2 at 23:59, 1001 at 09:00, -1 at 00:01. Account 2000 has two
// rows by now, yet its payments must appear once; 'ch' finds 'CH-7' whatever the case.
it.each<[string, DocumentSearch, number[]]>([
  ['of a day', {}, [-2, 1001, -1]],
  ['that wait', { isPending: true }, [-2, -1]],
  ['of an account', { filterBy: documentSearchBy.account, filterValue: '2001' }, [-2]],
  ['of a company', { filterBy: documentSearchBy.companyName, filterValue: 'berg' }, [1001, -1]],
  ['by their reference', { filterBy: documentSearchBy.refNumber, filterValue: 'ch' }, [-1]],
])('finds payments %s', async (_, search, ids) => {
  // The end is the day after the last one wanted: '2026-03-02T00:01…' sorts after '2026-03-02', so
  // payment -3 stays out.
  const found = await handleRequest('searchPayments', { startDate: '2026-03-01', endDate: '2026-03-02', ...search })
  expect(found.map(({ OrderReqId }) => OrderReqId)).toEqual(ids)
})

it('lists them as documents are listed', async () => {
  const [found] = await handleRequest('searchPayments', { startDate: '2026-03-02', endDate: '2026-03-03' })
  expect(found).toMatchObject({ OrderReqId: -3, cAccountId: 2000, CompanyName: 'Berg Bakery', totalAmount: '$1,200.50',
    status: 'Pending' })
})
