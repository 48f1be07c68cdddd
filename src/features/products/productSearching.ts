import { createStore } from 'solid-js/store'
import { createCustomFilter, lastFilterOf } from '../customFields/customFilter'
import { fieldsOf } from '../customFields/fieldCodes'
import { GetSetting, SaveSetting } from '../../database/settings'
import { playScan } from '../../device/sounds'
import { handleRequest } from '../../framework/commands'
import { ZORRovo } from '../../framework/zorRovo'
import { shell } from '../../shell/state'
import { createRequests } from '../../ui'
import { filterOptions, searchByOptions } from './productFilters'
import type { ProductSearch } from './productRequest'
import { productFilter, searchBy } from './searchCodes'
import { products } from './state'

interface Search {
  filterBy: string
  filterValue: string
  /** How the same is looked for where this finds nothing. */
  otherwise?: string
}

const everything = (): Search => ({ filterBy: searchBy.all, filterValue: '' })

/** Whose prices and which stock the list is to show. */
function place(): Partial<ProductSearch> {
  const document = shell.callbackfn ? products.documentInHand() : undefined
  return { ...document, itemInvFlt: products.itemInvFlt }
}

const storedSearchBy = (): string =>
  searchByOptions().some(({ value }) => value === GetSetting('ddfilterby')) ? GetSetting('ddfilterby') : searchBy.all

/** How the user looks for what they type, unless something was scanned. */
function usualSearchBy(): string {
  const stored = storedSearchBy()
  return stored === searchBy.category ? searchBy.all : stored
}

const runsAtOnce = (filterBy: string): boolean => filterBy === searchBy.all || filterBy === searchBy.category

/** Fills `ProductsStore` with what the controls of the product list ask for, one page at a time. */
export function createProductSearching() {
  const [list, setList] = createStore({
    filterBy: searchBy.all as string,
    text: '',
    category: '',
    filter: productFilter.off as number,
    page: 0,
    totalPages: 1,
    title: '',
    count: 0,
    /** How many searches there were: with a new one the list starts at its top. */
    searches: 0,
  })
  const { ask } = createRequests()
  let lastSearch: Search | undefined
  let shownPlace = ''

  async function run(search: Search, page = 0, totalPages?: number): Promise<void> {
    const asked = place()
    const { filterBy, filterValue, otherwise = filterBy } = search
    const found = await ask(() => handleRequest('searchProducts', {
      filterBy, filterValue, ...asked, itemCurrPage: page, itemTotalPages: totalPages, prodFilter: list.filter,
      customPrFilter: products.customPrFilter,
    }))
    // Products went while their last page was on show.
    if (page >= found.itemTotalPages) return run(search)
    if (!found.records.length && otherwise !== filterBy) return run({ filterBy: otherwise, filterValue })
    if (search !== lastSearch) setList('searches', (searches) => searches + 1)
    lastSearch = search
    shownPlace = JSON.stringify(asked)
    ZORRovo.ProductsStore!.load(found.records)
    setList({ page, totalPages: found.itemTotalPages, title: found.title })
    if (!totalPages) setList({ count: found.count })
  }

  const readAhead = (): Promise<unknown> => handleRequest('searchProducts', { ...everything(), ...place() })

  const categories = () =>
    ZORRovo.CategoryStore!.records.map(({ cItemGroupId, name }) => ({ value: String(cItemGroupId), label: name }))
  const category = (): string =>
    categories().find(({ value }) => value === list.category)?.value ?? categories()[0]?.value ?? ''

  /** Searches for what the controls say; the same search again only when it is asked for. */
  async function search(again = false): Promise<void> {
    const { filterBy } = list
    // Phones put a blank behind a word that they complete; no code has one.
    const filterValue = filterBy === searchBy.category ? category() : list.text.trim()
    if (filterBy !== searchBy.all) {
      const isLast = filterBy === lastSearch?.filterBy && filterValue === lastSearch.filterValue
      if (!filterValue || (isLast && !again)) return
    }
    // Digits behind a scan may be the next barcode, or an article's number.
    await run({ filterBy, filterValue, otherwise: filterBy === searchBy.upc ? usualSearchBy() : undefined })
  }

  /** No barcode has letters: whoever types a name behind a scan looks for it as usual. */
  function leaveScan(text: string): void {
    if (list.filterBy === searchBy.upc && /\p{L}/u.test(text)) setList({ filterBy: usualSearchBy() })
  }

  /** What a control holds, and whether it asks for a search even if that is the last one. */
  async function enter(value: { text: string } | { category: string }, again = false): Promise<void> {
    if ('text' in value) leaveScan(value.text)
    setList(value)
    await search(again)
    // A slow scanner types its barcode as a person would.
    const isBarcode = again && 'text' in value && list.filterBy !== searchBy.upc && /^\d{8,14}$/.test(value.text)
    if (isBarcode && ZORRovo.ProductsStore!.count === 0) await scanned(value.text)
  }

  function listAll(): Promise<void> {
    setList({ text: '' })
    return run(everything())
  }

  async function chooseSearchBy(filterBy: string): Promise<void> {
    if (filterBy !== list.filterBy) void SaveSetting('ddfilterby', filterBy)
    setList({ filterBy })
    if (runsAtOnce(filterBy)) await search()
  }

  async function turnPage(step: 1 | -1): Promise<void> {
    const page = list.page + step
    if (lastSearch && page >= 0 && page < list.totalPages) await run(lastSearch, page, list.totalPages)
  }

  /** The last search, from its top. */
  const repeat = (): Promise<void> => (lastSearch ? run({ ...lastSearch }) : search(true))

  async function setFilter(filter: number): Promise<void> {
    setList({ filter })
    void SaveSetting('productFilter', filter)
    await repeat()
  }

  const customFilter = createCustomFilter({
    cTableId: fieldsOf.items,
    code: productFilter.custom,
    current: () => products.customPrFilter,
    keep: (chosen) => { products.customPrFilter = chosen },
    setFilter,
  })

  /** Finds the product with this barcode, whatever the controls say. */
  async function scanned(code: string): Promise<void> {
    setList({ filterBy: searchBy.upc, text: code })
    await run({ filterBy: searchBy.upc, filterValue: code.trim() })
    playScan(ZORRovo.ProductsStore!.count === 0)
  }

  /** Only such a search needs the categories first. */
  const isByCategory = (): boolean => (lastSearch ? list.filterBy : storedSearchBy()) === searchBy.category

  async function start(): Promise<void> {
    setList({
      filter: lastFilterOf('productFilter', filterOptions(), productFilter.custom), filterBy: storedSearchBy(),
    })
    // An empty screen would tell nobody that it waits for a name or a code.
    await (runsAtOnce(list.filterBy) ? search() : run(everything()))
  }

  /** Whoever picks another product looks for another name, and searches as usual after a scan. */
  function startAfresh(): void {
    if (!lastSearch) return
    const filterBy = storedSearchBy()
    setList({ filterBy, text: '', page: 0, searches: list.searches + 1 })
    lastSearch = filterBy === searchBy.category ? { filterBy, filterValue: category() } : everything()
  }

  /** Prices, stock and products may have changed since the list was shown, and so may have the customer. */
  async function refresh(): Promise<void> {
    if (!lastSearch) return start()
    const isElsewhere = JSON.stringify(place()) !== shownPlace
    if (isElsewhere) ZORRovo.ProductsStore!.clear()
    await run(lastSearch, isElsewhere ? 0 : list.page)
  }

  return {
    list, categories, category, customFilter, enter, listAll, chooseSearchBy, turnPage,
    chooseFilter: customFilter.choose, scanned, startAfresh, refresh, repeat, isByCategory, readAhead,
  }
}
