import { createStore } from 'solid-js/store'
import { Lang } from '../../lang/lang'
import { fill } from '../../framework/values'
import { warn } from '../../ui'
import type { Invoice, Loading } from './loading'
import { createQuestions, readTrucks, sendEach, write, type Truck } from './office'

/** What can be changed for several invoices at once; what is empty stays each invoice's own. */
interface Plan {
  stop: string
  truck: number
  shipDate: string
}

/** What all of them have in common. */
function planOf(invoices: Invoice[]): Plan {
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
export function createLoadParameters({ invoices, refreshInvoices }: Loading) {
  const ask = createQuestions()
  const [form, setForm] = createStore({ isOpen: false, ids: '', trucks: [] as Truck[], plan: planOf([]) })

  async function open(): Promise<void> {
    const chosen = invoices.chosen()
    if (!chosen.length) return warn(Lang.trans("There isn't a selection, please select the invoice(s) to continue."))
    const trucks = await ask(readTrucks)
    setForm({ isOpen: true, trucks, ids: chosen.map(({ id }) => id).join(','), plan: planOf(chosen) })
  }

  async function save(): Promise<void> {
    const { stop, truck, shipDate } = form.plan
    const failed = await ask(() => sendEach(invoices.chosen(), (invoice) =>
      write('spUpdateInvoiceLoadTruck', [
        invoice.id, shipDate || invoice.shipDate, truck || invoice.cTruckId, stop.trim() || invoice.totalStops,
      ])), { timeout: 120_000 })
    if (failed.length) return warn(fill(Lang.trans('not_stored'), failed.map(({ id }) => id).join(', ')))
    setForm({ isOpen: false })
    await refreshInvoices()
  }

  return {
    form, open, save, enter: (plan: Partial<Plan>): void => setForm('plan', plan),
    close: (): void => setForm({ isOpen: false }),
  }
}

export type LoadParameters = ReturnType<typeof createLoadParameters>
