/*
 * Tests the customer list on screen with sixty accounts in a database in memory: searching and
 * picking, filtering, and the choice of several customers. The view is rendered anew before each
 * test. `shell`, `customers` and `ZORRovo` are shared by the whole module, so what a test sets
 * there outlasts its view.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createDatabase } from '../../database/createDatabase'
import { SaveSetting } from '../../database/settings'
import type { Contact } from '../../database/models'
import { addDays, localDay } from '../../framework/values'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { ZORRovo, type Members } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import { shell } from '../../shell/state'
import { BusyOverlay, MessageBox } from '../../ui'
import '../../ui/styles/index.css'
import '../../commands'
import { frmCustomers } from './frmCustomers'
import { customers } from './state'

const kinds = ['Bakery', 'Butchers', 'Café', 'Catering', 'Garden Centre', 'Hardware', 'Market']
const towns = [['1003', 'Lausanne', 'VD'], ['6003', 'Lucerne', 'LU'], ['8400', 'Winterthur', 'ZH']]
/**
 * The day that many days ago, in the local form that the database stores.
 */
const day = (ago: number): string => localDay(addDays(-ago))

let dispose = (): void => {}
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  await SaveSetting('ShowCustomerFreq', 'true')
  // Sixty are enough for a second page. Kinds repeat every seven and towns every three, so names
  // can be foretold: index 9 leaves 2 and becomes "Ackermann Café 9". The last visits run back
  // from today, one day per customer.
  await addRows('cAccount', Array.from({ length: 60 }, (_, index) => {
    const [zipCode, city, state] = towns[index % towns.length]
    return {
      cContactId: index, cAccountId: 105_000 + index * 7, cContactTypeId: 1, active: 1, isPrimary: 1, parentId: 0, frequency: 4,
      name: `Ackermann ${kinds[index % kinds.length]} ${index}`, address: `Bahnhofstrasse ${index}`, zipCode, city, state,
      lastVisit: day(index), prevVisit: day(index + 30),
    }
  }))
  const { view, onShow } = frmCustomers()
  const root = document.body.appendChild(Object.assign(document.createElement('main'), { style: 'display: flex; height: 100vh' }))
  dispose = render(() => <>{view()}<BusyOverlay /><MessageBox /></>, root)
  // Called by hand after rendering, because no shell is there to show the card.
  onShow?.()
})
afterEach(() => {
  dispose()
  document.body.replaceChildren()
})

it('finds a customer after a pause in typing and hands it over', async () => {
  await expect.element(page.getByText('1 of 2')).toBeVisible()
  // Only index 9 has this name, so a single page remains; the small c also shows that case doesn't
  // matter.
  await page.getByRole('searchbox').fill('café 9')
  await expect.element(page.getByText('1 of 1')).toBeVisible()
  let picked = ''
  // With a callback set, a tap hands the customer over instead of opening its card.
  shell.callbackfn = () => (picked = (customers.selectedAccount as Contact).name)
  await page.getByText('Ackermann Café 9').click()
  // Taken back so that taps in later tests don't end up here.
  shell.callbackfn = null
  expect(picked).toBe('Ackermann Café 9')
})

// The first customer's lastVisit is today, yet nobody is listed: outside merchandising the filter
// goes by the call log, which is empty here.
it('lists what the chosen filter admits, and says when nobody is left', async () => {
  await page.getByRole('button', { name: 'Filter Off' }).click()
  await page.getByRole('button', { name: 'Visited' }).click()
  await expect.element(page.getByText('0 Records Found!')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Filter: Visited' })).toBeVisible()
})

it('offers the way back, and no map that would end the choice, while several customers are picked', async () => {
  const onUiBack = vi.fn()
  // Has to be in place before the Done button appears, since that takes its handler from `main()`.
  ZORRovo.Main = { ui: { onUiBack } } as unknown as Members['Main']
  await expect.element(page.getByRole('button', { name: 'Map' })).toBeVisible()
  // Any function here puts the list into the mode for picking several.
  customers.selectedCustomersFn = () => {}
  await page.getByRole('button', { name: 'Done' }).click()
  expect([onUiBack.mock.calls.length, page.getByRole('button', { name: 'Map' }).elements()]).toEqual([1, []])
  delete ZORRovo.Main
})
