/*
 * Opens a sheet over the rack's products with one row for each line of a single product, where tag
 * or audit quantity and status are entered. Which product it is follows from the key in the
 * model's state: a press in the list or the pager sets it, and closing the sheet goes through the
 * model too. The entry works on that same state, so the list behind shows what was changed here.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { ColumnList, RecordPager, Sheet, type Column } from '../../../ui'
import { EntrySwitch } from '../scans/EntrySwitch'
import { createLineEntry, type LineEntry } from '../scans/lineEntry'
import { scan, scanType } from '../scans/openScan'
import { QuantityButton, StatusButton } from '../scans/scanColumns'
import type { ScanLine } from '../scans/scanLine'
import { recordsEntry } from '../scans/scanMode'
import type { RackModel } from './rackModel'
import type { RackProduct } from './rackProducts'

const columnsOf = (entry: LineEntry, { lines }: RackProduct): Column<ScanLine>[] => [
  {
    heading: Lang.trans('Rack'),
    width: '1fr',
    phone: 1,
    isStrong: true,
    // The racks have no name here; they are numbered by their place among the product's lines, so
    // the second line is `Rack 2`.
    cell: (line) => `${Lang.trans('Rack')} ${lines.indexOf(line) + 1}`,
  },
  {
    heading: Lang.trans(entry.isAudited() ? 'Audit' : 'Tag'),
    width: '4.25rem',
    phone: 1,
    isAtEnd: true,
    isShown: !entry.isOnlyStatus(),
    cell: (line) => <QuantityButton model={entry} line={line} />,
  },
  {
    heading: Lang.trans(recordsEntry(scanType()) ? (scan.isEntry ? 'Entry' : 'Exit') : 'Status'),
    width: '4.25rem',
    phone: 1,
    isAtEnd: true,
    cell: (line) => <StatusButton model={entry} line={line} />,
  },
]

/** What was found of one product, on each rack of the kind that is open. */
export function RackUnits({ model }: { model: RackModel }): JSX.Element {
  const entry = createLineEntry(model.state)
  // Looked up by key each time instead of being held. When the key is cleared or its product is no
  // longer listed, nothing is found and the sheet closes.
  const product = (): RackProduct | undefined => model.products().find(({ key }) => key === model.state.product)
  return (
    <Sheet
      title={product()?.lines[0].details}
      open={!!product()}
      full
      light
      closeLabel={Lang.trans('Done')}
      onClose={model.closeProduct}>
      <Show when={product()} keyed>
        {(shown) => (
          <div class="rackUnits">
            <EntrySwitch onChange={(isEntry) => entry.showSide(isEntry, shown.lines)} />
            <ColumnList each={shown.lines} columns={() => columnsOf(entry, shown)}>
              {(cells) => <div class="scanRow">{cells}</div>}
            </ColumnList>
            <RecordPager isCounted among={model.products()} shown={shown} onShow={model.openProduct} />
          </div>
        )}
      </Show>
    </Sheet>
  )
}
