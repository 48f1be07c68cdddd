/*
 * Answers for a single id whether the present user may use it. `mayUse` takes one of two separate
 * ways: a customer's own user is measured against a list of exclusions, staff against a condition
 * for the item. The conditions are functions, so settings and device are read when the question is
 * asked.
 */
import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting } from '../database/settings'
import { syncFiles } from '../device/features'
import { device } from '../framework/environment'
import { shell } from './state'

const TALL_ENOUGH_FOR_VIDEOS = 540

/** Items that a customer's own user never sees. */
const forStaffOnly = [
  'Documents', 'Videos', 'NewCredit', 'NewInvoice', 'Inventory', 'NewQuote', 'NewRMA', 'Chat', 'Messages', 'TimeSheet', 'IRICalculator',
  'Presentations', 'RouteMgr', 'Map', 'Customers',
]

/** What else an item needs, for staff; a customer's user sees orders, transfers and tasks whatever these say. */
const conditions: Record<string, () => boolean> = {
  Documents: syncFiles,
  Videos: () => syncFiles() && !(device.isPhone && innerHeight < TALL_ENOUGH_FOR_VIDEOS),
  NewOrder: () => iZOR.enableOrders(),
  NewCredit: () => iZOR.CreditMemoEnabled(),
  NewInvoice: () => iZOR.createInvoices(),
  NewTransfer: () => iZOR.createInvoices(),
  Inventory: () => iZOR.keepInventory(),
  NewQuote: () => iZOR.createQuote(),
  NewRMA: () => iZOR.createRMA(),
  Chat: () => bGetSetting('ShowChatIcon') && !iZOR.isMorv() && !device.isPhone,
  Messages: () => bGetSetting('ShowMessageIcon'),
  // Only the text 'false' takes it away; a setting that was never made leaves it.
  TimeSheet: () => GetSetting('ShowTimeSheetIcon') !== 'false' && !iZOR.isMorv(),
  IRICalculator: () => iZOR.showIRICalc() && !device.isPhone,
  Presentations: () => iZOR.ShowPresentations() && !device.isPhone,
  RouteMgr: () => !iZOR.isMorv(),
  Map: () => !iZOR.isMorv(),
  Tasks: () => bGetSetting('ShowTaskIcons'),
}

export function mayUse(id: string): boolean {
  if (shell.isPLOV) return !forStaffOnly.includes(id)
  // An id without a condition is allowed: `mayUse('Products')` is true for staff.
  return conditions[id]?.() ?? true
}
