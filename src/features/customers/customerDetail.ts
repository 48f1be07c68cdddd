import { createStore } from 'solid-js/store'
import { gpsKinds } from '../../database/accountCodes'
import { MAIN_VISIT } from '../../database/activityCodes'
import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isMerchandising, isZOR } from '../../framework/environment'
import { ZORRovo, type Members } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { getGeo } from '../../shell/devices/gps'
import { main } from '../../shell/main'
import { openDocumentOver, openScreen } from '../../shell/openScreen'
import { confirm, createRequests, inform, notePopUp, warn, type CardRecord, type IconName } from '../../ui'
import { accountTitle } from './customerFields'
import { openDirections } from './directions'
import type { CustomerStatement } from './openInvoiceData'
import { chooseShipTo } from './shipTo'

export interface Action {
  id: string
  text: string
  icon: IconName
  press: () => unknown
  isShown?: boolean
}

/** The device has 12 seconds to find its position. */
const POSITION_TAKES = 15_000

/** What the customer card does. */
export function createCustomerDetail() {
  const [card, setCard] = createStore({
    customer: undefined as Contact | undefined,
    /** None while it is being read, or when the company doesn't keep invoices on the device. */
    statement: undefined as CustomerStatement | undefined,
    /** How often a customer came into view: each time begins at the top of the card. */
    views: 0,
  })
  const { ask, save } = createRequests()
  /** The customer and its neighbours as their lists hold them. */
  let shown: Contact
  let neighbours: readonly Contact[] = []

  function show(customer: Contact, among: readonly Contact[]): void {
    shown = customer
    neighbours = among
    setCard({ customer, statement: undefined })
  }

  /** Whoever comes back may have taken a payment meanwhile. */
  async function activate(): Promise<void> {
    const customer = shown
    ZORRovo.Main?.ui.navigationBar.setTitle(accountTitle(customer))
    setCard('views', (count) => count + 1)
    if (!iZOR.syncOpenInvoices()) return
    const statement = await handleRequest('getCustomerStatement', { cAccountId: customer.cAccountId })
    if (shown === customer) setCard({ statement })
  }

  async function initCustDetail(customer: Contact, among: readonly Contact[]): Promise<void> {
    show(customer, among)
    // The customer list reads the groups of calls, too, but not everybody comes from there.
    if (isMerchandising() && !ZORRovo.ActivityGroup!.count) await handleRequest('getActivityGroup')
  }

  const record: CardRecord = {
    whose: () => shown.cAccountId,
    lend() {
      const [customer, among] = [shown, neighbours]
      return () => show(customer, among)
    },
  }

  /** To the next or previous customer of the list that the card was opened from. */
  async function turn(step: 1 | -1): Promise<void> {
    const place = neighbours.indexOf(shown)
    const next = place < 0 ? undefined : neighbours[place + step]
    if (!next) return
    show(next, neighbours)
    await activate()
  }

  /** Opens a screen that leads back to this card. */
  const openOver = <N extends keyof Members>(
    name: N,
    show: (screen: Members[N]) => unknown,
  ): Promise<void> => openScreen(name, (screen) => {
    const [own, title] = [main().ui.currentCard, accountTitle(shown)]
    main().showBackButton(title, () => main().switchCards(own, title))
    return show(screen)
  })

  /** From the document the way back leads past this card, to the list that it was opened from. */
  async function newDocument(type: number): Promise<void> {
    const own = main().ui.currentCard
    const isCredit = type === documentType.credit
    if (isCredit) await inform(Lang.trans('ord_msg_18'))
    const account = isCredit ? shown.cAccountId : await chooseShipTo(shown.cAccountId)
    if (!account || main().ui.currentCard !== own) return
    await openDocumentOver(() => main().showBackButton('', main().ui.onUiBack), {
      OrderTypeId: type, cAccountId: account,
    })
  }

  const openInvoices = (): Promise<void> =>
    openOver('Statement', ({ OpenStatement }) => OpenStatement(shown.cAccountId))
  const openLog = (): Promise<void> =>
    openOver('CustomerDetailNote', (notes) => main().switchCards(notes, Lang.trans('Notes')))

  const locateCustomer = (): Promise<void> => openScreen('Map', (map) => map.initMap(shown))

  const showNotes = (): Promise<void> => notePopUp.show(Lang.trans('Notes'), String(shown.notes))

  /** From the visit, too, the way back leads past this card: it stays as it is. */
  async function call(cActivityGroupId: number): Promise<void> {
    if (cActivityGroupId === MAIN_VISIT && shown.isPrimary !== 1) return inform(Lang.trans('gen_msg_65'))
    const visit = { cAccountId: shown.cAccountId, cActivityGroupId }
    await openScreen('Activity', (screen) => screen.initActivity(visit, () => {}))
  }

  async function setPosition(): Promise<void> {
    const customer = shown
    if (!(await confirm('harmless', Lang.trans('Info'), Lang.trans('gen_msg_145')))) return
    const position = await ask(getGeo, { timeout: POSITION_TAKES })
    if (!position) return warn(Lang.trans('gen_msg_147'))
    const { latitude, longitude } = position
    await save(
      () => handleRequest('saveGPSData', [gpsKinds.customer, customer.cAccountId, latitude, longitude, iZOR.now(), 1]),
      () => Object.assign(customer, { latitude, longitude }),
    )
    await inform(Lang.trans('gen_msg_146'))
  }

  const locate = (): Action => ({ id: 'btnCuDtNMap', text: Lang.trans('Locate'), icon: 'place', press: locateCustomer })
  const directions = (): Action =>
    ({ id: 'btnCuDtNDir', text: Lang.trans('Directions'), icon: 'route', press: () => openDirections(shown) })

  /** A call, and the company's other groups of activities. */
  function callActions(): Action[] {
    const groups = ZORRovo.ActivityGroup!.records.filter(({ Id }) => Id > MAIN_VISIT).toSorted((a, b) => b.Id - a.Id)
    return [
      { id: 'btnCuDtNCall', text: Lang.trans('Call'), icon: 'list', press: () => call(MAIN_VISIT) },
      ...groups.map(({ Id, name }): Action => ({
        id: `btnCuDtNCall-${Id}`, text: name, icon: 'list', press: () => call(Id),
      })),
    ]
  }

  function documentActions(): Action[] {
    const { order, invoice, credit } = documentType
    const readsInvoices = isZOR && (bGetSetting('AcceptPayments') || bGetSetting('SyncOpenInvoices'))
    const writing = (type: number, phrase: Phrase) => ({ text: Lang.trans(phrase), press: () => newDocument(type) })
    return [
      { id: 'btnCuDtNOrd', icon: 'order', ...writing(order, 'New_Ord'), isShown: iZOR.enableOrders() },
      { id: 'btnCuDtNInv', icon: 'invoice', ...writing(invoice, 'New_Inv'), isShown: iZOR.createInvoices() },
      { id: 'btnCuDtNCre', icon: 'credit', ...writing(credit, 'New_Cred'), isShown: iZOR.CreditMemoEnabled() },
      { id: 'btnCuDtOpenInv', icon: 'list', text: Lang.trans('Open_Inv'), press: openInvoices, isShown: readsInvoices },
      { id: 'btnCuDtNotes', icon: 'comments', text: Lang.trans('Log'), press: openLog, isShown: isZOR },
    ]
  }

  /** The buttons of this edition and company. */
  function actions(): Action[] {
    const maySetPosition = bGetSetting('AllowCustomerGPSReset')
    const ofEdition = isMerchandising()
      ? [...callActions(), directions(), locate()]
      : [...documentActions(), locate(), directions()]
    const offered: Action[] = [
      ...ofEdition,
      { id: 'btnCuDtGPSLaLon', text: Lang.trans('Set GPS'), icon: 'map', press: setPosition, isShown: maySetPosition },
    ]
    return offered.filter(({ isShown = true }) => isShown)
  }

  return { card, record, initCustDetail, activate, turn, showNotes, actions }
}

export type CustomerDetailModel = ReturnType<typeof createCustomerDetail>
