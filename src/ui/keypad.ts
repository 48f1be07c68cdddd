import { createSignal } from 'solid-js'
import { createStore } from 'solid-js/store'
import { runAction } from './action'
import { nothing, press, workedOut, type Calculation } from './calculator'
import { topLayer } from './interruptions'
import { markWhole } from './markWhole'

interface Shown {
  /** The field that is typed into; none for the calculator. */
  field?: HTMLInputElement
  /** Takes the entry. The plain calculator works for nobody. */
  entered?: (entry: string) => unknown
  /** What the calculator began with: anything else counts without Enter as well. */
  before?: string
  /** What the calculator's entry is about. */
  about?: HTMLElement
  /** Ends what it hears of its field. */
  listening?: AbortController
}

const [enabled, setEnabled] = createSignal(false)
const [shown, setShown] = createSignal<Shown>()
const [state, setState] = createStore<Calculation>({ ...nothing })
export { shown, state }

/** The field of the keypad on show, until it is left. */
let typedInto: HTMLInputElement | undefined
let playKey = (): void => {}

/** Every key writes into the field at once, as typing would. */
function write(entry: string): void {
  if (!typedInto) return
  typedInto.value = entry
  // A text that stays the same stays marked.
  typedInto.setSelectionRange(entry.length, entry.length)
  typedInto.dispatchEvent(new Event('input', { bubbles: true }))
}

const isNothing = (text: string): boolean => Number(text) === 0

/** What is typed on a real keyboard counts too. */
function follow({ currentTarget }: Event): void {
  const { value } = currentTarget as HTMLInputElement
  if (value !== state.entry || state.isGiven) setState({ ...nothing, entry: value })
}

const isMarked = ({ value, selectionStart, selectionEnd }: HTMLInputElement): boolean =>
  value !== '' && selectionStart === 0 && selectionEnd === value.length

function calculate(key: string): void {
  // What the user marks makes way for the first key, too, as with a real keyboard.
  const isGiven = state.isGiven || (!!typedInto && isMarked(typedInto))
  // In a field "-5" is a number, and not 5 less than what stood there.
  const entry = typedInto && isGiven && key === '-' ? '' : state.entry
  setState(press({ ...state, entry, isGiven }, key))
  write(state.entry)
}

/** Whatever takes the field from the user, it holds what was meant: 36 and not the 0.9 of "40 × 0.9". */
function workOut(): void {
  if (!state.first || !typedInto) return
  setState(press({ ...state }, '='))
  write(state.entry)
}

/** What it was opened for is done with it; it may stay on show until a tap has arrived. */
function release(): void {
  typedInto?.classList.remove('typedInto')
  typedInto = undefined
  shown()?.about?.classList.remove('typedAbout')
  shown()?.listening?.abort()
}

function close(): void {
  release()
  setShown()
}

/** Without Enter a new entry counts as well, as it does in a field. */
function handOver({ entered, before }: Shown, entry: string): void {
  if (entered && before !== undefined && entry && entry !== before) runAction(() => entered(entry))
}

/** Whatever was typed counts, for whom the keypad was opened. */
function hide(): void {
  workOut()
  const [left, field, entry] = [shown(), typedInto, workedOut({ ...state })]
  close()
  // A field that kept the focus would get no keypad with the next tap on it.
  field?.blur()
  if (left) handOver(left, entry)
}

/** A phone may close the page while it is out of sight. Whoever comes back types on. */
export function handOverUnseen(): void {
  if (document.hidden && shown()?.about) handOver(shown()!, workedOut({ ...state }))
}

/** Whose keypad a tap beside it ends. Until the tap has arrived nothing moves under the finger. */
let ending: Shown | undefined

/** Keyboards and screen readers move the focus to the keys that they press. */
function loseFocus({ relatedTarget }: FocusEvent): void {
  if ((relatedTarget as Element | null)?.closest('.keypad')) return
  workOut()
  if (ending && ending === shown()) release()
  else close()
}

function enter(): void {
  const { entered, field, before } = shown()!
  const { entry, first } = state
  // Of "5 × 12" nobody wants the 12: the user sees the result first, and hands it over with the next Enter.
  if (first || (!entered && !field)) return calculate('=')
  close()
  // Whoever has typed nothing where nothing was has entered nothing, and no 0.
  if (before === '' && !entry) return
  if (entered) return runAction(() => entered(entry))
  // The field's own answer to the Enter key.
  field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  if (!shown()) field?.blur()
}

export function touch(key: string): void {
  playKey()
  // After another app some phones give no focus back.
  if (!document.activeElement?.closest('.keypad')) typedInto?.focus({ preventScroll: true })
  if (key === 'Enter') return enter()
  if (key === 'C' && !state.entry) return hide()
  calculate(key)
}

/** By a message that came in between, say. */
function isCovered(): boolean {
  const layer = topLayer()
  return !!layer && !layer.querySelector('.keypad')
}

/** The plain calculator works for nobody: no tap ends it. */
function isBeside(target: EventTarget | null): boolean {
  const { field, entered } = shown() ?? {}
  return !!(field ?? entered) && target !== field && !(target as Element).closest('.keypad') && !isCovered()
}

/** What the tap of this moment has ended. */
let ended: Shown | undefined
/** In milliseconds: by then a touch has become a click, if there is anything to press. */
const CLICK = 350
/** The count of a click that a keyboard or a screen reader makes. */
export const FROM_NO_POINTER = 0

function endByTap(): void {
  const pad = ending
  ending = undefined
  // Some buttons leave the focus in the field, for the user to type on.
  if (!pad || pad !== shown() || (typedInto && typedInto === document.activeElement)) return
  ended = pad
  setTimeout(() => { ended = undefined })
  hide()
}

/**
 * A tap beside the keypad ends it, before whatever was tapped does what it is meant for. A finger that scrolls taps
 * nothing.
 */
export function endWithTaps(signal: AbortSignal): void {
  const options = { capture: true, signal }
  document.addEventListener('pointerdown', ({ target, defaultPrevented }) => {
    ending = !defaultPrevented && isBeside(target) ? shown() : undefined
    if (ending) workOut()
  }, options)
  document.addEventListener('pointercancel', () => { ending = undefined }, options)
  document.addEventListener('pointerup', ({ pointerType }) => {
    const pad = ending
    // In Safari a touch beside all buttons is no click; and a mouse may have been drawn elsewhere.
    if (pad) setTimeout(() => { if (pad === ending && (pointerType === 'touch' || !typedInto)) endByTap() }, CLICK)
  }, options)
  document.addEventListener('click', ({ target, detail }) => {
    if (detail === FROM_NO_POINTER && isBeside(target)) ending = shown()
    endByTap()
  }, options)
}

interface Typing {
  /** Runs with the entry when Enter is pressed. */
  entered?: (entry: string) => unknown
  /** The decimals of an amount of money. */
  places?: number
}

/** The on-screen keypad, which is a calculator too. It belongs to what it was opened for, and ends with it. */
export const keyPad = {
  isEnabled: enabled,
  enable: (): void => void setEnabled(true),
  disable: (): void => { setEnabled(false); hide() },
  onKey: (play: () => void): void => { playKey = play },
  isShown: (): boolean => !!shown(),
  getCurrentField: (): HTMLInputElement | undefined => typedInto,
  getValue: (): string => (shown() ? state.entry : ''),
  hide,

  /** False where there is none to take away, or where it lies beneath something else. */
  stepBack(): boolean {
    if (!shown() || isCovered()) return false
    hide()
    return true
  },

  /** For a field that goes from the page. What is typed there is nobody's any more. */
  forget: (field: HTMLInputElement): void => { if (shown()?.field === field) close() },

  /**
   * Types into a number field until it loses the focus. Its first digit replaces what stands there; a field that holds
   * nothing starts empty.
   */
  keyPadFocus(field: HTMLInputElement, { entered, places }: Typing = {}): void {
    if (typedInto === field) return
    hide()
    const entry = isNothing(field.value) ? '' : field.value
    setState({ ...nothing, entry, isGiven: entry !== '', places })
    field.classList.add('typedInto')
    const listening = new AbortController()
    field.addEventListener('input', follow, listening)
    // Before the field's own answer to losing the focus, which reads it.
    field.addEventListener('blur', loseFocus, { signal: listening.signal, capture: true })
    // A tap may take the mark away, but never what it says.
    field.addEventListener('click', () => { if (state.isGiven) markWhole(field) }, listening)
    typedInto = field
    setShown({ field, entered, listening })
    if (entry) markWhole(field)
    else write('')
  },

  /**
   * The calculator; Enter hands its entry over, or calculates when nobody waits for it. What it is `about` stays in
   * view. A second tap on what opened it closes it.
   */
  showCalc(entered?: (entry: string) => unknown, value = '', about?: HTMLElement): void {
    const last = shown() ?? ended
    hide()
    if (last && !last.field && !last.entered === !entered && last.about === about) return
    setState({ ...nothing, entry: value, isGiven: value !== '', places: undefined })
    about?.classList.add('typedAbout')
    setShown({ entered, before: value, about })
  },
}
