/*
 * Shows the products of the rack kind that is open, one row for each product with its lines on the
 * single racks gathered in it. The rows come from the model, and each press goes back to it, so
 * nothing is kept here. `iZOR` decides which columns and buttons there are, and `scan` whether
 * anything may be changed. The row whose key was scanned last is marked, and a pager appears when
 * there is more than one rack to turn to. The sheet with the single racks is part of the page and
 * opens when a product is pressed.
 */
import { Show, type JSX } from 'solid-js'
import { formatUPC } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { Lang } from '../../../lang/lang'
import { Button, ColumnList, Page, PressArea, RecordPager, startsAtTop, StepButton, type Column } from '../../../ui'
import { FileButtons } from '../../files/FileButtons'
import { scan } from '../scans/openScan'
import { ProductMarks } from '../scans/scanColumns'
import { UnknownCode } from '../scans/UnknownCode'
import { StatusMark } from '../StatusMark'
import { RackUnits } from './RackUnits'
import type { RackModel } from './rackModel'
import { lackedOnEntry, lacking, statusOfProduct, untagged, type RackProduct } from './rackProducts'

interface CounterProps {
  model: RackModel
  product: RackProduct
  /**
   * Decides both which number is shown and which one `count` changes, so the two can't drift
   * apart.
   */
  kind: 'lacking' | 'untagged'
  label: string
}

/**
 * Counts racks, not pieces: the number goes from 0 to the product's number of lines, and the
 * button that would leave this range is off. With three lines, plus stops at 3. A read-only scan
 * turns both buttons off.
 */
function Counter({ model, product, kind, label }: CounterProps): JSX.Element {
  // A function, so that the number and the limits of the buttons follow each change of the lines.
  const value = (): number => (kind === 'lacking' ? lacking : untagged)(product)
  // The buttons show no product, so their label names it, as in `OS +1 Butter`; otherwise the
  // buttons of all rows would be called the same.
  const name = (sign: string): string => `${label} ${sign}1 ${product.lines[0].details}`
  return (
    <span class="rackCounter" role="group" aria-label={label}>
      <StepButton
        by={-1}
        label={name('-')}
        disabled={scan.isReadOnly || !value()}
        onPress={() => model.count(product, kind, -1)}
      />
      <span>
        <small>{label}</small>
        {value()}
      </span>
      <StepButton
        by={1}
        label={name('+')}
        disabled={scan.isReadOnly || value() === product.lines.length}
        onPress={() => model.count(product, kind, 1)}
      />
    </span>
  )
}

const productColumns = (model: RackModel): Column<RackProduct>[] => {
  // One setting for both counters. The count on entry needs it too, and entry distribution
  // besides.
  const counts = iZOR.ShowISOS()
  // Without a shelf the place says nothing, and the text stays empty.
  const place = ({ shelf, place: at }: RackProduct['lines'][0]): string =>
    shelf ? `${Lang.label('Shelf')} ${shelf} ${Lang.label('Location')} ${at}` : ''
  return [
    {
      heading: Lang.trans('Product'),
      width: '3fr',
      phone: 1,
      isStrong: true,
      // The first line speaks for the product: name, marks and codes are taken from it, whichever
      // racks the others are on.
      cell: (product) => (
        <>
          <PressArea class="rackProductName" onPress={() => model.openProduct(product)}>
            {product.lines[0].details}
          </PressArea>
          <ProductMarks line={product.lines[0]} />
        </>
      ),
    },
    {
      heading: `${Lang.trans('Code')} / ${Lang.trans('UPC')}`,
      width: '12rem',
      phone: 2,
      isBelow: true,
      cell: ({ lines: [line] }) => (
        <>
          <span class="scanCode">{line.code}</span> {formatUPC(line.upcCode)}{' '}
          <span class="rackPlace">{place(line)}</span>
        </>
      ),
    },
    {
      heading: Lang.trans('Entry OS'),
      width: '3.5rem',
      phone: 2,
      phoneText: `${Lang.trans('Entry OS')} {}`,
      isAtEnd: true,
      isShown: counts && iZOR.showEntryDist(),
      // A 0 is left blank, so that only products that were lacking stand out.
      cell: (product) => <>{lackedOnEntry(product) || ''}</>,
    },
    {
      heading: Lang.trans('OS'),
      width: '9.75rem',
      phone: 3,
      isShown: counts,
      cell: (product) => <Counter model={model} product={product} kind="lacking" label={Lang.trans('OS')} />,
    },
    {
      heading: Lang.trans('No-Tag'),
      width: '9.75rem',
      phone: 3,
      isShown: counts,
      isAtEnd: true,
      cell: (product) => <Counter model={model} product={product} kind="untagged" label={Lang.trans('No-Tag')} />,
    },
    {
      heading: Lang.trans('Status'),
      width: '3rem',
      phone: 1,
      isAtEnd: true,
      // Worked out from the product as it stands now, so it moves along with the counters.
      cell: (product) => <StatusMark status={statusOfProduct(product)} />,
    },
  ]
}

interface OpenRackProps {
  model: RackModel
  /**
   * Handed in from outside, because making an order takes the documents that belong to the card
   * and not to the model.
   */
  onNewOrder: () => unknown
}

/** The products of one kind of rack, and on how many of them each lacks. */
export const OpenRack = ({ model, onNewOrder }: OpenRackProps): JSX.Element => (
  <Page
    top={
      <div class="scanTools">
        <Show when={iZOR.showEntryDist() && !scan.isReadOnly}>
          <Button id="btnSaveEntryDist" look="action" onPress={model.saveEntry}>
            {Lang.trans('Save Entry Dist')}
          </Button>
        </Show>
        <Show when={iZOR.activityShowNewOrderIcon()}>
          <Button id="btnRackNewOrder" look="action" icon="order" label={Lang.trans('New')} onPress={onNewOrder} />
        </Show>
        <FileButtons look="action" save={model.saveChanges} />
        <UnknownCode />
      </div>
    }
    bottom={
      model.standing().length > 1 && (
        <RecordPager isCounted among={model.standing()} shown={model.current()} onShow={model.turnTo} />
      )
    }>
    <div ref={startsAtTop(() => model.current()?.cActivityRackXrefId)}>
      <ColumnList
        id="rackMultiList"
        each={model.products()}
        columns={() => productColumns(model)}
        empty={Lang.trans('gen_msg_30')}>
        {(cells, { key }) => (
          <div class="rackProduct" data-line={key} classList={{ found: model.state.scanned === key }}>
            {cells}
          </div>
        )}
      </ColumnList>
    </div>
    <RackUnits model={model} />
  </Page>
)
