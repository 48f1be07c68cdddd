/*
 * Measures the truck screens' layout in a browser: the summary's search row at tablet widths in
 * several languages, and the invoice list at phone widths. Both tests leave their rendering's
 * disposer in a shared variable, so the clean-up removes the screen even after a failed
 * expectation.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { iZOR } from '../../database/iZOR'
import { ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import { document as reply, useDevice, useOffice } from '../../testing/office'
import '../../ui/styles/index.css'
import { frmLoadTruck } from './frmLoadTruck'

/**
 * Does nothing at first, so the clean-up can call it even if a test fails before it renders.
 */
let dispose = (): void => {}
afterEach(() => {
  dispose()
  vi.unstubAllGlobals()
  localStorage.removeItem('lang')
})

it.each(['English', 'Français', 'Español', 'Pусский'])('days and truck to search for are whole on every tablet: %s', async (language) => {
  localStorage.setItem('lang', language)
  await loadLanguage('Rovo')
  const { view } = frmLoadTruck()
  dispose = render(() => <div style="position: fixed; inset: 0; display: flex">{view()}</div>, document.body)
  const all = document.querySelector('.truckSearch .rows')!
  const [day, , truck] = all.querySelectorAll('.field')
  // A select takes its natural width from its longest option, so this name puts the row under
  // strain.
  document.querySelector('.truckSearch option')!.textContent = 'The long truck with the cooler, and its trailer'
  const cut: number[] = []
  // Widths that fail are collected instead of stopping at the first, so a failure shows the whole
  // range that is cut.
  for (let width = 600; width <= 1100; width += 20) {
    await page.viewport(width, 800)
    if (all.scrollWidth > all.clientWidth || truck.clientWidth < day.clientWidth) cut.push(width)
  }
  expect(cut).toEqual([])
})

it('where an invoice stands is read whole on a phone', async () => {
  await useDevice()
  await loadLanguage('Rovo')
  Object.assign(iZOR, { LoggedIn: () => true })
  useOffice(() => reply('General', [
    { cInvoiceId: 20401, cAccountId: 134861, accountName: 'Restaurant Traube', shipToAddress: 'Brunnengasse 40', statusName: 'Ready', location: 'DOCK-NORTH-12 LEFT' },
  ]))
  frmLoadTruck()
  // The call above puts this card on ZORRovo; what it returns is the summary.
  const { view, onShow } = ZORRovo.LoadTruck!
  dispose = render(() => <div style="position: fixed; inset: 0; display: flex">{view()}</div>, document.body)
  await onShow!()
  const edges = (element: Element): DOMRect => element.getBoundingClientRect()
  for (const width of [360, 390]) {
    await page.viewport(width, 640)
    const { left, right } = edges(document.querySelector('#truckInvoices')!)
    for (const cell of document.querySelectorAll('#truckInvoices .columns > *')) {
      expect(edges(cell).left, `${cell.textContent}`).toBeGreaterThanOrEqual(left)
      expect(edges(cell).right, `${cell.textContent}`).toBeLessThanOrEqual(right)
    }
  }
})
