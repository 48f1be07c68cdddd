/*
 * Draws the lines of the open document under a heading, one page at a time, and opens the editor
 * of a line whose name is pressed. The document type decides the columns; each becomes a cell of
 * its own or, on a phone, may move into the small text under the name. Heading and rows split the
 * columns by the same rules, so that their cells match. Paging chooses the rows, and two effects
 * follow: one scrolls to the top when the page changes, the other turns to the line that the entry
 * model last showed, marks it and brings it into view.
 */
import { createEffect, createMemo, For, on, Show, type JSX } from 'solid-js'
import { formatMoney } from '../../../database/formats'
import { device } from '../../../framework/environment'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { Badge, List, PressArea } from '../../../ui'
import { keepInView } from '../../../ui/keepInView'
import { swipes } from '../../../ui/swipe'
import { showOrder } from '../document/cards'
import { hasPrices, openType, typeIs } from '../document/document'
import { documentType } from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import type { ItemEntry } from './itemEntryModel'
import { lineColumns, quantityHeading, restOfSum, type LineColumn } from './lineColumns'
import './lineHeading.css'
import { LinePager } from './LinePager'
import { createPaging } from './linePaging'
import { Quantity } from './Quantity'

/** A count on a phone is about quantities; names need the room. */
const showsTotal = (): boolean => hasPrices() && !(device.isPhone && typeIs(documentType.physicalCount))

/**
 * Only a phone moves columns under the name; on other devices each column has a cell.
 */
const isBeside = ({ underName }: LineColumn): boolean => !(device.isPhone && underName)
/** Several of them leave a name no room on most tablets: there they stand below it, as on a phone. */
const isSpare = (column: LineColumn): boolean => isBeside(column) && column.underName === 'labelled'
/**
 * The list counts as crowded from the second labelled column on. On a phone it never does, since
 * labelled columns have no cell there and isSpare finds none.
 */
const MOST_SPARE = 1

const said = (line: Line, columns: LineColumn[]): string[] => columns.map(({ heading, text, underName }) => {
  const value = text(line)
  // An empty value stays empty instead of leaving a lone heading, so that the callers can filter
  // it out together with its separator.
  return value && underName === 'labelled' ? `${heading} ${value}` : value
})

/** What has no column of its own: "10188 · $23.95 · Disc $1.00". */
const detailsOf = (line: Line, columns: LineColumn[]): string => [
  line.code, ...said(line, columns.filter((column) => !isBeside(column))), ...(hasPrices() ? restOfSum(line) : []),
].filter(Boolean).join(' · ')

/**
 * Each text brings its own separator in front, as it continues what detailsOf wrote. These columns
 * have a cell too, and both places carry the class `spare`, so that the styles can show one or the
 * other.
 */
const spareOf = (line: Line, columns: LineColumn[]): string =>
  said(line, columns.filter(isSpare)).filter(Boolean).map((text) => ` · ${text}`).join('')

const Cells = (props: {
  columns: LineColumn[]
  /**
   * Either true or left out: the filter compares it strictly, so a column whose own isBefore was
   * `false` would appear on neither side of the quantity.
   */
  isBefore?: true
  text: (column: LineColumn) => string
}): JSX.Element => (
  <For each={props.columns.filter((column) => isBeside(column) && column.isBefore === props.isBefore)}>
    {(column) => (
      <span class="amount" classList={{ wide: column.isWide, spare: isSpare(column) }}>{props.text(column)}</span>
    )}
  </For>
)

/** "$490,200.00" has room beside the quantity; whatever is longer is written smaller. */
const MOST_LETTERS = 11

function LineRow(props: { line: Line; columns: LineColumn[]; open: () => unknown }): JSX.Element {
  // Text and total are functions so that Solid reads the line again whenever it changes; a value
  // taken here once would go stale.
  const text = (column: LineColumn): string => column.text(props.line) || '–'
  const total = (): string => (props.line.qty ? formatMoney(props.line.total) : '–')
  return (
    <div class="orderLine" data-line={props.line.cItemXrefId}>
      <PressArea class="lineName" onPress={props.open}>
        <b>{props.line.name}</b>
        <small>
          {detailsOf(props.line, props.columns)}
          <span class="spare">{spareOf(props.line, props.columns)}</span>
          <Show when={props.line.inSpecial === 1}> <Badge tone="yellow">{Lang.trans('Special')}</Badge></Show>
        </small>
      </PressArea>
      <Cells columns={props.columns} isBefore text={text} />
      <Quantity line={props.line} />
      <Cells columns={props.columns} text={text} />
      <Show when={showsTotal()}>
        <b class="amount" classList={{ long: total().length > MOST_LETTERS }}>{total()}</b>
      </Show>
    </div>
  )
}

const Heading = (props: { columns: LineColumn[] }): JSX.Element => (
  <div class="orderLine heading" aria-hidden="true">
    <span class="lineName">{Lang.trans('Product')}</span>
    <Cells columns={props.columns} isBefore text={({ heading }) => heading} />
    <span class="quantity">{quantityHeading(openType())}</span>
    <Cells columns={props.columns} text={({ heading }) => heading} />
    <Show when={showsTotal()}><span class="amount">{Lang.trans('Total')}</span></Show>
  </div>
)

async function openLine(line: Line): Promise<void> {
  if (isFreeGoods(line)) return
  const editor = await load('OrderItemXref')
  // Loading takes a moment in which the user may have gone to another card; the editor must not
  // open on top of that one.
  if (main().ui.currentCard === ZORRovo.Order) editor.openItemXref(line, showOrder)
}

/** After a scan the eye looks for what it has done. */
const mark = (line: HTMLElement): unknown =>
  line.animate({ backgroundColor: ['var(--good-ground)', 'var(--good-ground)', 'transparent'] }, 1800)

/** Up to here one list scrolls well. */
const MOST_SHOWN = 300

export function LineList({ model }: { model: ItemEntry }): JSX.Element {
  let list!: HTMLDivElement
  const paging = createPaging(() => MOST_SHOWN)
  const columns = createMemo(() => lineColumns(openType()))
  // Nothing is drawn from it, so it needs no signal. The scroll handler keeps it, which spares the
  // page effect from reading scrollTop and so forcing a layout.
  let isScrolled = false
  // Each new line asks for the page anew.
  createEffect(on(createMemo(paging.page), () => {
    // To scroll, the browser would have to lay out lines that another list is about to cover.
    if (isScrolled) list.scrollTo({ top: 0 })
  }, { defer: true }))
  // It watches `calls` rather than the id, so that the same line can be marked twice in a row.
  // Deferred, it marks nothing when the list is first drawn.
  createEffect(on(() => model.entry.shown.calls, () => {
    const { cItemXrefId } = model.entry.shown
    paging.showLine(cItemXrefId)
    // The line may be on a page that showLine has only just turned to. Its row is in the document
    // once Solid has finished this update, so the search has to wait until then.
    queueMicrotask(() => {
      const line = list.querySelector<HTMLElement>(`[data-line="${cItemXrefId}"]`)
      if (!line) return
      mark(line)
      keepInView(line)
    })
  }, { defer: true }))
  const follow = (): void => {
    isScrolled = list.scrollTop > 0
  }
  return (
    <div ref={list} class="orderLines" classList={{ crowded: columns().filter(isSpare).length > MOST_SPARE }}
      onScroll={follow} {...swipes(paging.turnPage)}>
      <Heading columns={columns()} />
      <List id="itemXref" each={paging.rows()} empty={Lang.trans('ord_msg_9')}>
        {(record) => <LineRow line={record} columns={columns()} open={() => openLine(record)} />}
      </List>
      <LinePager paging={paging} />
    </div>
  )
}
