/*
 * Types into a NumberCell with the keypad on the page and with the keyboard, and compares what its
 * owner holds with what the field shows. The quantity signal plays the owner: it supplies the text
 * and takes every onType, so a value the cell falls back to comes round through it. Each test gets
 * its own page with cell and keypad, which leave() takes away again.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setDevice } from '../../../framework/environment'
import { onProblem } from '../../../framework/problems'
import { keyPad, KeyPadView } from '../../../ui'
import { NumberCell } from './NumberCell'

const entered = vi.fn()
const [quantity, setQuantity] = createSignal('23')
let leave: () => void
function show(keepsKeypad = false): void {
  const page = document.createElement('main')
  document.body.append(page)
  const cell = () => <NumberCell label="Quantity" text={quantity()} onType={setQuantity} onEnter={entered} keepsKeypad={keepsKeypad} />
  const stop = render(() => <>{cell()}<KeyPadView /></>, page)
  leave = () => { stop(); page.remove() }
}
beforeEach(() => {
  entered.mockClear()
  setQuantity('23')
  show()
})
afterEach(() => leave())

const field = () => document.querySelector('input')!
const press = async (...keys: string[]) => {
  for (const key of keys) await userEvent.click(document.querySelector(`.keypad [aria-label="${key}"]`)!)
}

it('replaces what stood there with the first key, and follows every key', async () => {
  await userEvent.click(field())
  await press('1')
  expect(quantity()).toBe('1')
  await press('2', 'Enter')
  expect([quantity(), field().value, entered.mock.calls.length, document.querySelector('.keypad')]).toEqual(['12', '12', 1, null])
})

it('goes back to what it held when nothing is typed', async () => {
  await userEvent.click(field())
  // Delete empties the field again. An empty field counts as nothing typed, so Enter brings back
  // 23 without a warning.
  await press('5', 'Delete', 'Enter')
  expect([quantity(), field().value]).toEqual(['23', '23'])
})

it('takes a minus sign for the beginning of another number', async () => {
  await userEvent.click(field())
  await press('Subtract', '5', 'Enter')
  expect(quantity()).toBe('-5')
})

it.each([
  ['ios-phone', 'off', false, true],
  ['android-phone', 'off', false, false],
  ['android-phone', 'off', true, true],
  ['android-phone', 'on', false, true],
])('on an %s with the keypad %s (kept here: %s) the keypad types: %s', async (device, set, keepsKeypad, types) => {
  // The cell from beforeEach goes first, so that field() finds the one shown under the new device
  // and keypad settings.
  leave()
  setDevice(device)
  if (set === 'on') keyPad.enable()
  show(keepsKeypad)
  await userEvent.click(field())
  // Where the keypad types, the input mode 'none' keeps the system's own keyboard from opening as
  // well.
  expect([!!document.querySelector('.keypad'), field().inputMode]).toEqual([types, types ? 'none' : 'decimal'])
  await userEvent.keyboard('7')
  expect(quantity()).toBe('7')
  // Device and keypad setting are shared by all tests here, so both are put back.
  keyPad.disable()
  setDevice(null)
})

it('works out what was begun when the user leaves without Enter', async () => {
  await userEvent.click(field())
  // 40 × 0.9 = 36, worked out on blur because Enter is never pressed.
  await press('4', '0', 'Multiply', '0', 'Point', '9')
  field().blur()
  expect([quantity(), field().value]).toEqual(['36', '36'])
})

// A comma may stand for the decimal point, but "1,000" is refused rather than taken for 1 or 1000.
// With "5-" the quantity is 5 after the first key and returns to 23 with the second.
it.each([['12,75', '12.75', false], ['1,000', '23', true], ['-5', '-5', false], ['5-', '23', true]])(
  'takes "%s" from a keyboard as %s', async (typed, taken, isTold) => {
    const problems = vi.fn()
    onProblem(problems)
    await userEvent.click(field())
    await userEvent.keyboard(typed)
    await userEvent.keyboard('{Enter}')
    expect([quantity(), field().value, problems.mock.calls.length > 0]).toEqual([taken, taken, isTold])
    expect(entered, 'nothing is done with what was refused').toHaveBeenCalledTimes(isTold ? 0 : 1)
  })
