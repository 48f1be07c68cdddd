/*
 * Drives the customer screens in a real browser page against a database in memory. One test
 * follows the saving of a GPS position through failure and success; the other walks from the list
 * to a customer, on to an order and back. Each test starts with a fresh database holding one
 * account, and leaves neither a rendered view nor mocks behind.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createDatabase } from '../../database/createDatabase'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setDevice } from '../../framework/environment'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { onProblem } from '../../framework/problems'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, loadLanguage } from '../../lang/lang'
import type { OrderScreen } from '../orders/screens'
import { buildShell } from '../../shell/navigation'
import { BusyOverlay, MessageBox, OptionsView, showFailure } from '../../ui'
import '../../ui/styles/index.css'
import '../../commands'
import { createCustomerDetail } from './customerDetail'
import { createCustomerList } from './customerList'
import { frmCustomerDetail } from './frmCustomerDetail'
import './screens'

/**
 * Runs the real search command, so a second call shows what the database holds, not what a card
 * keeps in memory.
 */
const found = () => handleRequest('searchContacts', { filterBy: '0', filterValue: '', cContactTypeId: 1 })

/**
 * Does nothing until a test renders, so `afterEach` can call it even if setting up failed.
 */
let dispose = (): void => {}
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  // Brings failures up in the message box, where the first test looks for them.
  onProblem(showFailure)
  setDevice('ios-tablet')
  await SaveSetting('AllowCustomerGPSReset', 'true')
  // The markup in name and contact has to appear on screen as plain text.
  await addRows('cAccount', [{ cContactId: 1, cAccountId: 7, cContactTypeId: 1, active: 1, name: '<i>Bob</i> & Co', contact: '<img src=x>' }])
})
afterEach(() => {
  dispose()
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

it('says that a position is saved only once it is', async () => {
  // Answers at once with a fixed position, without asking the browser for permission.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((take) => take({ coords: { latitude: -47.1, longitude: 8.2 } } as GeolocationPosition))
  const { records } = await found()
  const card = frmCustomerDetail()
  // The card works on this very record, so later checks of `records[0]` see what the card changed.
  card.initCustDetail(records[0], records)
  const root = document.body.appendChild(Object.assign(document.createElement('main'), { style: 'display: flex; height: 100vh' }))
  dispose = render(() => <>{card.view()}<BusyOverlay /><MessageBox /></>, root)
  await expect.element(page.getByRole('heading', { name: '<i>Bob</i> & Co' })).toBeVisible()
  await expect.element(page.getByText('<img src=x>')).toBeVisible()

  // With its table renamed the position can't be stored, which has to surface as an unexpected
  // error.
  await database.setData('ALTER TABLE cGPSData RENAME TO gone')
  await page.getByRole('button', { name: 'Set GPS' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect.element(page.getByText(Lang.trans('err_unexpected'))).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  // A failed save must not leave the new position on the customer in hand.
  expect(records[0].latitude).toBeNull()

  await database.setData('ALTER TABLE gone RENAME TO cGPSData')
  await page.getByRole('button', { name: 'Set GPS' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect.element(page.getByText('Saved new customer GPS coordinates.')).toBeVisible()
  // Compares the record in hand with a fresh read: both must have the new latitude.
  expect([records[0].latitude, (await found()).records[0].latitude]).toEqual([-47.1, -47.1])
})

it('leads from the list to a customer and on to an order for one of its shops, and back to the list', async () => {
  await SaveSetting('ShowParentAccountsOnly', 'true')
  // The setting admits only accounts with parentId 0, so customer 7 needs it to be found. Shop 8,
  // whose parent is 7, stays out of the search and is offered only when ordering.
  await database.setData('UPDATE cAccount SET parentId = 0')
  await addRows('cAccount', [{ cContactId: 2, cAccountId: 8, cContactTypeId: 1, active: 1, parentId: 7, name: 'Shop by the lake' }])
  dispose = render(() => <OptionsView />, document.body)
  const main = buildShell()
  const [list, order] = ['Customers', 'Order'].map((id) => ({ id, view: () => <p /> }))
  // Calls `leadBack` before switching, so the order opens with the list behind it instead of the
  // customer's card.
  const openOver = vi.fn(async (...[leadBack]: Parameters<OrderScreen['openOver']>) => {
    leadBack()
    main.switchCards(order, 'Order')
  })
  Object.assign(ZORRovo, { Order: { ...order, openOver } })
  main.switchCards(list, 'Customers')
  const { custListTap } = createCustomerList()
  const { records: [customer] } = await found()
  // Two taps at the same moment must still end on the customer's card.
  await Promise.all([custListTap(customer), custListTap(customer)])
  expect([main.ui.currentCard, main.state.title, main.whose()]).toEqual([ZORRovo.CustomerDetail, 'Account# 7', 7])

  const detail = createCustomerDetail()
  await detail.initCustDetail(customer, [customer])
  // Not awaited yet: the action waits for a shop to be picked, which happens on the next line.
  const ordering = detail.actions()[0].press()
  await page.getByRole('option', { name: 'Shop by the lake' }).click()
  await ordering
  // The order is opened once, for the chosen shop 8 and not for its parent 7.
  expect([openOver.mock.calls, main.state.backText]).toEqual([[[expect.any(Function), { OrderTypeId: 1, cAccountId: 8 }]], 'Customers'])
  main.ui.onUiBack()
  expect([main.ui.currentCard, main.state.title, main.state.backText]).toEqual([list, 'Customers', 'Home'])
})
