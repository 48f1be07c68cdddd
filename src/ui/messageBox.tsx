import { createSignal, For, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { makeWay } from './beforeMessage'
import { Button } from './controls'
import { ignoreStrayKeys } from './strayKeys'

export type Answer = 'yes' | 'no' | 'ok' | 'cancel'
type Callback = (answer: Answer, text: string | null) => void

interface Message {
  title: string
  text: string
  kind: 'alert' | 'confirm' | 'prompt'
  value: string
  /** A question for a number opens the keyboard of numbers. */
  isNumber?: boolean
  /** Nothing brings back what "Yes" does: it is red, and the question starts on "No". */
  isFinal?: boolean
  answered: Callback
  /** Another message took its place: nobody answers this one any more. */
  replaced: () => void
}

const LONGEST_ANSWER = 100
const [message, setMessage] = createSignal<Message>()
export { message }

function show(next: Message): void {
  makeWay()
  const last = message()
  setMessage(next)
  last?.replaced()
}

/** Closes the message on show. */
export function answerMessage(answer: Answer, typed: string | null): void {
  const answered = message()?.answered
  setMessage(undefined)
  answered?.(answer, typed)
}

const ignore = (): void => {}

/** One box for the whole app: a new message replaces the one that is open, whose callback is never called. */
export function displayMsg(
  title: string,
  msg: string,
  callback: Callback = ignore,
  confirm = false,
  prompt = false,
  value = '',
): void {
  show({
    title, text: msg, kind: confirm ? 'confirm' : prompt ? 'prompt' : 'alert', value, answered: callback,
    replaced: ignore,
  })
}

type Manner = Partial<Pick<Message, 'value' | 'isNumber' | 'isFinal'>>

const ask = (title: string, text: string, kind: Message['kind'], { value = '', ...manner }: Manner = {}) =>
  new Promise<{ answer: Answer; text: string | null }>((resolve) =>
    show({
      title, text, kind, value, ...manner,
      answered: (answer, typed) => resolve({ answer, text: typed }),
      replaced: () => resolve({ answer: kind === 'confirm' ? 'no' : 'cancel', text: null }),
    }),
  )

export const tell = async (title: string, text: string): Promise<void> => void (await ask(title, text, 'alert'))
/** Tells what stands in the user's way. */
export const warn = (text: string): Promise<void> => tell(Lang.trans('Warning'), text)
export const inform = (text: string): Promise<void> => tell(Lang.trans('Info'), text)
export const confirm = async (title: string, text: string): Promise<boolean> =>
  (await ask(title, text, 'confirm')).answer === 'yes'
/** Asks before something that can't be undone. */
export const confirmFinal = async (title: string, text: string): Promise<boolean> =>
  (await ask(title, text, 'confirm', { isFinal: true })).answer === 'yes'
/** The text typed, or null when the user would rather not say. */
export async function askText(title: string, text: string, value = '', isNumber = false): Promise<string | null> {
  const { answer, text: typed } = await ask(title, text, 'prompt', { value, isNumber })
  return answer === 'ok' ? typed : null
}

/**
 * Line breaks and bold are the phrases' own marks; everything else, such as a customer's
 * name, is shown as it was written.
 */
function Words(props: { text: string }): JSX.Element {
  const parts = () => props.text.replace(/<br\s*\/?>/gi, '\n').split(/<b>(.*?)<\/b>/is)
  return <For each={parts()}>{(part, index) => (index() % 2 ? <b>{part}</b> : part)}</For>
}

const buttons: Record<Message['kind'], { answer: Answer; look: 'action' | 'confirm'; label: () => string }[]> = {
  alert: [{ answer: 'ok', look: 'confirm', label: () => 'OK' }],
  confirm: [
    { answer: 'no', look: 'action', label: () => Lang.trans('No') },
    { answer: 'yes', look: 'confirm', label: () => Lang.trans('Yes') },
  ],
  prompt: [
    { answer: 'cancel', look: 'action', label: () => Lang.trans('Cancel') },
    { answer: 'ok', look: 'confirm', label: () => 'OK' },
  ],
}

function Box(props: { message: Message }): JSX.Element {
  let dialog!: HTMLDialogElement
  let input: HTMLInputElement | undefined
  onMount(() => dialog.showModal())
  // Taken off the page while it is open, it would not give the focus back.
  onCleanup(() => dialog.close())

  const answer = (given: Answer): void => answerMessage(given, input?.value ?? null)
  const start = { alert: 'ok', confirm: props.message.isFinal ? 'no' : 'yes', prompt: undefined }[props.message.kind]
  /** Putting a question aside is no answer to it. */
  const dismiss = (): void => answer(props.message.kind === 'alert' ? 'ok' : 'cancel')

  return (
    <dialog ref={dialog} class="messageBox" aria-labelledby="messageTitle" aria-describedby="messageText"
      on:keydown={{ handleEvent: ignoreStrayKeys(props.message.kind === 'prompt'), capture: true }}
      onCancel={(event) => { event.preventDefault(); dismiss() }}>
      <form method="dialog" onSubmit={(event) => { event.preventDefault(); answer('ok') }}>
        <h2 id="messageTitle"><Words text={props.message.title} /></h2>
        <p id="messageText"><Words text={props.message.text} /></p>
        <Show when={props.message.kind === 'prompt'}>
          <input ref={input} aria-labelledby="messageTitle" maxLength={LONGEST_ANSWER} value={props.message.value}
            autofocus inputMode={props.message.isNumber ? 'decimal' : 'text'} />
        </Show>
        <footer>
          <For each={buttons[props.message.kind]}>
            {({ answer: given, look, label }) => (
              <Button look={given === 'yes' && props.message.isFinal
                ? 'final'
                : look} autofocus={given === start} onPress={() => answer(given)}>{label()}</Button>
            )}
          </For>
        </footer>
      </form>
    </dialog>
  )
}

export function MessageBox(): JSX.Element {
  return <Show when={message()} keyed>{(shown) => <Box message={shown} />}</Show>
}
