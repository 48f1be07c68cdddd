/*
 * Lays out the product list: search controls above, rows in the middle, pager and warehouse
 * buttons below. The controls hand what was typed or chosen to the model, which searches and fills
 * ProductsStore; the rows are then read back from that store, one page at a time. A tap passes on
 * only the row's index, which ItemListTap looks up in the same store, so the rows must be drawn in
 * the order of its records. The model is activated when the card is shown and deactivated when it
 * is hidden.
 */
import { createEffect, createMemo, on, Show, type JSX } from 'solid-js'
import { CustomFilterSheet } from '../customFields/CustomFilterSheet'
import { iZOR } from '../database/iZOR'
import { bGetSetting } from '../database/settings'
import { getDocPath } from '../device/documents'
import { isAndroidLocal, isCatalogEnabled } from '../device/features'
import { displayFile } from '../device/files'
import { device, isMerchandising, isYUT } from '../framework/environment'
import { getStockNumber } from '../framework/values'
import { ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { tellNotYet } from '../shell/homeMenu'
import { Badge, Button, Icon, List, ListRow, Page, Pager, runAction, SearchField, SelectBox, type Card } from '../ui'
import { FilterButton } from '../ui/filterButton'
import { swipes } from '../ui/swipe'
import type { ListedProduct } from './productDataResult'
import { filterOptions, searchByOptions } from './productFilters'
import { createProductList, followsGroups, groupOf, type ProductList } from './productList'
import { ProductPicture } from './ProductPicture'
import './products.css'
import { searchBy } from './searchCodes'

/**
 * Heading and rows both ask this, so that the stock column is there in both or in neither.
 */
const showsStock = (): boolean => bGetSetting('ShowInventory') || isYUT

function Product({ product }: { product: ListedProduct }): JSX.Element {
  return (
    <span class="product">
      <b>{product.name}</b>
      <span class="code">{product.code}</span>
      <span class="category">{product.category}</span>
      <Show when={product.inSpecial}><span class="sale"><Badge tone="yellow">{Lang.trans('Sale')}</Badge></span></Show>
      <Show when={!isYUT}><span class="price">{product.price}</span></Show>
    </span>
  )
}

/** Names the columns of a tablet; on a phone the rows speak for themselves. */
const Heading = (): JSX.Element => (
  <div class="productRow heading" aria-hidden="true">
    <Show when={isCatalogEnabled()}><span class="picture" /></Show>
    <span class="product">
      <b>{Lang.trans('Product')}</b>
      <span class="code">{Lang.trans('Code')}</span>
      <span class="category">{Lang.trans('Category')}</span>
      <Show when={!isYUT}><span class="price">{Lang.trans('Price')}</span></Show>
    </span>
    <Show when={showsStock()}><span class="stock">{Lang.trans('In_Stock')}</span></Show>
  </div>
)

/** Picture and stock are buttons of their own: while products are picked, they still show what a product is. */
function ProductRow(props: { model: ProductList; product: ListedProduct; index: number }): JSX.Element {
  // The index is left on props and read at the tap, so that it is the row's position at that
  // moment.
  const { product } = props
  const showPicture = async (): Promise<void> => {
    // If displayFile reports that it showed nothing, the tap opens the product's details instead.
    // The true asks for details, so that the product isn't picked by a tap on its picture.
    if (!(await displayFile(product.imageName ? getDocPath() + product.imageName : ''))) await props.model.ItemListTap(props.index, true)
  }
  // The badge is green only for a stock above 0. Text that yields no number becomes NaN, which
  // isn't above 0 either, so it turns red.
  return (
    <div class="productRow">
      <Show when={isCatalogEnabled()}>
        <button type="button" class="picture" aria-label={`${Lang.trans('syncFile')}: ${product.name}`} onClick={() => runAction(showPicture)}>
          <ProductPicture imageName={product.imageName} without={<Icon name="product" />}>{(source) => <img src={source()} alt="" />}</ProductPicture>
        </button>
      </Show>
      <ListRow onPress={() => props.model.ItemListTap(props.index)}><Product product={product} /></ListRow>
      <Show when={showsStock()}>
        <button type="button" class="stock" aria-label={`${Lang.trans('In_Stock')}: ${product.inStock}`}
          onClick={() => runAction(() => props.model.ItemListTap(props.index, true))}>
          <Badge tone={Number(getStockNumber(String(product.inStock))) > 0 ? 'green' : 'red'}>{product.inStock}</Badge>
        </button>
      </Show>
    </div>
  )
}

/**
 * Searching by category swaps the text field for a list of categories. The asked flag of the text
 * field lets the same search run again; without it, enter skips a search equal to the last one. A
 * category is passed without the flag, so choosing the same one twice searches once.
 */
const SearchControls = ({ model }: { model: ProductList }): JSX.Element => (
  <>
    <SelectBox id="ddfilterby" label={Lang.trans('Search')} options={searchByOptions()} value={model.list.filterBy}
      onChange={model.chooseSearchBy} />
    <Show when={model.list.filterBy === searchBy.category} fallback={
      <SearchField id="txtProductFilterBy" label={Lang.trans('Search')} value={model.list.text}
        onSearch={(text, asked) => model.enter({ text }, asked)} />
    }>
      <SelectBox id="ddcategory" label={Lang.trans('Category')} options={model.categories()} value={model.category()}
        onChange={(category) => model.enter({ category })} />
    </Show>
  </>
)

/** A phone has no room for letters above its groups, and merchandisers look products up. */
const mayGroup = (): boolean => !device.isPhone && !isMerchandising()

function ProductsView({ model }: { model: ProductList }): JSX.Element {
  const { list } = model
  // Swipes don't know where the list ends, but turnPage does: on page 0 a step of -1 gives -1,
  // which is out of range, so nothing is searched.
  const turn = (step: 1 | -1): void => runAction(() => model.turnPage(step))
  // A function and not a constant, so that each read gets the records of the page now loaded. The
  // store has to exist before the view is drawn.
  const rows = (): ListedProduct[] => ZORRovo.ProductsStore!.records
  // Watches both values, because a new search made on page 0 leaves the page number as it was.
  // Coming back to the list repeats the last search on the same page, which changes neither, so
  // the scroll position isn't reset.
  const startAtTop = (element: HTMLElement): void =>
    createEffect(on(() => [list.page, list.searches], () => element.parentElement?.scrollTo({ top: 0 })))
  // Kept as a memo, since the check walks through the whole page of products and each row asks for
  // its result. One product out of order drops all letters: A, C, B gets none.
  const hasGroups = createMemo(() => mayGroup() && followsGroups(rows()))
  // The first row of a page gets its letter even if the page before ended in the same group.
  // Groups A, A, B put headings above rows 0 and 2.
  const startsGroup = (index: number): boolean => index === 0 || groupOf(rows()[index]) !== groupOf(rows()[index - 1])
  // The title is empty until a search has answered, which holds back the count and the message
  // about no records until then. Pages count from 0, so page 2 of 3 is the last, as 2 + 1 reaches
  // 3. The catalog button shows only where no warehouse is chosen, and the one for counting stock
  // only where one is.
  return (
    <Page
      top={
        <>
          <SearchControls model={model} />
          <FilterButton id="btnPrFilter" options={filterOptions()} value={list.filter} onChoose={model.chooseFilter} />
        </>
      }
      bottom={
        <>
          <span class="beforePager"><Show when={list.title}><Badge>{list.count}</Badge></Show></span>
          <Pager title={list.title} isFirst={list.page === 0} isLast={list.page + 1 >= list.totalPages} onTurn={turn} />
          <span class="afterPager">
            <Show when={list.warehouse} fallback={
              <Show when={isCatalogEnabled() && !isAndroidLocal()}>
                <Button id="btnbullseyeProd" icon="presentations" label={Lang.trans('Catalog')}
                  onPress={() => tellNotYet(Lang.trans('Catalog'))} />
              </Show>
            }>
              <Button id="btnPrWareFilter" icon="inventory" label={`${Lang.trans('Warehouse')}: ${model.warehouseName()}`}
                onPress={model.pickWarehouse}>
                {device.isPhone ? undefined : model.warehouseName()}
              </Button>
              <Show when={iZOR.keepInventory()}>
                <Button id="btnEditPhyInv" onPress={model.countStock}>{Lang.trans('Edit')}</Button>
              </Show>
            </Show>
          </span>
        </>
      }>
      <div ref={startAtTop} {...swipes(turn)}>
        <Heading />
        <List id="ItemList" each={rows()} empty={list.title && Lang.trans('no_rec_fnd')}>
          {(product, index) => (
            <>
              <Show when={hasGroups() && startsGroup(index())}><h3 class="productGroup">{groupOf(product)}</h3></Show>
              <ProductRow model={model} product={product} index={index()} />
            </>
          )}
        </List>
      </div>
      <CustomFilterSheet filter={model.customFilter} />
    </Page>
  )
}

export function frmProducts(): Card {
  // Made with the card and not inside view, so that search, page and filter outlast a redrawn
  // view; activate relies on them to repeat the last search.
  const model = createProductList()
  return { id: 'Products', view: () => <ProductsView model={model} />, onShow: model.activate, onHide: model.deactivate }
}
