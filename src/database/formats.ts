import { device } from '../framework/environment'
import { setISO8601, twoDigits } from '../framework/utilities'
import { Lang } from '../lang/lang'
import { GetSetting } from './settings'
import { switches } from './switches'

/** How values are written for the user. */

/** The letters of the setting `DateFormat`, as in "d.m.Y", and those of a time. */
const dateParts: Record<string, (date: Date) => string> = {
  Y: (date) => String(date.getFullYear()),
  y: (date) => twoDigits(date.getFullYear() % 100),
  m: (date) => twoDigits(date.getMonth() + 1),
  n: (date) => String(date.getMonth() + 1),
  M: (date) => date.toLocaleDateString(Lang.locale(), { month: 'short' }),
  d: (date) => twoDigits(date.getDate()),
  j: (date) => String(date.getDate()),
  H: (date) => twoDigits(date.getHours()),
  g: (date) => String(date.getHours() % 12 || 12),
  i: (date) => twoDigits(date.getMinutes()),
  s: (date) => twoDigits(date.getSeconds()),
  a: (date) => (date.getHours() < 12 ? 'am' : 'pm'),
}

const write = (date: Date, pattern: string): string =>
  pattern.replace(/[a-z]/gi, (letter) => dateParts[letter]?.(date) ?? letter)
const writeDay = (date: Date): string => write(date, GetSetting('DateFormat') || 'Y-m-d')
/** English names the half of the day; the other languages count to 24. */
const timePattern = (): string => (Lang.isEnglish() ? 'g:i:s a' : 'H:i:s')
const writeTime = (date: Date): string => ` ${write(date, timePattern())}`

/** Today's date for a printed form whose question was answered with yes. */
export const convertBoolToDate = (answer: unknown): string => (Number(answer) >= 1 ? write(new Date(), 'm/d/Y') : '')

type Dated = Date | string | null | undefined

function readDate(value: Dated): Date | undefined {
  const date = value instanceof Date ? value : setISO8601(value)
  return Number.isNaN(date.getTime()) ? undefined : date
}

/** In a form of its own, spelled with the letters above. Nothing for a missing or unreadable date, here and below. */
export function writeDate(value: Dated, pattern: string): string {
  const date = readDate(value)
  return date ? write(date, pattern) : ''
}

export const formatTime = (value: Dated): string => writeDate(value, timePattern())

export function formatDate(value: Dated, showTime = false): string {
  const date = readDate(value)
  if (!date) return ''
  return writeDay(date) + (showTime ? writeTime(date) : '')
}

/** A moment; one of today is its time alone. */
export function formatDateTime(value: Dated): string {
  const date = readDate(value)
  if (!date) return ''
  const day = writeDay(date)
  return (day === writeDay(new Date()) ? '' : day) + writeTime(date)
}

/** One a language: making a formatter takes far longer than using it, and a list writes a day in each row. */
const dayFormatters = new Map<string, Intl.DateTimeFormat>()

function dayFormatter(locale: string): Intl.DateTimeFormat {
  const known = dayFormatters.get(locale)
  if (known) return known
  // It would keep the time zone in which it was made, however far the device travels.
  const formatter = new Intl.DateTimeFormat(locale, { day: 'numeric', month: 'short', timeZone: 'UTC' })
  dayFormatters.set(locale, formatter)
  return formatter
}

/** "24 Jul", for where a whole date leaves no room for the rest. */
export function formatDay(value: Dated): string {
  const date = readDate(value)
  if (!date) return ''
  return dayFormatter(Lang.locale()).format(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()))
}

/** In the columns of a list: a phone has no room for the year. */
export const formatListDay = (value: Dated): string => (device.isPhone ? formatDay(value) : formatDate(value))

/** Ten digits read in groups; numbers of other countries stay as they were written. */
export const formatPhone = (phone: string | null | undefined): string =>
  (phone ?? '').replace(/^(\d{3})(\d{3})(\d{4})$/, '$1-$2-$3')

type FrequencyColor = 'green' | 'yellow' | 'red'

/** Days to the next planned visit; negative when it is overdue. */
export function getFrequencyDaysColor(days: number): FrequencyColor {
  if (days >= 0) return 'green'
  return days > -7 ? 'yellow' : 'red'
}

/** A barcode in the groups in which people read it out. */
export const formatUPC = (code: string): string =>
  code.replace(/^(\d)(\d{5})(\d{5})(\d)$/, '$1-$2-$3-$4').replace(/^(\d{5})(\d{5})$/, '$1-$2')

/** Whole cases and the units of an open one: 2.5 cases of 6 are 2[3U]. */
export function formatCases(quantity: number, packSize: number): string | number {
  const cases = Math.trunc(Math.abs(quantity))
  const units = Math.round((Math.abs(quantity) - cases) * packSize)
  if (Number.isInteger(quantity) || packSize <= 1 || units === packSize) return Math.round(quantity)
  return `${quantity < 0 ? '-' : ''}${cases || ''}[${units}U]`
}

/** Users who may not see the stock learn only whether there is any. */
const SOME = 1000

export function formatStock(value: number | null | undefined, packSize: number, showNegative = false): string | number {
  if (!switches.showInventory()) return Number(value) > 0 ? SOME : 0
  return formatCases(showNegative ? Number(value) || 0 : Math.max(Number(value) || 0, 0), packSize)
}

/** The cases and units in a stock text such as "2[6U]", in cases. */
export function stockInCases(text: unknown, packSize: number): number {
  const [, cases, units] = /^(-?\d*)(?:\[(\d+))?/.exec(String(text ?? '')) ?? []
  return (Number(cases) || 0) + (Number(units) || 0) / (packSize || 1)
}

export const getCurrencySymbol = (): string => GetSetting('currencySymbol') || '$'

/** By their least and most decimals: making one takes far longer than writing with it. */
const moneyFormats = new Map<string, Intl.NumberFormat>()
function moneyFormat(least: number, most: number): Intl.NumberFormat {
  const key = `${least}-${most}`
  const known = moneyFormats.get(key)
  if (known) return known
  const made = new Intl.NumberFormat('en-US', { minimumFractionDigits: least, maximumFractionDigits: most })
  moneyFormats.set(key, made)
  return made
}

/** $2,500.75, and -Fr.5.00 for what is owed; `getNumber` reads it back. */
export function formatMoney(amount: unknown, decimals = 2, most = decimals): string {
  const value = Number(amount) || 0
  const text = moneyFormat(decimals, most).format(Math.abs(value))
  const isNegative = value < 0 && /[1-9]/.test(text)
  return `${isNegative ? '-' : ''}${getCurrencySymbol()}${text}`
}

/** Prices have up to four places: what costs $0.125 comes to $125.00 for a thousand. */
const PRICE_PLACES = 4
export const formatPrice = (price: unknown): string => formatMoney(price, 2, PRICE_PLACES)
/** As a field holds it. */
export const priceText = (price: number, places = 2): string =>
  price.toLocaleString('en-US', {
    minimumFractionDigits: places, maximumFractionDigits: PRICE_PLACES, useGrouping: false,
  })
