/*
 * Asks the switches under given settings and a given edition, and compares their answers. Both are
 * reset before each test, so the rows of the table don't depend on each other. The last test needs
 * its steps in their order, because UpdatePrices remembers its answer for the user who asked
 * first.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { config } from '../config'
import { setEdition } from '../framework/environment'
import { clearSettings, rememberSetting } from './settings'
import { switches } from './switches'

const { tulk, kivGrocery, kivAgenda } = config.accounts

// Settings and edition are state that the tests share through their modules: left alone, what one
// row sets would still answer the next.
beforeEach(() => { clearSettings(); setEdition(1) })
afterEach(() => setEdition(1))

/**
 * The answer is a function, so that it is asked after the row's settings are in place. Numbers are
 * read from the start of a text: '12 main' gives 12, while '0' gives 0 and falls back to the main
 * warehouse, 1. Roles are split at commas and compared whole, so '13,17' contains neither 1 nor 3.
 * An empty list passed in stays empty, since only a missing one is replaced by the user's own.
 */
const cases: [question: string, settings: Record<string, string>, answer: () => unknown, expected: unknown, edition?: number][] = [
  ['only "true" switches on', { ShowDiscount: 'True' }, switches.showDiscount, false],
  ['a plain switch', { ShowDiscount: 'true' }, switches.showDiscount, true],
  ['totals show unless switched off', { showTotals: 'no' }, switches.showTotals, true],
  ['credit memos follow an odd word', { CreditMemoEnabled: 'no' }, switches.CreditMemoEnabled, false],
  ['credits are accepted when nothing is said', {}, switches.CreditsEnabled, true],
  ['stock is kept by invoices', { KeepInventory: 'true' }, () => switches.keepInventory(2), true],
  ['stock is not kept by credits', { KeepInventory: 'true' }, () => switches.keepInventory(4), false],
  ['the warehouse takes no orders', { EnableOrders: 'true' }, switches.enableOrders, false, 4],
  ['the warehouse records no positions', { GPSEnable: 'true' }, switches.GPSEnabled, false, 4],
  ['merchandisers take photos', { CreateCameraActivity: 'false' }, switches.CreateCameraActivity, true, 2],
  ['the main warehouse is the first', {}, switches.getWarehouseId, 1],
  ['so it is where the office writes 0 for none', { WarehouseId: '0' }, switches.getWarehouseId, 1],
  ['a warehouse by number', { WarehouseId: '12 main' }, switches.getWarehouseId, 12],
  ['no default for extra values', {}, switches.defaultMiscValue, -1],
  ['a default for extra values stays a text', { DefaultMiscValue: '0' }, switches.defaultMiscValue, '0'],
  ['13 is neither 1 nor 3', { UserRoles: '13,17' }, () => [switches.isInventoryManager(), switches.isManufacturer()], [false, true]],
  ['an approver is asked for their own roles', { UserRoles: '1' }, () => switches.isInventoryManager(''), false],
  ['a customer user', { UserRoles: '7' }, switches.isCustomer, true],
  ['tasks come to the merchandisers of one client', { cAccountId: kivAgenda[0] }, switches.syncTasks, true, 2],
  ['tasks come to all merchandisers who see them', { ShowTaskIcons: 'true' }, switches.syncTasks, true, 2],
  ['other merchandisers have none', {}, switches.syncTasks, false, 2],
  ['projects are tasks', {}, switches.syncTasks, true, 6],
  ['no company, no special rules', {}, () => [switches.isMorv(), switches.isTulk(), switches.showAuthGridPrice(), switches.suggestedOrderTemplate()], [false, false, true, 2]],
  ['suggested orders of the Tulk account', { cAccountId: tulk[0] }, switches.suggestedOrderTemplate, 1],
  ['the sample account counts for merchandisers only', { cAccountId: config.sampleAccount.cAccountId }, switches.suggestedOrderTemplate, 2],
  ['the sample account for merchandisers', { cAccountId: config.sampleAccount.cAccountId }, switches.suggestedOrderTemplate, 1, 2],
  ['a grocery client', { cAccountId: kivGrocery[0] }, () => [switches.isKIVGrocery(), switches.ShowISOS()], [true, true]],
]

// A row without an edition runs in edition 1.
it.each(cases)('%s', (_, settings, answer, expected, edition = 1) => {
  setEdition(edition)
  for (const [key, value] of Object.entries(settings)) rememberSetting(key, value)
  expect(answer()).toEqual(expected)
})

// The remembered answer outlives clearSettings: an earlier test that called UpdatePrices with
// neither account nor user set would already have settled the first answer here.
it('edited prices stay allowed to a user for the whole run, and not to the next one', () => {
  rememberSetting('OrderUpdatePrices', 'true')
  expect(switches.UpdatePrices()).toBe(true)
  rememberSetting('OrderUpdatePrices', 'false')
  expect(switches.UpdatePrices()).toBe(true)
  // The answer is kept for account and user together, so another userId has the setting read
  // again, and that is 'false' by now.
  rememberSetting('userId', '2')
  expect(switches.UpdatePrices()).toBe(false)
})
