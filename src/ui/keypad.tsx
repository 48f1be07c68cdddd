import { createEffect, createSignal, For, onCleanup, Show, type JSX } from 'solid-js'
import { createStore } from 'solid-js/store'
import { Portal } from 'solid-js/web'
import { Lang, type Phrase } from '../lang/lang'
import { runAction } from './action'
import { beforeMessage } from './beforeMessage'
import { nothing, press, workedOut, type Calculation } from './calculator'
import { clearOfKeypad } from './keypadRoom'
import { markWhole } from './markWhole'

const rows = [
  ['7', '8', '9', '<-', 'C'],
  ['4', '5', '6', '*', '/'],
  ['1', '2', '3', '=', '+'],
  ['0', '.', '-', 'Enter'],
]
const names: Partial<Record<string, Phrase>> = {
  '<-': 'Delete', C: 'Clear', '*': 'Multiply', '/': 'Divide', '+': 'Add', '-': 'Subtract', '=': 'Equals', '.': 'Point',
  Enter: 'Enter',
}
const signs: Record<string, string> = { '<-': '⌫', '*': '×', '/': '÷', '-': '−' }

interface Shown {
  /** The field that is typed into; none for the calculator. */
  field?: HTMLInputElement
  /** Runs with the entry when Enter is pressed. */
  entered?: (entry: string) => unknown
  /** The keypad closes with Enter, and not only with an empty field's C. */
  hideAfter: boolean
  /** What the calculator began with, when a new entry counts without Enter as well. */
  keptOver?: string
  /** What the calculator's entry is about. */
  about?: HTMLElement
  /** Ends what it hears of its field. */
  listening?: AbortController
}

const [enabled, setEnabled] = createSignal(false)
const [shown, setShown] = createSignal<Shown>()
const [state, setState] = createStore<Calculation>({ ...nothing })
let playKey = (): void => {}

/** Every key writes into the field at once, as typing would. */
function write(entry: string): void {
  const field = shown()?.field
  if (!field) return
  field.value = entry
  // A text that stays the same stays marked.
  field.setSelectionRange(entry.length, entry.length)
  field.dispatchEvent(new Event('input', { bubbles: true }))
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
  const field = shown()?.field
  // What the user marks makes way for the first key, too, as with a real keyboard.
  const isGiven = state.isGiven || (!!field && isMarked(field))
  // In a field "-5" is a number, and not 5 less than what stood there.
  const entry = field && isGiven && key === '-' ? '' : state.entry
  setState(press({ ...state, entry, isGiven }, key))
  write(state.entry)
}

/** Whatever takes the field from the user, it holds what was meant: 36 and not the 0.9 of "40 × 0.9". */
function workOut(): void {
  if (!state.first || !shown()?.field) return
  setState({ ...nothing, entry: workedOut({ ...state }) })
  write(state.entry)
}

function close(): void {
  workOut()
  shown()?.field?.classList.remove('typedInto')
  shown()?.about?.classList.remove('typedAbout')
  shown()?.listening?.abort()
  setShown()
}

/** A new entry that counts without Enter as well. */
function handOver({ entered, keptOver }: Partial<Shown>, entry: string): void {
  if (entered && keptOver !== undefined && entry && entry !== keptOver) runAction(() => entered(entry))
}

function hide(): void {
  const [left, entry] = [shown(), workedOut({ ...state })]
  close()
  if (left) handOver(left, entry)
}

/** A phone may close the page while it is out of sight. Whoever comes back types on. */
function handOverUnseen(): void {
  if (document.hidden && shown()) handOver(shown()!, workedOut({ ...state }))
}

/** Keyboards and screen readers move the focus to the keys that they press. */
function hideWithout({ relatedTarget }: FocusEvent): void {
  if (!(relatedTarget as Element | null)?.closest('.keypad')) hide()
}

/** A field that kept the focus would get no keypad with the next tap on it. */
function leave(): void {
  const field = shown()?.field
  hide()
  field?.blur()
}

/** A sheet sees to its own keypad. */
function stepBack({ key }: KeyboardEvent): void {
  if (key === 'Escape' && shown() && !document.querySelector('dialog:modal')) leave()
}

function enter(): void {
  const { entered, field, hideAfter } = shown()!
  const { entry, first } = state
  // Of "5 × 12" nobody wants the 12: the user sees the result first, and hands it over with the next Enter.
  if (first || (!entered && !field)) return calculate('=')
  if (hideAfter || !entry) close()
  if (entered) runAction(() => entered(entry))
  else {
    // The field's own answer to the Enter key.
    field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    if (!shown()) field?.blur()
  }
}

function touch(key: string): void {
  playKey()
  if (key === 'Enter') return enter()
  if (key === 'C' && !state.entry) return leave()
  calculate(key)
}

interface Typing {
  /** Runs with the entry when Enter is pressed. */
  entered?: (entry: string) => unknown
  hideAfter?: boolean
  /** The decimals of an amount of money. */
  places?: number
}

/** The on-screen keypad, which is a calculator too. */
export const keyPad = {
  isEnabled: enabled,
  enable: (): void => void setEnabled(true),
  disable: (): void => { setEnabled(false); hide() },
  onKey: (play: () => void): void => { playKey = play },
  isShown: (): boolean => !!shown(),
  getCurrentField: (): HTMLInputElement | undefined => shown()?.field,
  getValue: (): string => (shown() ? state.entry : ''),
  hide,

  /**
   * Types into a number field until it loses the focus. Its first digit replaces what stands there; a field that holds
   * nothing starts empty.
   */
  keyPadFocus(field: HTMLInputElement, { entered, hideAfter = true, places }: Typing = {}): void {
    if (shown()?.field === field) return
    hide()
    const entry = isNothing(field.value) ? '' : field.value
    setState({ ...nothing, entry, isGiven: entry !== '', places })
    field.classList.add('typedInto')
    const listening = new AbortController()
    field.addEventListener('input', follow, listening)
    // Before the field's own answer to losing the focus, which reads it.
    field.addEventListener('blur', hideWithout, { signal: listening.signal, capture: true })
    // A tap may take the mark away, but never what it says.
    field.addEventListener('click', () => { if (state.isGiven) markWhole(field) }, listening)
    setShown({ field, entered, hideAfter, listening })
    if (entry) markWhole(field)
    else write('')
  },

  /**
   * The calculator; Enter hands its entry over, or calculates when nobody waits for it. When it is `about` something,
   * that stays in view, and whatever takes the keypad away hands over a new entry, too.
   */
  showCalc(entered?: (entry: string) => unknown, value = '', about?: HTMLElement): void {
    if (shown()) return hide()
    setState({ ...nothing, entry: value, isGiven: value !== '', places: undefined })
    about?.classList.add('typedAbout')
    setShown({ entered, hideAfter: true, keptOver: about && value, about })
  },
}

beforeMessage(hide)

/** After these the keypad may be gone, and the rest of the tap would press what lay beneath it. */
const closing = ['Enter', 'C']
/** The count of a click that a keyboard or a screen reader makes. */
const FROM_NO_POINTER = 0

/**
 * A key acts when it is touched, since waiting for the finger to lift feels slow when typing
 * quantities; closing keys wait.
 */
function Key(props: { name: string }): JSX.Element {
  const phrase = (): Phrase | undefined => names[props.name]
  const spoken = (): string => (phrase() ? Lang.trans(phrase()!) : props.name)
  const waits = (): boolean => closing.includes(props.name)
  return (
    <button type="button" class={`key key${phrase() ?? props.name}`} aria-label={spoken()}
      onPointerDown={(event) => { event.preventDefault(); if (!waits()) touch(props.name) }}
      onClick={({ detail }) => { if (waits() || detail === FROM_NO_POINTER) touch(props.name) }}>
      {signs[props.name] ?? (props.name === 'Enter' ? spoken() : props.name)}
    </button>
  )
}

export function KeyPadView(): JSX.Element {
  // Before the page keeps what is on it.
  document.addEventListener('visibilitychange', handOverUnseen)
  document.addEventListener('keydown', stepBack)
  onCleanup(() => {
    document.removeEventListener('visibilitychange', handOverUnseen)
    document.removeEventListener('keydown', stepBack)
  })
  const makeRoom = (keypad: HTMLElement): void => createEffect(() => {
    if (shown()) onCleanup(clearOfKeypad(shown()!.field ?? shown()!.about, keypad))
  })
  return (
    <Show when={shown()}>
      {(pad) => (
        // Beside an open dialog nothing can be touched, so the keypad goes into it.
        <Portal mount={pad().field?.closest('dialog') ?? document.body}>
          <div ref={makeRoom} class="keypad" role="group" aria-label={Lang.trans('Keypad')}
            data-layer={pad().field?.closest<HTMLElement>('[data-layer]')?.dataset.layer}>
            <Show when={!pad().field}>
              <output id="txtkeypadDisplay">
                <span classList={{ given: state.isGiven }}>{state.entry || '0'}</span>
              </output>
            </Show>
            <For each={rows}>
              {(keys) => <div class="keys"><For each={keys}>{(name) => <Key name={name} />}</For></div>}
            </For>
          </div>
        </Portal>
      )}
    </Show>
  )
}
