import { createStore } from 'solid-js/store'
import { contactType } from '../../database/accountCodes'
import type { Contact } from '../../database/models'
import { RecordStore } from '../../database/recordStore'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { toggled } from '../../framework/values'
import { createRequests } from '../../ui'
import { createCustomerFilter, filterOptions, lastFilter } from '../customers/customerFilters'
import type { CustomerPage } from '../customers/customerSearchData'
import { customerFilter, searchBy } from '../customers/searchCodes'
import { showOnMap } from '../customers/showOnMap'
import { customers } from '../customers/state'
import { syncFlagOf, type OpenRoute } from './routeManager'
import { moved, newPositions } from './routeOrder'

/** The customer list's filters that make sense among a route's customers. */
export function routeFilters(): ReturnType<typeof filterOptions> {
  const offered: number[] = [customerFilter.custom, customerFilter.pending, customerFilter.visited, customerFilter.off]
  return filterOptions().filter(({ filter }) => offered.includes(filter))
}

/** The customers of one route: to visit them or, in edit mode, to say who they are and in which order. */
export function createRouteListing() {
  const custRouteStore = new RecordStore<Contact>()
  const [listing, setListing] = createStore({
    route: { Id: 0, name: '', sortId: 0, type: 0 } as OpenRoute,
    editActRoute: false,
    filter: customerFilter.off as number,
    page: 0,
    totalPages: 1,
    title: '',
    count: 0,
    /** Accounts marked for removal. */
    selectedActs: [] as number[],
    accountNumber: '',
  })
  const { ask, save } = createRequests()

  const search = (
    custCurrPage: number,
    custTotalPages?: number,
  ): Promise<CustomerPage> => handleRequest('searchContacts', {
    filterBy: searchBy.route,
    filterValue: listing.route.Id,
    cContactTypeId: contactType.customer,
    custCurrPage,
    custTotalPages,
    customerFilter: listing.filter,
    customCustFilter: customers.customCustFilter,
  })

  /** Editing shows the whole route, so that a customer can be dragged anywhere. */
  async function wholeRoute(): Promise<CustomerPage> {
    const first = await search(0)
    const records = [first.records]
    for (let page = 1; page < first.totalPages; page++) records.push((await search(page, first.totalPages)).records)
    return { ...first, records: records.flat() }
  }

  async function show(page = 0, totalPages?: number): Promise<void> {
    const found = await ask(() => (listing.editActRoute ? wholeRoute() : search(page, totalPages)))
    custRouteStore.load(found.records)
    setListing({ page, totalPages: found.totalPages, title: found.title, selectedActs: [] })
    if (!totalPages) setListing({ count: found.count })
  }

  /** A route to show; its card then loads it. */
  function open(route: OpenRoute, editActRoute: boolean): void {
    const filter = editActRoute ? customerFilter.off : lastFilter(routeFilters())
    custRouteStore.clear()
    setListing({ route, editActRoute, filter, page: 0, title: '', accountNumber: '' })
  }

  /** The route as it is listed now, for whoever comes back after another one. */
  function lend(): () => void {
    const { route, editActRoute, filter, page, totalPages, count } = listing
    return () => {
      open(route, editActRoute)
      setListing({ filter, page, totalPages, count })
    }
  }

  async function turnPage(step: 1 | -1): Promise<void> {
    const page = listing.page + step
    if (!listing.editActRoute && page >= 0 && page < listing.totalPages) await show(page, listing.totalPages)
  }

  async function setFilter(filter: number): Promise<void> {
    setListing({ filter })
    void SaveSetting('customerFilter', filter)
    await show()
  }

  const customFilter = createCustomerFilter(setFilter)

  /** Nobody is ordered or added around customers whom a filter hides. */
  async function startEditing(): Promise<void> {
    setListing({ editActRoute: true })
    await setFilter(customerFilter.off)
  }

  /** Each drop is stored at once, so that the order survives whatever comes next. */
  async function drop(customer: Contact, to: number): Promise<void> {
    const before = custRouteStore.records
    // The list was read anew while the finger held the row.
    if (!before.includes(customer)) return
    const after = moved(before, customer, to)
    const cRouteId = listing.route.Id
    custRouteStore.load(after)
    try {
      await save(async () => {
        const members =
          newPositions(await handleRequest('getRouteMembers', { cRouteId }), after.map(({ cAccountId }) => cAccountId))
        await handleRequest('saveRouteXrefSort', { cRouteId, members })
      })
    } catch (failure) {
      custRouteStore.load(before)
      throw failure
    }
  }

  async function add(accountIds: number[]): Promise<void> {
    const { route } = listing
    if (!accountIds.length) return
    await save(() => handleRequest('addRouteXref', { cRouteId: route.Id, accountIds, SyncFlag: syncFlagOf(route) }))
    await show()
  }

  async function addByNumber(): Promise<void> {
    const key = listing.accountNumber.trim()
    if (!key || key === '0') return
    const { cAccountId } = await ask(() => handleRequest('getCustomerById', { key, active: 1, isSearch: true }))
    setListing({ accountNumber: '' })
    await add([cAccountId])
  }

  const mark = ({ cAccountId }: Contact): void => setListing('selectedActs', (marked) => toggled(marked, cAccountId))

  async function removeMarked(): Promise<void> {
    await save(() => handleRequest('deleteRouteXref', {
      cRouteId: listing.route.Id, accountIds: [...listing.selectedActs],
    }))
    await show()
  }

  const showMap = (): Promise<void> => showOnMap(custRouteStore.records, 'gen_msg_67')

  return {
    custRouteStore, listing, customFilter, open, lend, turnPage, chooseFilter: customFilter.choose, startEditing, drop,
    add, addByNumber, mark, removeMarked, showMap,
    /** Whoever comes back from a customer finds the page again. */
    activate: (): Promise<void> => show(listing.page, listing.page ? listing.totalPages : undefined),
    enterNumber: (accountNumber: string): void => setListing({ accountNumber }),
  }
}

export type RouteListingModel = ReturnType<typeof createRouteListing>
