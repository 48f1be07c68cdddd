import { formatDate, writeDate } from '../../database/formats'
import { setISO8601 } from '../../framework/utilities'
import { Lang, type Phrase } from '../../lang/lang'

/** Papers speak the language of the device that prints them. */

export const inCapitals = (phrase: Phrase): string => Lang.trans(phrase).toUpperCase()

/** "Sat Dec 19 2026" */
export function writtenDay(day?: string): string {
  const date = day === undefined ? new Date() : setISO8601(day)
  if (Lang.isEnglish()) return date.toDateString()
  return date.toLocaleDateString(Lang.locale(), { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' })
}

/** The month stands first in English only: elsewhere it would be read as the day. */
export const shortDay = (date: string): string => (Lang.isEnglish() ? writeDate(date, 'm-d-Y') : formatDate(date))
