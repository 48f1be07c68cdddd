import { device } from './environment'

/** Numbers, dates and texts as screens and printed documents need them. */

const decimalsOf = (value: number): number => String(value).split('.')[1]?.length ?? 0

/** A sum as exact as its most exact part: 4.35 + 0.01 is 4.36. */
export function AddFloatingPoints(...numbers: number[]): number {
  const decimals = Math.max(0, ...numbers.map(decimalsOf))
  return Number(numbers.reduce((sum, number) => sum + number, 0).toFixed(decimals))
}

/** A half goes up, also where the computer holds it as a little less: 3 at 0.335 are 1.01. */
export function roundMoney(amount: number, places = 2): number {
  const scale = 10 ** places
  // Adding 0 turns -0, which would be written as "-0.00", into 0.
  return Math.round(Number((amount * scale).toPrecision(13))) / scale + 0
}

/** Prices have four places: a thousand at 0.125 are 125.00. */
export const roundPrice = (price: number): number => roundMoney(price, 4)

/** From `min` to `max`, both included. */
export const getRandom = (min: number, max: number): number => min + Math.floor(Math.random() * (max - min + 1))

/** An id of a call, result or photo that is made here. */
export const GetRamdomNumber = (): number => getRandom(1, 2 ** 31 - 2)

let lastTime = 0
/** Milliseconds that were never given before: names of photos and signatures. */
export const getUniqueTime = (): number => (lastTime = Math.max(Date.now(), lastTime + 1))

/** In milliseconds. */
export const DAY = 86_400_000

/** The same time of day, that many days on. */
export function addDays(days: number, date = new Date()): Date {
  const moved = new Date(date)
  moved.setDate(moved.getDate() + days)
  return moved
}

/** YYYY-MM-DD on this device's calendar, which is how Swedes write a date. */
export const localDay = (date = new Date()): string => date.toLocaleDateString('sv-SE')
/** So many days after a day, both YYYY-MM-DD. */
export const dayAfter = (day: string, days: number): string => localDay(addDays(days, new Date(`${day}T12:00`)))

export const daydiff = (first: Date, second: Date): number => (second.getTime() - first.getTime()) / DAY

export const getMonday = (today = new Date()): Date => addDays(-((today.getDay() + 6) % 7), today)

/**
 * Fills a phrase: the first "{}" with the first value, then the next; "{0}" with the first value wherever it stands.
 */
export function fill(text: string, ...values: (string | number)[]): string {
  return values.reduce<string>(
    (filled, value, index) => filled.replace('{}', () => String(value)).replaceAll(`{${index}}`, String(value)),
    text,
  )
}

/** A title that leaves room for what stands beside it. */
export function setTitleLength(title: string): string {
  const room = device.isPhone ? 10 : 30
  return title.length > room ? `${title.slice(0, room)}...` : title
}

/** The address behind the first "|" of a warehouse order, or the text as it is. */
export const formatShipTo = (value: string | null | undefined): string =>
  (value?.includes('|') ? value.split('|')[1] : (value ?? ''))

/** Two cases and six units, shown as 2[6U], as a number to compare with: 2.6. */
export const getStockNumber = (value: string): string => value.replace('[', '.').replace('U]', '')

export function formatLength(metres: number): string {
  const rounded = Math.round(metres)
  const kilometres = Math.floor(rounded / 1000)
  const whole = kilometres > 0 ? `${kilometres} km ` : ''
  return kilometres < 10 ? `${whole}${rounded % 1000} m` : whole
}

const MILES_IN_KILOMETRE = 0.621371192
export const formatLengthMiles = (metres: number): string =>
  `${(Math.round((metres * MILES_IN_KILOMETRE) / 100) / 10).toFixed(1)} miles`

export const formatMegabytes = (bytes: number): string => `${(bytes / 1_000_000).toFixed(1)} MB`

export const EARTH_RADIUS_MILES = 3963

/** Lines for a printer of fixed width, cut at blanks; a word that is too long runs on. */
export function wrapString(text: string, width: number): string[] {
  const lines: string[] = []
  let rest = text
  while (rest.length > width) {
    const before = rest.lastIndexOf(' ', width)
    const cut = before >= 0 ? before : rest.indexOf(' ', width)
    if (cut < 0) break
    lines.push(rest.slice(0, cut + 1))
    rest = rest.slice(cut + 1)
  }
  return [...lines, rest]
}

type Operator = (answer: string, value: string) => boolean

/**
 * How a survey's line depends on another one's answer, by the operator's number. Texts are
 * compared, so "10" is below "9".
 */
const operators: Record<number, Operator> = {
  1: (answer, value) => answer === value,
  2: (answer, value) => answer !== value,
  3: (answer, value) => answer > value,
  4: (answer, value) => answer < value,
  5: (answer, value) => answer >= value,
  6: (answer, value) => answer <= value,
  7: (answer, value) => answer.startsWith(value),
  8: (answer, value) => answer.endsWith(value),
  9: (answer, value) => answer.includes(value),
  10: (answer, value) => !answer.includes(value),
  11: (answer) => answer === '' || Number(answer) === -1,
}

export const checkOperator = (operator: number, answer: unknown, value: unknown): boolean =>
  operators[operator]?.(String(answer ?? ''), String(value ?? '')) ?? false

/** "X" for a printed form when the answers hold the value; a negative value asks that they don't. */
export function convertBoolToX(answers: string | number, value = 1): string {
  const holds = String(answers).split(',').includes(String(Math.abs(value)))
  return holds === value >= 0 ? 'X' : ''
}

/** Lays the digits of a number into the boxes ("#") of a printed form, from the last one on. */
export function simple_format(number: string, pattern: string): string {
  const digits = number.replace(/\D/g, '').replace(/^0+/, '')
  const boxes = pattern.split('#').length - 1
  const padded = digits.slice(-boxes).padStart(boxes, '0')
  if (!digits && /^#[# ]*$/.test(pattern)) return ''
  let next = 0
  return pattern.replace(/#/g, () => padded[next++])
}

/** The list with the item behind the others or, if it was there, without it. */
export const toggled = <T>(items: readonly T[], item: T): T[] =>
  (items.includes(item) ? items.filter((other) => other !== item) : [...items, item])
