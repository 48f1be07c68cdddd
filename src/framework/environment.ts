// Before all other files, of which some read the storage while they load.
import './browserStorage.ts'

/** What this page runs as. A build may fix its edition; a served page also takes both from its address. */
export interface Edition {
  appId: number
  appName: string
  appShortName: string
}

export const editions: Edition[] = [
  { appId: 1, appName: 'ZOR Rovo', appShortName: 'ZORRovo' },
  { appId: 2, appName: 'QEL Rovo', appShortName: 'QELRovo' },
  { appId: 3, appName: 'QEL Audit', appShortName: 'BOJRovo' },
  { appId: 4, appName: 'YUT Rovo', appShortName: 'YUTRovo' },
  { appId: 5, appName: 'ZOR Plus', appShortName: 'ZORPlus' },
  { appId: 6, appName: 'Lintor PM', appShortName: 'LintorPM' },
  { appId: 7, appName: 'ZOR Delivery', appShortName: 'KUDRovo' },
]

export const currentver = '2.2.5'
export const currentbuild = '346'

/** Built for a platform's store, which lists the app and takes reviews. */
export const isAppStore = import.meta.env?.VITE_APP_STORE === 'true'

export let appId = 1
export let appName = ''
export let appShortName = ''
/** The edition for taking orders. */
export let isZOR = false
/** The edition for merchandisers. */
export let isQEL = false
/** The edition for auditors. */
export let isBOJ = false
/** The edition for the warehouse. */
export let isYUT = false
/** ZOR Plus, for orders, store visits and tasks; Lintor PM is one, too. */
export let isZORPlus = false
/** The variant of ZOR Plus for projects. */
export let isLintorPM = false
/** The edition for deliveries. */
export let isKUD = false

/** Fixed for the life of a page; tests change it. */
export function setEdition(id: number): void {
  ;({ appId, appName, appShortName } = editions.find((edition) => edition.appId === id) ?? editions[0])
  isZOR = appId === 1
  isQEL = appId === 2
  isBOJ = appId === 3
  isYUT = appId === 4
  isLintorPM = appId === 6
  isZORPlus = appId === 5 || isLintorPM
  isKUD = appId === 7
}

/** The editions whose users visit stores and do what is planned there. */
export const isMerchandising = (): boolean => isQEL || isBOJ || isZORPlus

export type Platform = 'ios' | 'android' | 'desktop'
export interface Device {
  platform: Platform
  /** A plain desktop page is laid out as a tablet. */
  isPhone: boolean
}

const devices: Record<string, Device> = {
  desktop: { platform: 'desktop', isPhone: false },
  'ios-phone': { platform: 'ios', isPhone: true },
  'ios-tablet': { platform: 'ios', isPhone: false },
  'android-phone': { platform: 'android', isPhone: true },
  'android-tablet': { platform: 'android', isPhone: false },
}

const PHONE_WIDTH = 600

/** Some tablets are taken for phones: the user then says so in the settings. */
const isSaidToBeTablet = (): boolean => globalThis.localStorage?.getItem('isTablet') === 'true'

/** Without a choice the page is the installed app on a device of the window's size. */
function deviceOfWindow(): Device {
  if (typeof window === 'undefined') return devices.desktop
  const isPhone = Math.min(window.innerWidth, window.innerHeight) < PHONE_WIDTH
  return /android/i.test(navigator.userAgent)
    ? { platform: 'android', isPhone: isPhone && !isSaidToBeTablet() }
    : { platform: 'ios', isPhone }
}

export let device: Device = devices.desktop

/** Fixed for the life of a page; tests change it. */
export function setDevice(name: string | null): void {
  device = (name && devices[name]) || deviceOfWindow()
}

const address = new URLSearchParams(typeof location === 'undefined' ? '' : location.search)
setEdition(Number(import.meta.env?.VITE_EDITION || address.get('edition') || 1))
setDevice(address.get('device'))
