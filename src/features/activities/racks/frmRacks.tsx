/*
 * Puts together the three cards for racks: the list of a store's racks, the products of an opened
 * one, and the editor. All three work on one model made here, so a rack opened or edited from the
 * list is the one that the next card shows. The cards themselves only add what the shell needs:
 * the buttons of the header, what a scan does, and the way back.
 */
import type { JSX } from 'solid-js'
import { documentType } from '../../../database/documentCodes'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { Button, ColumnList, ListRow, Page, type Card, type Column } from '../../../ui'
import { allLines, scan } from '../scans/openScan'
import { createScanDocuments } from '../scans/scanDocuments'
import { showScanMenu } from '../scans/scanMenu'
import type { RackScreen } from '../screens'
import { StatusMark } from '../StatusMark'
import { OpenRack } from './OpenRack'
import { RackEditor } from './RackEditor'
import { NO_LANE, type StoreRack } from './rackData'
import { createRacks } from './rackModel'
import './racks.css'

/**
 * Made once for the module and shared by the cards; a second one would leave them with different
 * racks.
 */
const model = createRacks()
const { state } = model
/**
 * The card named here is the `id` of `openRack`, and the two have to stay the same.
 */
const documents = createScanDocuments({ card: 'RackMgrMulti', save: model.saveOpened, show: model.showRack })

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
    // `NO_LANE` is a mark in the data and not a name to be read, so the column stays empty.
    cell: ({ name }) => (name === NO_LANE ? '' : name),
  },
  { heading: Lang.trans('Location'), width: '1fr', phone: 2, cell: ({ rackLocation }) => rackLocation },
  {
    heading: Lang.trans('NoRacks'),
    width: '5rem',
    phone: 2,
    phoneText: `${Lang.label('NoRacks')} {}`,
    isAtEnd: true,
    cell: ({ quantity }) => quantity,
  },
]

async function viewAuthorization(): Promise<void> {
  const browser = await load('RetailAuthGrid')
  // The user may have gone elsewhere while this was loading. Without the check below, the grid
  // would then replace whatever card is open.
  if (main().ui.currentCard !== ZORRovo.RackMgr) return
  main().switchCards(browser, Lang.trans('Auth_Products'))
  main().showBackButton(Lang.trans('Activities'), () => main().switchCards(ZORRovo.RackMgr, state.opening!.name))
}

const Racks = (): JSX.Element => (
  <Page
    top={
      <div class="scanTools">
        <Button id="btnRackLocation" look="action" onPress={({ currentTarget }) => model.chooseLocation(currentTarget)}>
          {state.locations.find(({ Id }) => Id === state.location)?.name ?? Lang.trans('ALLLOCS')}
        </Button>
        <Button id="btnViewAuth" look="action" onPress={viewAuthorization}>
          {Lang.trans('View_Auth')}
        </Button>
      </div>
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

export const rackList: RackScreen = {
  id: 'RackMgr',
  view: Racks,
  initRacks: model.initRacks,
  resume: model.resume,
  // Says what the button will do next: `Done` while editing, otherwise `Edit`. Editing also brings
  // up the button for a new rack. A read-only activity doesn't get the button.
  onShow() {
    const label = (): string => Lang.trans(state.isEditing ? 'Done' : 'Edit')
    // The button keeps the text it was given, so it is set again after each turn, with the same
    // function behind it.
    const turn = (): void => {
      model.turnEditing()
      main().showSecondButton(label(), turn)
    }
    if (!state.opening?.isReadOnly) main().showSecondButton(label(), turn)
  },
}

/** The next rack is chosen from the list. */
async function saveAndLeave(): Promise<void> {
  // Saving is awaited first; if it fails with an error, the card stays open.
  await model.saveOpened()
  main().ui.onUiBack()
}

export const openRack: Card = {
  id: 'RackMgrMulti',
  view: () => <OpenRack model={model} onNewOrder={() => documents.createInvoice(documentType.order)} />,
  onShow() {
    // The menu changes and saves lines, so a read-only scan goes without it.
    if (scan.isReadOnly) return
    main().showThirdButton(Lang.trans('Menu'), () =>
      showScanMenu({ lines: allLines, statuses: state.statuses, save: saveAndLeave, saving: model.saving }),
    )
  },
  // Asked as a function, since whether the scan is read-only depends on the activity that is open.
  scans: () => (scan.isReadOnly ? 'refused' : model.scanProduct),
}

export const rackEditor: Card = {
  id: 'RackMgrEdit',
  view: () => <RackEditor model={model} />,
  // The editor has no save button in its page; the one in the header is the way to store the rack.
  onShow: () => main().showSecondButton(Lang.trans('Save'), model.editor.saveRack),
}
