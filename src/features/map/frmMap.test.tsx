/*
 * Mounts the canvas, the side panel and the whole map card in the page and checks what a user
 * would see and where the back button leads. Real sizes are measured, so the tests need a browser
 * with layout and the style sheets. Their order matters: the refusal without a network needs the
 * setting mapSeen to be unset, and the test after it sets it.
 */
import { render } from 'solid-js/web'
import { expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { rememberSetting } from '../../database/settings'
import { setDevice } from '../../framework/environment'
import { buildOnFirstUse } from '../../framework/zorRovo'
import type { OrderScreen } from '../orders/screens'
import { buildShell } from '../../shell/navigation'
import '../../ui/styles/index.css'
import { frmMap } from './frmMap'
import { MapCanvas } from './MapCanvas'
import { createMap } from './mapModel'
import { SidePanel } from './SidePanel'

/**
 * Both texts would create an element of the class injected if they were parsed as HTML, so one
 * query covers the two.
 */
const name = '<img src="x" class="injected"> & Co'
const customer: Contact = {
  cContactId: 1, cAccountId: 7, name, address: '<b class="injected">Main St</b>', city: 'Zug', state: 'ZG', latitude: -33.4, longitude: -70.6,
  phone: '', fax: '', lastVisit: '', prevVisit: '', tax1Exempt: 0, tax2Exempt: 0, custom: [],
}

it('shows names and addresses as they were written, on markers and in their info window', async () => {
  const model = createMap()
  const root = document.body.appendChild(document.createElement('div'))
  // Leaflet measures its container, which therefore needs a size of its own.
  const remove = render(() => <div style="display:flex;width:600px;height:500px"><MapCanvas model={model} compose={vi.fn()} /></div>, root)
  await model.mapCustomers([customer])
  const pin = root.querySelector<HTMLElement>('.pin')!
  expect([pin.textContent, pin.closest<HTMLElement>('[role=button]')?.title]).toEqual(['1', `[7] ${name}`])
  pin.click()
  await vi.waitFor(() => expect(root.querySelector('.leaflet-popup')?.textContent).toContain(`[7] ${name}`))
  expect(root.querySelector('.leaflet-popup')!.textContent).toContain('<b class="injected">Main St</b>')
  expect(root.querySelector('.injected')).toBeNull()
  root.querySelector<HTMLElement>('.leaflet-popup-close-button')!.click()
  // Closing the popup by its own button has to reach the model too.
  expect(model.map.pressed).toBeUndefined()
  remove()
  root.remove()
})

it('keeps its size beside long names: a map that changes its own searches again', async () => {
  const model = createMap()
  await model.mapCustomers([{ ...customer, name: 'Wagner & Brunner Confectionery and Wholesale Bakery' }])
  const root = document.body.appendChild(document.createElement('div'))
  const ways = { compose: vi.fn(), newRoute: vi.fn(), downloadHistory: vi.fn() }
  const remove = render(() => <div style="display:flex;width:800px"><SidePanel model={model} {...ways} /></div>, root)
  expect(root.querySelector('#customersinfodoc')!.getBoundingClientRect().width).toBe(300)
  remove()
  root.remove()
})

it('stays closed without a network until its tiles have been seen', async () => {
  Object.assign(iZOR, { checkConnection: async () => false })
  await expect(frmMap()).rejects.toThrow('gen_msg_36')
})

it('opens one order however often it is asked, and leads back from it', async () => {
  setDevice('ios-tablet')
  // Spares frmMap the connection check, which still answers no since the test before.
  rememberSetting('mapSeen', '1')
  const main = buildShell()
  const opener = { id: 'Customers', view: () => null }
  main.switchCards(opener)
  // Like a real order, it sets the way back before it takes the screen.
  const openOver = vi.fn(async (...[leadBack]: Parameters<OrderScreen['openOver']>) => {
    leadBack()
    main.switchCards(order)
  })
  const order = { id: 'Order', view: () => null, openOver } as object as OrderScreen
  // The 50 ms keep the first opening under way while the second click arrives.
  buildOnFirstUse({ Order: () => new Promise((resolve) => setTimeout(resolve, 50, order)) })
  const map = await frmMap()
  // Not awaited, so the next call already finds the map open and must keep the opener's way back.
  void map.initMap([customer])
  // Account 8 has neither a position nor an address to look up: it is listed first but gets no
  // marker, and account 7 is number 1.
  await map.initMap([{ ...customer, cAccountId: 8, address: '', city: '', state: '', latitude: 0 }, customer])
  const root = document.body.appendChild(document.createElement('div'))
  const remove = render(map.view, root)
  // Only who is on the map has a number.
  expect([...root.querySelectorAll('#customersinfodoc .badge')].map(({ textContent }) => textContent)).toEqual(['1'])
  const compose = root.querySelector<HTMLElement>('.compose button')!
  compose.click()
  compose.click()
  await vi.waitFor(() => expect(main.ui.currentCard).toBe(order))
  // Leaves a second order the time to turn up before the calls are counted.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(openOver).toHaveBeenCalledOnce()
  // The first step back comes from leadBack, the second from initMap.
  main.ui.onUiBack()
  expect(main.ui.currentCard).toBe(map)
  main.ui.onUiBack()
  expect(main.ui.currentCard).toBe(opener)
  remove()
  root.remove()
})
