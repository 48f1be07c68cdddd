import { createUniqueId, For, Show, type JSX } from 'solid-js'
import { Lang, type Phrase } from '../lang/lang'
import { runAction } from './action'
import { Icon } from './icons'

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
