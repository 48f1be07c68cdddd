import { createEffect, on, type JSX } from 'solid-js'
import { device } from '../../../framework/environment'
import { readNumber } from '../../../framework/utilities'
import { Lang } from '../../../lang/lang'
import { keyPad, runAction, typesNumber, warning } from '../../../ui'

interface NumberCellProps {
  id?: string
  label: string
  /** As it stands while nobody types. */
  text: string
  /** Shown while the field is empty. */
  placeholder?: string
  /** What stands there is a proposal: whoever empties the field doesn't want it, and it stays empty. */
  isProposed?: boolean
  disabled?: boolean
  /** A field that gets the focus each time this number rises. */
  calls?: number
  /** With every key, so that totals follow: the number, or what the field held before where there is none to read. */
  onType: (text: string) => unknown
  onEnter?: () => unknown
  /** Enter and Tab go on to the same field of the next line: digits typed on the buttons between them are lost. */
  leadsOn?: boolean
  /** The keypad types here even if the user has switched it off. */
  keepsKeypad?: boolean
}

/** The field that a list's next line has in this one's place. */
const nextOf = (field: HTMLInputElement): HTMLInputElement | null | undefined =>
  field.closest('li')?.nextElementSibling?.querySelector<HTMLInputElement>('.quantity .numberCell:enabled')

/** A number among others: while it holds none that can be read, what stood there before counts. */
export function NumberCell(props: NumberCellProps): JSX.Element {
  /** Phones with Android have keys for a minus sign, too. */
  const hasKeypad = (): boolean => props.keepsKeypad || keyPad.isEnabled() || device.platform === 'ios'
  let field!: HTMLInputElement
  let before = ''
  const type = (text: string): void => {
    const number = readNumber(text)
    runAction(() => props.onType(Number.isNaN(number) ? before : String(number)))
  }
  const isUnreadable = (): boolean => field.value.trim() !== '' && Number.isNaN(readNumber(field.value))
  const enter = (): void => {
    const isRefused = isUnreadable()
    field.blur()
    if (isRefused) return
    if (props.onEnter) runAction(props.onEnter)
    if (props.leadsOn) nextOf(field)?.focus()
  }
  const start = (): void => {
    before = props.isProposed ? '' : props.text
    // Emptied, it says what it goes back to.
    field.placeholder = before || (props.placeholder ?? '')
  }
  const finish = (): void => {
    const isRefused = isUnreadable() && keyPad.getCurrentField() !== field
    field.placeholder = props.placeholder ?? ''
    field.value = props.text
    if (isRefused) runAction(() => { throw warning(Lang.trans('ord_msg_4')) })
  }
  createEffect(() => {
    const { text } = props
    if (document.activeElement !== field) field.value = text
  })
  /** Also one that has the focus: what stands there may be another product's number by now. */
  const startAnew = (): void => {
    field.blur()
    field.focus()
  }
  createEffect(on(() => props.calls, (calls) => { if (calls) queueMicrotask(startAnew) }, { defer: true }))
  return (
    <input ref={(input) => { field = input; typesNumber({ hasKeypad, entered: enter })(input) }} id={props.id}
      class="numberCell" type="text" autocomplete="off" enterkeyhint={props.leadsOn ? 'next' : 'done'}
      aria-label={props.label} placeholder={props.placeholder} disabled={props.disabled}
      on:focus={{ handleEvent: start, capture: true }} onBlur={finish} onInput={() => type(field.value)}
      onKeyDown={(event) => {
        const isTabbedOn = event.key === 'Tab' && !event.shiftKey && props.leadsOn && nextOf(field)
        if (event.key !== 'Enter' && !isTabbedOn) return
        event.preventDefault()
        enter()
      }} />
  )
}
