/*
 * Changes the stop, truck or ship date of several invoices in one go. Opening reads the trucks and
 * invoices afresh, checks that the chosen ones are still there, and fills the form with their
 * shared values. Saving writes invoice by invoice from the rows kept at opening, then reads the
 * list again.
 */
import { createStore } from 'solid-js/store'
import { Lang, withColon } from '../../lang/lang'
import { fill } from '../../framework/values'
import { confirm, inform, warn } from '../../ui'
import { readInvoices, refusal, type Invoice, type Loading } from './loading'
import { createQuestions, invoiceStatus, readTrucks, sendEach, write, type Truck } from './office'

/** What can be changed for several invoices at once; what is empty stays each invoice's own. */
interface Plan {
  /**
   * Text, so that an empty field differs from stop 0: "0" is written, "" keeps the invoice's stop.
   */
  stop: string
  truck: number
  shipDate: string
}

/** What all of them have in common. */
function planOf(invoices: Invoice[]): Plan {
  // Stops 3, 3 give 3; stops 3, 4 give undefined and so a blank field. No invoices also give
  // undefined, which makes the blank plan at the start.
  const common = <T,>(valueOf: (invoice: Invoice) => T): T | undefined => {
    const [first, ...others] = invoices.map(valueOf)
    return others.every((value) => value === first) ? first : undefined
  }
  return {
    stop: String(common(({ totalStops }) => totalStops) ?? ''), truck: common(({ cTruckId }) => cTruckId) ?? 0,
    shipDate: common(({ shipDate }) => shipDate) ?? '',
  }
}

/** Moves the chosen invoices to another stop, truck or day. */
export function createLoadParameters({ invoices, place, refreshInvoices }: Loading) {
  const ask = createQuestions()
  const [form, setForm] = createStore({
    isOpen: false, invoices: [] as Invoice[], trucks: [] as Truck[], plan: planOf([]),
  })

  /** Colleagues may have moved or loaded them since the list was read. */
  async function open(): Promise<void> {
    const ids = invoices.chosen().map(({ id }) => id)
    if (!ids.length) return warn(Lang.trans("There isn't a selection, please select the invoice(s) to continue."))
    const [trucks, planned] = await ask(() => Promise.all([readTrucks(), readInvoices(place.truck)]))
    const chosen = planned.filter(({ id }) => ids.includes(id))
    // If 5 and 6 were chosen and the truck now has 5, then 6 has moved, and the form stays closed
    // for both.
    const moved = ids.filter((id) => !chosen.some((invoice) => invoice.id === id))
    if (moved.length) {
      await inform(refusal(moved.join(',')))
      return refreshInvoices()
    }
    // Relies on the statuses rising in number as the work proceeds.
    const begun = chosen.filter(({ status }) => status >= invoiceStatus.loading)
      .map(({ id, statusName }) => `${withColon(String(id))} ${statusName}`)
    const question = [Lang.trans('loading_begun'), '', ...begun].join('\n')
    if (begun.length && !(await confirm('final', Lang.trans('Warning'), question))) return
    setForm({ isOpen: true, trucks, invoices: chosen, plan: planOf(chosen) })
  }

  async function save(): Promise<void> {
    const { stop, truck, shipDate } = form.plan
    const failed = await ask(() => sendEach(form.invoices, (invoice) =>
      write('spUpdateInvoiceLoadTruck', [
        invoice.id, shipDate || invoice.shipDate, truck || invoice.cTruckId, stop.trim() || invoice.totalStops,
      ])), { timeout: 120_000 })
    // The sheet stays open with its input; saving again sends the stored ones too, with the same
    // values.
    if (failed.length) return warn(fill(Lang.trans('not_stored'), failed.map(({ id }) => id).join(', ')))
    setForm({ isOpen: false })
    await refreshInvoices()
  }

  return {
    form, open, save, ids: (): string => form.invoices.map(({ id }) => id).join(','),
    // The store merges the part into the plan, so the other fields keep their values.
    enter: (plan: Partial<Plan>): void => setForm('plan', plan),
    close: (): void => setForm({ isOpen: false }),
  }
}

export type LoadParameters = ReturnType<typeof createLoadParameters>
