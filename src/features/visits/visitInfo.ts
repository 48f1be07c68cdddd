/*
 * Turns a customer and the progress of its visit into labelled fields of text. Both builders list
 * their candidate rows in a fixed order and pass them to `filled`, which drops the ones without a
 * value. A condition that fails may therefore simply yield false or an empty string, and its row
 * disappears.
 */
import { formatDate } from '../../database/formats'
import type { AccountStartEndTime, Contact } from '../../database/models'
import { device } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { elapsedTime } from '../clock/timeData'
import { accountNumber, type Field } from '../customers/customerFields'
import type { Activity } from './activity'
import { isRequired } from './rowKinds'

/** The custom field that holds the number under which retail panels know a store. */
const PANEL_NUMBER = 3
/**
 * Least lengths, inclusive: a contact of 3 characters is left out, one of 4 is kept.
 */
const [SHORTEST_NAME, SHORTEST_PHONE] = [4, 6]

/**
 * An empty date must stay empty here, so that `filled` drops its row.
 */
const longDay = (date: string): string =>
  date
    ? setISO8601(date).toLocaleDateString(Lang.locale(), {
        weekday: 'short',
        month: 'short',
        day: 'numeric',
        year: 'numeric',
      })
    : ''

/**
 * Zero survives `filled` as "0", so an empty list still reports its number of activities; other
 * falsy values remove the row.
 */
type Row = [id: string, label: string, value: unknown]
const filled = (rows: Row[]): Field[] =>
  rows.flatMap(([id, label, value]) => (value || value === 0 ? { id, label, value: String(value) } : []))

/** Whom the visit is paid to. */
export function storeFields(customer: Contact): Field[] {
  // `contact` may be missing, but `phone` and `custom` are used directly and have to be present.
  const { contact, address, city, state, zipCode, phone, frequency, lastVisit, prevVisit, custom } = customer
  return filled([
    ['spnAccountNo', Lang.trans('AccountNo'), accountNumber(customer)],
    ['spntdlinxno', 'TD Linx#', custom.find(({ Id }) => Id === PANEL_NUMBER)?.value],
    ['spCustomer', Lang.trans('Customer'), customer.name],
    ['spnContact', Lang.trans('Contact'), String(contact ?? '').length >= SHORTEST_NAME && contact],
    ['spnAddress', Lang.trans('Address'), `${address ?? ''}\n${city ?? ''}, ${state ?? ''} ${zipCode ?? ''}`],
    ['spnPhone', Lang.trans('Phone'), phone.length >= SHORTEST_PHONE && phone],
    ['spnFrequency', Lang.trans('Frequency'), Number(frequency) > 0 && frequency],
    ['spnLastVisit', Lang.trans('Last_Call'), longDay(lastVisit)],
    ['spnPrevVisit', Lang.trans('Prev_Call'), longDay(prevVisit)],
  ])
}

/** How far the visit is. */
export const visitFields = (rows: Activity[], visit?: AccountStartEndTime): Field[] =>
  filled([
    ['txtNumberAct', Lang.trans('ActivitiesNo'), rows.length],
    ['txtActRequired', Lang.trans('Required'), rows.filter(isRequired).length],
    ['txtStarted', Lang.trans('Call_Started'), formatDate(visit?.startDateTime, true)],
    ['txtEnded', Lang.trans('Call_Ended'), formatDate(visit?.endDateTime, true)],
    [
      'txtTotalTime',
      Lang.trans(device.isPhone ? 'Time' : 'Total_Time'),
      visit?.endDateTime && elapsedTime(visit.startDateTime, visit.endDateTime),
    ],
  ])
