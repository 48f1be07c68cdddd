import { Show, type JSX } from 'solid-js'
import { documentType } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { guardWork } from '../../../shell/unsavedWork'
import {
  Badge,
  Button,
  ColumnList,
  FormGroup,
  Icon,
  ListRow,
  NumberField,
  Page,
  SelectField,
  TextField,
  type Card,
  type Column,
  type IconName,
} from '../../../ui'
import { activityStatus } from '../activityTypes'
import type { RackScreen } from '../screens'
import { scan } from '../scans/openScan'
import { createScanDocuments } from '../scans/scanDocuments'
import { showScanMenu } from '../scans/scanMenu'
import { FRONT_END, type StoreRack } from './rackData'
import { createRacks, lackedOnEntry, lacking, statusOfProduct, untagged, type RackProduct } from './rackModel'
import './racks.css'

const model = createRacks()
const { state } = model
const documents = createScanDocuments({ card: 'RackMgrMulti', save: model.saveOpened, show: model.showRack })
guardWork({ screens: ['RackMgrMulti'], leave: model.leave })

const marks: Record<number, [icon: IconName, tone: string]> = {
  [activityStatus.pending]: ['compose', 'open'],
  [activityStatus.incomplete]: ['warning', 'incomplete'],
  [activityStatus.complete]: ['accept', 'complete'],
}
const StatusMark = (props: { status: number }): JSX.Element => {
  const mark = () => marks[props.status] ?? marks[activityStatus.pending]
  return (
    <Show when={mark()} keyed>
      {([icon, tone]) => (
        <span class={`mark ${tone}`}>
          <Icon name={icon} size={22} />
        </span>
      )}
    </Show>
  )
}

const rackColumns = (): Column<StoreRack>[] => [
  { heading: Lang.trans('Rack_Size'), width: '2fr', phone: 1, isStrong: true, cell: ({ rack }) => rack },
  {
    heading: Lang.trans('Status'),
    width: '4rem',
    phone: 1,
    isAtEnd: true,
    cell: ({ cActivityStatusId }) => <StatusMark status={cActivityStatusId} />,
  },
  {
    heading: Lang.trans('Aisle'),
    width: '6rem',
    phone: 2,
    phoneText: `${Lang.trans('Aisle')} {}`,
    cell: ({ name }) => name,
  },
  { heading: Lang.trans('Location'), width: '1fr', phone: 2, cell: ({ rackLocation }) => rackLocation },
  {
    heading: Lang.trans('NoRacks'),
    width: '5rem',
    phone: 2,
    phoneText: `${Lang.trans('NoRacks')}: {}`,
    isAtEnd: true,
    cell: ({ quantity }) => quantity,
  },
]

async function viewAuthorization(): Promise<void> {
  const browser = await load('RetailAuthGrid')
  const main = ZORRovo.Main!
  if (main.ui.currentCard !== ZORRovo.RackMgr) return
  main.switchCards(browser, Lang.trans('Auth_Products'))
  main.showBackButton(Lang.trans('Activities'), () => main.switchCards(ZORRovo.RackMgr, state.opening!.name))
}

const Racks = (): JSX.Element => (
  <Page
    top={
      <>
        <Button id="btnRackLocation" look="action" onPress={({ currentTarget }) => model.chooseLocation(currentTarget)}>
          {state.locations.find(({ Id }) => Id === state.location)?.name ?? Lang.trans('ALLLOCS')}
        </Button>
        <Button id="btnViewAuth" look="action" onPress={viewAuthorization}>
          {Lang.trans('View_Auth')}
        </Button>
      </>
    }
    bottom={
      state.isEditing && (
        <Button id="btnNewRack" look="confirm" onPress={() => model.edit()}>
          {Lang.trans('New_Rack')}
        </Button>
      )
    }>
    <ColumnList id="rackList" each={model.shown()} columns={rackColumns} empty={Lang.trans('no_rec_fnd')}>
      {(cells, rack) => <ListRow onPress={() => model.openRack(rack)}>{cells}</ListRow>}
    </ColumnList>
  </Page>
)

interface CounterProps {
  product: RackProduct
  kind: 'lacking' | 'untagged'
  label: string
}

function Counter({ product, kind, label }: CounterProps): JSX.Element {
  const value = (): number => (kind === 'lacking' ? lacking : untagged)(product)
  const name = (sign: string): string => `${label} ${sign}1 ${product.lines[0].details}`
  return (
    <span class="rackCounter" role="group" aria-label={label}>
      <Button label={name('-')} disabled={!value()} onPress={() => model.count(product, kind, -1)}>
        −
      </Button>
      <span>
        <small>{label}</small>
        {value()}
      </span>
      <Button
        label={name('+')}
        disabled={value() === product.lines.length}
        onPress={() => model.count(product, kind, 1)}>
        +
      </Button>
    </span>
  )
}

const productColumns = (): Column<RackProduct>[] => {
  const counts = iZOR.ShowISOS()
  const place = ({ shelf, place: at }: RackProduct['lines'][0]): string =>
    shelf ? `${Lang.trans('Shelf')}: ${shelf} ${Lang.trans('Location')}: ${at}` : ''
  return [
    {
      heading: Lang.trans('Product'),
      width: '3fr',
      phone: 1,
      isStrong: true,
      cell: ({ lines: [{ details, isNew, inSpecial }] }) => (
        <>
          {details}
          <Show when={isNew === 1}>
            {' '}
            <Badge tone="green">{Lang.trans('New')}</Badge>
          </Show>
          <Show when={inSpecial}>
            {' '}
            <Badge tone="yellow">{Lang.trans('Special')}</Badge>
          </Show>
        </>
      ),
    },
    { heading: Lang.trans('Code'), width: '4.5rem', phone: 2, isExtra: true, cell: ({ lines: [{ code }] }) => code },
    {
      heading: 'UPC',
      width: '9rem',
      phone: 2,
      cell: ({ lines: [line] }) => (
        <>
          {line.upcCode} <span class="rackPlace">{place(line)}</span>
        </>
      ),
    },
    {
      heading: 'Entry OS',
      width: '3.5rem',
      isExtra: true,
      isShown: counts && iZOR.showEntryDist(),
      cell: (product) => <>{lackedOnEntry(product) || ''}</>,
    },
    {
      heading: 'OS',
      width: '9.75rem',
      phone: 3,
      isShown: counts,
      cell: (product) => <Counter product={product} kind="lacking" label="OS" />,
    },
    {
      heading: 'No-Tag',
      width: '9.75rem',
      phone: 3,
      isShown: counts,
      isAtEnd: true,
      cell: (product) => <Counter product={product} kind="untagged" label="No-Tag" />,
    },
    {
      heading: Lang.trans('Status'),
      width: '3rem',
      phone: 1,
      isAtEnd: true,
      cell: (product) => <StatusMark status={statusOfProduct(product)} />,
    },
  ]
}

const OpenRack = (): JSX.Element => (
  <Page
    top={
      <>
        <Show when={iZOR.showEntryDist() && !scan.isReadOnly}>
          <Button id="btnSaveEntryDist" look="action" onPress={model.saveEntry}>
            Save Entry Dist
          </Button>
        </Show>
        <Show when={iZOR.activityShowNewOrderIcon()}>
          <Button
            id="btnRackNewOrder"
            look="action"
            icon="order"
            label={Lang.trans('New')}
            onPress={() => documents.createInvoice(documentType.order)}
          />
        </Show>
      </>
    }>
    <ColumnList id="rackMultiList" each={model.products()} columns={productColumns} empty={Lang.trans('gen_msg_30')}>
      {(cells) => <div class="rackProduct">{cells}</div>}
    </ColumnList>
  </Page>
)

const optionsOf = (choices: readonly { Id: number; name: string }[]) =>
  choices.map(({ Id, name }) => ({ value: Id, label: name }))

const RackEditor = (): JSX.Element => (
  <Page
    bottom={
      state.editor.rack && (
        <Button id="btnRackDelete" look="danger" onPress={model.deleteRack}>
          {Lang.trans('Delete')}
        </Button>
      )
    }>
    <div class="stack">
      <FormGroup title={Lang.trans('gen_msg_124')}>
        <SelectField
          id="ddRackLocation"
          label={Lang.trans('Location')}
          options={optionsOf(state.locations)}
          value={state.editor.location}
          disabled={!!state.editor.rack}
          onChange={(location) => model.placeEditor(Number(location))}
        />
        <Show when={!state.editor.rack}>
          <SelectField
            id="ddRackLocationXref"
            label={Lang.trans('Size')}
            options={[{ value: 0, label: ' ' }, ...optionsOf(state.sizes)]}
            value={state.editor.size}
            onChange={(size) => model.type({ size: Number(size) })}
          />
        </Show>
        <Show when={state.editor.location !== FRONT_END}>
          <TextField
            id="txtracklane"
            label={Lang.trans('LaneAisle')}
            maxLength={20}
            value={state.editor.lane}
            onInput={(lane) => model.type({ lane })}
          />
        </Show>
        <NumberField
          id="txtrackxrefqty"
          label={Lang.trans('NoRacks')}
          value={state.editor.quantity}
          onInput={(quantity) => model.type({ quantity })}
        />
      </FormGroup>
    </div>
  </Page>
)

export const rackList: RackScreen = {
  id: 'RackMgr',
  view: Racks,
  initRacks: model.initRacks,
  resume: model.resume,
  onShow() {
    const label = (): string => Lang.trans(state.isEditing ? 'Done' : 'Edit')
    const turn = (): void => {
      model.turnEditing()
      ZORRovo.Main!.showSecondButton(label(), turn)
    }
    if (!state.opening?.isReadOnly) ZORRovo.Main!.showSecondButton(label(), turn)
  },
}

/** The next rack is chosen from the list. */
async function saveAndLeave(): Promise<void> {
  await model.saveOpened()
  ZORRovo.Main!.ui.onUiBack()
}

export const openRack: Card = {
  id: 'RackMgrMulti',
  view: OpenRack,
  onShow() {
    if (scan.isReadOnly) return
    ZORRovo.Main!.showThirdButton(Lang.trans('Menu'), () =>
      showScanMenu({ statuses: state.statuses, save: saveAndLeave, saving: model.saving }),
    )
  },
}

export const rackEditor: Card = {
  id: 'RackMgrEdit',
  view: RackEditor,
  onShow: () => ZORRovo.Main!.showSecondButton(Lang.trans('Save'), model.saveRack),
}
