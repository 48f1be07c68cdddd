import { Show, type JSX } from 'solid-js'
import { formatDate, formatDay, getFrequencyDaysColor } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { device, isKUD, isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Badge } from '../../ui'
import { accountNumber, addressLine } from './customerFields'
import './customers.css'

/** Warehouse staff and drivers make no visits. */
const showsVisits = (): boolean => !isYUT && !isKUD

/** A customer in a list, here and on routes. */
export function Customer({ customer }: { customer: Contact }): JSX.Element {
  const days = Number(customer.frequencyDays)
  return (
    <span class="customer" classList={{ byReference: iZOR.showRefNumber() }}>
      <b>{customer.name}</b>
      <span class="number">{accountNumber(customer)}</span>
      <span class="place">{addressLine(customer)}</span>
      <Show when={showsVisits()}>
        <span class="previous">{formatDate(customer.prevVisit)}</span>
        <span class="last">{device.isPhone ? formatDay(customer.lastVisit) : formatDate(customer.lastVisit)}</span>
        <Show when={iZOR.showCustomerFreq()}>
          <span class="due"><Show when={days}><Badge tone={getFrequencyDaysColor(days)}>{Math.abs(days)}</Badge></Show></span>
          <span class="frequency">{customer.frequency}</span>
        </Show>
      </Show>
    </span>
  )
}

/** Names the columns of a tablet; on a phone the rows speak for themselves. */
export const CustomerHeading = (): JSX.Element => (
  <div class="customer heading" classList={{ byReference: iZOR.showRefNumber() }} aria-hidden="true">
    <b>{Lang.trans('Company')}</b>
    <span class="number">{Lang.trans('AccountNo')}</span>
    <span class="place">{Lang.trans('Address')}</span>
    <Show when={showsVisits()}>
      <span class="previous">{Lang.trans('Prev_Call')}</span>
      <span class="last">{iZOR.isMorv() ? 'Last Sale' : Lang.trans('Last_Call')}</span>
      <Show when={iZOR.showCustomerFreq()}><span class="due">{Lang.trans('Freq')}</span><span class="frequency" /></Show>
    </Show>
  </div>
)
