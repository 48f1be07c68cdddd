/*
 * Offers the kinds of scanner as one choice, although each kind is stored as an on/off setting of
 * its own. `chooseScanner` writes all these settings together, which keeps at most one of them on,
 * and `chosenScanner` turns them back into a single value.
 */
import { bGetSetting } from '../../database/settings'
import { device, isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import type { OwnChoice } from '../../sync/login/login'
import { saveSettings } from '../../sync/saveSettings'
import { warn, type Option } from '../../ui'
import { switchOf, type Switch } from './switches'

/**
 * Separate from the kinds below: it can be on while the chosen scanner is 'Off'.
 */
const FOCUS = 'EnableScannerBT2'

/** Each kind has a setting of its own, of which one is on. All but the camera go by their makers' names. */
const kinds: { value: string; name?: string; setting: OwnChoice }[] = [
  { value: 'Cam', setting: 'EnableScannerCam' },
  { value: 'BT', name: 'Bluetooth/HID', setting: 'EnableScannerBT' },
  { value: 'KS', name: 'Koamtac', setting: 'EnableScannerKS' },
  { value: 'LP', name: 'Linea-Pro', setting: 'EnableScannerLP' },
  { value: 'SO', name: 'Socket', setting: 'EnableScannerSO' },
]
const OFF = 'Off'

const isIPad = (): boolean => device.platform === 'ios' && !device.isPhone

const cameraLabel = (): string => Lang.trans('Camera') + (isIPad() ? ` ${Lang.trans('iphone_only')}` : '')

export const scannerChoices = (): Option[] => [
  { value: OFF, label: Lang.trans('Off') },
  ...kinds.map(({ value, name }) => ({ value, label: name ?? cameraLabel() })),
]

/**
 * Should several be on, the first in the order of `kinds` counts.
 */
export const chosenScanner = (): string => kinds.find(({ setting }) => bGetSetting(setting))?.value ?? OFF

export async function chooseScanner(kind: string): Promise<void> {
  // 'BT' gives true for its own setting and false for the other four; 'Off' matches no kind, so
  // all five become false.
  const flags = Object.fromEntries(kinds.map(({ value, setting }) => [setting, value === kind]))
  // Only a scanner that types can be armed again after each product.
  await saveSettings(kind === 'BT' ? flags : { ...flags, [FOCUS]: false })
  // Only a notice after the fact: the camera is already stored and stays chosen.
  if (kind === 'Cam' && isIPad()) await warn(Lang.trans('ipad_camera'))
}

export const scannerSwitches = (): Switch[] => [
  { label: Lang.trans('number_voice'), isOffered: () => isYUT, ...switchOf('ScannerNumberVoice') },
  { label: Lang.trans('scanner_focus'), ...switchOf(FOCUS) },
]
