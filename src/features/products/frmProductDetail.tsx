/*
 * Draws the card of a single product: picture, name, offer or history, and facts, with a pager
 * below. The state lives in the model of createProductDetail; the views read its detail and call
 * its methods. Pager and swipes share one walk, which passes the product reached to
 * updateProductDetail.
 */
import { For, Show, type JSX } from 'solid-js'
import { isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Button, Page, RecordPager, swipesThrough, type Walk } from '../../ui'
import { PictureButton } from './ProductPicture'
import type { ListedProduct } from './productSearchData'
import { createProductDetail, detailRows, type ProductDetail } from './productDetail'
import './products.css'
import type { ProductDetail as ProductDetailCard } from './screens'

/**
 * A value with levels becomes a button that calls showLevel. It is labelled with the level in the
 * model, or with the row's own value while there is none.
 */
const Facts = (props: { product: ListedProduct; model: ProductDetail }): JSX.Element => (
  <dl class="productFacts">
    <For each={detailRows(props.product)}>
      {({ label, value, hasLevels }) => (
        <div>
          <dt>{label}</dt>
          <dd>
            <Show when={hasLevels} fallback={value}>
              <Button onPress={props.model.showLevel}>{props.model.detail.level || value}</Button>
            </Show>
          </dd>
        </div>
      )}
    </For>
  </dl>
)

/**
 * The section between name and facts is there only while detail.more has something to show. The
 * picture calls showPic instead of opening the stored file, which is what PictureButton does by
 * itself.
 */
const About = (props: { product: ListedProduct; model: ProductDetail }): JSX.Element => (
  <div class="stack">
    <PictureButton imageName={props.product.imageName} name={props.product.name} onPress={props.model.showPic} />
    <h2 class="productName">{props.product.name}</h2>
    <Show when={props.model.detail.more}>
      {(more) => (
        <section class="group">
          <h3>{Lang.trans(isYUT ? 'History' : 'Sale')}</h3>
          <p class="rows productOffer" classList={{ table: isYUT }}>{more()}</p>
        </section>
      )}
    </Show>
    <Facts {...props} />
  </div>
)

function ProductDetailView({ model }: { model: ProductDetail }): JSX.Element {
  const { detail } = model
  // A function, so that each call reads the product shown at that moment. An object made once
  // would keep the first product, and a second swipe would start from there again.
  const walk = (): Walk<ListedProduct> =>
    ({ among: detail.among, shown: detail.product, onShow: (product) => model.updateProductDetail(product) })
  return (
    <Page bottom={
      <>
        <span class="beforePager">
          <Show when={detail.canAdd}><Button look="confirm" onPress={model.add}>{Lang.trans('Add')}</Button></Show>
        </span>
        <RecordPager {...walk()} />
        <span class="afterPager" />
      </>
    }>
      <div {...swipesThrough(walk)}>
        <Show when={detail.product}>{(product) => <About product={product()} model={model} />}</Show>
      </div>
    </Page>
  )
}

export function frmProductDetail(): ProductDetailCard {
  const model = createProductDetail()
  // Only detail itself is taken out, not its product: the card's of() has to answer with the
  // product shown when it is asked.
  const { detail, updateProductDetail } = model
  return {
    id: 'ProductDetail', view: () => <ProductDetailView model={model} />, of: () => detail.product, updateProductDetail,
  }
}
