import { createEffect, createSelector, on, Show, type JSX } from 'solid-js'
import { formatUPC } from '../../database/formats'
import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import {
  BtnDeleteToggle, Button, ColumnList, Icon, inform, Page, StepButton, type Column, type IconName,
} from '../../ui'
import { keepInView } from '../../ui/keepInView'
import { stateOf, type Counting, type CountLine } from './counting'
import './warehouse.css'
import type { Work } from './work'

/** What picking and loading say. */
interface Captions {
  id: string
  document: string
  count: string
  /** On the button that goes on from looking, and on the one that ends the counting. */
  take: string
  finish: string
  total: string
}

const states: Record<NonNullable<ReturnType<typeof stateOf>>, { icon: IconName; text: Phrase }> = {
  untouched: { icon: 'compose', text: 'Pending' },
  short: { icon: 'warning', text: 'Too little' },
  over: { icon: 'error', text: 'Too much' },
  complete: { icon: 'check', text: 'OK' },
}

const State = (props: { line: CountLine }): JSX.Element => (
  <Show when={stateOf(props.line)} keyed>
    {(state) => (
      <span class={`countState ${state}`} role="img" aria-label={Lang.trans(states[state].text)}>
        <Icon name={states[state].icon} size={20} />
      </span>
    )}
  </Show>
)

async function showPicture({ cItemId }: CountLine): Promise<void> {
  const product = await handleRequest('getProductById', { cItemId })
  if (!product) return inform(Lang.trans('no_rec_fnd'))
  ;(await load('ProductCatalog')).initCatalog({ products: [product], first: product })
}

function countColumns(
  { document, count }: Captions,
  isViewOnly: () => boolean,
  { count: change, isOfSeveral }: Counting,
): Column<CountLine>[] {
  const step = (line: CountLine, by: 1 | -1): JSX.Element => (
    <Show when={!isViewOnly()}>
      <StepButton by={by} silent label={`${by > 0 ? '+' : '−'}1: ${line.itemName}`} onPress={() => change(line, by)} />
    </Show>
  )
  return [
    { heading: Lang.trans('Location'), cell: ({ location }) => location, width: '4rem', phone: 2, isStrong: true },
    { heading: Lang.trans('Item Code'), cell: ({ itemCode }) => itemCode, width: '4.25rem', phone: 2 },
    {
      heading: document, cell: ({ documentId }) => documentId, width: '3.5rem', phone: 2, phoneText: '#{}',
      isBelow: true, isStrong: isOfSeveral(),
    },
    { heading: Lang.trans('Item Name'), cell: ({ itemName }) => itemName, width: '1fr', phone: 1, isStrong: true },
    {
      heading: Lang.trans('UPC_Code'), cell: ({ upcCode }) => formatUPC(upcCode), width: '8rem', phone: 2,
      isBelow: true,
    },
    {
      heading: '', width: '2.75rem', phone: 3,
      cell: (line) => (
        <Button icon="picture" label={`${Lang.label('Picture')} ${line.itemName}`} onPress={() => showPicture(line)} />
      ),
    },
    {
      heading: Lang.trans('Unit'), cell: ({ unitTypeCode }) => unitTypeCode, width: '2.5rem', phone: 3, isAtEnd: true,
    },
    {
      heading: Lang.trans('Qty'), width: '3.5rem', phone: 3, isStrong: true,
      cell: ({ quantity, quantitySnt }) => (
        <span class="toFetch">{quantity}<Show when={quantitySnt !== ''}><small> / {quantitySnt}</small></Show></span>
      ),
    },
    {
      heading: count, width: '8.5rem', phone: 3, isCentred: true,
      cell: (line) => <span class="count">{step(line, -1)}<b>{line.qtySent}</b>{step(line, 1)}</span>,
    },
    { heading: '', cell: (line) => <State line={line} />, width: '1.25rem', phone: 3 },
  ]
}

/** Shows the line that a scan has reached. */
function follow({ list }: Counting, element: HTMLElement): void {
  createEffect(on(() => list.reached, () => keepInView(element.querySelector(`[data-line='${list.current}']`))))
}

interface CountingViewProps {
  work: Work
  captions: Captions
  onFinish: () => unknown
  before?: JSX.Element
  children?: JSX.Element
}

export function CountingView(props: CountingViewProps): JSX.Element {
  const { captions, work: { work, counting, take } } = props
  const { list } = counting
  const isCurrent = createSelector(() => list.current)
  return (
    <Page bottom={
      <div class="countButtons">
        {props.before}
        <Show when={!work.isViewOnly} fallback={<Button look="confirm" onPress={take}>{captions.take}</Button>}>
          <BtnDeleteToggle of={work.documents} isGoal text={captions.finish} onPress={props.onFinish} />
        </Show>
        <Button onPress={counting.next}>{captions.total}{list.total}</Button>
      </div>
    }>
      <div ref={(element) => follow(counting, element)}>
        <ColumnList id={captions.id} each={list.lines}
          columns={() => countColumns(captions, () => work.isViewOnly, counting)}>
          {(cells, { lineId }) => (
            <div class="countLine" classList={{ current: isCurrent(lineId) }} data-line={lineId}>{cells}</div>
          )}
        </ColumnList>
      </div>
      {props.children}
    </Page>
  )
}
