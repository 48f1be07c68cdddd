import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { playScan } from '../../device/sounds'
import { device } from '../../framework/environment'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, withColon } from '../../lang/lang'
import { main } from '../../shell/main'
import type { Row } from '../../sync/protocol'
import { inform, warn } from '../../ui'
import type { CountLine } from './counting'
import { linesMissing, loadedByOthers, readLines, sendCount, type SentLine } from './invoiceLines'
import { lockAgain, noteSent, settled, unload } from './locks'
import {
  createQuestions, dayOf, documentKind, fromDay, invoiceStatus, read, readTrucks, sendEach, setStatus, tenMinutes,
  toDay, type Truck,
} from './office'
import { createSelection } from './selection'
import { createWork } from './work'

export interface Invoice {
  id: number
  cTruckId: number
  cAccountId: number
  accountName: string
  shipToAddress: string
  shipDate: string
  totalUnits: number
  totalWeight: number
  totalStops: number
  status: number
  statusName: string
  location: string
}

const toInvoice = (row: Row): Invoice => ({
  id: Number(row.cInvoiceId), cTruckId: Number(row.cTruckId), cAccountId: Number(row.cAccountId),
  accountName: String(row.accountName ?? ''), shipToAddress: String(row.shipToAddress ?? ''),
  shipDate: dayOf(row.shipDate), totalUnits: Number(row.totalUnits), totalWeight: Number(row.totalWeight),
  totalStops: Number(row.totalStops), status: Number(row.status), statusName: String(row.statusName ?? ''),
  location: String(row.location ?? ''),
})

/** A truck and the day on which it leaves. */
export interface TruckDay {
  cTruckId: number
  name: string
  day: string
}

export const readInvoices = async ({ cTruckId, day }: TruckDay): Promise<Invoice[]> =>
  (await read('getLoadTruckSummaryDetail', [cTruckId, fromDay(day), toDay(day)])).map(toInvoice)

/** Also those that have left since. */
const loadedOn = async (truck: TruckDay): Promise<number[]> =>
  (await readInvoices(truck)).filter(({ status }) => status >= invoiceStatus.loaded).map(({ id }) => id)

/** Answers with those that the office didn't take: what is nobody else's is locked again and sent once more. */
async function setLoaded(ids: number[]): Promise<number[]> {
  const set = (some: number[]): Promise<number[]> => setStatus(documentKind.invoice, some, invoiceStatus.loaded)
  const refused = await set(ids)
  const lost = refused.length ? await lockAgain(documentKind.invoice, refused) : []
  const free = refused.filter((id) => !lost.includes(id))
  return free.length ? [...lost, ...await set(free)] : lost
}

/** What a load knows besides its lines: its truck, and what the office has taken. */
interface Load {
  truck: TruckDay
  /** The office was asked to take them as loaded; the answer may have been lost. */
  wasAsked: boolean
  loaded: number[]
  refused: number[]
  /** Quantities by line. */
  sent: Record<number, number>
  /** All that may have reached the office, by line: any other count there is a colleague's. */
  tried: Record<number, number[]>
}

export const refusal = (ids: string): string =>
  fill(Lang.trans("Could not update invoices '{}'.  Status Changed please reselect again!"), ids)

/** The invoices of a truck, and the loading of those that are chosen. */
export function createLoading() {
  const ask = createQuestions()
  const invoices = createSelection<Invoice>()
  const [place, setPlace] = createStore({ truck: { cTruckId: 0, name: '', day: '' } as TruckDay })
  const [confirmation, setConfirmation] = createStore({ isOpen: false, trucks: [] as Truck[], truck: 0 })

  const showSummary = (): void => main().switchCards(ZORRovo.LoadTruckSummary, Lang.trans('Truck Listing'))
  /** A phone's title has no room for more than the truck and its day. */
  function showInvoices(): void {
    const { name, day } = place.truck
    main().switchCards(
      ZORRovo.LoadTruck, device.isPhone ? `${withColon(name)} ${day}` : `${name} - ${Lang.label('Ship date')} [${day}]`,
    )
  }

  function openTruck(truck: TruckDay): void {
    setPlace({ truck })
    invoices.forget()
    main().showBackButton(Lang.trans('Truck Listing'), showSummary)
    showInvoices()
  }

  /** Whoever has read so, and loads them all the same, takes up what was left behind. */
  const wasLoading = (id: number): boolean =>
    invoices.list.rows.some((invoice) => invoice.id === id && invoice.status === invoiceStatus.loading)

  const work = createWork<Load>({
    kind: documentKind.invoice,
    owner: 'LoadTruckSummary',
    card: 'LoadTruckEdit',
    soundsOnTaps: false,
    title: `${Lang.trans('InvoiceNo')} `,
    readLines,
    // Colleagues load the same truck, some of them with the same login: the list may be older than their work.
    readDocuments: async (ids) => (await readInvoices(place.truck))
      .filter(({ id, status }) => ids.includes(id) && (status !== invoiceStatus.loading || wasLoading(id)))
      .map(({ id, status }) => ({ id, before: status === invoiceStatus.loading ? invoiceStatus.ready : status })),
    noLines: Lang.trans("This invoice doesn't have items, please select another invoice.."),
    refusal,
    nothingCounted: Lang.trans('0 products loaded! Please add products to invoice before loaded!'),
    notAllCounted: Lang.trans('Not all products where loaded! Continue?'),
    leaveQuestion: Lang.trans('Loading not Saved! Cancel and Exit without Saving?'),
    showList: showInvoices,
    addSteps({ truck }) {
      setPlace({ truck })
      if (main().ui.currentCard !== ZORRovo.LoadTruck) main().showBackButton(Lang.trans('Truck Listing'), showSummary)
    },
    // The page may have closed between the office's answer and the end of their locks.
    resumed: ({ refused }) => settled(documentKind.invoice, refused),
    begin: () => ({ truck: { ...place.truck }, wasAsked: false, loaded: [], refused: [], sent: {}, tried: {} }),
    wasAsked: ({ wasAsked }) => wasAsked,
    takeBack,
  })

  /** Loaded without all of their counts, they would leave like that: so they are locked again, to be given back. */
  async function takeBack(): Promise<undefined> {
    // Whoever stays, because no answer comes, has them to load once more.
    await work.know({ loaded: [], sent: {} })
    await leaveToOthers()
    await unload()
  }

  const sentLines = (): SentLine[] => {
    const { refused, tried } = work.more()
    return work.counting.copy().filter(({ documentId }) => !refused.includes(documentId)).map((line) => ({
      documentId: line.documentId, lineId: line.lineId,
      counts: [work.counting.firstCount(line), ...tried[line.lineId] ?? []],
    }))
  }

  /** A colleague may have loaded them while an answer was missing. */
  async function leaveToOthers(): Promise<void> {
    const theirs = await loadedByOthers(sentLines())
    await work.know({ refused: [...work.more().refused, ...theirs] })
    await work.settled(theirs)
  }

  /** Those that the office has taken keep their status, however the load ends. */
  async function markLoaded(): Promise<void> {
    if (work.more().wasAsked) await leaveToOthers()
    const { wasAsked, loaded, refused, truck } = work.more()
    const open = work.ids().filter((id) => !loaded.includes(id) && !refused.includes(id))
    if (!open.length) return
    await work.know({ wasAsked: true })
    await noteSent(sentLines())
    let named = await setLoaded(open)
    // They may have taken it the first time, when the answer was lost.
    if (named.length && wasAsked) {
      const done = await loadedOn(truck)
      named = named.filter((id) => !done.includes(id))
    }
    await work.know({
      refused: [...refused, ...named], loaded: [...loaded, ...open.filter((id) => !named.includes(id))],
    })
    await work.settled(named)
  }

  /** The lines whose count isn't in the office yet. */
  async function sendLines(): Promise<CountLine[]> {
    const { refused, sent, tried } = work.more()
    const andThese = (lines: CountLine[]): Load['tried'] => ({
      ...tried, ...Object.fromEntries(lines.map(({ lineId, qtySent }) => [lineId, [...tried[lineId] ?? [], qtySent]])),
    })
    const lines = work.counting.copy().filter(({ documentId, lineId, qtySent }) =>
      !refused.includes(documentId) && sent[lineId] !== qtySent)
    // The page may close on the way. Once it hasn't, those are known that a silent office kept from being sent.
    await work.know({ tried: andThese(lines) })
    await noteSent(sentLines())
    const left: CountLine[] = []
    const failed = await sendEach(lines, (line) => {
      left.push(line)
      return sendCount(line)
    })
    const stored = lines.filter((line) => !failed.includes(line)).map(({ lineId, qtySent }) => [lineId, qtySent])
    await work.know({ sent: { ...sent, ...Object.fromEntries(stored) }, tried: andThese(left) })
    await noteSent(sentLines())
    return failed
  }

  async function completeLoadTruck(): Promise<void> {
    closeConfirmation()
    const failed = await work.send(async () => {
      await markLoaded()
      return sendLines()
    }, tenMinutes)
    if (failed.length) return warn(linesMissing(failed.length, work.counting.list.lines.length))
    const { refused } = work.more()
    // Until its counts are there, an invoice goes back with whoever leaves, however they leave.
    await work.settled(work.ids())
    await work.end()
    main().clearBackButton()
    main().switchCards(ZORRovo.LoadTruckSummary, Lang.trans('Main'))
    if (refused.length) await inform(refusal(refused.join(',')))
  }

  const closeConfirmation = (): void => setConfirmation({ isOpen: false })

  function scanTruck(code: string): void {
    const truck = confirmation.trucks.find((one) => [one.barCode, one.code, String(one.Id)].includes(code))
    if (truck) setConfirmation({ truck: truck.Id })
    playScan(!truck)
  }

  /** Whoever loads with a scanner says which truck they stand at. */
  async function finish(): Promise<void> {
    if (!(await work.isReady())) return
    if (!iZOR.EnableScanner() && !work.work.isScanned) return completeLoadTruck()
    const trucks = await ask(readTrucks)
    setConfirmation({ isOpen: true, trucks, truck: 0 })
  }

  const refreshInvoices = (): Promise<void> =>
    work.refresh(async () => invoices.load(await ask(() => readInvoices(place.truck))))

  async function open(isViewOnly: boolean): Promise<void> {
    const chosen = invoices.chosen()
    if (isViewOnly && chosen.some(({ status }) => status >= invoiceStatus.dispatched)) return
    await work.open(chosen.map(({ id }) => id), isViewOnly)
  }

  return {
    invoices, place, confirmation, work, openTruck, open, finish, completeLoadTruck, refreshInvoices, closeConfirmation,
    scanTruck, chooseTruck: (truck: number): void => setConfirmation({ truck }),
  }
}

export type Loading = ReturnType<typeof createLoading>
