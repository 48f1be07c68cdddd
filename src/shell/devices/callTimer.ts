import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { playSound } from '../../device/sounds'
import { callTimeAt, clockOf } from './callTime'

const TICK = 990

/** The clock in the toolbar during a store visit. */
const [button, setButton] = createStore({ isShown: false, isRed: false, text: clockOf(0) })
export const callTimeBtn = button

let plannedEnd: number | undefined
/** Between two changes the colour belongs to a warning that flashes. */
let wasOver: boolean | undefined
let clock: ReturnType<typeof setTimeout> | undefined

/** Read from the clock at every tick, it is right again as soon as a sleeping device wakes up. */
function tick(): void {
  if (plannedEnd === undefined) return
  const { seconds, isOver } = callTimeAt(Date.now(), plannedEnd, iZOR.callTimeAlertMinutes())
  if (isOver !== wasOver) setButton({ isRed: isOver })
  wasOver = isOver
  setButton({ text: clockOf(seconds) })
  clock = setTimeout(tick, TICK)
}

/** Counts down to the planned end of a visit, then up since its start. */
export function startCallTimer(end: Date | string): void {
  clearTimeout(clock)
  plannedEnd = new Date(end).getTime()
  wasOver = undefined
  setButton({ isShown: true })
  tick()
}

/** With `reset` the clock goes too. */
export function stopCallTimer(reset = false): void {
  clearTimeout(clock)
  if (!reset) return
  plannedEnd = undefined
  setButton({ isShown: false })
}

const FLASH = 1500

/** Flashes the clock, if one runs; it ends red when the time is over. */
function callTimerWarning(leaveRed: boolean): void {
  if (!button.isShown) return
  const warnedOf = plannedEnd
  for (const step of leaveRed ? [0, 1, 2, 3, 4] : [0, 1, 2, 3]) {
    // Another visit may have begun meanwhile.
    setTimeout(() => plannedEnd === warnedOf && setButton({ isRed: step % 2 === 0 }), step * FLASH)
  }
}

export const FIVE_MINUTES_LEFT = 11275
export const TIME_OVER = 11270

/** A planned warning found the user away from the app, who is back now. */
export function backgroundFN(id: number): void {
  if (id === FIVE_MINUTES_LEFT || id === TIME_OVER) callTimerWarning(id === TIME_OVER)
}

/** A planned warning arrived while the app was in front. */
export function foregroundFN(id: number): void {
  playSound('notification')
  backgroundFN(id)
}
