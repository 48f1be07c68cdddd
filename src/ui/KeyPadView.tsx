import { createEffect, createSignal, For, onCleanup, Show, type JSX } from 'solid-js'
import { Portal } from 'solid-js/web'
import { Lang, type Phrase } from '../lang/lang'
import { topLayer, typeOnAfterwards } from './interruptions'
import { endWithTaps, FROM_NO_POINTER, handOverUnseen, keyPad, shown, state, touch } from './keypad'
import { clearOfKeypad } from './keypadRoom'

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

/** After these the keypad may be gone, and the rest of the tap would press what lay beneath it. */
const closing = ['Enter', 'C']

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
  const listening = new AbortController()
  onCleanup(() => listening.abort())
  typeOnAfterwards(listening.signal)
  endWithTaps(listening.signal)
  // Before the page keeps what is on it.
  document.addEventListener('visibilitychange', handOverUnseen, listening)
  document.addEventListener('keydown', ({ key }) => {
    // A sheet sees to its own keypad.
    if (key === 'Escape' && !topLayer()) keyPad.stepBack()
  }, listening)
  /** A phone may be turned, and grows again once its own keyboard has gone. */
  const [height, setHeight] = createSignal(innerHeight)
  addEventListener('resize', () => setHeight(innerHeight), listening)
  const makeRoom = (keypad: HTMLElement): void => createEffect(() => {
    if (height() && shown()) onCleanup(clearOfKeypad(shown()!.field ?? shown()!.about, keypad))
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
