import { createEffect, createResource, createSignal, For, onCleanup, onMount, Show, type JSX } from 'solid-js'
import type { PDFPageProxy } from 'pdfjs-dist'
import { openPdf, type Pdf } from '../../device/pdf'
import { reportProblem } from '../../framework/problems'
import { Lang } from '../../lang/lang'
import { nearScreen } from '../../ui/nearScreen'

/** Tablets refuse to draw on more points than this. */
const MOST_POINTS = 16_000_000
/** A page is drawn again once the fingers that zoom it rest. */
const REST = 250

/** Draws a page as sharp as the screen shows it. The answer calls it off. */
function draw(page: PDFPageProxy, place: HTMLElement): () => void {
  const size = page.getViewport({ scale: 1 })
  const sharp = (place.clientWidth * devicePixelRatio) / size.width
  const viewport = page.getViewport({ scale: Math.min(sharp, Math.sqrt(MOST_POINTS / (size.width * size.height))) })
  const canvas = Object.assign(document.createElement('canvas'), { width: viewport.width, height: viewport.height })
  const task = page.render({ canvas, viewport })
  task.promise
    .then(() => place.replaceChildren(canvas))
    .catch((failure: unknown) => {
      if (!(failure instanceof Error && failure.name === 'RenderingCancelledException')) reportProblem(failure)
    })
  return () => task.cancel()
}

/** In points. */
export interface PageSize {
  width: number
  height: number
}

type Overlay = (number: number, size: PageSize) => JSX.Element

/** Only what is near the screen is drawn: a catalogue has hundreds of pages. */
function Page(props: { page: PDFPageProxy; number: number; over?: Overlay }): JSX.Element {
  const { width, height } = props.page.getViewport({ scale: 1 })
  const isNear = nearScreen(() => place)
  const [shownWidth, setShownWidth] = createSignal(0)
  let place!: HTMLDivElement
  onMount(() => {
    const size = new ResizeObserver(() => setShownWidth(place.clientWidth))
    size.observe(place)
    onCleanup(() => size.disconnect())
  })
  createEffect(() => {
    if (!shownWidth()) return
    if (!isNear()) return place.replaceChildren()
    let callOff = (): void => {}
    const clock = setTimeout(
      () => {
        callOff = draw(props.page, place)
      },
      place.firstChild ? REST : 0,
    )
    onCleanup(() => {
      clearTimeout(clock)
      callOff()
    })
  })
  return (
    <div class="pdfSheet">
      <div
        ref={place}
        class="pdfPage"
        role="img"
        aria-label={String(props.number)}
        style={{ 'aspect-ratio': `${width} / ${height}` }}
      />
      {props.over?.(props.number, { width, height })}
    </div>
  )
}

/**
 * The pages of a PDF below each other, as wide as their place. `onFailure` hears of what is no PDF, or asks for a
 * password. `over` puts more on a page.
 */
export function PdfPages(props: { file: Blob; onFailure: (failure: unknown) => void; over?: Overlay }): JSX.Element {
  let pdf: Pdf | undefined
  const close = (): void => void pdf?.loadingTask.destroy()
  const [pages] = createResource(
    () => props.file,
    async (file) => {
      try {
        close()
        pdf = await openPdf(file)
        return await Promise.all(Array.from({ length: pdf.numPages }, (_, index) => pdf!.getPage(index + 1)))
      } catch (failure) {
        props.onFailure(failure)
        return []
      }
    },
  )
  onCleanup(close)
  return (
    <>
      <Show when={pages.loading}>
        <p class="opening">{Lang.trans('Loading')}…</p>
      </Show>
      <For each={pages()}>{(page, index) => <Page page={page} number={index() + 1} over={props.over} />}</For>
    </>
  )
}
