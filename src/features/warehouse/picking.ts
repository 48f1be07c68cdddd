/*
 * Lists the warehouse's open orders and takes the chosen ones through a pick: counting, sending to
 * the office, then staging. The work object holds the lines and the Picked state, and the
 * functions here supply it with reading, storing and taking back. Fulfilling saves the counts,
 * sends them, notes the outcome and gives up the locks before staging opens. The flags wasSent and
 * isFulfilled let a pick that was interrupted go on from the right step.
 */
import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { NO_ANSWER } from '../../framework/serverAccess'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { checkLoginCredentials } from '../../shell/loginGate'
import { main } from '../../shell/main'
import type { Row } from '../../sync/protocol'
import { inform, tell, warning } from '../../ui'
import type { CountLine } from './counting'
import { goneOn, lockAgain, settled } from './locks'
import { createQuestions, documentKind, fromDay, read, readTrucks, tenMinutes, toDay, type Truck } from './office'
import type { PickedLine } from './pickedLinesData'
import { createSelection } from './selection'
import { createStaging, type StagedOrder } from './staging'
import { createWork } from './work'

export interface WarehouseOrder {
  id: number
  cAccountId: number
  accountName: string
  truckName: string
  shipToAddress: string
  cOrderDate: string
  shipDate: string
  numberOfItems: number
  totalQuantity: number
}

const toOrder = (row: Row): WarehouseOrder => ({
  id: Number(row.cOrderId), cAccountId: Number(row.cAccountId), accountName: String(row.accountName ?? ''),
  truckName: String(row.truckName ?? ''), shipToAddress: String(row.shipToAddress ?? ''),
  cOrderDate: String(row.cOrderDate ?? ''), shipDate: String(row.shipDate ?? ''),
  numberOfItems: Number(row.numberOfItems), totalQuantity: Number(row.totalQuantity),
})

/**
 * Serves rows of the office and rows of the local table alike. The latter have no quantitySnt,
 * because toPicked drops it, so it becomes empty text for them.
 */
const toLine = (row: Row | PickedLine): CountLine => ({
  lineId: Number(row.cOrderItemXrefId), lineStatusId: Number(row.cOrderItemStatusId), documentId: Number(row.cOrderId),
  cItemId: Number(row.cItemId), itemCode: String(row.itemCode ?? ''), upcCode: String(row.upcCode ?? ''),
  itemName: String(row.itemName ?? ''), packSize: Number(row.packSize), unitTypeCode: String(row.unitTypeCode ?? ''),
  quantity: Number(row.quantity), quantitySnt: 'quantitySnt' in row ? String(row.quantitySnt ?? '') : '',
  qtySent: Number(row.qtySent), grossWeight: Number(row.grossWeight), location: String(row.location ?? ''),
  cStatusId: Number(row.cStatusId), SyncFlag: Number(row.SyncFlag),
})

/**
 * Undoes the renaming of toLine, so that the fields carry the column names under which they are
 * stored.
 */
const toPicked = ({ lineId, lineStatusId, documentId, quantitySnt: _, ...line }: CountLine): PickedLine =>
  ({ ...line, cOrderItemXrefId: lineId, cOrderItemStatusId: lineStatusId, cOrderId: documentId })

const refusal = (ids: string): string =>
  fill(Lang.trans('The Order(s) [{}] is being modified by another user.'), ids)

/** Those that a colleague has are lost to this pick. */
interface Sent {
  /**
   * The answer to the joint request, or the one at which single sending stopped. It stays a
   * refusal even if each order was then taken by itself, so success is judged by taken and lost.
   */
  outcome: number
  taken: number[]
  lost: number[]
}

/**
 * The office takes all orders of a request or none. After a refusal each goes by itself: what a colleague has taken
 * keeps none of the others back.
 */
async function sendPicked(ids: number[]): Promise<Sent> {
  const send = (orders: number[]): Promise<number> => handleRequest('fulfillOrder', { orders })
  const first = await send(ids)
  if (first > 0) return { outcome: first, taken: ids, lost: [] }
  const sent: Sent = { outcome: first, taken: [], lost: [] }
  // Without an answer the orders may have been taken all the same, so none is reported as taken or
  // lost.
  if (first === NO_ANSWER) return sent
  // Not before the first try: what has arrived without an answer can't be locked any more.
  const locked = await lockAgain(documentKind.order, ids)
  // With orders 11, 12 and 13, of which 12 can't be locked: 11 answers 1 and is taken, 12 answers
  // -5 and is lost, 13 gives no answer and ends the loop. Then 13 is in neither list, and callers
  // see from 2 < 3 that the pick isn't finished.
  for (const id of ids) {
    const answer = await send([id])
    if (answer > 0) sent.taken.push(id)
    else if (answer !== NO_ANSWER && locked.includes(id)) sent.lost.push(id)
    else return { ...sent, outcome: answer }
  }
  return sent
}

const OPEN = 1
const RELEASED = 0
/**
 * A function, since the store changes the object it is given: a shared constant would lose its
 * empty values with the first entry.
 */
const firstForm = () => ({ order: '', truck: 0, account: '', fromDate: '', toDate: '' })
type Form = ReturnType<typeof firstForm>

/**
 * Empty text and text that is no number, such as "12a", both go as 0; an empty day stays empty.
 */
const readOrders = async ({ order, truck, account, fromDate, toDate }: Form): Promise<WarehouseOrder[]> => {
  const numbers = [OPEN, Number(order) || 0, truck, Number(account) || 0]
  const days = [fromDay(fromDate), toDay(toDate)]
  return (await read('getWarehouseOrders', [...numbers, ...days, GetSetting('cContactId')])).map(toOrder)
}

/** What a pick knows besides its lines: its orders with their places, and that the office has taken what was picked. */
interface Picked {
  orders: StagedOrder[]
  /** The office may have taken it, although no answer came. */
  wasSent: boolean
  /**
   * Set once the orders are narrowed to those taken; from then on a resumed pick goes straight to
   * staging.
   */
  isFulfilled: boolean
}

/** The warehouse's open orders, and the picking of those that are chosen. */
export function createPicking() {
  const ask = createQuestions()
  const orders = createSelection<WarehouseOrder>()
  const [search, setSearch] = createStore({ form: firstForm(), isFormOpen: false, trucks: [] as Truck[] })
  const showList = (): void => main().switchCards(ZORRovo.PickingList, Lang.trans('mainPicking'))

  const work = createWork<Picked>({
    kind: documentKind.order,
    owner: 'PickingList',
    card: 'PickingListEdit',
    soundsOnTaps: true,
    title: `${Lang.trans('OrderNo')} `,
    // What others have changed is no count of this device.
    readLines: async (ids) => (await read('getWarehouseOrdersItems', [
      ids.join(','), GetSetting('cContactId'),
    ])).map((row) => toLine({ ...row, SyncFlag: 0 })),
    // The office would give the same user an order twice: on another device, somebody else may be picking it.
    readDocuments: async (ids) => (await readOrders(firstForm())).filter(({ id }) => ids.includes(id))
      .map(({ id }) => ({ id, before: RELEASED })),
    store: {
      save: (lines) => handleRequest('saveOrderItemXref', { lines: lines.map(toPicked) }),
      read: async (ids) => (await handleRequest('getLocalOrderItemXref', { orders: ids })).map(toLine),
      drop: (ids) => handleRequest('deleteLocalOrderItemXref', { orders: ids }),
    },
    noLines: Lang.trans('no_rec_fnd'),
    refusal,
    nothingCounted: Lang.trans('0 products picked! Please add products to order before fulfilling!'),
    notAllCounted: Lang.trans('Not all products where picked! Continue?'),
    leaveQuestion: Lang.trans('Picking not Saved! Cancel and Exit without Saving?'),
    showList,
    addSteps() {},
    mark: (ids) => void iZOR.activityInProgress(ids.join(',')),
    begin: () => ({
      orders: orders.chosen().map(({ id, cAccountId, accountName }) => ({
        id, cAccountId, accountName, cWarehouseLocationId: 0,
      })),
      wasSent: false, isFulfilled: false,
    }),
    // The page may have closed before the locks were forgotten, so that is done again first; for
    // locks already forgotten it changes nothing.
    async resumed({ isFulfilled, orders: picked }) {
      if (!isFulfilled) return
      await settled(documentKind.order, picked.map(({ id }) => id))
      await staging.open()
    },
    wasAsked: ({ wasSent }) => wasSent,
    takeBack,
  })

  // Orders lost to a colleague drop out here, so staging asks no place for them.
  const fulfilled = (taken: number[]): Picked =>
    ({ orders: work.more().orders.filter(({ id }) => taken.includes(id)), wasSent: true, isFulfilled: true })

  /** Orders that the office has taken are picked: they want their place. */
  async function takeBack({ orders: picked }: Picked): Promise<Picked | undefined> {
    // These refused both the lock and the way back to RELEASED. If there are none, nothing was
    // taken, and undefined says so.
    const gone = await goneOn(documentKind.order, picked.map(({ id }) => ({ id, before: RELEASED })))
    if (!gone.length) return undefined
    // Those of a colleague are gone, too, and only the office knows whose they are.
    const { taken, lost } = await sendPicked(gone)
    // Some order got neither a yes nor a clear loss. Throwing here comes before settling, so the
    // locks stay noted.
    if (taken.length + lost.length < gone.length) throw warning(Lang.trans('Error fulfilling order please try again!'))
    await work.settled(gone)
    return taken.length ? fulfilled(taken) : undefined
  }

  async function endPick(): Promise<void> {
    await work.end()
    main().ui.onUiBack()
  }
  const staging = createStaging({
    orders: () => work.more().orders, know: (known) => work.know({ orders: known }), done: endPick,
  })

  async function fulfill(): Promise<void> {
    if (!(await work.isReady())) return
    const ids = work.ids()
    const { wasSent } = work.more()
    // Noted before the request leaves: if the page closes while it is under way, the pick still
    // knows that the office may have it.
    await work.know({ wasSent: true })
    const { outcome, taken, lost } = await work.send(async () => {
      // The fulfillOrder command reads its lines from the local table, so the latest counts have
      // to be there before sending.
      await work.saveLines()
      return sendPicked(ids)
    }, tenMinutes)
    if (!taken.length || taken.length + lost.length < ids.length) {
      // A clear refusal with nothing taken restores the earlier value. After silence, or when a
      // part was taken, wasSent stays true. A pick whose orders are all lost ends here as well.
      if (outcome !== NO_ANSWER && !taken.length) await work.know({ wasSent })
      return tell(`${Lang.label('Error')} ${outcome}`, Lang.trans('Error fulfilling order please try again!'))
    }
    // The result is noted before the locks go: a page that closes in between resumes with staging
    // instead of sending again. The locks of lost orders are given up too, hence ids and not
    // taken.
    await work.know(fulfilled(taken))
    await work.settled(ids)
    if (lost.length) await inform(refusal(lost.join(',')))
    await staging.open()
  }

  // The form closes after the orders have arrived, so a failed search leaves it open with its
  // entries.
  const startSearch = (): Promise<void> => work.refresh(async () => {
    orders.load(await ask(() => readOrders(search.form)))
    setSearch({ isFormOpen: false })
    showSearch()
  })

  /** Its last search stays: whoever comes back sees why orders are missing. */
  function showSearch(): void {
    // The values of firstForm are all empty or 0, so a single filled field is enough to show the
    // search as on.
    const isNarrowed = Object.values(search.form).some(Boolean)
    main().showSecondButton(Lang.trans('Search'), openForm, isNarrowed ? Lang.trans('ON') : '')
  }

  let before = firstForm()
  async function openForm(): Promise<void> {
    if (!(await checkLoginCredentials())) return
    // A copy, because enter changes the form in place; cancelForm puts it back.
    before = { ...search.form }
    setSearch({ isFormOpen: true })
    // The form is already open while the trucks are being read.
    setSearch({ trucks: await readTrucks() })
  }

  return {
    orders, search, work, staging, fulfill, startSearch, openForm,
    enter: (values: Partial<Form>): void => setSearch('form', values),
    /** What wasn't sent filters nothing. */
    cancelForm: (): void => setSearch({ isFormOpen: false, form: before }),
    async reset(): Promise<void> {
      setSearch({ form: firstForm() })
      await startSearch()
    },
    open: (isViewOnly: boolean): Promise<void> =>
      work.open(orders.chosen().map(({ id }) => id), isViewOnly),
    startSearchAgain: async (): Promise<void> => {
      orders.clear()
      // The button is shown before the search, so it is there even if reading the orders fails.
      showSearch()
      await startSearch()
    },
  }
}

export type Picking = ReturnType<typeof createPicking>
