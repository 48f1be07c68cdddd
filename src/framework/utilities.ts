/** Values as the app's tables, fields and the web service write them. */

const STAMP = /(\d{4})-?(\d{2})-?(\d{2})T?(\d{2}):?(\d{2}):?(\d{2})(\.\d+)?(?:Z|([+-])(\d{2}):?(\d{2}))/
const DAY = /^\d{4}-\d{2}-\d{2}$/

/** The moment that a time stamp names; a text without a zone is local time. Unreadable text gives an invalid date. */
export function setISO8601(dString: string | null | undefined): Date {
  const found = STAMP.exec(dString ?? '')
  if (!found) return new Date(DAY.test(dString ?? '') ? `${dString}T00:00` : (dString ?? NaN))
  const [year, month, day, hours, minutes, seconds] = found.slice(1, 7).map(Number)
  const [fraction, sign, zoneHours, zoneMinutes] = found.slice(7)
  const offset = sign ? Number(`${sign}1`) * (Number(zoneHours) * 60 + Number(zoneMinutes)) : 0
  const date = new Date(0)
  date.setUTCFullYear(year, month - 1, day)
  date.setUTCHours(hours, minutes - offset, seconds, Math.trunc(Number(fraction ?? 0) * 1000))
  return date
}

export interface TimeDifference {
  days: number
  hours: number
  minutes: number
  seconds: number
}

export function get_time_difference(earlierDate: Date, laterDate: Date): TimeDifference {
  const seconds = Math.floor((laterDate.getTime() - earlierDate.getTime()) / 1000)
  const rest = (size: number) => ((seconds % size) + size) % size
  return {
    days: Math.floor(seconds / 86_400),
    hours: Math.floor(rest(86_400) / 3600),
    minutes: Math.floor(rest(3600) / 60),
    seconds: rest(60),
  }
}

/** The point of "Fr." and "S/." is none of the number's. */
const POINT_OF_CURRENCY = /(?<=[\p{L}/])\./gu

/**
 * Reads money texts such as "$2,500.75", "Fr.12.50" and "(5.00)". What reads as a number already stays as it is, the
 * empty text too.
 */
export function getNumber<T>(value: T): T | number {
  if (!Number.isNaN(Number(value))) return value
  const text = String(value).replace(/\((.*)\)/, '-$1').replace(POINT_OF_CURRENCY, '')
  return parseFloat(text.replace(/[^\d.-]/g, '')) || 0
}

const MAYBE_GROUPED = /^-?[1-9]\d{0,2},\d{3}$/
const GROUPED = /^-?[1-9]\d{0,2}(,\d{3})+\.\d+$/

/** A number as people type it: 12.5 or 12,5. NaN for what is none, and for "1,000": it may be one or a thousand. */
export function readNumber(typed: string): number {
  const text = typed.trim()
  if (MAYBE_GROUPED.test(text)) return NaN
  const number = GROUPED.test(text) ? text.replaceAll(',', '') : text.replace(',', '.')
  return /^-?(\d+\.?\d*|\.\d+)$/.test(number) ? Number(number) : NaN
}

/** How many decimals stand in a typed number. What follows the comma of "1,000" may be none. */
export function decimalsIn(typed: string): number {
  const text = typed.trim()
  const [, afterPoint, afterComma] = MAYBE_GROUPED.test(text) ? [] : (/\.(\d*)$|^-?\d*,(\d*)$/.exec(text) ?? [])
  return (afterPoint ?? afterComma ?? '').length
}

/** A half goes up, toward positive infinity. */
export function roundNumber(number: number, places = 2): number {
  const scale = 10 ** places
  return Math.round(number * scale) / scale
}

/**
 * Whether a number field that holds `text` takes the key: digits, one point or comma in decimal
 * fields, a minus sign at first.
 */
export function takesKey(key: string, text: string, decimal: boolean): boolean {
  if (key === '-') return text === ''
  return /^\d$/.test(key) || (decimal && /^[.,]$/.test(key) && !/[.,]/.test(text))
}

export function keypressNumber(e: KeyboardEvent, decimal: boolean): void {
  const { value, selectionStart, selectionEnd } = e.target as HTMLInputElement
  // What is marked makes way for the key.
  const left = value.slice(0, selectionStart ?? undefined) + value.slice(selectionEnd ?? undefined)
  suppressdefault(e, !takesKey(e.key, left, decimal))
}

export function suppressdefault(e: Event, flag: boolean): boolean {
  if (flag) {
    e.preventDefault()
    e.stopPropagation()
  }
  return !flag
}

const MAIL_ADDRESS =
  /^([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|([a-zA-Z\d-]+\.)+[a-zA-Z]{2,})$/

export const checkValideMail = (email: string): boolean => MAIL_ADDRESS.test(email)

/** One address, or several joined by "," or ";" without blanks. */
export const isValidEmail = (email_field: string): boolean =>
  email_field.split(email_field.includes(',') ? ',' : ';').every(checkValideMail)

const wholePart = (value: unknown) => {
  const number = parseInt(String(value), 10)
  return Number.isNaN(number) ? Infinity : number
}

/** Sorts in place by whole numbers: the elements themselves, or their values under the first key, then the next. */
export function numberSort<T>(items: T[], ...keys: (keyof T)[]): T[] {
  const values = (item: T) => (keys.length ? keys.map((key) => wholePart(item[key])) : [wholePart(item)])
  return items.sort((a, b) => {
    const others = values(b)
    // Infinity less itself is no number.
    const orders = values(a).map((value, index) => (value === others[index] ? 0 : value - others[index]))
    return orders.find((order) => order !== 0) ?? 0
  })
}

/** The first letter of each word in upper case, the rest as typed. */
export const toProperCase = (text: string): string =>
  text.split(' ').map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ')

export const twoDigits = (value: number): string => String(value).padStart(2, '0')
