/*
 * Tests that a row is brought into sight and kept there while rows grow and the keypad opens,
 * until the user touches the list. The list fills what the number field leaves of the window, and
 * tapping that field brings up the keypad.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { keyPad, KeyPadView, NumberField } from './'
import { keepInView } from './keepInView'
import './styles/index.css'

let dispose = (): void => {}
afterEach(() => { keyPad.disable(); dispose() })

/** Rows that are higher than they are taken for until they are drawn. */
const ROW = 'content-visibility: auto; contain-intrinsic-height: 40px'

/** A list below a number field, as wide as the keypad. */
function showList(): { list: HTMLElement; rows: HTMLElement[] } {
  let list!: HTMLDivElement
  const View = () => (
    <div style="position: fixed; inset: 0; display: flex; flex-direction: column">
      <NumberField label="Quantity" value="1" onInput={() => {}} />
      <div ref={list} style="flex: 1; min-height: 0; overflow: auto">
        <ul style="margin: 0">{Array.from({ length: 40 }, () => <li style={ROW}><div style="height: 75px" /></li>)}</ul>
      </div>
    </div>
  )
  dispose = render(() => <><View /><KeyPadView /></>, document.body)
  // Forty rows count for 40 pixels each, 1600 in all, until they are drawn with 75, so the end of
  // the list moves away while it is being scrolled to.
  return { list, rows: [...list.querySelectorAll('li')] }
}

const bottomOf = (element: Element): number => element.getBoundingClientRect().bottom
const keypadTop = (): number => document.querySelector('.keypad')!.getBoundingClientRect().top

it('the row shown last stays in view whole, also above a keypad that opens', async () => {
  const { list, rows } = showList()
  keepInView(rows[39])
  // The last row can't go higher than the end of the list, so a difference of 0 means that it is
  // shown whole.
  await expect.poll(() => Math.round(bottomOf(list) - bottomOf(rows[39]))).toBe(0)
  keyPad.enable()
  await page.getByLabelText('Quantity').click()
  await expect.poll(() => bottomOf(rows[39]) <= keypadTop()).toBe(true)
  expect(keypadTop() - bottomOf(rows[39]), 'right above it').toBeLessThan(20)
})

it('whoever scrolls on is left alone', async () => {
  const { list, rows } = showList()
  keepInView(rows[39])
  // The click brings the `pointerdown` that ends the following; setting `scrollTop` alone
  // wouldn't.
  await userEvent.click(list)
  list.scrollTop = 0
  keyPad.enable()
  await page.getByLabelText('Quantity').click()
  // Nothing is expected to happen, so there is nothing to poll for: a late scroll gets its time to
  // show.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(list.scrollTop).toBe(0)
})

it('a row that is wholly in sight stays where it is; one that the keypad covers does not', async () => {
  const { list, rows } = showList()
  keepInView(rows[4])
  expect(list.scrollTop).toBe(0)
  keyPad.enable()
  await page.getByLabelText('Quantity').click()
  await expect.poll(() => keypadTop()).toBeGreaterThan(0)
  const covered = rows.find((row) => bottomOf(row) > keypadTop())!
  const place = list.scrollTop
  keepInView(covered.previousElementSibling!.previousElementSibling)
  expect(list.scrollTop).toBe(place)
  // No polling here: the first scroll happens within the call.
  keepInView(covered)
  expect(bottomOf(covered)).toBeLessThan(keypadTop())
})
