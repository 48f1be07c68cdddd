import { createStore } from 'solid-js/store'
import { contactType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isMerchandising } from '../../framework/environment'
import { toggled } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { shell } from '../../shell/state'
import { createRequests } from '../../ui'
import { createCustomerFilter, lastFilter, searchByOptions } from './customerFilters'
import { customerFilter, searchBy } from './searchCodes'
import { showOnMap } from './showOnMap'
import { customers, pickedAccounts } from './state'

/** The value itself while it is among the choices, else the first of them. */
const offered = (value: string, choices: string[]): string => (choices.includes(value) ? value : (choices[0] ?? ''))

/** Towns and states are picked from lists, everything else is typed. */
const isPicked = (filterBy: string): boolean => filterBy === searchBy.city || filterBy === searchBy.state

interface Search {
  filterBy: string
  filterValue: string
}

const everybody: Search = { filterBy: searchBy.all, filterValue: '' }

/** What the customer list does. The found customers are in `CustomersStore`, one page at a time. */
export function createCustomerList() {
  const [list, setList] = createStore({
    filterBy: searchBy.all as string,
    text: '',
    /** The text that the customers on show were found by. The box may be empty by now. */
    held: '',
    city: '',
    state: '',
    filter: customerFilter.off as number,
    page: 0,
    totalPages: 1,
    title: '',
    count: 0,
    /** How many searches there were: with a new one the list starts at its top. */
    searches: 0,
  })
  const { ask } = createRequests()
  let lastSearch: Search | undefined
  /** The list's own search, if there was one, while it picks for another screen: each pick begins with an empty one. */
  let own: { filterBy: string; text: string; search?: Search } | undefined
  let shownType: number = contactType.customer

  async function run(search: Search, page = 0, totalPages?: number): Promise<void> {
    const found = await ask(() => handleRequest('searchContacts', {
      ...search,
      cContactTypeId: customers.cContactTypeId,
      custCurrPage: page,
      custTotalPages: totalPages,
      customerFilter: list.filter,
      customCustFilter: customers.customCustFilter,
    }))
    if (search !== lastSearch) setList('searches', (searches) => searches + 1)
    lastSearch = search
    ZORRovo.CustomersStore!.load(found.records)
    const held = isPicked(search.filterBy) ? '' : search.filterValue
    setList({ page, totalPages: found.totalPages, title: found.title, held })
    if (!totalPages) setList({ count: found.count })
  }

  const readAhead = (): Promise<unknown> =>
    handleRequest('searchContacts', { ...everybody, cContactTypeId: contactType.customer })

  const city = (): string => offered(list.city, ZORRovo.CityStore!.records.map((record) => record.city))
  const state = (): string => offered(list.state, ZORRovo.StateStore!.records.map((record) => record.state))

  /** The last search once more, for the city that the picker shows: its list may have changed. */
  async function repeat(): Promise<void> {
    if (!lastSearch) return
    const isForCity = [list.filterBy, lastSearch.filterBy].every((code) => code === searchBy.city)
    await run(isForCity && city() !== lastSearch.filterValue ? { ...lastSearch, filterValue: city() } : lastSearch)
  }

  /** What the controls say. */
  function asked({ filterBy, text } = list): Search {
    if (filterBy === searchBy.city) return { filterBy, filterValue: city() }
    return { filterBy, filterValue: filterBy === searchBy.state ? state() : text.trim() }
  }

  /** Searches for what the controls say; the same search again only when it is asked for. */
  async function search(again = false): Promise<void> {
    const { filterBy, filterValue } = asked()
    if (filterBy !== searchBy.all) {
      const isLast = filterBy === lastSearch?.filterBy && filterValue === lastSearch.filterValue
      if (!filterValue || (isLast && !again)) return
    }
    await run({ filterBy, filterValue })
  }

  /** What a control holds, and whether it asks for a search even if that is the last one. */
  function enter(value: { text: string } | { city: string } | { state: string }, again = true): Promise<void> {
    setList(value)
    return search(again)
  }

  function listAll(): Promise<void> {
    setList({ text: '' })
    return run({ ...everybody })
  }

  /** The city picker offers the customers of others while those are listed. */
  const loadCities = (): Promise<void> =>
    handleRequest('getCities', { isPrimary: list.filter === customerFilter.secondary ? 0 : 1 })

  let hasPlaces = false

  /** Finding all cities and states takes longer than finding customers: only who searches by them waits for it. */
  async function loadPlaces(): Promise<void> {
    if (hasPlaces) return
    await Promise.all([loadCities(), handleRequest('getStaties', { isPrimary: 1 })])
    hasPlaces = true
  }

  async function chooseSearchBy(filterBy: string): Promise<void> {
    if (filterBy !== list.filterBy) void SaveSetting('ddcustfilterby', filterBy)
    const searchesAtOnce = filterBy === searchBy.all || isPicked(filterBy)
    setList({ filterBy, text: searchesAtOnce ? list.text : '' })
    if (isPicked(filterBy)) await loadPlaces()
    if (searchesAtOnce) await search()
  }

  async function turnPage(step: 1 | -1): Promise<void> {
    const page = list.page + step
    if (lastSearch && page >= 0 && page < list.totalPages) await run(lastSearch, page, list.totalPages)
  }

  async function setFilter(filter: number): Promise<void> {
    const changesCities = (filter === customerFilter.secondary) !== (list.filter === customerFilter.secondary)
    setList({ filter })
    void SaveSetting('customerFilter', filter)
    if (changesCities) await loadCities()
    setList('searches', (searches) => searches + 1)
    await repeat()
  }

  const customFilter = createCustomerFilter(setFilter)

  const usualSearchBy = (): string =>
    offered(GetSetting('ddcustfilterby'), searchByOptions().map(({ value }) => String(value)))

  /** The first time the list is shown. */
  async function start(): Promise<void> {
    setList({ filter: lastFilter() })
    iZOR.RefreshCustList(false)
    if (isMerchandising()) await handleRequest('getActivityGroup')
    await chooseSearchBy(usualSearchBy())
    if (!lastSearch) await listAll()
  }

  /** What the list has to begin with, where it shows something else. */
  function searchToBegin(): Search | undefined {
    if (shell.callbackfn) {
      own ??= { filterBy: lastSearch ? list.filterBy : usualSearchBy(), text: list.text, search: lastSearch }
      setList({ text: '' })
      const isNarrowed = lastSearch?.filterValue || list.page
      return isNarrowed && !isPicked(list.filterBy) ? { ...everybody } : undefined
    }
    if (!own) return undefined
    const { filterBy, text, search = asked({ ...list, ...own }) } = own
    own = undefined
    setList({ filterBy, text })
    return search === lastSearch ? undefined : search
  }

  /** Each time the list is shown. An opener that picks several customers says so right afterwards. */
  async function activate(): Promise<void> {
    customers.selectedCustomersFn = null
    if (!shell.callbackfn) customers.cContactTypeId = contactType.customer
    const changedType = customers.cContactTypeId !== shownType
    shownType = customers.cContactTypeId
    if (changedType) ZORRovo.CustomersStore!.load([])
    const search = searchToBegin()
    if (!changedType && !search && !list.filter && !iZOR.RefreshCustList()) return
    // A synchronisation has filled the picker with the user's own customers' cities.
    if (list.filter === customerFilter.secondary) await loadCities()
    await (search ? run(search) : repeat())
  }

  async function custListTap(customer: Contact): Promise<void> {
    if (customers.selectedCustomersFn) {
      customers.selectedAccount = toggled(pickedAccounts(), customer.cAccountId)
      customers.selectedCustomersFn(customer)
      return
    }
    if (!shell.callbackfn) return showDetails(customer, ZORRovo.CustomersStore!.records)
    customers.selectedAccount = customer
    await shell.callbackfn()
  }

  function showDetails(customer: Contact, among: readonly Contact[]): Promise<void> {
    return openScreen('CustomerDetail', (detail) => {
      const [own, title] = [main().ui.currentCard, Lang.trans('Customers')]
      main().showBackButton(title, () => {
        setList({ text: '' })
        main().switchCards(own, title)
      })
      detail.initCustDetail(customer, among)
      main().switchCards(detail)
    })
  }

  const showMap = (): Promise<void> => showOnMap(ZORRovo.CustomersStore!.records, 'gen_msg_47')

  return {
    list, city, state, customFilter, start, activate, enter, listAll, chooseSearchBy, turnPage,
    chooseFilter: customFilter.choose, custListTap, showMap, readAhead,
  }
}

export type CustomerList = ReturnType<typeof createCustomerList>
