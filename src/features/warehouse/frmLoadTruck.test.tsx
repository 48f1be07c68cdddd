import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { loadLanguage } from '../../lang/lang'
import '../../ui/styles/index.css'
import { frmLoadTruck } from './frmLoadTruck'

let dispose = (): void => {}
afterEach(() => {
  dispose()
  localStorage.removeItem('lang')
})

it.each(['English', 'Français', 'Español', 'Pусский'])('days and truck to search for are whole on every tablet: %s', async (language) => {
  localStorage.setItem('lang', language)
  await loadLanguage('Rovo')
  const { view } = frmLoadTruck()
  dispose = render(() => <div style="position: fixed; inset: 0; display: flex">{view()}</div>, document.body)
  const all = document.querySelector('.truckSearch .rows')!
  const [day, , truck] = all.querySelectorAll('.field')
  document.querySelector('.truckSearch option')!.textContent = 'The long truck with the cooler, and its trailer'
  const cut: number[] = []
  for (let width = 600; width <= 1100; width += 20) {
    await page.viewport(width, 800)
    if (all.scrollWidth > all.clientWidth || truck.clientWidth < day.clientWidth) cut.push(width)
  }
  expect(cut).toEqual([])
})
