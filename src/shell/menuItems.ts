import { isBOJ, isLintorPM, isQEL, isZORPlus } from '../framework/environment'
import type { IconName } from '../ui/icons'

export interface MenuItem {
  id: string
  /** A phrase, or a text that no phrase book holds. */
  text: string
  icon: IconName
  /** The colour of its tile. */
  hue: number
}

/** Every item that a home menu can hold. */
const items = {
  Dashboard: ['mainDashboard', 'dashboard', 250],
  Customers: ['mainCustomers', 'customer', 215],
  RouteMgr: ['mainRouteMgr', 'route', 180],
  NewOrder: ['mainNewOrder', 'order', 140],
  NewInvoice: ['mainNewInvoice', 'invoice', 160],
  NewQuote: ['mainNewQuote', 'quote', 45],
  NewCredit: ['mainNewCredit', 'credit', 8],
  NewRMA: ['mainNewRMA', 'rma', 335],
  Synchronize: ['mainSynchronize', 'sync', 192],
  Search: ['mainSearch', 'search', 235],
  Products: ['mainProducts', 'product', 35],
  Inventory: ['mainInventory', 'inventory', 25],
  NewTransfer: ['Transfer', 'transfer', 20],
  TimeSheet: ['mainTimeSheet', 'time', 265],
  Tasks: ['Tasks', 'accept', 245],
  Chat: ['mainChat', 'comments', 130],
  Messages: ['mainMsg', 'mail', 120],
  IRICalculator: ['mainIRIC', 'currency', 55],
  Presentations: ['mainPresentations', 'presentations', 290],
  Reports: ['mainReports', 'reports', 200],
  Documents: ['mainDocuments', 'filemgr', 40],
  Videos: ['mainVideos', 'video', 350],
  Map: ['mainMap', 'map', 150],
  Tools: ['mainTools', 'tools', 220],
  Support: ['mainSupport', 'support', 275],
} satisfies Record<string, [text: string, icon: IconName, hue: number]>

type Id = keyof typeof items

/** The menus in their order. */
const StructureZOR: Id[] = [
  'Customers', 'RouteMgr', 'NewOrder', 'NewInvoice', 'NewQuote', 'NewCredit', 'NewRMA', 'Synchronize', 'Search', 'Products', 'NewTransfer',
  'TimeSheet', 'Chat', 'Messages', 'Reports', 'Documents', 'Videos', 'Map', 'Tools', 'Support',
]
const StructureQEL: Id[] = [
  'Customers', 'RouteMgr', 'Synchronize', 'Tasks', 'Inventory', 'TimeSheet', 'Search', 'Chat', 'Messages', 'IRICalculator', 'Reports',
  'Presentations', 'Documents', 'Videos', 'Map', 'Tools', 'Support',
]
const StructureZORPlus: Id[] = [
  'Customers', 'RouteMgr', 'Synchronize', 'Search', 'TimeSheet', 'Chat', 'Messages', 'Reports', 'Documents', 'Videos', 'Map', 'Tools', 'Support',
]
const StructureBOJ: Id[] = [
  'Dashboard', 'Customers', 'Map', 'RouteMgr', 'Tasks', 'Synchronize', 'Search', 'TimeSheet', 'Reports', 'Presentations', 'Documents',
  'Videos', 'Tools', 'Support',
]
const StructureLintorPM: Id[] = ['Customers', 'Tasks', 'Synchronize', 'Search', 'Reports', 'Documents', 'Map', 'Tools', 'Support']

function structure(): Id[] {
  if (isQEL) return StructureQEL
  if (isLintorPM) return StructureLintorPM
  if (isZORPlus) return StructureZORPlus
  return isBOJ ? StructureBOJ : StructureZOR
}

export const menuOfEdition = (): MenuItem[] =>
  structure().map((id) => {
    const [text, icon, hue] = items[id]
    return { id, text: isLintorPM && id === 'Tasks' ? 'Projects' : text, icon, hue }
  })
