import { appId, isYUT } from '../framework/environment'
import { encodePairs } from '../framework/http'
import { twoDigits } from '../framework/utilities'
import { Lang } from '../lang/lang'
import { GetSetting, SaveSetting } from './settings'
import { recording, session, slots } from './state'
import { switches } from './switches'

const flags = {
  isclockedIn: false, bOrderInProgress: false, bRefreshCustList: false, updatedCatalog: false, isnewversion: false,
}

/** Local time with its offset from UTC, as every record of the device is stamped: 2013-03-05T14:07:09-05:00. */
export function stampOf(date: Date): string {
  const offset = -date.getTimezoneOffset()
  const local = new Date(date.getTime() + offset * 60_000).toISOString().slice(0, 19)
  const minutes = Math.abs(offset)
  return `${local}${offset < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
}

const now = (): string => stampOf(new Date())

/** A picked day gets the time of day, so that the day's records keep their order, and the offset that holds on it. */
export const stamp = (date: string): string =>
  (date.length === 10 ? stampOf(new Date(date + now().slice(10, 19))) : date)

const getUserName = (): string => GetSetting('username').trimEnd()

/** Builds the login keys after a login; they stay as built until the next one. */
function setLoginData(): void {
  const keys = encodePairs([
    ['db', GetSetting('dbName')],
    ['id', getUserName()],
    ['pw', session.password],
    ['cContactId', GetSetting('cContactId')],
    ['cEmployeeId', GetSetting('cEmployeeId')],
    ['spltid', 1],
    ['v', GetSetting('version')],
    ['appId', appId],
  ])
  session.loginData = `&${keys}`
}

/** A flag that is reported once. */
function take(flag: 'bRefreshCustList' | 'updatedCatalog'): boolean {
  const isSet = flags[flag]
  flags[flag] = false
  return isSet
}

const members = {
  ...switches,
  now,
  getUserName,
  setLoginData,
  getWebService: (): string => session.webservice,
  getPassword: (): string => session.password,

  IsClockedIn(value?: boolean): boolean {
    if (value !== undefined) {
      flags.isclockedIn = value
      slots.setIconBadge('TimeSheet', value ? Lang.trans('In') : '')
    }
    return flags.isclockedIn
  },
  orderInProgress(value?: boolean): boolean {
    if (value !== undefined) {
      flags.bOrderInProgress = value
      recording.isSaved = !value
    }
    return flags.bOrderInProgress
  },
  /** The unfinished call, "account|activity group", or the picking of the warehouse. It survives a restart. */
  activityInProgress(value?: string): string {
    const key = isYUT ? 'pickingOrders' : 'ActivityInProgress'
    if (value !== undefined) {
      void SaveSetting(key, value)
      slots.showPendingBtn(true)
    }
    return GetSetting(key)
  },
  /** Customers or their invoices changed since this was last asked. */
  RefreshCustList(value?: boolean): boolean {
    if (value === undefined) return take('bRefreshCustList')
    return (flags.bRefreshCustList = value)
  },
  UpdatedCatalog(value?: boolean): boolean {
    if (value === undefined) return take('updatedCatalog')
    return (flags.updatedCatalog = value)
  },
  isNewVersion(value?: boolean): boolean {
    if (value !== undefined) flags.isnewversion = value
    return flags.isnewversion
  },
}

type Members = typeof members

/** The synchronisation adds its own members. */
export interface IZOR extends Members {}

/** What the company has switched on and the user may do, what is under way, and the synchronisation. */
export const iZOR = members as IZOR
