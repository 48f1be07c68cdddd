/*
 * Shows one product at a time as a large picture, with its facts and a quantity beside it on
 * anything but a phone. The state belongs to the picture viewer model; the components here read it
 * and report steps, taps and typed numbers back. Buttons and swipes take the same way through
 * step, which first gives up the focused field and then moves the model on. Closing does likewise
 * through done. Callers get no more than initCatalog, with which they open the viewer.
 */
import { For, Show, type JSX } from 'solid-js'
import type { Product } from '../../database/models'
import { storedPath } from '../../device/storedFiles'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { openFile } from '../../shell/devices/documentFiles'
import { Button, Icon, PressArea, renderOver, runAction, StepButton } from '../../ui'
import { FullScreen } from '../../ui/FullScreen'
import { swipes } from '../../ui/swipe'
import { NumberCell } from '../orders/lines/NumberCell'
import { ProductPicture } from '../products/ProductPicture'
import './catalog.css'
import { createPictureViewer, type PictureViewer } from './pictureViewer'
import type { ProductCatalog } from './screens'

/** Another tap shows the picture alone, to be zoomed. */
const Picture = (props: { product: Product }): JSX.Element => (
  <ProductPicture
    imageName={(props.product.imageName as string) || null}
    isLarge
    without={<Icon name="product" size={96} />}
  >
    {(source) => (
      <PressArea
        label={String(props.product.name)}
        onPress={() => openFile(storedPath('document', String(props.product.imageName)), String(props.product.name))}
      >
        <img src={source()} alt="" draggable={false} />
      </PressArea>
    )}
  </ProductPicture>
)

/**
 * The sale and the documents are added below the model's own facts, and each of them goes without
 * a heading when there is nothing to show.
 */
const Facts = (props: { model: PictureViewer }): JSX.Element => (
  <dl>
    <For each={props.model.facts()}>
      {({ label, value }) => (
        <div>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      )}
    </For>
    <Show when={props.model.viewer.sale}>
      {(sale) => (
        <div>
          <dt>{Lang.trans('Sale')}</dt>
          <dd class="sale">{sale()}</dd>
        </div>
      )}
    </Show>
    <Show when={props.model.viewer.documents.length}>
      <div>
        <dt>{Lang.trans('Documents')}</dt>
        <dd>
          <For each={props.model.viewer.documents}>
            {({ title, nameFile }) => (
              <Button icon="document" onPress={() => openFile(storedPath('document', nameFile), title)}>
                {title}
              </Button>
            )}
          </For>
        </dd>
      </div>
    </Show>
  </dl>
)

/**
 * The buttons stop at the ends: minus is off at 0, and plus is off when one more would pass the
 * limit, so with a limit of 5 it still works at 4 but not at 5. Both send a difference to tap,
 * while the field sends the whole number to enter.
 */
const QuantityRow = ({ model }: { model: PictureViewer }): JSX.Element => (
  <footer>
    <span>{Lang.trans('Quantity')}</span>
    <StepButton
      by={-1}
      label={`${Lang.trans('Quantity')} −1`}
      disabled={model.quantity() <= 0}
      onPress={() => model.tap(-1)}
    />
    <NumberCell
      id="txtCatalogQty"
      label={Lang.trans('Quantity')}
      text={String(model.quantity())}
      onType={(text) => model.enter(Number(text))}
      onEnter={model.apply}
    />
    <StepButton
      by={1}
      label={`${Lang.trans('Quantity')} +1`}
      disabled={model.quantity() + 1 > model.limit()}
      onPress={() => model.tap(1)}
    />
  </footer>
)

/**
 * A phone has no room for the name and shows the code alone.
 */
const titleOf = ({ code, name }: Product): string =>
  device.isPhone ? `#${String(code)}` : `[${String(code)}] ${String(name)}`

/** A swipe leaves the focus where it is: the next digit would join those of the product before. */
function leaveField(): void {
  // When nothing has the focus this is the page's body, and a pressed button can have it too;
  // neither is an input, so they are left alone.
  const field = document.activeElement
  if (field instanceof HTMLInputElement) field.blur()
}

function PictureViewerView({ model }: { model: PictureViewer }): JSX.Element {
  // The field is left before the model moves on, while the product that the number belongs to is
  // still the current one. In the other order, what was typed could be taken for the next
  // product's.
  function step(by: 1 | -1): Promise<void> {
    leaveField()
    return model.step(by)
  }
  // The same order as in step: the typing ends first, then the model finishes.
  function done(): Promise<void> {
    leaveField()
    return model.done()
  }
  // Governs the quantity as well as the facts: when the info button hides the panel, both are
  // gone.
  const showsPanel = (): boolean => !device.isPhone && model.viewer.showsFacts
  // The keyed Show builds a new Picture whenever the product changes, so nothing of the one before
  // remains in it. The title falls back to an empty text because the screen is also drawn while no
  // product is chosen.
  return (
    <FullScreen
      id="ProductCatalog"
      open={model.viewer.isOpen}
      title={model.product() ? titleOf(model.product()!) : ''}
      onClose={done}
      buttons={
        <>
          <Show when={!device.isPhone}>
            <Button icon="info" label={Lang.trans('Info')} onPress={model.toggleFacts} />
          </Show>
          <Button icon="back" label={Lang.trans('Back')} onPress={() => step(-1)} />
          <Button icon="forward" label={Lang.trans('Next')} onPress={() => step(1)} />
        </>
      }
    >
      <div class="pictureViewer" {...swipes((by) => runAction(() => step(by)))}>
        <div class="productPictureLarge">
          <Show when={model.product()} keyed>
            {(product) => <Picture product={product} />}
          </Show>
        </div>
        <Show when={showsPanel()}>
          <aside>
            <Show when={model.product()}>
              <Facts model={model} />
            </Show>
            <Show when={model.hasQuantity()}>
              <QuantityRow model={model} />
            </Show>
          </aside>
        </Show>
      </div>
    </FullScreen>
  )
}

/**
 * Makes one model and one view that belong together. The view is rendered right away and stays; it
 * appears when the model's isOpen turns true, so call this once and use initCatalog for each
 * opening.
 */
export function frmCatalog(): ProductCatalog {
  const model = createPictureViewer()
  renderOver(() => <PictureViewerView model={model} />)
  return { initCatalog: model.initCatalog }
}
