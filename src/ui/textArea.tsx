import type { JSX } from 'solid-js'
import { runAction } from './action'

interface TextAreaProps {
  id?: string
  label: string
  value: string
  maxLength?: number
  autofocus?: boolean
  disabled?: boolean
  /** With every key. */
  onInput: (value: string) => unknown
}

const IN_A_ROW = 40
/** For browsers that don't fit a field to its text, such as Safari before 26.2. */
const rowsOf = (text: string): number =>
  text.split('\n').reduce((rows, { length }) => rows + Math.ceil((length || 1) / IN_A_ROW), 0)

/** A longer text, with all the room that its pop-up has. */
export const TextArea = (props: TextAreaProps): JSX.Element => (
  <textarea id={props.id} class="textArea" aria-label={props.label} placeholder={props.label}
    rows={props.disabled ? rowsOf(props.value) : 8} maxLength={props.maxLength} autofocus={props.autofocus}
    disabled={props.disabled} value={props.value}
    onInput={({ currentTarget }) => runAction(() => props.onInput(currentTarget.value))} />
)
