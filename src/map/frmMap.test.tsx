/*
 * Checks that the map shows customer data as plain text and that its screen refuses to open
 * without a connection. The first test renders `MapCanvas` on a model and clicks through marker
 * and info window; the second goes through `frmMap`.
 */
import { render } from 'solid-js/web'
import { expect, it, vi } from 'vitest'
import { iZOR } from '../database/iZOR'
import type { Contact } from '../database/models'
import { frmMap } from './frmMap'
import { MapCanvas } from './MapCanvas'
import { createMap } from './mapModel'

/**
 * Name and address both carry the class `injected`, so one query at the end tells whether either
 * of them became an element.
 */
const name = '<img src="x" class="injected"> & Co'

it('shows names and addresses as they were written, on markers and in their info window', async () => {
  const customer: Contact = {
    cContactId: 1, cAccountId: 7, name, address: '<b class="injected">Main St</b>', city: 'Zug', state: 'ZG', latitude: -33.4, longitude: -70.6,
    phone: '', fax: '', lastVisit: '', prevVisit: '', tax1Exempt: 0, tax2Exempt: 0, custom: [],
  }
  const model = createMap()
  const root = document.body.appendChild(document.createElement('div'))
  // The fixed width and height matter, as Leaflet takes the size of its map from the container.
  const remove = render(() => <div style="display:flex;width:600px;height:500px"><MapCanvas model={model} compose={vi.fn()} /></div>, root)
  await model.mapCustomers([customer])
  const pin = root.querySelector<HTMLElement>('.pin')!
  expect(pin.textContent).toBe('1')
  pin.click()
  // The window's text may come some time after the click, hence the wait.
  await vi.waitFor(() => expect(root.querySelector('.leaflet-popup')?.textContent).toContain(`[7] ${name}`))
  expect(root.querySelector('.leaflet-popup')!.textContent).toContain('<b class="injected">Main St</b>')
  expect(root.querySelector('.injected')).toBeNull()
  root.querySelector<HTMLElement>('.leaflet-popup-close-button')!.click()
  // Closing the window must also clear the pressed marker in the model, not just remove the popup
  // from the page.
  expect(model.map.pressed).toBeUndefined()
  remove()
  root.remove()
})

it('stays closed without a network until its tiles have been seen', async () => {
  Object.assign(iZOR, { checkConnection: async () => false })
  // The promise itself must reject, so that no screen comes out of it.
  await expect(frmMap()).rejects.toThrow('gen_msg_36')
})
