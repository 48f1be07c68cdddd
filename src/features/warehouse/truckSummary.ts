/*
 * Shows for each truck and day what is planned and loaded, and dispatches a chosen truck. Form,
 * rows, choice and trucks share one store. A search replaces the rows and drops the choice, which
 * is one of the row objects. Dispatching reads the invoices of the chosen row afresh, asks the
 * user once, sends those that haven't left and searches again.
 */
import { createStore } from 'solid-js/store'
import { fill, localDay } from '../../framework/values'
import { Lang, withColon } from '../../lang/lang'
import { confirm, createRequests, warn, warning } from '../../ui'
import { readInvoices, type Loading, type TruckDay } from './loading'
import {
  createQuestions, dayOf, dispatchInvoice, fromDay, invoiceStatus, read, readTrucks, sendEach, tenMinutes, toDay,
  type Truck,
} from './office'

export interface TruckSummary extends TruckDay {
  totalWeight: number
  totalUnits: number
  totalInvoices: number
  totalStops: number
  totalLoaded: number
}

/** Of an empty truck nothing is loaded. */
export const loadedShare = ({ totalLoaded, totalInvoices }: TruckSummary): number =>
  (totalInvoices ? (totalLoaded / totalInvoices) * 100 : 0)

const ALL_TRUCKS = 0
/**
 * A function, so that each call takes the current day and hands out an object of its own.
 */
const today = () => ({ fromDate: localDay(), toDate: localDay(), truck: ALL_TRUCKS })
type Form = ReturnType<typeof today>

/** What leaves on which truck and day, and how much of it is loaded. */
export function createTruckSummary({ openTruck, work }: Loading) {
  const ask = createQuestions()
  const { save } = createRequests()
  const [summary, setSummary] = createStore({
    form: today(), isSearched: false, rows: [] as TruckSummary[], chosen: undefined as TruckSummary | undefined,
    trucks: [] as Truck[], isLoaded: false,
  })

  async function searchInvoices(): Promise<void> {
    const { truck, fromDate, toDate } = summary.form
    const wanted = [truck, fromDay(fromDate), toDay(toDate)]
    const rows = await ask(() => read('getLoadTruckSummary', wanted))
    setSummary({
      isLoaded: true, chosen: undefined,
      rows: rows.map((row) => ({
        cTruckId: Number(row.cTruckId), name: String(row.name ?? ''), day: dayOf(row.shipDate),
        totalWeight: Number(row.totalWeight), totalUnits: Number(row.totalUnits),
        totalInvoices: Number(row.totalInvoices), totalStops: Number(row.totalStops),
        totalLoaded: Number(row.totalLoaded),
      })),
    })
  }

  async function activate(): Promise<void> {
    // Dropped before the refresh, so no truck of the old list can be dispatched while the new one
    // is on its way.
    setSummary({ chosen: undefined })
    // The app may run for days: whoever has searched for nothing sees today's trucks.
    if (!summary.isSearched) setSummary({ form: today() })
    await work.refresh(async () => {
      await searchInvoices()
      // Trucks are read anew until the user has searched; after that, only while there are none.
      if (!summary.isSearched || !summary.trucks.length) setSummary({ trucks: await readTrucks() })
    })
  }

  async function enter(values: Partial<Form>): Promise<void> {
    // The store merges the values into the form: `{ truck: 3 }` leaves both dates as they were.
    setSummary('form', values)
    setSummary({ isSearched: true })
    await searchInvoices()
  }

  /** Everything that is planned for the truck leaves. What isn't loaded, or somebody is loading, is named first. */
  async function dispatch(): Promise<void> {
    const { chosen } = summary
    if (!chosen) return warn(Lang.trans("There isn't a selection, please select one or more invoices to dispatch."))
    const invoices = (await ask(() => readInvoices(chosen)))
      .filter(({ status }) => status !== invoiceStatus.dispatched)
    // Of three invoices that are loading, loaded and ready, the first and the last are named, each
    // with its status. If all are loaded, the question stands alone.
    const unloaded = invoices.filter(({ status }) => status !== invoiceStatus.loaded)
      .map(({ id, statusName }) => `${withColon(String(id))} ${statusName}`)
    const question = [Lang.trans('Do you want dispatch the selected truck?')]
    if (unloaded.length) question.push('', Lang.label('not_loaded'), ...unloaded)
    if (!(await confirm('final', Lang.trans('Warning'), question.join('\n')))) return
    // What hasn't gone stays chosen, to be sent again.
    await save(async () => {
      const failed = await sendEach(invoices, ({ id }) => dispatchInvoice(id))
      // Thrown inside `save`, this also ends `dispatch`, so the search below, which would drop the
      // choice, doesn't run.
      if (failed.length) throw warning(fill(Lang.trans('not_stored'), failed.map(({ id }) => id).join(', ')))
    }, undefined, tenMinutes)
    await searchInvoices()
  }

  return {
    summary, activate, enter, dispatch, openTruck,
    // A second tap on the same row takes the choice back. Rows are compared as objects, so
    // `chosen` must come from the current `rows`.
    choose: (chosen: TruckSummary): void => setSummary({ chosen: summary.chosen === chosen ? undefined : chosen }),
    async reset(): Promise<void> {
      // With `isSearched` false again, the next `activate` renews the dates.
      setSummary({ form: today(), isSearched: false })
      await searchInvoices()
    },
  }
}

export type SummaryModel = ReturnType<typeof createTruckSummary>
