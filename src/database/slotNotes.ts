import { openSlot } from '../framework/databaseSlot'
import { appShortName, isZOR } from '../framework/environment'
import { Lang } from '../lang/lang'
import { GetSetting } from './settings'

/** What a device's databases must know of each other. Only the open one can be read, so it is noted beside them. */

/** By the setting that it shows. */
const shown = { Company: 'dbName', validLogin: 'validLogin' }
type Shown = keyof typeof shown

const keyOf = (setting: Shown, slot: number): string => `${isZOR ? '' : appShortName}${shown[setting]}${slot}`
const read = (key: string): string => globalThis.localStorage?.getItem(key) ?? ''
const write = (key: string, value: string): void => globalThis.localStorage?.setItem(key, value)

/** At each start, and when company or login change: a slot that doesn't open any more is left without another word. */
export function noteSlot(): void {
  for (const setting of ['Company', 'validLogin'] as const) write(keyOf(setting, openSlot), GetSetting(setting))
}

/** The company that a slot is set up for, or what it lacks. */
export function companyIn(slot: number): string {
  const company = read(keyOf('Company', slot))
  if (!company) return Lang.trans('db_not_set')
  return read(keyOf('validLogin', slot)) === 'true' ? company : Lang.trans('db_needs_login')
}
