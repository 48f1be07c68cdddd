/*
 * Builds the columns for lists of customers, with headings, widths and visibility worked out anew
 * on each call from the language, the settings and the kind of app. Columns that don't apply stay
 * in the array and are marked by `isShown`. Cells take the whole contact and leave formatting to
 * helpers.
 */
import { formatListDay } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { device, isKUD, isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import type { Column } from '../../ui'
import { DaysToVisit } from './DaysToVisit'
import { accountNumber, addressLine } from './customerFields'

/** A phone has no room for more than the street and the town. */
const place = (customer: Contact): string =>
  device.isPhone ? [customer.address, customer.city].filter(Boolean).join(', ') : addressLine(customer)

/** Customers in a list, here and on routes. */
export function customerColumns(): Column<Contact>[] {
  const numberWidth = iZOR.showRefNumber() ? '6rem' : '4.25rem'
  // Warehouse staff and drivers make no visits.
  const showsVisits = !isYUT && !isKUD
  // The two frequency columns need both: an app whose users make visits, and a company that plans
  // by frequency.
  const plansVisits = showsVisits && iZOR.showCustomerFreq()
  return [
    { heading: Lang.trans('AccountNo'), cell: accountNumber, width: numberWidth, phone: 2 },
    { heading: Lang.trans('Company'), cell: ({ name }) => name, width: '5fr', phone: 1, isStrong: true },
    { heading: Lang.trans('Address'), cell: place, width: '5fr', phone: 2, isBelow: true },
    {
      heading: Lang.trans('Prev_Call'), cell: ({ prevVisit }) => formatListDay(prevVisit),
      width: '5.875rem', phone: false, isShown: showsVisits,
    },
    {
      heading: iZOR.isMorv() ? Lang.trans('Last Sale') : Lang.trans('Last_Call'),
      // Only the heading depends on `isMorv`; the date is `lastVisit` either way. A phone keeps
      // this date and drops the previous one.
      cell: ({ lastVisit }) => formatListDay(lastVisit), width: '5.875rem', phone: 2, isShown: showsVisits,
    },
    {
      heading: Lang.trans('Freq'), cell: ({ frequencyDays }) => <DaysToVisit days={Number(frequencyDays)} />,
      width: '4.5rem', phone: 1, isAtEnd: true, isShown: plansVisits,
    },
    {
      heading: '', cell: ({ frequency }) => frequency, width: '1.5rem', phone: false, isAtEnd: true,
      isShown: plansVisits,
    },
  ]
}
