/*
 * Builds the table columns for the lines of a scan and the two buttons through which a line is
 * recorded. scanColumns picks columns by the kind of scan, the mode and the settings, and its last
 * two cells hand their line to QuantityButton and StatusButton. Those write nothing themselves: a
 * press goes to the LineEntry model. The shared scan state tells whether the scan is on its entry
 * and whether a button can be pressed.
 */
import { Show, type JSX } from 'solid-js'
import { activityType } from '../../../database/activityCodes'
import { formatUPC } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { isCatalogEnabled } from '../../../device/features'
import { Lang } from '../../../lang/lang'
import { Badge, Button, type Column } from '../../../ui'
import { PictureButton } from '../../products/ProductPicture'
import '../lineValue.css'
import type { LineEntry } from './lineEntry'
import { lacksQuantity, scan, scanMode, scanType } from './openScan'
import './scan.css'
import type { ScanLine } from './scanLine'
import { recordsEntry } from './scanMode'
import { tagName } from './scanRules'

/** What stands behind the name of a product. */
export const ProductMarks = (props: { line: ScanLine }): JSX.Element => (
  <>
    <Show when={props.line.isNew === 1}>
      {' '}
      <Badge tone="green">{Lang.trans('New')}</Badge>
    </Show>
    <Show when={props.line.inSpecial}>
      {' '}
      <Badge tone="yellow">{Lang.trans('Special')}</Badge>
    </Show>
  </>
)

/** The rating for which the office works out a share. */
const SHARED = 2
/**
 * Keyed by the percentage itself: 0 is red and 25 yellow, while any other share reaches the Badge
 * without a tone.
 */
const tones: Record<number, 'red' | 'yellow'> = { 0: 'red', 25: 'yellow' }

const isShared = ({ cActivityLegendId }: ScanLine): boolean => cActivityLegendId === SHARED

interface ValueProps {
  model: LineEntry
  line: ScanLine
}

/**
 * An audit goes before tags, and tags before quantities, so an audited scan says Audit even where
 * its mode has tags.
 */
const quantityName = (model: LineEntry): string =>
  Lang.trans(model.isAudited() ? 'Audit' : scanMode().hasTags ? 'Tag' : 'Qty')

/**
 * Shows the audit answer, the entry side of a rack or the ordinary quantity, tried in that order.
 * Model and line are taken out of the props once, so a row has to keep its line object for as long
 * as it is shown.
 */
export function QuantityButton({ model, line }: ValueProps): JSX.Element {
  const isEntry = model.isEntryOfRack
  function shown(): string {
    if (model.isAudited()) return line.auditValueDisplay
    if (!isEntry()) return line.miscValueDisplay
    // An empty value is passed on as it is, since Number('') would be 0 and get the name of tag 0;
    // the string '0' is truthy and does get that name.
    return line.miscValue2 && scanMode().hasTags ? tagName(Number(line.miscValue2)) : line.miscValue2
  }
  // Pairs status and quantity of the same side, so that an entry is not judged by what was
  // recorded on exit.
  const isMissing = (): boolean =>
    isEntry() ? lacksQuantity(line.resultValue2, line.miscValue2) : lacksQuantity(line.resultValue, line.miscValue)
  const name = (): string => quantityName(model)
  return (
    <span
      class="lineValue scanValue"
      classList={{ isOpen: !shown(), isCurrent: isMissing() || model.isCurrent(line, 'quantity') }}>
      <Button
        label={`${name()} ${line.details}`}
        disabled={scan.isReadOnly}
        onPress={() => model.pressQuantity(line)}>
        {shown() || (!scan.isReadOnly && name())}
      </Button>
    </span>
  )
}

/** What isn't there stands back, so that the rest can be seen at a glance. */
const absent = ['VO', 'NA', 'NS']

export function StatusButton({ model, line }: ValueProps): JSX.Element {
  // Depends on scan.isEntry alone, unlike the quantity, which has an entry side only where
  // isEntryOfRack says so.
  const shown = (): string => (scan.isEntry ? line.resultValue2Display : line.resultValueDisplay)
  return (
    <span
      class="lineValue scanValue status"
      classList={{
        isOpen: !shown(),
        isCurrent: model.isCurrent(line, 'status'),
        isMissing: shown() === 'OS',
        isAbsent: absent.includes(shown()),
      }}>
      <Button
        label={`${Lang.trans('Status')} ${line.details}`}
        disabled={scan.isReadOnly}
        onPress={() => model.pressStatus(line)}>
        {shown() || (!scan.isReadOnly && Lang.trans('Status'))}
      </Button>
    </span>
  )
}

/** What a scan shows of each product. */
export function scanColumns(model: LineEntry, showPicture: (line: ScanLine) => unknown): Column<ScanLine>[] {
  const type = scanType()
  const isCustom = type === activityType.customScan
  const sides = recordsEntry(type)
  // Racks counted in numbers keep their quantity column even if ShowScanStatusOnly is set; a rack
  // scan with tags loses it under that setting.
  const isCounted = type === activityType.rackScan && !scanMode().hasTags
  // Gives H3, H2 and H1 in this order. A manufacturer gets H1 alone, and a custom scan none of
  // them, as it has an H3 column of its own below.
  const history = ([3, 2, 1] as const).map((n): Column<ScanLine> => ({
    heading: `H${n}`,
    width: '2.25rem',
    phone: false,
    cell: (line) => line[`resultValueDisplayH${n}`],
    isShown: !isCustom && (n === 1 || !iZOR.isManufacturer()),
  }))
  return [
    {
      heading: '',
      width: '3rem',
      phone: 1,
      isShown: isCustom && isCatalogEnabled(),
      cell: (line) => (
        <PictureButton imageName={line.imageName || null} name={line.details} onPress={() => showPicture(line)} />
      ),
    },
    {
      heading: Lang.trans('Product'),
      width: '3fr',
      phone: 1,
      isStrong: true,
      cell: (line) => (
        <>
          {line.details}
          <ProductMarks line={line} />
        </>
      ),
    },
    {
      heading: `${Lang.trans('Code')} / ${Lang.trans('UPC')}`,
      width: '8rem',
      phone: 2,
      isBelow: true,
      cell: (line) => (
        <>
          <span class="scanCode">{line.code}</span> {formatUPC(line.upcCode)}
        </>
      ),
    },
    {
      heading: Lang.trans(iZOR.showScanManufacturer() ? 'Manufacturer' : 'Category'),
      width: '1fr',
      phone: false,
      cell: (line) => (iZOR.showScanManufacturer() ? line.manufacturer : line.legendname),
    },
    ...history,
    {
      heading: Lang.trans(scan.isEntry ? 'Exit' : 'Entry'),
      width: '3rem',
      phone: false,
      isShown: sides,
      // The side that is not being recorded, for comparison; the status column at the end holds
      // the other one.
      cell: (line) => <>{scan.isEntry ? line.resultValueDisplay : line.resultValue2Display}</>,
    },
    {
      heading: '%',
      width: '3.5rem',
      phone: false,
      isShown: isCustom,
      // Compared with '' and not tested for truth, because a share of 0 has to appear, as a red
      // 0%.
      cell: (line) =>
        isShared(line) && line.miscValueH3 !== '' && <Badge tone={tones[line.miscValueH3]}>{line.miscValueH3}%</Badge>,
    },
    {
      heading: '',
      width: '4rem',
      phone: false,
      isShown: isCustom,
      cell: (line) => isShared(line) && line.miscValue2H3,
    },
    {
      heading: 'H3',
      width: '2.25rem',
      phone: false,
      isShown: isCustom,
      cell: ({ resultValueH3 }) => resultValueH3 || '',
    },
    {
      heading: quantityName(model),
      width: '4.25rem',
      phone: 1,
      isAtEnd: true,
      // What stands on a rack is counted all the same: without that the scan can't be stored.
      isShown: !isCustom && !model.isOnlyStatus() && (isCounted || !bGetSetting('ShowScanStatusOnly')),
      cell: (line) => <QuantityButton model={model} line={line} />,
    },
    {
      heading: Lang.trans(sides ? (scan.isEntry ? 'Entry' : 'Exit') : 'Status'),
      width: '4.25rem',
      phone: 1,
      isAtEnd: true,
      cell: (line) => <StatusButton model={model} line={line} />,
    },
  ]
}
