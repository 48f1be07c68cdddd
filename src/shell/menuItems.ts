/*
 * Works out the home menu for the present user, edition and device, and what a tap on an item
 * opens. `structure` picks one list of ids, `items` describes every id with the rights of that
 * moment, and `homeMenuItems` joins the two and drops what this user may not use. `opensFor` goes
 * from an id to its screen or function, and also knows screens that have no menu item. Settings,
 * `shell` and the edition are read anew with each call, so whoever shows the menu has to ask again
 * after one of them changes.
 */
import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting } from '../database/settings'
import { syncFiles } from '../device/features'
import { device, isBOJ, isKUD, isLintorPM, isQEL, isYUT, isZORPlus } from '../framework/environment'
import { load, type Members } from '../framework/zorRovo'
import type { Phrase } from '../lang/lang'
import type { Card } from '../ui'
import type { IconName } from '../ui/icons'
import { showChat } from './showChat'
import { shell } from './state'

/**
 * The names of those members that are cards. A member of another type turns into `never`, which
 * vanishes from the union, so naming one as a screen in `opens` doesn't compile.
 */
export type ScreenName = { [Name in keyof Members]: Members[Name] extends Card ? Name : never }[keyof Members]

/** A screen, for which the one on show is left; or a function, for what opens over it. */
type Opens = ScreenName | (() => unknown)

/**
 * The two flags are never combined: `isShown` decides for staff and counts as true when left out,
 * `forAll` decides for customers' own users and counts as false when left out.
 */
interface Item {
  text: Phrase
  icon: IconName
  /** The colour of its tile. */
  hue: number
  /** With nothing the item is pale, and says that its screen is still to come. */
  opens: Opens | undefined
  /** Customers' own users have it as well, whatever `isShown` says. */
  forAll?: boolean
  /** Whether the company's staff has it, on this device. */
  isShown?: boolean
}

/**
 * Taken out of `iZOR` and called on their own, so none of them may depend on `this`.
 */
const { createInvoices, createQuote, createRMA, CreditMemoEnabled, enableOrders, isMorv, keepInventory } = iZOR

const TALL_ENOUGH_FOR_VIDEOS = 540
/**
 * The height is read with each call and matters on phones only: at 539 the item is gone, at 540 it
 * is there.
 */
const showsVideos = (): boolean => syncFiles() && !(device.isPhone && innerHeight < TALL_ENOUGH_FOR_VIDEOS)
const hasChat = (): boolean => bGetSetting('ShowChatIcon') && !isMorv() && !device.isPhone
const showsPresentations = (): boolean => iZOR.ShowPresentations() && !device.isPhone
const hasCalculator = (): boolean => iZOR.showIRICalc() && !device.isPhone
/** Whoever has to clock in, or has done so, needs a way to clock out. */
const hasTimeSheet = (): boolean =>
  iZOR.clockInRequired() || iZOR.IsClockedIn() ||
  (GetSetting('ShowTimeSheetIcon') !== 'false' && !isMorv() && !isLintorPM)

/**
 * Returns the function for the tap, so `FileManager` is loaded only then. Documents and Videos
 * share it and differ in the flag alone.
 */
const showFiles = (videos: boolean) => async (): Promise<void> => (await load('FileManager')).isVideo({ videos })

/**
 * The agenda is asked about first, so staff with it read 'Call Agendas' even where the edition
 * would say 'Projects'. A customer's own user never gets that name.
 */
function tasksText(): Phrase {
  if (!shell.isPLOV && iZOR.isTaskAgenda()) return 'Call Agendas'
  return isLintorPM ? 'Projects' : 'Tasks'
}

/** The menus in their order. */
const StructureZOR = [
  'Customers', 'RouteMgr', 'NewOrder', 'NewInvoice', 'NewQuote', 'NewCredit', 'NewRMA', 'Synchronize', 'Search',
  'Products', 'NewTransfer', 'TimeSheet', 'Chat', 'Messages', 'Reports', 'Documents', 'Videos', 'Map', 'Tools',
  'Support',
] as const
/**
 * The warehouse items come first, then the whole standard menu, so a change to `StructureZOR`
 * changes this one too.
 */
const StructureYUT = ['Picking', 'LoadTruck', 'Receive', 'NewCount', ...StructureZOR] as const
const StructureQEL = [
  'Customers', 'RouteMgr', 'Synchronize', 'Tasks', 'Inventory', 'TimeSheet', 'Search', 'Chat', 'Messages',
  'IRICalculator', 'Reports', 'Presentations', 'Documents', 'Videos', 'Map', 'Tools', 'Support',
] as const
const StructureZORPlus = [
  'Customers', 'RouteMgr', 'Synchronize', 'Search', 'TimeSheet', 'Chat', 'Messages', 'Reports', 'Documents', 'Videos',
  'Map', 'Tools', 'Support',
] as const
const StructureBOJ = [
  'Dashboard', 'Customers', 'Map', 'RouteMgr', 'Tasks', 'Synchronize', 'Search', 'TimeSheet', 'Reports',
  'Presentations', 'Documents', 'Videos', 'Tools', 'Support',
] as const
/**
 * An id that isn't in a list can't appear in that edition, whatever its rights: there are no
 * Videos here, even when `showsVideos` is true.
 */
const StructureLintorPM = [
  'Customers', 'Tasks', 'Synchronize', 'Search', 'TimeSheet', 'Reports', 'Documents', 'Map', 'Tools', 'Support',
] as const

/**
 * The first flag that is true wins, and `StructureZOR` is for whoever matches none. The flags are
 * looked up at each call, as the edition can change while the app runs.
 */
function structure() {
  if (isQEL) return StructureQEL
  if (isLintorPM) return StructureLintorPM
  if (isZORPlus) return StructureZORPlus
  if (isYUT) return StructureYUT
  return isBOJ ? StructureBOJ : StructureZOR
}
/**
 * The ids of all lists together. An id added to one of them needs an entry in `items`, or the
 * `Record` there doesn't compile.
 */
type ItemId = ReturnType<typeof structure>[number]

/** Every item of these menus. */
const items = (): Record<ItemId, Item> => ({
  Picking: { text: 'mainPicking', icon: 'list', hue: 140, opens: 'PickingList' },
  LoadTruck: { text: 'mainLoadTruck', icon: 'truck', hue: 25, opens: 'LoadTruckSummary' },
  Receive: { text: 'mainReceive', icon: 'download', hue: 265, opens: 'Order' },
  NewCount: { text: 'mainPhyInv', icon: 'inventory', hue: 55, opens: 'Order' },
  Dashboard: { text: 'mainDashboard', icon: 'dashboard', hue: 250, opens: undefined, forAll: true },
  Customers: { text: 'mainCustomers', icon: 'customer', hue: 215, opens: 'Customers' },
  RouteMgr: { text: 'mainRouteMgr', icon: 'route', hue: 180, opens: isKUD ? 'Route' : 'RouteMgr', isShown: !isMorv() },
  NewOrder: { text: 'mainNewOrder', icon: 'order', hue: 140, opens: 'Order', forAll: true, isShown: enableOrders() },
  NewInvoice: { text: 'mainNewInvoice', icon: 'invoice', hue: 160, opens: 'Order', isShown: createInvoices() },
  NewQuote: { text: 'mainNewQuote', icon: 'quote', hue: 45, opens: 'Order', isShown: createQuote() },
  NewCredit: { text: 'mainNewCredit', icon: 'credit', hue: 8, opens: 'Order', isShown: CreditMemoEnabled() },
  NewRMA: { text: 'mainNewRMA', icon: 'rma', hue: 335, opens: 'Order', isShown: createRMA() },
  Synchronize: { text: 'mainSynchronize', icon: 'sync', hue: 192, opens: 'Sync', forAll: true },
  Search: { text: 'mainSearch', icon: 'search', hue: 235, opens: 'SearchResult', forAll: true },
  Products: { text: 'mainProducts', icon: 'product', hue: 35, opens: 'Products', forAll: true },
  Inventory: { text: 'mainInventory', icon: 'inventory', hue: 25, opens: 'Inventory', isShown: keepInventory() },
  NewTransfer: { text: 'Transfer', icon: 'transfer', hue: 20, opens: 'Order', isShown: createInvoices() },
  TimeSheet: { text: 'mainTimeSheet', icon: 'time', hue: 265, opens: 'TimeSheet', isShown: hasTimeSheet() },
  Tasks: {
    text: tasksText(), icon: 'accept', hue: 245, opens: 'Tasks', forAll: iZOR.syncTasks(),
    isShown: bGetSetting('ShowTaskIcons'),
  },
  Chat: { text: 'mainChat', icon: 'comments', hue: 130, opens: () => showChat(), isShown: hasChat() },
  Messages: { text: 'mainMsg', icon: 'mail', hue: 120, opens: 'Messages', isShown: bGetSetting('ShowMessageIcon') },
  IRICalculator: {
    text: 'mainIRIC', icon: 'currency', hue: 55, opens: async () => (await load('IRICalculator')).show(),
    isShown: hasCalculator(),
  },
  Presentations: {
    text: 'mainPresentations', icon: 'presentations', hue: 290, opens: async () => (await load('Presentations')).show(),
    isShown: showsPresentations(),
  },
  Reports: { text: 'mainReports', icon: 'reports', hue: 200, opens: 'Reports', forAll: true },
  Documents: { text: 'mainDocuments', icon: 'filemgr', hue: 40, opens: showFiles(false), isShown: syncFiles() },
  Videos: { text: 'mainVideos', icon: 'video', hue: 350, opens: showFiles(true), isShown: showsVideos() },
  Map: { text: 'mainMap', icon: 'map', hue: 150, opens: 'Map', isShown: !isMorv() },
  Tools: { text: 'mainTools', icon: 'tools', hue: 220, opens: 'Tools', forAll: true },
  Support: {
    text: 'mainSupport', icon: 'support', hue: 275, opens: async () => (await load('Support')).show(), forAll: true,
  },
})

/** Settings, an unfinished visit and an unfinished picking have buttons of their own beside the title. */
const otherScreens: Record<string, Opens | undefined> = {
  Settings: 'Settings',
  Activity: undefined,
  // A function instead of the screen's name, since the picking that was begun is to be resumed and
  // not just its list opened.
  PickingMain: async () => (await load('PickingList')).resume(),
}

/** Nothing while the screen is still to come. */
export function opensFor(id: string): Opens | undefined {
  // Widened to any text as key, since `id` may belong to no item. `hasOwn` then tells an item
  // without a screen from an unknown id: Dashboard gives nothing at once, while Settings is looked
  // up in `otherScreens`. Rights play no part here.
  const known: Record<string, Item> = items()
  return Object.hasOwn(known, id) ? known[id].opens : otherScreens[id]
}

export type MenuItem = Item & { id: ItemId }

/** What this user may use, in this edition, on this device. */
export function homeMenuItems(): MenuItem[] {
  // Built once for the whole list, as each call asks for all the rights again.
  const known = items()
  // The order comes from the list and the rest from `known`. With `enableOrders()` false, NewOrder
  // has `isShown` false and `forAll` true: staff lose it, a customer's own user keeps it.
  // Customers has neither flag, so it is the other way round.
  return structure()
    .map((id) => ({ id, ...known[id] }))
    .filter(({ forAll, isShown = true }) => (shell.isPLOV ? forAll : isShown))
}
