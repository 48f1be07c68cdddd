import { iZOR } from '../../database/iZOR'
import { createLocalNotification, resetLocalNotifications } from '../../device/notifications'
import { device } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { FIVE_MINUTES_LEFT, startCallTimer, stopCallTimer, TIME_OVER } from '../../shell/devices/callTimer'

const MINUTE = 60
const WARNS_BEFORE = 5

/** The clock in the toolbar, where the company plans how long a visit takes. */
export function showTimer(startDateTime: string): void {
  const minutes = iZOR.callTimeAlertMinutes()
  if (minutes > 0) startCallTimer(new Date(setISO8601(startDateTime).getTime() + minutes * MINUTE * 1000))
}

/** The device warns also while the app is closed. */
export function planWarnings(): void {
  resetLocalNotifications()
  const minutes = iZOR.callTimeAlertMinutes()
  if (!(minutes > 0) || device.platform !== 'ios') return
  if (minutes > WARNS_BEFORE)
    createLocalNotification(
      FIVE_MINUTES_LEFT,
      Lang.trans('Warning 5 minutes left to complete call!'),
      (minutes - WARNS_BEFORE) * MINUTE,
    )
  createLocalNotification(TIME_OVER, Lang.trans('Warning call time exceeded!'), minutes * MINUTE)
}

export function endTimer(): void {
  resetLocalNotifications()
  stopCallTimer(true)
}
