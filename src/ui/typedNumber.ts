import { createRenderEffect, onCleanup } from 'solid-js'
import { decimalsIn, readNumber } from '../framework/utilities'
import { roundMoney } from '../framework/values'
import { keyPad } from './keypad'
import { markWhole } from './markWhole'

interface NumberTyping {
  /** Whether the app's own keypad types, and not the keyboard of the phone: as the user has set it. */
  hasKeypad?: () => boolean
  /** The phone's keyboard; its number keys may lack the minus sign. */
  keyboard?: 'decimal' | 'tel' | 'text'
  /** The decimals that an amount of money has. */
  places?: number
  /** What the keypad's Enter does; without it, the same as a keyboard's. */
  entered?: () => unknown
}

/** Refuses a typed decimal too many; what was pasted is rounded, where the user sees it. */
function keepPlaces(field: HTMLInputElement, places: number): void {
  const isTooFine = (text: string): boolean => decimalsIn(text) > places
  field.addEventListener('beforeinput', (event) => {
    const { value, selectionStart, selectionEnd } = field
    const next = value.slice(0, selectionStart!) + event.data + value.slice(selectionEnd!)
    if (event.data?.length === 1 && isTooFine(next)) event.preventDefault()
  })
  field.addEventListener('input', (event) => {
    // The keypad's own event is another one: what it multiplies with may be finer.
    if (event instanceof InputEvent && isTooFine(field.value)) {
      field.value = String(roundMoney(readNumber(field.value), places))
    }
  })
}

/** What was typed stays where it was typed; what comes next is about something else. */
export function endTyping(): void {
  keyPad.hide()
  const { activeElement } = document
  if (activeElement instanceof HTMLElement && activeElement.matches('[data-number]')) activeElement.blur()
}

/** For the `ref` of a field that takes a number: its keyboard, and that the first key replaces what stands there. */
export const typesNumber = (
  { hasKeypad = keyPad.isEnabled, keyboard = 'decimal', places, entered }: NumberTyping = {},
) => (field: HTMLInputElement): void => {
  field.dataset.number = ''
  createRenderEffect(() => { field.inputMode = hasKeypad() ? 'none' : keyboard })
  field.addEventListener('focus', () => {
    if (hasKeypad()) keyPad.keyPadFocus(field, { entered, places })
    else markWhole(field)
  })
  onCleanup(() => keyPad.forget(field))
  // Where Enter has left the focus in the field, a tap brings the keypad back.
  field.addEventListener('click', () => { if (hasKeypad()) keyPad.keyPadFocus(field, { entered, places }) })
  if (places !== undefined) keepPlaces(field, places)
}
