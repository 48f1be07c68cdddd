import { setISO8601 } from '../../framework/utilities'

const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** The parts of a stored time as the clock here shows it; nothing for a time that was never set. */
function localParts(time: unknown): string[] | undefined {
  const date = setISO8601(time as string | null)
  if (!time || Number.isNaN(date.getTime())) return undefined
  return [date.getFullYear(), date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits)
}

/** 2014-03-05 */
export const dayOf = (time: unknown): string | null => localParts(time)?.slice(0, 3).join('-') ?? null

/** 2014/03/05 3:07:09 pm, as the office reads when a message was opened. */
export function readingTime(time: unknown): string {
  const parts = localParts(time)
  if (!parts) return ''
  const [year, month, day, hour, minutes, seconds] = parts
  return `${year}/${month}/${day} ${Number(hour) % 12 || 12}:${minutes}:${seconds} ${Number(hour) < 12 ? 'am' : 'pm'}`
}
