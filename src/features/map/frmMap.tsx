import { Show, type JSX } from 'solid-js'
import { customers } from '../customers/state'
import { MAIN_VISIT } from '../../database/activityCodes'
import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { GetSetting, SaveSetting } from '../../database/settings'
import { device, isMerchandising } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { getGeo } from '../../shell/devices/gps'
import { main } from '../../shell/main'
import { openDocumentOver, openScreen } from '../../shell/openScreen'
import { inform, Refusal, runAction } from '../../ui'
import './map.css'
import { MapCanvas } from './MapCanvas'
import { createMap, type MapModel } from './mapModel'
import { MapTools } from './MapTools'
import type { MapScreen } from './screens'
import { SidePanel, type Ways } from './SidePanel'

/**
 * Set once the map has been seen: from then on the browser keeps its tiles, and the map
 * opens without a network as well.
 */
const SEEN = 'mapSeen'

const MapView = ({ model, searchAddressBook, ...ways }: {
  model: MapModel
  searchAddressBook: () => unknown
} & Ways): JSX.Element => (
  <div class="mapPage">
    <MapTools model={model} searchAddressBook={searchAddressBook} />
    <div class="mapBody">
      <MapCanvas model={model} compose={ways.compose} />
      <Show when={!device.isPhone}><SidePanel model={model} {...ways} /></Show>
    </div>
  </div>
)

export async function frmMap(): Promise<MapScreen> {
  if (!GetSetting(SEEN)) {
    if (!(await iZOR.checkConnection())) throw new Refusal(Lang.trans('gen_msg_36'))
    void SaveSetting(SEEN, 1)
  }
  const model = createMap()
  const title = Lang.trans('Map')
  const show = (): void => main().switchCards(card, title)
  let isFirst = true

  /** Customers are picked in their own list, where those of the map are marked; new ones join it on the way back. */
  const searchAddressBook = (): Promise<void> => openScreen('Customers', (list) => {
    main().showBackButton(Lang.trans('Done'), () => {
      customers.selectedCustomersFn = null
      customers.selectedAccount = null
      show()
      return model.addListed()
    })
    main().switchCards(list, Lang.trans('Customers'))
    customers.selectedAccount = model.listedAccounts()
    customers.selectedCustomersFn = model.toggleListed
  })

  async function newRoute(): Promise<void> {
    await model.setAutoSearchButton(false)
    const accounts = model.chosenAccounts()
    if (!accounts.length) return inform(Lang.trans('Please select customers to add to route!'))
    await openScreen('RouteMgr', (routes) => {
      main().showBackButton(title, show)
      routes.createNewRoute(accounts)
    })
  }

  async function downloadHistory(): Promise<void> {
    const accounts = model.chosenAccounts()
    if (!accounts.length) return inform(Lang.trans('Please select customers to download history!'))
    if (await iZOR.getCustomerHistory(accounts.join(','))) model.clearChosen()
  }

  /** The map starts where the user is, unless it has something to show. */
  async function lookAround(): Promise<void> {
    const position = await getGeo()
    if (position && !model.map.waypoints.length) model.lookAt(position)
  }

  /** Merchandisers begin a call, everyone else an order. */
  async function compose({ cAccountId }: Contact): Promise<void> {
    const leadBack = (): void => main().showBackButton(title, show)
    if (!isMerchandising()) return openDocumentOver(leadBack, { OrderTypeId: documentType.order, cAccountId })
    await openScreen('Activity', (visit) => visit.initActivity({ cAccountId, cActivityGroupId: MAIN_VISIT }, leadBack))
  }

  const card: MapScreen = {
    id: 'Map',
    view: () => (
      <MapView model={model} searchAddressBook={searchAddressBook} compose={compose} newRoute={newRoute}
        downloadHistory={downloadHistory} />
    ),
    onShow: () => {
      if (isFirst) runAction(lookAround)
      isFirst = false
    },
    onHide: model.dropSearch,
    // One map for all: only its markers are of those whom it shows.
    of: () => model,
    record: { lend: model.lend },
    initMap(shown) {
      const [opener, openersTitle] = [main().ui.currentCard, main().getTitle()]
      // An impatient second tap finds the map open, which must not lead back to itself.
      if (opener !== card) {
        main().showBackButton(openersTitle, () => main().switchCards(opener, openersTitle))
        show()
      }
      return 'cAccountId' in shown ? model.mapCustomerRec(shown) : model.mapCustomers(shown)
    },
  }
  return card
}
