/*
 * Runs the picker commands against a database in memory and checks what they offer. Importing the
 * data files registers the commands that `handleRequest` looks up by name. Cities and states
 * return no rows but load stores on `ZORRovo`, so those tests read the stores after the call; the
 * other commands hand back their rows.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import '../../database/models'
import { handleRequest } from '../../framework/commands'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import './customerChoicesData'
import './customerSearchData'
import { searchBy } from './searchCodes'

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})

const customer = { cContactTypeId: 1, active: 1, isPrimary: 1, parentId: 0 }

it('fills the pickers of cities and states with those of active customers', async () => {
  await addRows('cAccount', [
    { ...customer, cContactId: 1, city: 'Chur', state: 'GR' }, { ...customer, cContactId: 2, city: 'Chur', state: 'GR' },
    { ...customer, cContactId: 3, city: 'Arosa', state: 'GR' }, { ...customer, cContactId: 4, city: 'Bern', state: 'BE' },
    { ...customer, cContactId: 5, city: 'Basel', state: 'BS', active: 0 },
    { ...customer, cContactId: 6, city: 'Uri', state: 'UR', isPrimary: 0 },
  ])
  await handleRequest('getCities', { isPrimary: 1 })
  await handleRequest('getStaties', { isPrimary: 1 })
  // Sorting goes by state first, so Bern, BE precedes Arosa, GR. The two rows for Chur become one
  // through DISTINCT; Basel is inactive and Uri isn't primary.
  expect(ZORRovo.CityStore!.records.map(({ city }) => city)).toEqual(['Bern, BE', 'Arosa, GR', 'Chur, GR'])
  expect(ZORRovo.StateStore!.records.map(({ state }) => state)).toEqual(['BE', 'GR'])
})

it('offers a town also where no customer has a state', async () => {
  // `nullif` turns the empty state into NULL too, so both rows lose the comma and give the same
  // label.
  await addRows('cAccount', [null, ''].map((state, index) => ({ ...customer, cContactId: index + 1, cAccountId: index + 1, city: 'Vaduz', state })))
  await handleRequest('getCities', { isPrimary: 1 })
  expect(ZORRovo.CityStore!.records.map(({ city }) => city)).toEqual(['Vaduz'])
  // The label offered by the picker must also work as a search value, for the null and the empty
  // state alike.
  const { records } = await handleRequest('searchContacts', { filterBy: searchBy.city, filterValue: 'Vaduz', cContactTypeId: 1 })
  expect(records).toHaveLength(2)
})

it('offers the account, its children and the other children of its parent as ship-to addresses', async () => {
  await addRows('cAccount', [[1, 0], [2, 1], [3, 1], [4, 2], [5, 0]].map(([id, parentId]) =>
    ({ cContactId: id, cAccountId: id, parentId, name: `Shop ${id}`, address: 'Hof 1', address2: id === 4 ? 'Ramp' : '', city: 'Chur' })))
  const shipTo = await handleRequest('getChildAccounts', { cAccountId: 2 })
  // Account 2 itself, 3 through their common parent 1, and 4 as a child of 2. The parent isn't
  // offered.
  expect(shipTo.map(({ Id }) => Id)).toEqual([2, 3, 4])
  expect(shipTo[2]).toEqual({ Id: 4, name: 'Shop 4\nHof 1\nRamp, Chur', sortfld: '2-Shop 4' })
  // Accounts 1 and 5 both have parentId 0, which means no parent; without `parentId > 0` in the
  // subquery they would count as siblings.
  expect((await handleRequest('getChildAccounts', { cAccountId: 5 })).map(({ Id }) => Id)).toEqual([5])
})

it('puts "none" first among distributors and statuses, and leaves the user out of the sales reps', async () => {
  await addRows('cAccount', [
    { ...customer, cContactId: 1, cAccountId: 10, cContactTypeId: 6, name: '', phone: '0815550101' },
    { ...customer, cContactId: 2, cContactTypeId: 3, contact: 'Rita' }, { ...customer, cContactId: 3, cContactTypeId: 3, contact: 'Me' },
  ])
  // The Id is that of the account, 10, not of the contact, 1, and an empty name reads NA.
  expect(await handleRequest('getDistributors', { filterBy: 0, filterValue: '', cContactTypeId: 6 }))
    .toEqual([{ Id: 0, name: 'no_distributor', code: '' }, { Id: 10, name: 'NA', code: '0815550101' }])
  await addRows('cAccount', Array.from({ length: 60 }, (_, index) => (
    { ...customer, cContactId: 100 + index, cAccountId: 100 + index, cContactTypeId: 6, name: `Haulier ${index}` })))
  const all = await handleRequest('getDistributors', { filterBy: 0, filterValue: '', cContactTypeId: 6 })
  // The 60 hauliers, account 10 and the entry for none make 62.
  expect(all, 'more than a page').toHaveLength(62)
  expect(await handleRequest('getStatus')).toEqual([{ Id: 0, name: '' }])
  // The id to leave out comes as text here and must still exclude contact 3.
  expect(await handleRequest('getSalesRep', { cContactTypeId: 3, exceptContactId: '3' })).toEqual([{ Id: 2, name: 'Rita' }])
})
