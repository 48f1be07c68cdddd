/*
 * Follows an account through its commands on a database in memory: found by id or reference
 * number, entered on a document, changed, and removed again. The tests write rows directly, call
 * the commands by name and then read back either the contact or the raw table.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import '../../commands'
import { searchBy } from './searchCodes'

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  // The tests save settings that change how accounts are found and stored, so each must start
  // without those of the one before.
  clearSettings()
})

const entry = {
  name: "Bob's Deli", contact: 'Bob', address: 'Quai 1', address2: '', city: 'Vevey', state: 'VD', zipCode: '1800', country: 'CH',
  phone: '(021) 555-01-80', fax: '', email: 'bob@deli.example', terms: '30 days', miscText: 'Bill|To',
}
const newCustomer = { ...entry, OrderReqId: -4, misc2Id: 1234 }
const names = async () => (await database.getData('SELECT name FROM cAccount ORDER BY name')).rows.flat()

it('finds an account by its id or by the reference number that the user typed', async () => {
  await addRows('cAccount', [
    { cContactId: 1, cAccountId: 7, cContactTypeId: 2, active: 1, refNumber: 'AB-7', name: '', country: 'CH', frequency: 4, lastVisit: '2026-01-02' },
    { cContactId: 2, cAccountId: 8, cContactTypeId: 1, active: 0, refNumber: '7', name: 'Closed' },
  ])
  await addRows('cCustomField', [{ cCustomFieldId: 5, cTableId: 1, name: 'Dock', active: 1 }])
  await addRows('cCustomFieldValue', [{ cCustomFieldValueId: 1, cCustomFieldId: 5, pkId: 7, value: 'North' }])
  // The lookup puts the raw empty name back in place of NA. The next visit falls 4 * 7 = 28 days
  // after 2 January, on 30 January; the days left depend on today, so only the type is checked.
  expect(await handleRequest('getCustomerById', { key: 7 })).toMatchObject({ cAccountId: 7, name: '', notes: '', country: 'CH', frequencyDays: expect.any(Number) })

  await SaveSetting('EnableRefNumber', 'true')
  // With reference numbers on, a typed key is compared with `refNumber` regardless of case, so
  // ab-7 finds AB-7.
  expect(await handleRequest('getCustomerById', { key: 'ab-7', isSearch: true })).toMatchObject({ cAccountId: 7, custom: [{ name: 'Dock', value: 'North' }] })
  // Here 8 is taken as a reference number, which no account has, and the command throws instead of
  // returning nothing.
  await expect(handleRequest('getCustomerById', { key: '8', isSearch: true })).rejects.toThrow('AccountNo 8 not_found')
  expect(await handleRequest('getCustomerDetails', { key: 8, active: 0 })).toMatchObject({ name: 'Closed' })
  // Without `active` only active accounts are found; this command then gives undefined where
  // `getCustomerById` would throw.
  expect(await handleRequest('getCustomerDetails', { key: 8 })).toBeUndefined()
})

it('stores a customer entered on a document once, outside the customer list, as long as the document is there', async () => {
  await addRows('OrderReq', [{ OrderReqId: -4, cAccountId: 999, misc2Id: 1234 }])
  await handleRequest('saveNewCustomer', { ...newCustomer, name: 'Typing error' })
  // Both entries have the same misc2Id and so the same temporary account id, 9991234: the second
  // replaces the first.
  await handleRequest('saveNewCustomer', newCustomer)
  expect(await names()).toEqual([entry.name])
  expect(await handleRequest('getCustomerById', { key: 9_991_234 })).toMatchObject({ refNumber: '-4', country: 'US', phone: '021-555-0180', terms: '', miscText: '' })
  expect((await handleRequest('searchContacts', { filterBy: searchBy.all, filterValue: '', cContactTypeId: 1 })).count).toBe(0)

  // The row in OrderReq with misc2Id 1234 still stands, so this call deletes nothing; the same
  // call works once that row is gone.
  await handleRequest('deleteNewCustomer', { misc2Id: 1234 })
  expect(await names()).toEqual([entry.name])
  await database.setData('DELETE FROM OrderReq')
  await handleRequest('deleteNewCustomer', { misc2Id: 1234 })
  expect(await names()).toEqual([])
})

it('changes every contact of an account and marks them for the office', async () => {
  await addRows('cAccount', [1, 2, 3].map((id) => ({ cContactId: id, cAccountId: id < 3 ? 7 : 8, refNumber: `R${id}`, name: 'Old', syncFlag: 0 })))
  await handleRequest('updateCustomer', { ...entry, cAccountId: 7 })
  // Contacts 1 and 2 share account 7 and both change, but keep their own reference numbers.
  // Contact 3 belongs to account 8 and stays as it was, with syncFlag 0.
  expect((await database.getData('SELECT refNumber, name, country, syncFlag FROM cAccount ORDER BY cContactId')).rows)
    .toEqual([['R1', entry.name, 'US', 1], ['R2', entry.name, 'US', 1], ['R3', 'Old', null, 0]])
})

it('keeps country, terms and billing address of companies that sell abroad', async () => {
  // This setting is the only difference from the earlier test, where the same entry was stored
  // with country US and without terms or miscText.
  await SaveSetting('cAccountId', '1102')
  await handleRequest('saveNewCustomer', newCustomer)
  expect(await handleRequest('getCustomerDetails', { key: 9_991_234 })).toMatchObject({ country: 'CH', terms: '30 days', miscText: 'Bill|To' })
})
