/*
 * Draws a labelled textarea inside a wrapper that carries the same text in `data-text`, or the
 * placeholder while the value is empty. Typing reaches the caller through `runAction`, Enter is
 * held back, and children follow the wrapper.
 */
import type { JSX, ParentProps } from 'solid-js'
import { runAction } from './action'

interface MailFieldProps extends ParentProps {
  id: string
  label: string
  value: string
  placeholder?: string
  disabled?: boolean
  /**
   * Gets the field's whole text at each input, not just what was added.
   */
  onInput: (text: string) => unknown
  onLeave?: () => unknown
}

/** One address, or several: it grows with them, since each one is somebody who gets the mail. */
export const MailField = (props: MailFieldProps): JSX.Element => (
  <div class="field mailField">
    <label for={props.id}>{props.label}</label>
    <div class="growing" data-text={props.value || props.placeholder}>
      <textarea id={props.id} rows={1} inputMode="email" autocomplete="off" autocapitalize="off" autocorrect="off"
        spellcheck={false} placeholder={props.placeholder} disabled={props.disabled} value={props.value}
        onInput={({ currentTarget }) => runAction(() => props.onInput(currentTarget.value))}
        onKeyDown={(event) => { if (event.key === 'Enter') event.preventDefault() }}
        onBlur={() => props.onLeave?.()} />
    </div>
    {props.children}
  </div>
)
