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

/** A longer text, with all the room that its pop-up has. */
export const TextArea = (props: TextAreaProps): JSX.Element => (
  <textarea id={props.id} class="textArea" aria-label={props.label} placeholder={props.label} rows={8}
    maxLength={props.maxLength} autofocus={props.autofocus} disabled={props.disabled} value={props.value}
    onInput={({ currentTarget }) => runAction(() => props.onInput(currentTarget.value))} />
)
