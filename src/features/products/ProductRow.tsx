import { Show, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { isCatalogEnabled } from '../../device/features'
import { isYUT } from '../../framework/environment'
import { getStockNumber } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Badge, Icon, ListRow, PressArea, runAction } from '../../ui'
import { ProductPicture } from './ProductPicture'
import type { ListedProduct } from './productSearchData'
import type { ProductList } from './productList'
import './products.css'

const showsLevels = (): boolean => !isYUT && (iZOR.showReasonCodes() || !iZOR.showInventory())

/** Names the columns of a tablet; on a phone the rows speak for themselves. */
export const ProductHeading = (): JSX.Element => (
  <div class="productRow heading" aria-hidden="true">
    <Show when={isCatalogEnabled()}><span class="picture" /></Show>
    <span class="product">
      <b>{Lang.trans('Product')}</b>
      <span class="code">{Lang.trans('Code')}</span>
      <span class="category">{Lang.trans('Category')}</span>
      <Show when={!isYUT}><span class="price">{Lang.trans('Price')}</span></Show>
    </span>
    <Show when={showsLevels()}><span class="levels" /></Show>
    <Show when={iZOR.showInventory()}><span class="stock">{Lang.trans('In_Stock')}</span></Show>
  </div>
)

interface RowProps {
  model: ProductList
  product: ListedProduct
}

/** A tap on its offer shows the offer, even while products are picked. */
function Product(props: RowProps): JSX.Element {
  const { product } = props
  const showOffer = (event: MouseEvent): void => {
    event.stopPropagation()
    runAction(() => props.model.ItemListTap(product, true))
  }
  return (
    <span class="product">
      <b>{product.name}</b>
      <span class="below">
        <span class="code">{product.code}</span>
        <span class="category">{product.category}</span>
        <Show when={product.inSpecial}>
          <span class="sale" onClick={showOffer}><Badge tone="yellow">{Lang.trans('Special')}</Badge></span>
        </Show>
      </span>
      <Show when={!isYUT}><span class="price">{product.price}</span></Show>
    </span>
  )
}

/**
 * Picture and stock are buttons of their own: while products are picked, they still show what a product is. What a row
 * has beside its name is settled once: it is made for its product, and a list has many.
 */
export function ProductRow(props: RowProps): JSX.Element {
  const { product } = props
  const picture = isCatalogEnabled() && (
    <PressArea class="picture" label={`${Lang.label('syncFile')} ${product.name}`}
      onPress={() => props.model.showPic(product)}>
      <ProductPicture imageName={product.imageName} without={<Icon name="product" />}>
        {(source) => <img src={source()} alt="" />}
      </ProductPicture>
    </PressArea>
  )
  const levels = showsLevels() && (
    <PressArea class="levels" label={`${Lang.label('Price')} ${product.name}`}
      onPress={() => props.model.showPriceLevels(product)}>
      <Icon name="search" size={20} />
    </PressArea>
  )
  const stock = iZOR.showInventory() && (
    <PressArea class="stock" label={`${Lang.label('In_Stock')} ${product.inStock}`}
      onPress={() => props.model.ItemListTap(product, true)}>
      <Badge tone={Number(getStockNumber(String(product.inStock))) > 0 ? 'green' : 'red'}>{product.inStock}</Badge>
    </PressArea>
  )
  return (
    <div class="productRow">
      {picture}
      <ListRow onPress={() => props.model.ItemListTap(product)}><Product {...props} /></ListRow>
      {levels}
      {stock}
    </div>
  )
}
