/*
 * Checks the whole home menu for one kind of user after another. A row gives the edition, the
 * device, whether it is a customer's own user, the settings and the expected ids, and may end with
 * whether the user is clocked in. The ids are compared as one text, so a missing, additional or
 * misplaced item fails the row.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../database/iZOR'
import { clearSettings, rememberSetting } from '../database/settings'
import { setDevice, setEdition } from '../framework/environment'
import { homeMenuItems } from './menuItems'
import { shell } from './state'

// Below the 540 that videos need on a phone: the phones in these rows get Documents without
// Videos, while a tablet isn't held to the height.
beforeEach(() => vi.stubGlobal('innerHeight', 500))
// Edition, device, `shell` and the clock are shared by whatever runs in this process, so they go
// back to a fixed state after each row.
afterEach(() => {
  vi.unstubAllGlobals()
  shell.isPLOV = false
  iZOR.IsClockedIn(false)
  setEdition(1)
  setDevice('desktop')
})

/**
 * Switches on what is off unless a setting says so. A key written after the spread wins: the
 * customer's own user has `EnableOrders` 'false' and still gets NewOrder, since that item is for
 * all, but none of the items for staff.
 */
const everything = {
  ShowChatIcon: 'true', ShowMessageIcon: 'true', ShowTaskIcons: 'true', ShowIRICalc: 'true', ShowPresentations: 'true',
  KeepInventory: 'true', CreateQuote: 'true', CreateRMA: 'true', CreateInvoices: 'true',
}

it.each([
  ['a new company', 1, 'ios-tablet', false, {},
    'Customers RouteMgr NewOrder NewCredit Synchronize Search Products TimeSheet Reports Documents Videos Map Tools Support'],
  ['rights taken away', 1, 'android-tablet', false, { EnableOrders: 'false', CreditMemoEnabled: 'false', ShowTimeSheetIcon: 'false' },
    'Customers RouteMgr Synchronize Search Products Reports Map Tools Support'],
  ['a customer\'s own user', 1, 'ios-tablet', true, { ...everything, EnableOrders: 'false', CreateInvoices: 'false' },
    'NewOrder Synchronize Search Products Reports Tools Support'],
  ['a merchandiser\'s small phone', 2, 'ios-phone', false, everything,
    'Customers RouteMgr Synchronize Tasks Inventory TimeSheet Search Messages Reports Documents Map Tools Support'],
  ['a merchandiser\'s tablet', 2, 'android-tablet', false, everything,
    'Customers RouteMgr Synchronize Tasks Inventory TimeSheet Search Chat Messages IRICalculator Reports Presentations Map Tools Support'],
  ['a customer\'s merchandiser', 2, 'ios-tablet', true, {}, 'Synchronize Search Reports Tools Support'],
  ['one with tasks', 2, 'ios-tablet', true, { ShowTaskIcons: 'true' }, 'Synchronize Tasks Search Reports Tools Support'],
  ['an auditor', 3, 'android-tablet', false, {}, 'Dashboard Customers Map RouteMgr Synchronize Search TimeSheet Reports Tools Support'],
  ['the warehouse', 4, 'ios-tablet', false, {},
    'Picking LoadTruck Receive NewCount Customers RouteMgr NewCredit Synchronize Search Products TimeSheet Reports Map Tools Support'],
  ['whoever has to clock in', 7, 'ios-phone', false, { ShowTimeSheetIcon: 'false', ClockInRequired: 'true', EnableOrders: 'false' },
    'Customers RouteMgr NewCredit Synchronize Search Products TimeSheet Reports Documents Map Tools Support'],
  ['whoever is clocked in as the office takes "Timesheet" away', 7, 'ios-phone', false, { ShowTimeSheetIcon: 'false', EnableOrders: 'false' },
    'Customers RouteMgr NewCredit Synchronize Search Products TimeSheet Reports Documents Map Tools Support', true],
  ['project work', 6, 'ios-tablet', false, { ShowTaskIcons: 'true' }, 'Customers Tasks Synchronize Search Reports Documents Map Tools Support'],
  ['project work on the clock', 6, 'ios-tablet', false, { ShowTaskIcons: 'true', ClockInRequired: 'true' },
    'Customers Tasks Synchronize Search TimeSheet Reports Documents Map Tools Support'],
])('the menu of %s', (_, edition, device, isPLOV, settings, menu, isClockedIn = false) => {
  setEdition(edition)
  setDevice(device)
  shell.isPLOV = isPLOV
  iZOR.IsClockedIn(isClockedIn)
  // Settings of the row before would otherwise still count, as `afterEach` doesn't clear them. An
  // empty set is a case of its own: TimeSheet is there until its setting says 'false'.
  clearSettings()
  for (const [key, value] of Object.entries(settings)) rememberSetting(key, value)
  expect(homeMenuItems().map(({ id }) => id).join(' ')).toBe(menu)
})
