import { openSlot } from '../framework/databaseSlot'
import { appShortName, isZOR } from '../framework/environment'
import { GetSetting } from './settings'

/** What a device's databases must know of each other. Only the open one can be read, so it is noted beside them. */

/** By the setting that it shows. */
const shown = { Company: 'dbName', validLogin: 'validLogin' }
type Shown = keyof typeof shown

const keyOf = (setting: Shown, slot: number): string => `${isZOR ? '' : appShortName}${shown[setting]}${slot}`
const read = (key: string): string => globalThis.localStorage?.getItem(key) ?? ''
const write = (key: string, value: string): void => globalThis.localStorage?.setItem(key, value)

/** At each start, and when company or login change: whoever comes back from a slot that doesn't open any more has no time for it. */
export function noteSlot(): void {
  for (const setting of ['Company', 'validLogin'] as const) write(keyOf(setting, openSlot), GetSetting(setting))
}

/** The company that a slot is set up for, or what it lacks. */
export function companyIn(slot: number): string {
  const company = read(keyOf('Company', slot))
  if (!company) return 'Not Set'
  return read(keyOf('validLogin', slot)) === 'true' ? company : 'Login Needed'
}

const lastDocumentKey = (): string => `lastDocument ${GetSetting('cAccountId')} ${GetSetting('userId')}`

/** The highest number that the user's documents have on this device: their office would take another one for the same. */
export const lastDocument = (): number => Number(read(lastDocumentKey()))
export function noteDocument(number: number): void {
  if (number > lastDocument()) write(lastDocumentKey(), String(number))
}

