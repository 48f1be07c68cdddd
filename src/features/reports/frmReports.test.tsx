/*
 * Draws the report list in a DOM for one kind of user after another and compares the names shown.
 * Each row gives an edition, a device and the settings to switch on. All three must be set before
 * drawing, since the list asks its conditions then, and they are reset after each row.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { clearSettings, rememberSetting } from '../../database/settings'
import { setDevice, setEdition } from '../../framework/environment'
import { frmReports } from './frmReports'

afterEach(() => {
  clearSettings()
  setEdition(1)
  setDevice('ios-phone')
})

const [ORDERS, MERCHANDISING, AUDIT, DELIVERY] = [1, 2, 3, 7]
/**
 * Auditors have both settings too and still get neither stock nor invoices: the edition overrules
 * them.
 */
const van = ['CreateInvoices', 'KeepInventory']
it.each([
  ['whoever sells from a van', ORDERS, 'ios-phone', van, [
    'Inventory Control', 'Products on Sale', 'Sales Summary', 'Sales by Customer - Invoices', 'Sales by Customer - Orders', 'Saved Reports',
    'eNorva Reports',
  ]],
  ['whoever takes orders', ORDERS, 'android-tablet', [], ['Products on Sale', 'Sales Summary', 'Sales by Customer - Orders', 'eNorva Reports']],
  ['merchandisers', MERCHANDISING, 'android-phone', [], ['Call Sync History', 'Sales Summary', 'eNorva Reports']],
  ['auditors', AUDIT, 'ios-tablet', van, ['Call Sync History', 'Saved Reports', 'eNorva Reports']],
  ['drivers', DELIVERY, 'desktop', van, ['Inventory Control', 'Sales Summary', 'Sales by Customer - Invoices', 'eNorva Reports']],
])('%s have their own reports', (_, edition, device, settings, expected) => {
  setEdition(edition)
  setDevice(device)
  for (const name of settings) rememberSetting(name, 'true')
  const place = document.body.appendChild(document.createElement('div'))
  const dispose = render(() => frmReports().view(), place)
  // The comparison covers the order of the entries as well as their presence.
  expect([...place.querySelectorAll('.reportEntry b')].map((name) => name.textContent)).toEqual(expected)
  dispose()
})
