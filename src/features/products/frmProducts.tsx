/*
 * Draws the card of the product list: search controls above, rows in the middle, pager and buttons
 * below. Its parts share the one model that frmProducts makes; they read the search, page and
 * warehouse from it and send what the user does back to its methods. The rows themselves come from
 * ZORRovo.ProductsStore. The card also gives the shell the model's functions for showing, reading
 * ahead and scanning.
 */
import { createMemo, Show, type JSX } from 'solid-js'
import { CustomFilterSheet } from '../customFields/CustomFilterSheet'
import { iZOR } from '../../database/iZOR'
import { isAndroidLocal, isCatalogEnabled } from '../../device/features'
import { device, isMerchandising } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { Badge, Button, List, Page, Pager, runAction, SearchField, SelectBox, startsAtTop, type Card } from '../../ui'
import { FilterButton } from '../../ui/filterButton'
import { swipes } from '../../ui/swipe'
import type { ListedProduct } from './productSearchData'
import { filterOptions, searchByOptions } from './productFilters'
import { followsGroups, groupOf } from './productGroups'
import { openLaminates } from './pictures'
import { createProductList, type ProductList } from './productList'
import { ProductHeading, ProductRow } from './ProductRow'
import './products.css'
import { searchBy } from './searchCodes'

/**
 * Searching by category swaps the text field for a second choice. Both report through model.enter,
 * one with text and the other with a category, while clearing the text calls listAll.
 */
const SearchControls = ({ model }: { model: ProductList }): JSX.Element => (
  <>
    <SelectBox id="ddfilterby" label={Lang.trans('Search')} options={searchByOptions()} value={model.list.filterBy}
      onChange={model.chooseSearchBy} />
    <Show when={model.list.filterBy === searchBy.category} fallback={
      <SearchField id="txtProductFilterBy" label={Lang.trans('Search')} value={model.list.text}
        onSearch={(text, asked) => model.enter({ text }, asked)} onClear={model.listAll} />
    }>
      <SelectBox id="ddcategory" label={Lang.trans('Category')} options={model.categories()} value={model.category()}
        onChange={(category) => model.enter({ category })} />
    </Show>
    <FilterButton id="btnPrFilter" options={filterOptions()} value={model.list.filter} onChoose={model.chooseFilter} />
  </>
)

/** The warehouse whose stock is shown, and the count of it. */
const WarehouseControls = ({ model }: { model: ProductList }): JSX.Element => (
  <>
    <Button id="btnPrWareFilter" icon="inventory" label={`${Lang.label('Warehouse')} ${model.warehouseName()}`}
      onPress={model.pickWarehouse}>
      {device.isPhone ? undefined : model.warehouseName()}
    </Button>
    <Show when={iZOR.keepInventory()}>
      <Button id="btnEditPhyInv" icon={device.isPhone ? 'compose' : undefined} label={Lang.trans('Edit')}
        onPress={model.countStock}>
        {device.isPhone ? undefined : Lang.trans('Edit')}
      </Button>
    </Show>
  </>
)

/**
 * Pages count from 0: of three pages, number 2 is the last, as 2 + 1 >= 3. With no pages at all,
 * page 0 is first and last at once, so there is nowhere to turn. The count waits for a title, and
 * a warehouse puts its own controls in the place of the catalog button.
 */
const BottomBar = ({ model }: { model: ProductList }): JSX.Element => (
  <>
    <span class="beforePager"><Show when={model.list.title}><Badge>{model.list.count}</Badge></Show></span>
    <Pager title={model.list.title} isFirst={model.list.page === 0}
      isLast={model.list.page + 1 >= model.list.totalPages} onTurn={model.turnPage} />
    <span class="afterPager">
      <Show when={!model.stock.warehouse} fallback={<WarehouseControls model={model} />}>
        <Show when={isCatalogEnabled() && !isAndroidLocal()}>
          <Button id="btnbullseyeProd" icon="presentations" label={Lang.trans('Catalog')} onPress={openLaminates} />
        </Show>
      </Show>
    </span>
  </>
)

/** A phone has no room for letters above its groups, and merchandisers look products up. */
const mayGroup = (): boolean => !device.isPhone && !isMerchandising()

function ProductRows({ model }: { model: ProductList }): JSX.Element {
  // A function, so that the markup reads the records anew when they change. The store has to be
  // there before the card is drawn.
  const rows = (): ListedProduct[] => ZORRovo.ProductsStore!.records
  // Kept as a memo because it looks through the rows, and more than one reader would repeat that.
  // Rows that don't follow their groups are listed plainly, since the same heading could otherwise
  // come up several times.
  const hasGroups = createMemo(() => mayGroup() && followsGroups(rows()))
  // While the list has no title the empty text is blank too, so a list still to be filled doesn't
  // claim that nothing was found.
  return (
    <List id="ItemList" isGradual each={rows()} groupOf={hasGroups() ? groupOf : undefined}
      empty={model.list.title && Lang.trans('no_rec_fnd')}>
      {(product) => <ProductRow model={model} product={product} />}
    </List>
  )
}

/**
 * Scrolling back to the top depends on the page and on the number of searches: a new search that
 * stays on page 0 wouldn't be noticed by the page alone. The filter sheet stands outside the
 * element that takes swipes, so a swipe on it doesn't turn the page.
 */
function ProductsView({ model }: { model: ProductList }): JSX.Element {
  return (
    <Page top={<SearchControls model={model} />} bottom={<BottomBar model={model} />}>
      <div ref={startsAtTop(() => [model.list.page, model.list.searches])}
        {...swipes((step) => runAction(() => model.turnPage(step)))}>
        <ProductHeading />
        <ProductRows model={model} />
      </div>
      <CustomFilterSheet filter={model.customFilter} />
    </Page>
  )
}

export function frmProducts(): Card {
  // Made once for each card and shared by the view and the functions below, so what the shell
  // calls acts on the list that the user sees.
  const model = createProductList()
  return {
    id: 'Products', view: () => <ProductsView model={model} />, onShow: model.activate, readAhead: model.readAhead,
    // Hands over the function that takes a scan, without calling it.
    scans: () => model.scanned,
  }
}
