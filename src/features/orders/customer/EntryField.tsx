import { Show, type JSX } from 'solid-js'
import { toProperCase } from '../../../framework/utilities'
import { Lang } from '../../../lang/lang'
import { Button, runAction } from '../../../ui'

interface EntryFieldProps {
  id: string
  label: string
  value: string
  /** Only marked: what is missing is told when the document is saved. */
  isRequired?: boolean
  /** Its words begin with capitals once the field is left. */
  isName?: boolean
  keyboard?: 'text' | 'numeric' | 'tel' | 'email'
  placeholder?: string
  disabled?: boolean
  onInput: (text: string) => unknown
  onLeave?: () => unknown
}

/** The label of something that must be filled in. */
export const marked = (label: string, isRequired = false): string => (isRequired ? `${label}\u00A0*` : label)

/** A text of a long form: marked when it is needed, emptied with one tap. */
export function EntryField(props: EntryFieldProps): JSX.Element {
  let field!: HTMLInputElement
  const enter = (text: string): void => runAction(() => props.onInput(text))
  const clear = (): void => {
    enter('')
    field.focus()
  }
  return (
    <div class="field entryField">
      <label for={props.id}>{marked(props.label, props.isRequired)}</label>
      <input ref={field} id={props.id} type="text" inputMode={props.keyboard ?? 'text'} autocomplete="off"
        autocapitalize="off" autocorrect="off" spellcheck={false} aria-required={props.isRequired}
        placeholder={props.placeholder} disabled={props.disabled} value={props.value} onInput={() => enter(field.value)}
        onChange={() => { if (props.isName) enter(toProperCase(field.value)) }} onBlur={() => props.onLeave?.()} />
      <Show when={props.value && !props.disabled}>
        {/* The field keeps the focus, or the button would be gone before it is released. */}
        <span class="clearField" onMouseDown={(event) => event.preventDefault()}>
          <Button icon="delete" label={`${Lang.label('Clear')} ${props.label}`} onPress={clear} />
        </span>
      </Show>
    </div>
  )
}
