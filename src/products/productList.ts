import { createStore } from 'solid-js/store'
import { createCustomFilter } from '../customFields/customFilter'
import { documentType } from '../database/documentCodes'
import { iZOR } from '../database/iZOR'
import { GetSetting, SaveSetting } from '../database/settings'
import { scanner } from '../device/scanner'
import { playScan, playTock } from '../device/sounds'
import { handleRequest } from '../framework/commands'
import { load, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { shell } from '../shell/state'
import { createRequests, popUpOptionsShow } from '../ui'
import type { ListedProduct } from './productDataResult'
import { filterOptions, searchByOptions } from './productFilters'
import type { ProductSearch } from './productRequest'
import { productFilter, searchBy } from './searchCodes'
import { products } from './state'

interface Search {
  filterBy: string
  filterValue: string
}

/** Whose prices and which stock the list is to show. */
function place(): Partial<ProductSearch> {
  const document = shell.callbackfn ? products.documentInHand() : undefined
  return { ...document, itemInvFlt: products.itemInvFlt }
}

/** The letter that a product stands under in a list with groups. */
export function groupOf({ category, code, name }: ListedProduct): string {
  const order = iZOR.getOrderPrintSortField()
  const sortedBy = order.includes('itemGroup') ? category : order.includes('code') ? code : name
  return sortedBy.slice(0, 1).toUpperCase()
}

/** Letters help only where the products follow them; a company may have an order of its own. */
export const followsGroups = (listed: ListedProduct[]): boolean =>
  listed.every((product, index) => index === 0 || groupOf(listed[index - 1]) <= groupOf(product))

/** What the product list does. The found products are in `ProductsStore`, one page at a time. */
export function createProductList() {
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
    /** The warehouse whose stock is shown, 0 for none. */
    warehouse: 0,
    warehouses: [] as { Id: number; name: string }[],
  })
  const { ask } = createRequests()
  let lastSearch: Search | undefined
  let shownPlace = ''
  let isStarted = false

  async function run(search: Search, page = 0, totalPages?: number): Promise<void> {
    const asked = place()
    const found = await ask(() => handleRequest('searchProducts', {
      ...search, ...asked, itemCurrPage: page, itemTotalPages: totalPages, prodFilter: list.filter, customPrFilter: products.customPrFilter,
    }))
    // Products went while their last page was on show.
    if (page >= found.itemTotalPages) return run(search)
    if (search !== lastSearch) setList('searches', (searches) => searches + 1)
    lastSearch = search
    shownPlace = JSON.stringify(asked)
    ZORRovo.ProductsStore!.load(found.records)
    setList({ page, totalPages: found.itemTotalPages, title: found.title })
    if (!totalPages) setList({ count: found.count })
  }

  const categories = () => ZORRovo.CategoryStore!.records.map(({ cItemGroupId, name }) => ({ value: String(cItemGroupId), label: name }))
  const category = (): string => categories().find(({ value }) => value === list.category)?.value ?? categories()[0]?.value ?? ''

  /** Searches for what the controls say; the same search again only when it is asked for. */
  async function search(again = false): Promise<void> {
    const { filterBy } = list
    const filterValue = filterBy === searchBy.category ? category() : list.text
    if (filterBy !== searchBy.all) {
      const isLast = filterBy === lastSearch?.filterBy && filterValue === lastSearch.filterValue
      if (!filterValue || (isLast && !again)) return
    }
    await run({ filterBy, filterValue })
  }

  /** What a control holds, and whether it asks for a search even if that is the last one. */
  function enter(value: { text: string } | { category: string }, again = false): Promise<void> {
    setList(value)
    return search(again)
  }

  async function chooseSearchBy(filterBy: string): Promise<void> {
    if (filterBy !== list.filterBy) void SaveSetting('ddfilterby', filterBy)
    setList({ filterBy })
    if (filterBy === searchBy.all || filterBy === searchBy.category) await search()
  }

  async function turnPage(step: 1 | -1): Promise<void> {
    const page = list.page + step
    if (lastSearch && page >= 0 && page < list.totalPages) await run(lastSearch, page, list.totalPages)
  }

  const repeat = (): Promise<void> => (lastSearch ? run(lastSearch) : search(true))

  async function setFilter(filter: number): Promise<void> {
    setList({ filter })
    void SaveSetting('productFilter', filter)
    await repeat()
  }

  const customFilter = createCustomFilter({
    cTableId: 3,
    code: productFilter.custom,
    current: () => products.customPrFilter,
    keep: (chosen) => { products.customPrFilter = chosen },
    setFilter,
  })

  /** Finds the product with this barcode, whatever the controls say. */
  async function scanned(code: string): Promise<void> {
    setList({ filterBy: searchBy.upc, text: code })
    await search(true)
    playScan(ZORRovo.ProductsStore!.count === 0)
  }

  async function start(): Promise<void> {
    isStarted = true
    const stored = Number(GetSetting('productFilter'))
    // The fields of a custom filter don't outlive the app, so it would promise what it doesn't do.
    const isOffered = stored !== productFilter.custom && filterOptions().some(({ filter }) => filter === stored)
    const filterBy = GetSetting('ddfilterby')
    setList({
      filter: isOffered ? stored : productFilter.off,
      filterBy: searchByOptions().some(({ value }) => value === filterBy) ? filterBy : searchBy.all,
    })
    if (list.filterBy === searchBy.all || list.filterBy === searchBy.category) await search()
  }

  /** Each time the list is shown: prices, stock and products may have changed since. */
  async function activate(): Promise<void> {
    const warehouse = products.openWarehouseId
    products.openWarehouseId = 0
    if (!shell.callbackfn) products.itemInvFlt = warehouse
    setList({ warehouse })
    scanner?.isOn(undefined, scanned)
    scanner?.show()
    if (warehouse) setList({ warehouses: await handleRequest('getWarehouse', {}) })
    await handleRequest('getItemGroup')
    if (!isStarted) return start()
    const isElsewhere = JSON.stringify(place()) !== shownPlace
    if (isElsewhere) ZORRovo.ProductsStore!.clear()
    if (lastSearch) await run(lastSearch, isElsewhere ? 0 : list.page)
  }

  const deactivate = (): void => scanner?.hide()

  const warehouseName = (): string => list.warehouses.find(({ Id }) => Id === list.warehouse)?.name ?? ''

  async function pickWarehouse(): Promise<void> {
    const chosen = await popUpOptionsShow(list.warehouses, list.warehouse)
    if (!chosen) return
    products.itemInvFlt = chosen.Id
    setList({ warehouse: chosen.Id })
    ZORRovo.ProductsStore!.clear()
    await repeat()
  }

  /** Adds the way back to this list, and to the warehouse that it shows. */
  function leadBack(guard?: () => boolean): void {
    const { Main, Products } = ZORRovo
    const title = Main!.getTitle()
    const { warehouse } = list
    Main!.showBackButton(Lang.trans('Products'), () => {
      products.openWarehouseId = warehouse
      Main!.switchCards(Products, title)
    }, guard)
  }

  /** A count of the warehouse starts with what its ledger says. */
  async function countStock(): Promise<void> {
    const { initOrder, mayLeave } = await load('Order')
    const { warehouse } = list
    leadBack(mayLeave)
    await initOrder(0, documentType.physicalCount, 0, warehouse)
  }

  /** The next product that is picked has another name. */
  function startAfresh(): void {
    setList({ text: '', page: 0 })
    if (list.filterBy === searchBy.all) lastSearch = { filterBy: searchBy.all, filterValue: '' }
  }

  /** `forDetails` looks at a product that would else be picked. */
  async function ItemListTap(index: number, forDetails = false): Promise<void> {
    playTock()
    const product = ZORRovo.ProductsStore!.records[index]
    products.lpIndex = index
    if (shell.callbackfn && !forDetails) {
      startAfresh()
      return void (await shell.callbackfn(product))
    }
    const { warehouse } = list
    const card = await load(warehouse ? 'ProductInventory' : 'ProductDetail')
    leadBack()
    ZORRovo.Main!.switchCards(card, `#${product.code}`)
    if (warehouse) await ZORRovo.ProductInventory!.updateProductInventoryDetail(product, warehouse)
  }

  return {
    list, categories, category, customFilter, enter, chooseSearchBy, turnPage, chooseFilter: customFilter.choose, activate, deactivate, warehouseName, pickWarehouse,
    countStock, scanned, ItemListTap,
  }
}

export type ProductList = ReturnType<typeof createProductList>
