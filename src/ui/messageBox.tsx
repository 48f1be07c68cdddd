import { createSignal, For, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { makeWay } from './beforeMessage'
import { Button } from './buttons'
import { comeBetween } from './rowPlaces'
import { ignoreStrayKeys } from './strayKeys'
import { isBeside } from './tapBeside'

export type Answer = 'yes' | 'no' | 'ok' | 'cancel'

/** What "Yes" does: what is final deletes or settles something for good. It is red, and the question starts on "No". */
type Yes = 'harmless' | 'final'

interface Message {
  title: string
  text: string
  kind: 'alert' | 'confirm' | 'prompt'
  value?: string
  /** A question for a number opens the keyboard of numbers. */
  isNumber?: boolean
  /** Hears of the text while it is typed. */
  onInput?: (text: string) => void
  yes?: Yes
  /** It comes from somebody else, and not from what the user does. */
  isUnbidden?: boolean
  answered: (answer: Answer, typed: string | null) => void
}

const LONGEST_ANSWER = 100
const [message, setMessage] = createSignal<Message>()
export { message }

/** Closes the message on show. */
export function answerMessage(answer: Answer, typed: string | null): void {
  const answered = message()?.answered
  setMessage(undefined)
  answered?.(answer, typed)
}

/** One box for the whole app: a new message replaces the one that is open, which counts as put aside. */
const show = (next: Omit<Message, 'answered'>) =>
  new Promise<{ answer: Answer; typed: string | null }>((resolve) => {
    makeWay()
    const last = message()
    setMessage({ ...next, answered: (answer, typed) => resolve({ answer, typed }) })
    last?.answered('cancel', null)
  })

export async function tell(title: string, text: string): Promise<void> {
  await show({ title, text, kind: 'alert' })
}
/** Tells what stands in the user's way. */
export const warn = (text: string): Promise<void> => tell(Lang.trans('Warning'), text)
export const inform = (text: string): Promise<void> => tell(Lang.trans('Info'), text)

/**
 * Nothing when the user puts the question aside, which is no answer and changes nothing. iPhones have no key for it: a
 * tap beside the question does it.
 */
export async function askYesNo(yes: Yes, title: string, text: string): Promise<'yes' | 'no' | undefined> {
  const { answer } = await show({ title, text, kind: 'confirm', yes })
  return answer === 'yes' || answer === 'no' ? answer : undefined
}
/** For a question to which "No" changes nothing either. */
export const confirm = async (yes: Yes, title: string, text: string): Promise<boolean> =>
  (await askYesNo(yes, title, text)) === 'yes'
/**
 * For a question of somebody else. A finger that is on its way elsewhere doesn't answer it; whoever is asked about what
 * they do themselves may answer at once.
 */
export const confirmUnbidden = async (title: string, text: string): Promise<boolean> =>
  (await show({ title, text, kind: 'confirm', yes: 'harmless', isUnbidden: true })).answer === 'yes'
/** The text typed, or null when the user would rather not say. */
export async function askText(
  title: string, text: string, value = '', how: Pick<Message, 'isNumber' | 'onInput'> = {},
): Promise<string | null> {
  const { answer, typed } = await show({ title, text, kind: 'prompt', value, ...how })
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
  onMount(() => {
    dialog.showModal()
    if (props.message.isUnbidden) comeBetween(dialog)
  })
  // Taken off the page while it is open, it would not give the focus back.
  onCleanup(() => dialog.close())

  const answer = (given: Answer): void => answerMessage(given, input?.value ?? null)
  const isFinal = props.message.yes === 'final'
  const start = { alert: 'ok', confirm: isFinal ? 'no' : 'yes', prompt: undefined }[props.message.kind]

  return (
    <dialog ref={dialog} class="messageBox" aria-labelledby="messageTitle" aria-describedby="messageText"
      on:keydown={{ handleEvent: ignoreStrayKeys(props.message.kind === 'prompt'), capture: true }}
      onCancel={(event) => { event.preventDefault(); answer('cancel') }}
      onClick={(event) => { if (props.message.kind === 'confirm' && isBeside(event, dialog)) answer('cancel') }}>
      <form method="dialog" onSubmit={(event) => { event.preventDefault(); answer('ok') }}>
        <h2 id="messageTitle"><Words text={props.message.title} /></h2>
        <p id="messageText"><Words text={props.message.text} /></p>
        <Show when={props.message.kind === 'prompt'}>
          <input ref={input} aria-labelledby="messageTitle" maxLength={LONGEST_ANSWER} value={props.message.value}
            autofocus inputMode={props.message.isNumber ? 'decimal' : 'text'}
            onInput={({ currentTarget }) => props.message.onInput?.(currentTarget.value)} />
        </Show>
        <footer>
          <For each={buttons[props.message.kind]}>
            {({ answer: given, look, label }) => (
              <Button look={given === 'yes' && isFinal ? 'final' : look} autofocus={given === start}
                onPress={() => answer(given)}>{label()}</Button>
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
