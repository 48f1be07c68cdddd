/*
 * Shows a single product in full and turns to its neighbours by button or swipe. The card's one
 * model holds the product on show: showing the card updates it, a turn moves it on, and the page
 * redraws from its detail. Price levels are loaded only when their button is pressed.
 */
import { createEffect, For, on, Show, type JSX } from 'solid-js'
import { iZOR } from '../database/iZOR'
import { getDocPath } from '../device/documents'
import { displayFile } from '../device/files'
import { isYUT } from '../framework/environment'
import { load } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { Button, Page, runAction, type Card } from '../ui'
import { swipes } from '../ui/swipe'
import { createProductDetail, detailRows, type ProductDetail } from './productDetail'
import type { ListedProduct } from './productDataResult'
import { ProductPicture } from './ProductPicture'
import './products.css'

/**
 * Draws nothing where no picture is stored, as no substitute is passed. The image may be the small
 * version, but a tap opens the file under imageName itself.
 */
const Picture = (props: { product: ListedProduct }): JSX.Element => (
  <ProductPicture imageName={props.product.imageName}>
    {(source) => (
      <button type="button" class="productPicture" aria-label={props.product.name}
        onClick={() => runAction(() => displayFile(getDocPath() + props.product.imageName))}>
        <img src={source()} alt="" />
      </button>
    )}
  </ProductPicture>
)

/**
 * An empty text in more hides its whole section, heading included.
 */
const Facts = (props: { product: ListedProduct; more: string }): JSX.Element => (
  <div class="stack">
    <Picture product={props.product} />
    <h2 class="productName">{props.product.name}</h2>
    <Show when={props.more}>
      <section class="group">
        <h3>{Lang.trans(isYUT ? 'History' : 'Sale')}</h3>
        <p class="rows productOffer" classList={{ table: isYUT }}>{props.more}</p>
      </section>
    </Show>
    <dl class="productFacts">
      <For each={detailRows(props.product)}>{({ label, value }) => <div><dt>{label}</dt><dd>{value}</dd></div>}</For>
    </dl>
    <Show when={iZOR.showPriceLevels() && !isYUT}>
      <Button id="btnPriceLevels" onPress={async () => (await load('PriceLevels')).getPriceLevels(props.product.cItemId)}>{Lang.trans('Price')}</Button>
    </Show>
  </div>
)

function ProductDetailView({ model }: { model: ProductDetail }): JSX.Element {
  // Only detail itself is taken out. Its fields are read in the markup, so that a turn reaches the
  // page; copied here, they would stay at their first values.
  const { detail } = model
  const turn = (step: 1 | -1): void => runAction(() => model.turn(step))
  // The ref runs before the element is in the page, so the parent that scrolls is looked up later,
  // inside the effect.
  const startAtTop = (element: HTMLElement): void =>
    createEffect(on(() => detail.product, () => element.parentElement?.scrollTo({ top: 0 })))
  return (
    <Page bottom={
      <>
        <span class="beforePager"><Show when={detail.canAdd}><Button look="confirm" onPress={model.add}>{Lang.trans('Add')}</Button></Show></span>
        <Button icon="back" label={Lang.trans('Back')} onPress={() => turn(-1)} />
        <Button icon="forward" label={Lang.trans('Next')} onPress={() => turn(1)} />
        <span class="afterPager" />
      </>
    }>
      <div ref={startAtTop} {...swipes(turn)}>
        <Show when={detail.product}>{(product) => <Facts product={product()} more={detail.more} />}</Show>
      </div>
    </Page>
  )
}

export function frmProductDetail(): Card {
  const model = createProductDetail()
  return { id: 'ProductDetail', view: () => <ProductDetailView model={model} />, onShow: model.updateProductDetail }
}
