/*
 * Runs the customer list's model against an in-memory database, with the searches going through
 * the same `handleRequest` commands the model uses. Rows are read back from `CustomersStore`,
 * which the model fills one page at a time, and everything else from its reactive `list`. The
 * settings, `customers`, `shell` and the store are shared by all tests, so they are set anew
 * before each one. A model has to be started before it can page or repeat, because both go back to
 * the last search that it ran.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { contactType } from '../../database/accountCodes'
import { createDatabase } from '../../database/createDatabase'
import { iZOR } from '../../database/iZOR'
import { clearSettings, GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { shell } from '../../shell/state'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { filterOptions, searchByOptions } from './customerFilters'
import { createCustomerList } from './customerList'
import { customerFilter, searchBy } from './searchCodes'
import { customers } from './state'

/**
 * Reads the store at the moment of the call, so it gives the names of the current page only, two
 * at most with the page size set below.
 */
const shown = (): string[] => ZORRovo.CustomersStore!.records.map(({ name }) => name)
/**
 * Contact and account share one id, and everybody lives in Chur, so a search by that city finds
 * all of them.
 */
const customer = (id: number, name: string) =>
  ({ cContactId: id, cAccountId: id, cContactTypeId: 1, active: 1, isPrimary: 1, parentId: 0, name, city: 'Chur', state: 'GR' })

beforeEach(async () => {
  setEdition(1)
  await useMemoryDatabase()
  await createDatabase()
  // Comes before the page size is saved, which it would otherwise wipe out again.
  clearSettings()
  await SaveSetting('pagerSize', '2')
  // Bergamot has the highest id but the second name, so a list sorted by id would fail these
  // tests.
  await addRows('cAccount', ['Alpha', 'Beta', 'Gamma', 'Bergamot'].map((name, index) => customer(index + 1, name)))
  Object.assign(customers, { selectedAccount: null, customCustFilter: [], cContactTypeId: contactType.customer })
  shell.callbackfn = null
  ZORRovo.CustomersStore!.clear()
})

/**
 * No way of searching is saved after the reset, so `start()` takes the first one offered.
 */
async function startedList() {
  const model = createCustomerList()
  await model.start()
  return model
}

it('starts with everyone and pages between the first and the last page', async () => {
  const { list, turnPage } = await startedList()
  expect([shown(), list.title, list.count]).toEqual([['Alpha', 'Bergamot'], '1 of 2', 4])
  // Page -1 fails the range check in `turnPage`, so no request is sent and the page stays 0.
  await turnPage(-1)
  expect(list.page).toBe(0)
  await turnPage(1)
  // The count stays 4 although this page has two rows: `run` takes over a count only when it
  // wasn't given the number of pages.
  expect([shown(), list.title, list.count]).toEqual([['Beta', 'Gamma'], '2 of 2', 4])
  // Page 2 would be the third one, and with `totalPages` at 2 the last valid index is 1.
  await turnPage(1)
  expect(list.page).toBe(1)
})

it('keeps its pages while the map searches', async () => {
  const { list, turnPage } = await startedList()
  // Sent past the model, as another screen would do it. Its answer of one page must not replace
  // the two that the list goes on to page through.
  const nearby = await handleRequest('searchContacts', { filterBy: searchBy.nearPoint, filterValue: '47|8', cContactTypeId: contactType.customer })
  expect(nearby.totalPages).toBe(1)
  await turnPage(1)
  expect([shown(), list.title, list.totalPages]).toEqual([['Beta', 'Gamma'], '2 of 2', 2])
})

it('skips a search equal to the last one unless it is asked for', async () => {
  const { chooseSearchBy, enter } = await startedList()
  // Choosing a typed search only empties the box; nothing is searched until text is entered.
  await chooseSearchBy(searchBy.name)
  // Phones' keyboards put a blank behind a word.
  await enter({ text: 'gam ' }, false)
  expect(shown()).toEqual(['Bergamot', 'Gamma'])
  // Sorts before the others and contains "gam", so it shows up as soon as the search really runs
  // again.
  await addRows('cAccount', [customer(9, 'A game')])
  // The blank was trimmed before the first search was remembered, so "gam" equals it and `search`
  // returns without a request.
  await enter({ text: 'gam' }, false)
  expect(shown()).toEqual(['Bergamot', 'Gamma'])
  // `again` is true by default, so this one runs. Three customers match now, which moves Gamma to
  // the second page.
  await enter({ text: 'gam' })
  expect(shown()).toEqual(['A game', 'Bergamot'])
})

it('tells what the list was found by until it shows everybody again', async () => {
  const { list, chooseSearchBy, enter, listAll } = await startedList()
  await chooseSearchBy(searchBy.name)
  await enter({ text: 'gam' })
  expect([shown(), list.held]).toEqual([['Bergamot', 'Gamma'], 'gam'])
  // A search by name with an empty value is not run, so the box is empty while the rows are still
  // those of "gam".
  await enter({ text: '' }, false)
  expect([list.text, list.held]).toEqual(['', 'gam'])
  await listAll()
  expect([shown(), list.held]).toEqual([['Alpha', 'Bergamot'], ''])
  // The list is now found by a city, but `held` stays empty because it keeps typed text only, not
  // what was picked.
  await chooseSearchBy(searchBy.city)
  expect(list.held).toBe('')
})

it('never shows the answer to a search that was overtaken', async () => {
  const { list, enter } = await startedList()
  // Not awaited, so that the second search starts while this one is still under way.
  void enter({ text: 'alp' })
  await enter({ text: 'bet' })
  // One more trip to the database gives a late answer to "alp" the time to arrive before the
  // check.
  await database.getData('SELECT 1')
  expect([shown(), list.count]).toEqual([['Beta'], 1])
})

it('keeps the rows when a search fails', async () => {
  const { enter } = await startedList()
  // Without its table the query fails. `run` touches the store only after the answer has come, so
  // the error reaches the caller and the old rows stay.
  await database.setData('ALTER TABLE cAccount RENAME TO gone')
  await expect(enter({ text: 'alp' })).rejects.toThrow()
  expect(shown()).toEqual(['Alpha', 'Bergamot'])
})

it('searches at once for the city picked first', async () => {
  const { city, list, chooseSearchBy } = await startedList()
  // The cities have to be loaded before the search: until then `city()` is empty, and a search for
  // an empty city is not run.
  await chooseSearchBy(searchBy.city)
  expect([city(), list.count, GetSetting('ddcustfilterby')]).toEqual(['Chur, GR', 4, searchBy.city])
})

it('lists the city on show when a filter brings other cities', async () => {
  await addRows('cAccount', [{ ...customer(9, 'Zeta'), city: 'Arosa', isPrimary: 0 }])
  const { city, chooseSearchBy, chooseFilter } = await startedList()
  // No city is ever entered here, so `city()` is always the first of those loaded, and each change
  // to or from the secondary filter loads others.
  await chooseSearchBy(searchBy.city)
  await chooseFilter(customerFilter.secondary)
  await chooseFilter(customerFilter.off)
  expect([city(), shown()]).toEqual(['Chur, GR', ['Alpha', 'Bergamot']])
  // Moves the user's own four customers and leaves Zeta, number 9, in Arosa. The search must then
  // follow the picker to "Arosa, GR" instead of repeating "Chur, GR".
  await database.setData("UPDATE cAccount SET city = 'Bern' WHERE cAccountId < 9")
  await chooseFilter(customerFilter.secondary)
  expect([city(), shown()]).toEqual(['Arosa, GR', ['Zeta']])
})

it('remembers its filter, but not the custom one', async () => {
  // The fields filled in are not saved with the filter, so a saved custom filter is taken as none.
  await SaveSetting('customerFilter', String(customerFilter.custom))
  const { list, chooseFilter } = await startedList()
  expect(list.filter).toBe(customerFilter.off)
  await chooseFilter(customerFilter.visited)
  expect([shown(), GetSetting('customerFilter')]).toEqual([[], '2'])
})

it('narrows by the fields filled in, and a cancelled form changes nothing', async () => {
  await addRows('cCustomField', [{ cCustomFieldId: 5, cTableId: 1, name: 'Dock', active: 1 }])
  // The value belongs to account 2, which is Beta.
  await addRows('cCustomFieldValue', [{ cCustomFieldValueId: 1, cCustomFieldId: 5, pkId: 2, value: 'North' }])
  const { list, chooseFilter, customFilter } = await startedList()
  // Only opens the form; the filter itself changes on `confirm()`, which is why closing leaves it
  // off.
  await chooseFilter(customerFilter.custom)
  customFilter.close()
  expect(list.filter).toBe(customerFilter.off)
  await chooseFilter(customerFilter.custom)
  customFilter.enter('txt---cCustomField---5', 'North')
  await customFilter.confirm()
  expect([shown(), list.filter]).toEqual([['Beta'], customerFilter.custom])
  await chooseFilter(customerFilter.custom)
  // Empties the open form, but closing it drops that too, so the next opening shows the values
  // confirmed last.
  customFilter.reset()
  customFilter.close()
  await chooseFilter(customerFilter.custom)
  expect(customFilter.form.values).toEqual({ 'txt---cCustomField---5': 'North' })
})

it('searches again when it is shown after a synchronisation or for vendors', async () => {
  const { activate } = await startedList()
  await addRows('cAccount', [customer(9, 'Aaron')])
  // Nothing has changed since the start: same type, no pick, no filter and no refresh due.
  // `activate` returns early and Aaron stays unseen.
  await activate()
  expect(shown()[0]).toBe('Alpha')
  iZOR.RefreshCustList(true)
  await activate()
  expect(shown()[0]).toBe('Aaron')
  // Without a callback `activate` would set the type back to customers before it searches.
  shell.callbackfn = () => {}
  customers.cContactTypeId = contactType.vendor
  await activate()
  expect(shown()).toEqual([])
})

it('begins each pick for another screen with an empty search, and has its own again afterwards', async () => {
  const { list, activate, enter, custListTap } = await startedList()
  await enter({ text: 'gam' })
  // Two rounds, because the second pick must not take "alp" for the list's own search: `own` is
  // filled by the first pick only and kept until no callback is left.
  for (const typed of ['alp', 'bet']) {
    shell.callbackfn = () => {}
    await activate()
    expect([list.text, shown()]).toEqual(['', ['Alpha', 'Bergamot']])
    await enter({ text: typed })
    await custListTap(ZORRovo.CustomersStore!.records[0])
  }
  shell.callbackfn = null
  await activate()
  expect([list.text, shown()]).toEqual(['gam', ['Bergamot', 'Gamma']])
})

it('is not narrowed by the pick that it was first opened for', async () => {
  await SaveSetting('ddcustfilterby', searchBy.name)
  const { list, start, activate, enter } = createCustomerList()
  shell.callbackfn = () => {}
  // `activate` runs first and finds no search to keep, so it remembers the saved way of searching
  // with an empty text. Once the pick is over, that empty search by name lists everyone.
  await Promise.all([activate(), start()])
  expect(shown(), 'nobody has to type to see them').toEqual(['Alpha', 'Bergamot'])
  await enter({ text: 'gam' })
  shell.callbackfn = null
  await activate()
  expect([list.filterBy, list.text, shown()]).toEqual([searchBy.name, '', ['Alpha', 'Bergamot']])
})

it('hands a customer to the screen that asked for one, or several of them', async () => {
  const { activate, custListTap } = await startedList()
  // The first two rows by name, so `beta` holds Bergamot.
  const [alpha, beta] = ZORRovo.CustomersStore!.records
  let picks = 0
  shell.callbackfn = () => picks++
  await custListTap(alpha)
  expect([picks, customers.selectedAccount]).toEqual([1, alpha])

  // Has to come before the next line, since `activate` sets `selectedCustomersFn` to null.
  await activate()
  customers.selectedCustomersFn = () => picks++
  // The second tap on `alpha` takes it out again. All three taps call the function, which makes
  // four picks with the earlier one.
  for (const tapped of [alpha, beta, alpha]) await custListTap(tapped)
  expect([picks, customers.selectedAccount]).toEqual([4, [beta.cAccountId]])
})

it('offers no search by the internal number where it is hidden', async () => {
  await SaveSetting('HidecAccountId', 'true')
  await SaveSetting('EnableRefNumber', 'true')
  expect(searchByOptions().map(({ value }) => value)).toEqual(['0', '5', '2', '3', '4', '47', '6', '7'])
})

/** Without activities nobody knows what a scan lacks; without visits or calls, who waits for one. */
it.each([
  [[2, 3, 5, 6], 'custom zeroSales secondary pending visited off'],
  [[1], 'custom pending visited off'],
  [[4, 7], 'custom off'],
])('editions %j offer the filters that find somebody there: %s', async (editions, filters) => {
  // Turns the codes back into names, so that a failure can be read.
  const names = Object.entries(customerFilter)
  await SaveSetting('ShowCustomScnFilter', 'true')
  for (const edition of editions) {
    setEdition(edition)
    const offered = filterOptions().map(({ filter }) => names.find(([, code]) => code === filter)![0])
    expect(offered.join(' ')).toBe(filters)
  }
})
