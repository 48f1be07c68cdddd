/*
 * A button opens a sheet that counts the scan's lines twice, once by category and once by rating,
 * and sets the current number against the last one. Both counts start from the same lines and the
 * same statuses; they differ in the kinds they list and in the test that puts a line under a kind.
 * The adding up happens in countsOf, and Rows lays out one such result as a heading, its rows and
 * a total.
 */
import { createSignal, For, type JSX } from 'solid-js'
import { iZOR } from '../../../database/iZOR'
import { Lang } from '../../../lang/lang'
import { Button, Sheet } from '../../../ui'
import { allLines } from './openScan'
import { categoriesIn, countsOf, ratingsIn, type Counts } from './scanFilters'
import { statusId } from './scanLine'
import type { ScanModel } from './scanModel'

/** The statuses of products that are on the shelf. */
const { inStock, restock, cutIn, restockOfInStock, restockOfOther } = statusId
const counts = (): number[] =>
  iZOR.isKIVGrocery() ? [statusId.void] : [inStock, restock, cutIn, restockOfInStock, restockOfOther]

/**
 * The difference is worked out for single rows only: 12 last time and 9 now show as -3. The total
 * leaves that cell and the one for products blank, but still draws them, so that its numbers stay
 * under their headings.
 */
const Rows = (props: { heading: string; counts: Counts }): JSX.Element => (
  <>
    <tr>
      <th scope="rowgroup" colSpan={5}>
        {props.heading}
      </th>
    </tr>
    <For each={props.counts.rows}>
      {({ name, products, last, current }) => (
        <tr>
          <td>{name}</td>
          <td>{products}</td>
          <td>{last}</td>
          <td>{current}</td>
          <td>{current - last}</td>
        </tr>
      )}
    </For>
    <tr class="total">
      <td>{Lang.trans('Total').toUpperCase()}</td>
      <td />
      <td>{props.counts.total.last}</td>
      <td>{props.counts.total.current}</td>
      <td />
    </tr>
  </>
)

/** Where a word may go on in the next line: phones have no room for the longest heading. */
const BREAK = '\u200B'

/** How many products are on the shelf, against the last visit. */
export function CountSummary({ model }: { model: ScanModel }): JSX.Element {
  const [isOpen, setOpen] = createSignal(false)
  const close = (): unknown => setOpen(false)
  // The lines come unwrapped, so a status recorded on one of them doesn't by itself rerun the
  // counts; a newly opened list of lines does.
  const known = () => ({ lines: allLines(), counts: counts() })
  const byCategory = () =>
    countsOf({
      ...known(),
      kinds: categoriesIn(allLines(), model.state.categories),
      // A category takes in whatever lies below it, so one line may count under several: a line
      // with the path 'xyz' belongs to 'x' as well as to 'xy'.
      isOf: ({ categoryPath }, { path }) => categoryPath.startsWith(path),
    })
  const byRating = () =>
    countsOf({
      ...known(),
      kinds: ratingsIn(allLines()),
      isOf: ({ cActivityLegendId }, { Id }) => cActivityLegendId === Id,
    })
  return (
    <>
      <Button
        id="btnScanSummary"
        look="action"
        icon="reports"
        label={Lang.trans('SKU_Count')}
        onPress={() => setOpen(true)}
      />
      <Sheet title={Lang.trans('SKU_Count')} open={isOpen()} full light closeLabel={Lang.trans('Done')} onClose={close}>
        <table class="skuCount">
          <thead>
            <tr>
              <th />
              <th>{Lang.trans('Auth SKUs')}</th>
              <th>{Lang.trans('LAST CALL')}</th>
              <th>{Lang.trans('Current_Total').toUpperCase()}</th>
              <th>{Lang.trans('gen_msg_114').replace('/', `/${BREAK}`)}</th>
            </tr>
          </thead>
          <tbody>
            <Rows heading={Lang.trans('Category').toUpperCase()} counts={byCategory()} />
            <Rows heading={Lang.trans('- BY RATING -')} counts={byRating()} />
          </tbody>
        </table>
      </Sheet>
    </>
  )
}
