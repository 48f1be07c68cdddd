/*
 * Ties the devices to the app at start-up: functions for a native container go onto the global
 * object, and sounds, notifications, push and position are switched on.
 */
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { onNotification } from '../../device/notifications'
import { openSpeakerOnTouch, playTock, setKeySound } from '../../device/sounds'
import { device } from '../../framework/environment'
import { okToSend, sendNextMessage } from '../../framework/nativeMessages'
import { keyPad, takeCode } from '../../ui'
import { onClick } from '../../ui/buttons'
import { backgroundFN, foregroundFN } from './callTimer'
import { damagedFiles, missingFile } from './documentFiles'
import { getGeo } from './gps'
import { addPrinterBT, printFailed, totalPrintersBT } from './printers'
import { deviceRegistered, gotPushNotification, registerDevice } from './push'

/** What a native container around the page calls by name. */
const forContainer = {
  scanned: (code: string): void => takeCode(code),
  okToSend, sendNextMessage, damagedFiles, missingFile, addPrinterBT, totalPrintersBT, printFailed, deviceRegistered,
  gotPushNotification,
}

/** At start-up, once the settings are there. */
export function connectDevices(): void {
  // The container finds these by name, so renaming a key, or a function listed in short form,
  // breaks the call.
  Object.assign(globalThis, forContainer)
  openSpeakerOnTouch()
  setKeySound()
  onClick(playTock)
  keyPad.onKey(() => playTock(true))
  // The order counts: the first handler plays a sound before it flashes the clock, the second only
  // flashes it.
  onNotification(foregroundFN, backgroundFN)
  if (device.platform === 'ios') registerDevice()
  // Not awaited, so that start-up doesn't wait for a position.
  if (GetSetting('cAccountId') && iZOR.GPSEnabled()) void getGeo()
}
