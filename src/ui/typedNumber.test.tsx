import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { AmountField, ChangeField, keyPad, KeyPadView, NumberField } from './'
import './styles/index.css'

const kinds = { NumberField, AmountField, ChangeField }
const [value, setValue] = createSignal('')
let dispose = (): void => {}
afterEach(() => { dispose(); keyPad.disable() })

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
async function type(keys: string, hasKeypad: boolean): Promise<void> {
  if (!hasKeypad) return userEvent.keyboard(keys)
  for (const key of keys) await userEvent.click(document.querySelector(`.keypad [aria-label="${names[key] ?? key}"]`)!)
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
  expect([field.value, value()]).toEqual(['100', '100'])
})

it.each(keyboards)('the same digit as before can be typed twice with %s', async (_, hasKeypad) => {
  await tapField('NumberField', '5', hasKeypad)
  await type('55', hasKeypad)
  expect(value()).toBe('55')
})

it('whoever puts the cursor into a number goes on there', async () => {
  const field = await tapField('NumberField', '120.86', false)
  await userEvent.click(field)
  field.setSelectionRange(3, 3)
  await new Promise(requestAnimationFrame)
  await type('5', false)
  expect(value()).toBe('1205.86')
})

it.each([
  ['NumberField', '12.345', '12.345'],
  ['AmountField', '12.345', '12.34'],
  ['AmountField', '1,234.567', '1,234.56'],
  ['ChangeField', '-12.345', '-12.34'],
] as const)('%s: of %s, %s is taken from a keyboard', async (kind, typed, taken) => {
  const field = await tapField(kind, '', false)
  await type(typed, false)
  expect([field.value, value()]).toEqual([taken, taken])
})

it('an amount is rounded where the user sees it, pasted or worked out', async () => {
  const field = await tapField('AmountField', '', false)
  await userEvent.fill(field, '12.345')
  expect(value()).toBe('12.35')
  dispose()
  await tapField('AmountField', '120.86', true)
  await type('20/3=', true)
  expect(value()).toBe('6.67')
})
