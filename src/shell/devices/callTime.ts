/** What the call timer shows: the time left of a planned visit, or in red the time since it began. */
interface CallTime {
  seconds: number
  isOver: boolean
}

export function callTimeAt(now: number, plannedEnd: number, plannedMinutes: number): CallTime {
  const left = Math.floor((plannedEnd - now) / 1000)
  return left < 0 ? { seconds: plannedMinutes * 60 - left, isOver: true } : { seconds: left, isOver: false }
}

/** One field of the display: 90 seconds are 01 in minutes. */
const calcage = (seconds: number, unit: number, modulus: number): string =>
  String(Math.floor(seconds / unit) % modulus).padStart(2, '0')

/** 00:20:00; the hours begin again after a day. */
export const clockOf = (seconds: number): string =>
  [calcage(seconds, 3600, 24), calcage(seconds, 60, 60), calcage(seconds, 1, 60)].join(':')
