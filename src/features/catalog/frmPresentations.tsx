/*
 * Draws the presentations over the rest of the app: a list to pick from, the picked page on a full
 * screen, and the action plans. All three share one model, which holds what is open. Pressing a
 * row calls its open, and the full screen shows while model.screen.page is set. The page loads in
 * a frame, is measured, and is then scaled to the room there is. A tap is turned back into the
 * page's own coordinates, and the link found there goes to the model.
 */
import { createSignal, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, List, ListRow, renderOver, runAction, Sheet } from '../../ui'
import { FullScreen } from '../../ui/FullScreen'
import { ActionPlans } from './ActionPlans'
import { linkAt, scaleOf, type Page } from './presentationPage'
import { createPresentations, type PresentationsModel } from './presentations'
import './presentations.css'
import type { Presentations } from './screens'

/** Pages are drawn for tablets of this width, or for the width of their picture. */
const DRAWN_FOR = 1024

/**
 * Taking the model out of the props loses no updates, because the same object stays for good. What
 * changes is read from model.screen inside the markup.
 */
const PresentationList = ({ model }: { model: PresentationsModel }): JSX.Element => (
  <Sheet
    id="Presentations"
    open={model.screen.isOpen}
    by={model.screen.by}
    title={Lang.trans('mainPresentations')}
    full
    light
    onClose={model.close}
  >
    <List each={model.screen.list} empty={Lang.trans('no_rec_fnd')}>
      {(presentation) => (
        <ListRow onPress={() => model.open(presentation)}>
          <span class="main">{presentation.name}</span>
          <Show when={presentation.code}>
            <span class="sub">{presentation.code}</span>
          </Show>
        </ListRow>
      )}
    </List>
    <footer class="sheetButtons">
      <Button look="action" onPress={model.close}>
        {Lang.trans('Cancel')}
      </Button>
    </footer>
  </Sheet>
)

/** The page as a whole becomes larger or smaller, so that its areas stay on its pictures. */
function PageView(props: { page: Page; model: PresentationsModel }): JSX.Element {
  let place!: HTMLDivElement
  let frame!: HTMLIFrameElement
  const [size, setSize] = createSignal({ width: DRAWN_FOR, height: 0 })
  const [scale, setScale] = createSignal(1)
  // Reads the size last measured and the room there is now, so it has to run again whenever either
  // changes: after measure, and from the observer below.
  const fit = (): void => void setScale(scaleOf(size(), { width: place.clientWidth, height: place.clientHeight }))
  // Runs once the frame has loaded, as there is nothing to measure before. Reading contentDocument
  // depends on allow-same-origin in the sandbox. A page 800 wide counts as 1024, one 1600 wide as
  // 1600, and the height is at least 1.
  function measure(): void {
    const page = frame.contentDocument!.documentElement
    setSize({
      width: Math.max(page.scrollWidth, DRAWN_FOR),
      height: Math.max(Math.ceil(page.getBoundingClientRect().height), 1),
    })
    // Comes after setSize, since fit reads the size just stored.
    fit()
  }
  onMount(() => {
    const watch = new ResizeObserver(fit)
    watch.observe(place)
    onCleanup(() => watch.disconnect())
  })
  // The frame's rectangle is the scaled one on the screen, so the distance from its corner is
  // divided by the scale. With the frame's left at 100 and a scale of 0.5, a tap at 300 is at (300
  // - 100) / 0.5 = 400 on the page. Without a link there, nothing is opened.
  function tap({ clientX, clientY }: MouseEvent): unknown {
    const { left, top } = frame.getBoundingClientRect()
    const link = linkAt(frame.contentDocument!, [(clientX - left) / scale(), (clientY - top) / scale()])
    return link && props.model.OpenMapLink(link)
  }
  return (
    <div ref={place} class="presentation">
      <div
        class="sized"
        style={{ width: `${size().width * scale()}px`, height: `${size().height * scale()}px` }}
        onClick={(event) => runAction(() => tap(event))}
      >
        <iframe
          ref={frame}
          title={props.model.screen.title}
          sandbox="allow-same-origin"
          srcdoc={props.page.html}
          tabIndex={-1}
          onLoad={measure}
          style={{ width: `${size().width}px`, height: `${size().height}px`, transform: `scale(${scale()})` }}
        />
      </div>
    </div>
  )
}

/**
 * The keyed Show builds a new PageView for each new page object, so the size and scale of one page
 * don't carry over to the next.
 */
const PresentationsView = ({ model }: { model: PresentationsModel }): JSX.Element => (
  <>
    <PresentationList model={model} />
    <FullScreen id="Presentation" open={!!model.screen.page} title={model.screen.title} onClose={model.closePage}>
      <Show when={model.screen.page} keyed>
        {(page) => <PageView page={page} model={model} />}
      </Show>
    </FullScreen>
    <ActionPlans model={model} />
  </>
)

export function frmPresentations(): Presentations {
  const model = createPresentations()
  renderOver(() => <PresentationsView model={model} />)
  return { show: model.show }
}
