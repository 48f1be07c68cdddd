/*
 * Checks what the `searchContacts` command finds, in which order and with which details, by
 * sending it against a fresh in-memory database. Most tests add a few accounts and compare the ids
 * of the answer, so the order counts as well. Edition and settings change what a search finds and
 * are not part of the database, so they are put back after each test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { iZOR, stampOf } from '../../database/iZOR'
import { SaveSetting } from '../../database/settings'
import { setEdition } from '../../framework/environment'
import { handleRequest } from '../../framework/commands'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import type { SqlValue } from '../../framework/sql'
import { addDays } from '../../framework/values'
import type { CustomerSearch } from './customerSearchData'
import '../../commands'
import { customerFilter, searchBy } from './searchCodes'

/**
 * `more` is spread last, so it can replace any default, even the contact's id where an account has
 * two contacts.
 */
const account = (id: number, name: string, more: Record<string, SqlValue> = {}): Record<string, SqlValue> =>
  ({ cContactId: id, cAccountId: id, cContactTypeId: 1, parentId: 0, isPrimary: 1, active: 1, name, ...more })

const daysAgo = (days: number): string => stampOf(addDays(-days))

/**
 * Looks for all customers unless told otherwise; a test names only what differs.
 */
const search = (more: Partial<CustomerSearch> = {}) =>
  handleRequest('searchContacts', { filterBy: searchBy.all, filterValue: '', cContactTypeId: 1, ...more })
/**
 * Gives the account ids in the order of the answer.
 */
const found = async (more: Partial<CustomerSearch>) => (await search(more)).records.map((record) => record.cAccountId)

const settings: Record<string, string> = {}
/**
 * Use this instead of `SaveSetting`, or the value stays for the tests that follow.
 */
async function set(key: string, value: string): Promise<void> {
  // Only the key matters here. It is noted before saving, so even a save that fails is cleaned up.
  settings[key] = ''
  await SaveSetting(key, value)
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})
// Settings go back to empty, not to an earlier value, so the tests count on empty meaning not set.
afterEach(async () => {
  setEdition(1)
  for (const key of Object.keys(settings)) await SaveSetting(key, '')
})

describe('a customer search', () => {
  // Runs after the outer `beforeEach`, which has created the tables. Only 1 to 3 are active
  // customers; 4 is inactive, and 5 and 6 have another contact type. Customer 3 has no name and
  // therefore comes first in lists by name.
  beforeEach(() => addRows('cAccount', [
    account(1, 'Berg Bakery', { city: 'Chur', state: 'GR', address2: 'Hof 3', refNumber: 'AB7', phone: '0815550101',
      latitude: 46.85, longitude: 9.53 }),
    account(2, "O'Brien Café", { city: 'Chur', state: 'ZH', address: 'Hofweg 1', zipCode: '7000', latitude: 47.37, longitude: 8.54 }),
    account(3, '', { city: 'Bern', state: 'BE', parentId: 1, lastVisit: '2026-05-01' }),
    account(4, 'Closed', { active: 0 }),
    account(5, 'Vendor of nothing', { cContactTypeId: 2 }),
    account(6, 'Vendor', { cContactTypeId: 2 }),
  ]))

  // Ids are expected in the order found: the empty name, then Berg, then O'Brien. "Chur, GR" also
  // finds customer 2 in ZH, as only the town is compared. "081-555" finds the phone number stored
  // without dashes. With a third part, 10, the point search leaves out Berg Bakery, which lies far
  // beyond that radius. "Visited since" includes the day itself.
  it.each<[string, Partial<CustomerSearch>, number[]]>([
    ['everyone by name', {}, [3, 1, 2]],
    ['a name or reference number', { filterValue: 'ab7' }, [1]],
    ['a quote', { filterValue: "O'" }, [2]],
    ['an account number', { filterBy: 1, filterValue: 2 }, [2]],
    ['an account number that is none', { filterBy: searchBy.accountId, filterValue: 'abc' }, []],
    ['a name', { filterBy: searchBy.name, filterValue: 'BAKE' }, [1]],
    ['either address line', { filterBy: searchBy.address, filterValue: 'hof' }, [1, 2]],
    ['a city of any state', { filterBy: searchBy.city, filterValue: 'Chur, GR' }, [1, 2]],
    ['a state', { filterBy: searchBy.state, filterValue: 'BE' }, [3]],
    ['a reference number', { filterBy: searchBy.refNumber, filterValue: 'b7' }, [1]],
    ['a phone number', { filterBy: searchBy.phone, filterValue: '5550' }, [1]],
    ['a phone number as it is shown', { filterBy: searchBy.phone, filterValue: '081-555' }, [1]],
    ['a zip code', { filterBy: searchBy.zipCode, filterValue: '70' }, [2]],
    ['the children of an account', { filterBy: searchBy.parent, filterValue: '1' }, [3]],
    ['the nearest first', { filterBy: searchBy.nearPoint, filterValue: '47.4|8.5' }, [2, 1]],
    ['within a radius', { filterBy: searchBy.nearPoint, filterValue: '47.4|8.5|10' }, [2]],
    ['visited since a day', { lastvisit: '2026-05-01' }, [3]],
    ['an empty custom filter', { customerFilter: customerFilter.custom }, [3, 1, 2]],
  ])('finds %s', async (_, params, ids) => expect(await found(params)).toEqual(ids))

  it('measures distances in miles', async () => {
    // The nearest comes first, so customer 2, who is exactly at this point, is `zurich` and Berg
    // Bakery is `chur`.
    const [zurich, chur] = (await search({ filterBy: searchBy.nearPoint, filterValue: '47.37|8.54' })).records
    expect(zurich.distance).toBeCloseTo(0)
    // A precision of 0 allows half a mile either way. The same distance in kilometres would be
    // about 95 and fail.
    expect(chur.distance).toBeCloseTo(58.9, 0)
  })

  it('lists vendors only when something is bought from them', async () => {
    // Only account 6 supplies an item, which edition 1 ignores and edition 4 demands.
    await addRows('cItemVendor', [{ cItemVendorId: 1, cAccountId: 6 }])
    expect(await found({ cContactTypeId: 2 }), 'where nobody buys, nothing tells them apart').toEqual([6, 5])
    setEdition(4)
    expect(await found({ cContactTypeId: 2 })).toEqual([6])
  })

  it('lists a route in its order, without the stops taken out', async () => {
    // Each row is the place on the route, the account and whether the stop is active. Customer 2
    // comes before customer 1 here, the reverse of the order by name, and the third stop is
    // switched off.
    await addRows('cRouteXref', [[1, 2, 1], [2, 1, 1], [3, 3, 0]].map(([sortId, cAccountId, active]) =>
      ({ cRouteXrefId: sortId, cRouteId: 9, cAccountId, sortId, active })))
    const { records } = await search({ filterBy: searchBy.route, filterValue: 9 })
    expect(records.map(({ cAccountId, sortId }) => [cAccountId, sortId])).toEqual([[2, 1], [1, 2]])
  })

  it('shows today\'s calls as visited and everyone else as pending', async () => {
    // A call three days ago doesn't count for today, so customer 2 stays pending. The entry
    // without an account matters for the pending ones: in SQL, NOT IN is never true for a list
    // that contains a null, so a query built on it would find nobody.
    await addRows('cOrderCallGroupLog', [
      { cAccountId: 1, LogDate: iZOR.now() }, { cAccountId: 2, LogDate: daysAgo(3) }, { cAccountId: null, LogDate: iZOR.now() },
    ])
    expect(await found({ customerFilter: customerFilter.visited })).toEqual([1])
    expect(await found({ customerFilter: customerFilter.pending })).toEqual([3, 2])
  })

  it('applies all custom filters together', async () => {
    // Customer 3 has "gold" in small letters and is not found, as the value of a field has to
    // match exactly.
    await addRows('cCustomFieldValue', [[1, 1, 'Gold'], [2, 2, 'Gold'], [3, 3, 'gold']].map(([cCustomFieldValueId, pkId, value]) =>
      ({ cCustomFieldValueId, cCustomFieldId: 5, pkId, value })))
    // The office has taken the option off the first customer.
    await addRows('cCustomFieldOptionValueXref', [1, 2].map((pkId) =>
      ({ cCustomFieldOptionValueXrefId: pkId, cCustomFieldOptionValueId: 8, pkId, active: pkId - 1 })))
    const gold = { table: 'cCustomField', Id: '5', value: 'Gold' } as const
    // No option 4 is stored here, so the match rests on the id of the value, 8.
    const option = { table: 'cCustomFieldOption', Id: '4', value: '8' } as const
    expect(await found({ customerFilter: customerFilter.custom, customCustFilter: [gold] })).toEqual([1, 2])
    // Customer 1 has the field but its option is inactive, so only customer 2 passes both filters.
    expect(await found({ customerFilter: customerFilter.custom, customCustFilter: [gold, option] })).toEqual([2])
  })

  it('counts once and pages on from there', async () => {
    await set('pagerSize', '2')
    // Three customers at two a page make two pages.
    expect(await search()).toMatchObject({ title: '1 of 2', count: 3, totalPages: 2 })
    // When the number of pages is passed in, it is taken over, and `count` is just the rows of
    // this page. Callers have to keep the total from the first answer.
    expect(await search({ custCurrPage: 1, custTotalPages: 2 })).toMatchObject({ title: '2 of 2', count: 1, totalPages: 2 })
    // Finding nobody still makes one page, so a title never reads "1 of 0".
    expect(await search({ filterValue: 'nobody' })).toEqual({ records: [], title: '1 of 1', count: 0, totalPages: 1 })
  })
})

// Each row is the edition, the ids found by account number 7 and those found by customer number
// 5012. Edition 3 accepts both numbers, edition 2 only the account's.
it.each([[3, [7], [7]], [2, [7], []]])(
  'edition %i, which shows auditors the number of the customer, finds accounts by theirs and by that',
  async (edition, byAccount, byCustomer) => {
    setEdition(edition)
    await addRows('cAccount', [account(7, 'Adler', { customerId: 5012 })])
    const foundBy = (filterValue: string) => found({ filterBy: searchBy.accountId, filterValue })
    expect([await foundBy('7'), await foundBy('5012')]).toEqual([byAccount, byCustomer])
  },
)

describe('merchandisers', () => {
  beforeEach(async () => {
    setEdition(2)
    // Accounts 4 and 5 differ in `isPrimary`: 0 marks the customer of a colleague, null says
    // nothing either way. Customer 3 has no visit at all.
    await addRows('cAccount', [
      account(1, 'Ten days', { lastVisit: daysAgo(10), frequency: 1 }), account(2, 'Twenty days', { lastVisit: daysAgo(20), frequency: 4 }),
      account(3, 'Never'), account(4, 'Of a colleague', { isPrimary: 0 }), account(5, 'Unknown', { isPrimary: null }),
    ])
  })

  // With a setting of 2 weeks the window is 14 days for everybody: a visit 10 days ago is inside,
  // one 20 days ago is not. Without the setting each customer's own frequency decides: 4 weeks are
  // 28 days and cover the 20, while 1 week is 7 days and misses the 10. Who was never visited is
  // pending in both cases.
  it.each([['2', [1], [3, 2]], ['', [2], [3, 1]]])('count visits within a window of %s weeks', async (weeks, visited, pending) => {
    await set('SalesRepFrequency', weeks)
    expect(await found({ customerFilter: customerFilter.visited })).toEqual(visited)
    expect(await found({ customerFilter: customerFilter.pending })).toEqual(pending)
  })

  it('see everybody who is on a route', async () => {
    // Stops 4 and 5 are not the user's own customers, yet a route search shows them, in the order
    // of `sortId`, which starts at 0.
    await addRows('cRouteXref', [4, 5, 1].map((cAccountId, index) =>
      ({ cRouteXrefId: index + 1, cRouteId: 8, cAccountId, sortId: index, active: 1 })))
    expect(await found({ filterBy: searchBy.route, filterValue: 8 })).toEqual([4, 5, 1])
  })

  it('see the customers of others by a filter only', async () => {
    expect(await found({})).toEqual([3, 1, 2])
    // The filter wants `isPrimary` to be 0. Account 5, where it is null, appears neither here nor
    // in the plain list.
    expect(await found({ customerFilter: customerFilter.secondary })).toEqual([4])
  })
})

describe('a found customer', () => {
  it('has the status of its own contact', async () => {
    await set('ShowStatusFilter', 'true')
    // Two contacts of account 7, each with a status numbered like the contact. A status looked up
    // by account instead of contact would be the same for both records.
    await addRows('cAccount', [3, 4].map((cStatusId) => account(7, 'Two contacts', { cContactId: cStatusId, cStatusId })))
    await addRows('cStatus', [{ cStatusId: 3, name: 'Key account' }, { cStatusId: 4, name: 'Lost' }])
    expect((await search()).records.map(({ custom }) => custom.map(({ value }) => value))).toEqual([['Key account'], ['Lost']])
  })

  it('brings its note, tax rate, next visit and custom fields', async () => {
    await set('EnableTax1', 'true')
    await set('TaxRate', '7.7')
    await set('ShowCustomerFreq', 'true')
    await set('ShowStatusFilter', 'true')
    await addRows('cAccount', [
      account(1, '', { phone: '0815550101', tax1Exempt: 1, lastVisit: daysAgo(20).slice(0, 10), frequency: 2, cStatusId: 3 }),
      account(2, 'Plain', { lastVisit: daysAgo(20), frequency: '' }),
    ])
    await addRows('cStatus', [{ cStatusId: 3, name: 'Key account' }, { cStatusId: 4, name: 'Lost' }])
    // Only the first and the last note may appear, newest first: the second is of another type and
    // the third is empty. One date carries a time and the others don't, and the order must hold
    // for both forms.
    const notes = [['Ring twice', 1, '2026-02-01'], ['Written by the user', 2, '2026-02-02'], ['', 1, '2026-02-03'], ['Closed on Monday', 1, '2026-02-04T00:00:00']]
    await addRows('cNote', notes.map(([note, cNoteTypeId, noteDate]) => ({ cAccountId: 1, cNoteTypeId, note, noteDate })))
    // Both rates are assigned to customer 1, but the one of 9 is inactive, so 2.5 applies.
    // Customer 2 has none assigned and falls back to the setting, 7.7.
    await addRows('cTaxRate', [{ cTaxRateId: 1, taxRate: 2.5, active: 1 }, { cTaxRateId: 2, taxRate: 9, active: 0 }])
    await addRows('cTaxRateAccountXref', [1, 2].map((id) => ({ cTaxRateAccountXrefId: id, cTaxRateId: id, cAccountId: 1, active: 1 })))
    // Field 6 belongs to items. Its value below has `pkId` 1 as well, so it would show up at
    // customer 1 if the table were not checked.
    await addRows('cCustomField', [
      { cCustomFieldId: 5, cTableId: 1, name: 'Dock', active: 1 }, { cCustomFieldId: 6, cTableId: 3, name: 'Shelf', active: 1 },
    ])
    await addRows('cCustomFieldValue', [5, 6].map((id) => ({ cCustomFieldValueId: id, cCustomFieldId: id, pkId: 1, value: 'North' })))
    await addRows('cCustomFieldOption', [{ cCustomFieldOptionId: 7, cTableId: 1, name: 'Cooling', active: 1 }])
    await addRows('cCustomFieldOptionValue', [{ cCustomFieldOptionValueId: 8, cCustomFieldOptionId: 7, value: 'Yes', active: 1 }])
    await addRows('cCustomFieldOptionValueXref', [{ cCustomFieldOptionValueXrefId: 9, cCustomFieldOptionValueId: 8, pkId: 1, active: 1 }])

    // The customer without a name sorts first and is shown as "NA".
    const [first, second] = (await search()).records
    // Two weeks are 14 days and the last visit was 20 days ago, so the next one is 14 - 20 = -6
    // days away, six days overdue.
    expect(first).toMatchObject({
      name: 'NA', phone: '081-555-0101', tax1Exempt: 1, tax2Exempt: 0, taxRate: 2.5, notes: 'Closed on Monday\nRing twice', frequencyDays: -6,
    })
    // Sorted by name, whatever the source. Option 7 comes back as 1007, which keeps it apart from
    // the fields, whose ids are returned unchanged, and the status has 0.
    expect(first.custom.map(({ name, value, Id }) => [name, value, Id])).toEqual([
      ['Cooling', 'Yes', 1007], ['Dock', 'North', 5], ['Status', 'Key account', 0],
    ])
    // An empty frequency gives null, not 0, which would mean that a visit is due today.
    expect(second).toMatchObject({ taxRate: 7.7, notes: null, frequencyDays: null, custom: [] })
  })
})
