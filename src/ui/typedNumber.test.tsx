/*
 * Types into the three number fields, through the app's keypad or through a keyboard, and compares
 * what the field shows with what its owner hears. `tapField` mounts a field with the keypad beside
 * it and clicks it, `type` then sends key by key, and `value` is the signal that `onInput` writes
 * and the field reads back. The field changes at once, while `value` may follow later; hence the
 * polling.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { AmountField, ChangeField, keyPad, KeyPadView, NumberField } from './'
import { hearScanners } from './scans'
import './styles/index.css'

// As in the app: what is typed is told once it is known to be no scanner's.
hearScanners(() => undefined)

const kinds = { NumberField, AmountField, ChangeField }
const [value, setValue] = createSignal('')
let dispose = (): void => {}
afterEach(() => { dispose(); keyPad.disable() })

/**
 * Enables the keypad before the click, because the field asks `hasKeypad` when it gets the focus.
 * Mounting twice in one test needs `dispose()` in between: the query takes the first input of the
 * document.
 */
async function tapField(kind: keyof typeof kinds, before: string, hasKeypad: boolean): Promise<HTMLInputElement> {
  setValue(before)
  if (hasKeypad) keyPad.enable()
  const Field = kinds[kind]
  dispose = render(() => <><Field label="Amount" value={value()} onInput={setValue} /><KeyPadView /></>, document.body)
  const field = document.querySelector('input')!
  await userEvent.click(field)
  return field
}

const names: Record<string, string> = { '.': 'Point', '/': 'Divide', '-': 'Subtract', '=': 'Equals' }
/** No faster than people do, also where the browser's driver hands a key over late. */
async function type(keys: string, hasKeypad: boolean): Promise<void> {
  for (const key of keys) {
    if (hasKeypad) await userEvent.click(document.querySelector(`.keypad [aria-label="${names[key] ?? key}"]`)!)
    else {
      await userEvent.keyboard(key)
      await new Promise((resolve) => { setTimeout(resolve, 50) })
    }
  }
}

const keyboards = [['the keypad', true], ['a keyboard', false]] as const
const each = (Object.keys(kinds) as (keyof typeof kinds)[])
  .flatMap((kind) => keyboards.map(([by, hasKeypad]) => [kind, by, hasKeypad] as const))

it.each(each)('%s: the first key of %s replaces what stands there', async (kind, _, hasKeypad) => {
  const field = await tapField(kind, '120.86', hasKeypad)
  // Safari puts its cursor there when the finger lifts.
  field.setSelectionRange(3, 3)
  await new Promise(requestAnimationFrame)
  await type('100', hasKeypad)
  expect(field.value).toBe('100')
  await expect.poll(value).toBe('100')
})

// The first 5 replaces the 5 that stands there and leaves the text as it was; the second must
// still be added to it.
it.each(keyboards)('the same digit as before can be typed twice with %s', async (_, hasKeypad) => {
  await tapField('NumberField', '5', hasKeypad)
  await type('55', hasKeypad)
  await expect.poll(value).toBe('55')
})

it('Escape takes the keypad away, and not what was typed', async () => {
  await tapField('NumberField', '5', true)
  await type('12', true)
  await userEvent.keyboard('{Escape}')
  expect([keyPad.isShown(), value()]).toEqual([false, '12'])
})

it('whoever puts the cursor into a number goes on there', async () => {
  const field = await tapField('NumberField', '120.86', false)
  await userEvent.click(field)
  field.setSelectionRange(3, 3)
  await new Promise(requestAnimationFrame)
  await type('5', false)
  await expect.poll(value).toBe('1205.86')
})

// Typed key by key, the third decimal of an amount is refused: after 12.34 the 5 is dropped, where
// rounding would give 12.35.
it.each([
  ['NumberField', '12.345', '12.345'],
  ['AmountField', '12.345', '12.34'],
  ['AmountField', '1,234.567', '1,234.56'],
  ['ChangeField', '-12.345', '-12.34'],
] as const)('%s: of %s, %s is taken from a keyboard', async (kind, typed, taken) => {
  const field = await tapField(kind, '', false)
  await type(typed, false)
  expect(field.value).toBe(taken)
  await expect.poll(value).toBe(taken)
})

it('an amount is rounded where the user sees it, pasted or worked out', async () => {
  const field = await tapField('AmountField', '', false)
  // Six characters at once pass `beforeinput`, which refuses single ones, and the `input` listener
  // then rounds 12.345 to 12.35.
  await userEvent.fill(field, '12.345')
  expect(value()).toBe('12.35')
  dispose()
  await tapField('AmountField', '120.86', true)
  await type('20/3=', true)
  expect(value()).toBe('6.67')
})
