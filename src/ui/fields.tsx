import { createEffect, Show, type JSX } from 'solid-js'
import { Lang, withColon } from '../lang/lang'
import { runAction } from './action'
import { Button, clickSound } from './buttons'
import type { Card } from './card'
import { whenCardLeaves } from './cardOnShow'
import { Icon } from './icons'
import { cancelSearch, search_delay } from './searchDelay'
import { typesNumber } from './typedNumber'

/** Whoever opens a list to choose from it knows what to look for. */
export const beginSearch = ({ id }: Card): void =>
  globalThis.document?.querySelector<HTMLInputElement>(`#${id} input[type='search']`)?.focus()

interface SearchFieldProps {
  id?: string
  label: string
  value: string
  /** What the list still answers to while the field is empty; clearing the field then lists everything. */
  held?: string
  delay?: number
  type?: 'search' | 'tel'
  /** Runs when typing pauses, and at once when the search key asks for it. */
  onSearch: (text: string, asked: boolean) => unknown
  /** Without it, an empty text is searched for. */
  onClear?: () => unknown
}

export function SearchField(props: SearchFieldProps): JSX.Element {
  let field!: HTMLInputElement
  let searched = ''
  /** What was looked for stays readable, and makes way for the next text: a slow scanner's code comes as one. */
  const mark = (): void => { if (field === document.activeElement) field.select() }
  createEffect(() => { if (props.value && props.value !== searched) mark() })
  function search(asked = false): void {
    searched = field.value
    runAction(() => props.onSearch(searched, asked))
  }
  function clear(): void {
    cancelSearch(field)
    field.value = ''
    field.focus()
    if (props.onClear) runAction(props.onClear)
    else search(true)
  }
  // Its answer would change the list behind the next card; whoever comes back finds what the list answers to.
  whenCardLeaves(() => {
    cancelSearch(field)
    field.value = props.value
  })
  return (
    <label class="box searchField">
      <Show when={props.value || props.held} fallback={<Icon name="search" size={21} />}>
        <Button icon="delete" label={Lang.trans('Clear')} onPress={clear} />
      </Show>
      <input ref={field} id={props.id} type="search" inputMode={props.type ?? 'search'} enterkeyhint="search"
        autocomplete="off" aria-label={props.label} placeholder={props.held || props.label} value={props.value}
        onInput={({ currentTarget }) => search_delay(currentTarget, () => search(), props.delay ?? 500)}
        onKeyDown={({ key, currentTarget }) => {
          if (key !== 'Enter') return
          cancelSearch(currentTarget)
          search(true)
          mark()
        }} />
    </label>
  )
}

interface PickFieldProps {
  id?: string
  label: string
  /** What is chosen, in words. */
  value: string
  disabled?: boolean
  onPress: () => unknown
}

/** A field whose value, or several, are chosen in a list that it opens. */
export function PickField(props: PickFieldProps): JSX.Element {
  const value = (): string => props.value || Lang.trans('SELECTTXT')
  return (
    <div class="field pick">
      <span aria-hidden="true">{props.label}</span>
      <Button id={props.id} label={`${withColon(props.label)} ${value()}`} disabled={props.disabled}
        onPress={props.onPress}>
        {value()}
      </Button>
    </div>
  )
}

interface FieldProps {
  id?: string
  label: string
  value: string | number
  placeholder?: string
  disabled?: boolean
  maxLength?: number
  autocomplete?: string
  /** With every key; the model always holds what stands in the field. */
  onInput: (value: string) => unknown
  onEnter?: () => unknown
}

const field = (
  attributes: JSX.InputHTMLAttributes<HTMLInputElement>,
  isRestored = false,
) => (props: FieldProps): JSX.Element => (
  <label class="field">
    <span>{props.label}</span>
    <input {...attributes} id={props.id} value={props.value} placeholder={props.placeholder} disabled={props.disabled}
      maxLength={props.maxLength} autocomplete={props.autocomplete ?? 'off'}
      onInput={({ currentTarget }) => runAction(() => props.onInput(currentTarget.value))}
      onBlur={({ currentTarget }) => { if (isRestored) currentTarget.value = String(props.value) }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || !props.onEnter) return
        // The action may close a pop-up; the key would then press the button that gets the focus back.
        event.preventDefault()
        runAction(props.onEnter)
      }} />
  </label>
)

export const TextField = field({ type: 'text', autocapitalize: 'off', autocorrect: 'off', spellcheck: false })
export const PhoneField = field({ type: 'tel' })
export const PasswordField = field({ type: 'password' })
export const NumberField = field({ type: 'text', ref: typesNumber() })
/** An amount of money. */
export const AmountField = field({ type: 'text', ref: typesNumber({ places: 2 }) })
/** An amount of money that may also be taken away. */
export const ChangeField = field({ type: 'text', ref: typesNumber({ places: 2, keyboard: 'text' }) })
/** A day that the screen can't do without stands there again once the user leaves the field that they emptied. */
export const DateField = field({ type: 'date' }, true)
export const TimeField = field({ type: 'time' })

interface SwitchProps {
  id?: string
  label: string
  checked: boolean
  disabled?: boolean
  onChange: (checked: boolean) => unknown
}

export function SwitchField(props: SwitchProps): JSX.Element {
  const change = (checked: boolean): void => {
    clickSound()
    runAction(() => props.onChange(checked))
  }
  return (
    <label class="field switch">
      <span>{props.label}</span>
      <input id={props.id} type="checkbox" role="switch" checked={props.checked} disabled={props.disabled}
        onChange={({ currentTarget }) => change(currentTarget.checked)} />
    </label>
  )
}
