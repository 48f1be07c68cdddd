/*
 * Shows the catalog as sheets of product tiles, to look through, to order from or to scan with.
 * The laminates model holds the current sheet, the filter and the use; the components draw these
 * and send presses back to it. The sheet measures itself and works out from its width how many
 * tiles go side by side, so no tile is drawn before the first measurement. Pictures are put off
 * until their tile comes near the screen.
 */
import { createEffect, createMemo, createSignal, For, on, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { device, isBOJ, isMerchandising, isQEL } from '../../framework/environment'
import { load } from '../../framework/zorRovo'
import { Lang, withColon } from '../../lang/lang'
import { Badge, Button, Icon, PressArea, renderOver } from '../../ui'
import { FullScreen } from '../../ui/FullScreen'
import { nearScreen } from '../../ui/nearScreen'
import { FileButtons } from '../files/FileButtons'
import { ProductPicture } from '../products/ProductPicture'
import { laminateFilter, type Tile } from './laminateData'
import { createLaminates, type Laminates } from './laminates'
import './laminates.css'
import type { ItemLaminates } from './screens'
import { tileLayout } from './tileLayout'
import { tileTexts } from './tileTexts'

/**
 * Merchandising shows the product's place on the sheet instead of its rating and sale mark; the
 * mark for new products appears either way. A rating of 0 or an empty one shows no badge.
 */
const Corner = (props: { tile: Tile; showsRating: boolean }): JSX.Element => (
  <span class="corner">
    <Show
      when={isMerchandising()}
      fallback={
        <>
          <Show when={props.showsRating && props.tile.rating}>{(rating) => <Badge>{rating()}</Badge>}</Show>
          <Show when={props.tile.inSpecial === 1}>
            <Badge tone="yellow">{Lang.trans('Sale')}</Badge>
          </Show>
        </>
      }
    >
      <b class="place">{props.tile.pos}</b>
    </Show>
    <Show when={props.tile.isNew === 1}>
      <Badge tone="green">{Lang.trans('New')}</Badge>
    </Show>
  </span>
)

/** A tap on the picture shows it large, one on the badge takes one more. */
function TileView(props: { model: Laminates; tile: Tile }): JSX.Element {
  // Reading the tile once is enough: For makes a new view for a tile object that is new to the
  // list, so this one keeps its tile for life.
  const { model, tile } = props
  // Kept a function so that the texts follow when the settings in shows change.
  const texts = () => tileTexts(tile, model.screen.shows)
  // The badge can stand for a status or a count, and its spoken name has to say which.
  const badgeName = (): string =>
    (model.showsStatus() ? Lang.trans('Status') : `${Lang.trans('Quantity')} +1`)
  let place!: HTMLLIElement
  // Given a function because place is not assigned until the element is created. The memo below
  // builds on its own last value: once that is true, isNear is no longer consulted, so a picture
  // that was scrolled away is not taken out.
  const isNear = nearScreen(() => place)
  /** Pictures come as they are needed, and stay. */
  const showsPicture = createMemo((shown: boolean) => shown || isNear(), false)
  // Where the model has no badge for the tile, the picture remains as the one thing to press.
  return (
    <li ref={place} class="tileOfSheet">
      <PressArea class="picture" label={String(tile.name)} onPress={() => model.showPicture(tile)}>
        <Show when={showsPicture()}>
          <ProductPicture imageName={(tile.imageName as string) || null} without={<Icon name="product" size={40} />}>
            {(source) => <img src={source()} alt="" draggable={false} />}
          </ProductPicture>
        </Show>
      </PressArea>
      <Corner tile={tile} showsRating={model.screen.shows.ShowItemRating} />
      <p class="facts">
        <For each={texts().facts}>{(fact) => <span>{fact}</span>}</For>
      </p>
      <p class="name">{texts().name}</p>
      <Show when={model.badge(tile)}>
        {(badge) => (
          <PressArea
            class={`count ${badge().tone}`}
            label={`${withColon(badgeName())} ${String(tile.name)}`}
            counts
            onPress={() => model.pressBadge(tile)}
          >
            {badge().text}
          </PressArea>
        )}
      </Show>
    </li>
  )
}

/**
 * Measures in units of the root font size: 800 pixels are 50 rem at 16 pixels but 40 rem at 20. A
 * larger font thus counts as a narrower sheet.
 */
const remOf = (pixels: number): number =>
  pixels / Number.parseFloat(getComputedStyle(document.documentElement).fontSize)

/**
 * Lays out the tiles of the current sheet and keeps the layout in step with the size of the list.
 */
function SheetView({ model }: { model: Laminates }): JSX.Element {
  let place!: HTMLUListElement
  // Width 0 means not measured yet, and holds the tiles back. Drawing them sooner would lay them
  // out for a width that isn't known.
  const [size, setSize] = createSignal({ width: 0, isUpright: false })
  onMount(() => {
    // The observer also reports once when it starts, which supplies the first measurement. The
    // width is that of the list, whereas upright is judged by the whole window.
    const watch = new ResizeObserver(() =>
      setSize({ width: remOf(place.clientWidth), isUpright: innerHeight > innerWidth }),
    )
    watch.observe(place)
    // Ends the watch with the component; otherwise the observer would go on setting the size of a
    // view that is gone.
    onCleanup(() => watch.disconnect())
  })
  // Follows the count of loads and not the tiles, so a sheet that is loaded again also starts at
  // the top. With on, nothing else triggers it.
  createEffect(
    on(
      () => model.screen.loads,
      () => place.scrollTo({ top: 0 }),
    ),
  )
  // Worked out anew from the sheet's own layout, the width in rem and the orientation, whenever
  // one of them changes.
  const layout = () => tileLayout(model.screen.sheet.layout, size().width, size().isUpright)
  // The two numbers reach the stylesheet as custom properties. The text for an empty sheet waits
  // for the first load, since before that an empty list doesn't mean that nothing was found.
  return (
    <ul ref={place} class="sheetOfTiles" style={{ '--across': layout().across, '--proportion': layout().proportion }}>
      <Show when={size().width}>
        <For
          each={model.screen.sheet.tiles}
          fallback={<li class="emptyList">{model.screen.loads > 0 && Lang.trans('no_rec_fnd')}</li>}
        >
          {(tile) => <TileView model={model} tile={tile} />}
        </For>
      </Show>
    </ul>
  )
}

/** What else there is to show to a customer. */
const Tools = (): JSX.Element => (
  <>
    <FileButtons />
    <Show when={iZOR.showIRICalc() && !device.isPhone}>
      <Button
        icon="currency"
        label={Lang.trans('mainIRIC')}
        onPress={async () => (await load('IRICalculator')).show()}
      />
    </Show>
    <Show when={iZOR.ShowPresentations() && isMerchandising() && !device.isPhone}>
      <Button
        icon="presentations"
        label={Lang.trans('mainPresentations')}
        onPress={async ({ currentTarget: by }) => (await load('Presentations')).show(by)}
      />
    </Show>
  </>
)

/**
 * Keys of the language texts, by what the catalog was opened for. A new use needs an entry here,
 * or the back button has no text to look up.
 */
const backTexts = { look: 'Products', order: 'Order', scan: 'Product_Scan' } as const

function LaminatesView({ model }: { model: Laminates }): JSX.Element {
  const { screen } = model
  const isFiltered = (): boolean => screen.filter !== laminateFilter.off
  // On a phone the filter button has no text, so its look alone tells that a filter is on.
  // Elsewhere it names the filter, with the word for filter in front unless it is off. The bar's
  // sheet buttons wait until there is a current sheet.
  return (
    <FullScreen
      id="ActivityScan"
      open={screen.isOpen}
      title={Lang.trans('Catalog')}
      buttons={<Tools />}
      backText={Lang.trans(backTexts[screen.use])}
      onClose={model.close}
    >
      <nav class="sheetBar">
        <Show when={screen.current}>
          <Button icon="back" label={Lang.trans('Back')} onPress={() => model.turn(-1)} />
          <Button id="btnLaminate" look="action" onPress={({ currentTarget }) => model.pickSheet(currentTarget)}>
            <span class="grow">{screen.current?.name}</span>
            <Icon name="choose" size={18} />
          </Button>
          <Button icon="forward" label={Lang.trans('Next')} onPress={() => model.turn(1)} />
        </Show>
        <Show when={screen.use === 'scan' && (isQEL || isBOJ)}>
          <Button id="btnLaminateStatus" look={screen.showsStatus ? 'confirm' : 'plain'} onPress={model.turnStatus}>
            {Lang.trans('SCAN')}
          </Button>
        </Show>
        <Button
          id="btnLaminateFilter"
          icon="filter"
          look={isFiltered() ? 'confirm' : 'plain'}
          label={Lang.trans('Filter')}
          onPress={model.pickFilter}
        >
          {device.isPhone ? undefined : `${isFiltered() ? `${Lang.label('Filter')} ` : ''}${model.filterName()}`}
        </Button>
      </nav>
      <SheetView model={model} />
    </FullScreen>
  )
}

/**
 * Renders the closed screen once and returns just the way to open it. Model and view stay together
 * from then on, so a second call would add a second screen.
 */
export function frmItemLaminate(): ItemLaminates {
  const model = createLaminates()
  renderOver(() => <LaminatesView model={model} />)
  return { ActivityScanInit: model.ActivityScanInit }
}
