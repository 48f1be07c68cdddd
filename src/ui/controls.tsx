import { createUniqueId, For, Show, type JSX, type ParentProps } from 'solid-js'
import { Lang, type Phrase } from '../lang/lang'
import { runAction, runPress } from './action'
import type { Card } from './card'
import { notePress } from './doneSign'
import { Icon, type IconName } from './icons'
import { cancelSearch, search_delay } from './searchDelay'
import { typesNumber } from './typedNumber'

/** Plays the key click; the sounds fill it in. */
export let clickSound = (): void => {}
export const onClick = (play: () => void): void => {
  clickSound = play
}

interface ButtonProps extends ParentProps {
  id?: string
  /** "final" is what nothing brings back. */
  look?: 'plain' | 'action' | 'confirm' | 'danger' | 'final'
  icon?: IconName
  /** The readable name of a button that shows only an icon. */
  label?: string
  /** A count, or true for a dot. */
  badge?: string | number | boolean
  /** A check mark says that it is done. Its room is kept until then, so that nothing moves under a finger. */
  isDone?: boolean
  disabled?: boolean
  autofocus?: boolean
  silent?: boolean
  /** Each tap counts, also while the last one is at work; any other press begins only once until then. */
  counts?: boolean
  onPress: (event: MouseEvent & { currentTarget: HTMLButtonElement }) => unknown
}

/** What fails behind a press is shown to the user. */
export function Button(props: ButtonProps): JSX.Element {
  const press = (event: MouseEvent & { currentTarget: HTMLButtonElement }): void => {
    if (!props.silent) clickSound()
    notePress(event.currentTarget)
    if (props.counts) runAction(() => props.onPress(event))
    else runPress(event.currentTarget, () => props.onPress(event))
  }
  /** What stands on a button with a name of its own is read out only if the name says it, too. */
  const name = (): string | undefined =>
    props.label && [props.label, props.badge !== true && props.badge].filter(Boolean).join(', ')
  return (
    <button type="button" id={props.id} class="button"
      classList={{
        [props.look ?? 'plain']: true,
        iconOnly: !props.children,
        doable: props.isDone !== undefined,
        done: props.isDone,
      }}
      aria-label={name()} title={props.children ? undefined : props.label}
      disabled={props.disabled} autofocus={props.autofocus} onClick={press}>
      <Show when={props.icon}>{(name) => <Icon name={name()} />}</Show>
      <Show when={props.isDone}><Icon name="check" size={17} /></Show>
      {props.children}
      <Show when={props.badge}><span class="dot">{props.badge === true ? '' : props.badge}</span></Show>
    </button>
  )
}

interface CaptionProps {
  text: string
  /** What it says at other times: it keeps the room of the longest, so that nothing beside it moves under a finger. */
  others: string[]
}

/** On a button whose caption changes. */
export const Caption = (props: CaptionProps): JSX.Element =>
  <span class="caption" data-others={props.others.join('\n')}>{props.text}</span>

interface StepButtonProps extends Pick<ButtonProps, 'disabled' | 'silent' | 'onPress'> {
  by: 1 | -1
  /** What there will be one more or one less of. */
  label: string
}

export const StepButton = (props: StepButtonProps): JSX.Element => (
  <Button look="action" counts disabled={props.disabled} silent={props.silent} label={props.label}
    onPress={props.onPress}>
    {props.by > 0 ? '+' : '−'}
  </Button>
)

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
  const search = (asked = false): void => runAction(() => props.onSearch(field.value, asked))
  function clear(): void {
    cancelSearch(field)
    field.value = ''
    field.focus()
    if (props.onClear) runAction(props.onClear)
    else search(true)
  }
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
        }} />
    </label>
  )
}

export interface Option {
  value: string | number
  label: string
}

/** What a select offers, from rows of the database. */
export const optionsOf = <Id extends Option['value']>(rows: readonly { Id: Id; name: string }[]) =>
  rows.map(({ Id, name }) => ({ value: Id, label: name }))

/** Stored by their English names, shown in the user's language. */
export const phraseOptions = <Value extends Phrase>(phrases: readonly Value[]) =>
  phrases.map((phrase) => ({ value: phrase as string, label: Lang.trans(phrase) }))

export const textOptions = (texts: readonly string[]) => texts.map((text) => ({ value: text, label: text }))

interface ChoiceProps<T extends Option = Option> {
  id?: string
  label: string
  options: T[]
  value: string | number
  /** How a value reads that the options no longer have: a status that was given up, somebody who has left. */
  stored?: string
  disabled?: boolean
  onChange: (value: string) => unknown
}

function Choices(props: ChoiceProps): JSX.Element {
  const isChosen = ({ value }: Option): boolean => String(value) === String(props.value)
  /** Until the options are there, nobody knows a name for what is chosen. */
  function unlisted(): string {
    if (props.stored || !props.options.length) return props.stored ?? ''
    return Number(props.value) === 0 ? Lang.trans('SELECTTXT') : String(props.value)
  }
  /** What was picked but not taken isn't shown either. */
  async function choose(select: HTMLSelectElement): Promise<void> {
    try {
      await props.onChange(select.value)
    } finally {
      select.value = String(props.value)
    }
  }
  return (
    <>
      <select id={props.id} aria-label={props.label} disabled={props.disabled}
        onChange={({ currentTarget }) => runAction(() => choose(currentTarget))}>
        <Show when={!props.options.some(isChosen)}><option value={props.value} selected>{unlisted()}</option></Show>
        <For each={props.options}>
          {(option) => <option value={option.value} selected={isChosen(option)}>{option.label}</option>}
        </For>
      </select>
      <Icon name="choose" size={18} />
    </>
  )
}

/** A select that stands beside other controls. */
export const SelectBox = (props: ChoiceProps): JSX.Element => <span class="box selectBox"><Choices {...props} /></span>

/** A select in a group of form rows. */
export const SelectField = (props: ChoiceProps): JSX.Element =>
  <label class="field"><span>{props.label}</span><Choices {...props} /></label>

interface PickFieldProps {
  id?: string
  label: string
  /** What is chosen, in words. */
  value: string
  disabled?: boolean
  onPress: () => unknown
}

/** A field whose value, or several, are chosen in a list that it opens. */
export const PickField = (props: PickFieldProps): JSX.Element => (
  <div class="field pick">
    <span>{props.label}</span>
    <Button id={props.id} disabled={props.disabled} onPress={props.onPress}>
      {props.value || Lang.trans('SELECTTXT')}
    </Button>
  </div>
)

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

/** A few choices side by side, one of them taken. */
export function Segmented(props: Omit<ChoiceProps, 'disabled' | 'stored'>): JSX.Element {
  const name = createUniqueId()
  return (
    <fieldset id={props.id} class="segmented" aria-label={props.label}>
      <For each={props.options}>
        {({ value, label }) => (
          <label>
            <input type="radio" name={name} checked={String(value) === String(props.value)}
              onChange={() => runAction(() => props.onChange(String(value)))} />
            {label}
          </label>
        )}
      </For>
    </fieldset>
  )
}
