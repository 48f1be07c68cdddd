import { createStore } from 'solid-js/store'
import type { General } from '../../database/models'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'

type Choice = Pick<General, 'Id' | 'name'>

/** One of the values that a search is narrowed by. */
export interface CustomFilter {
  table: 'cCustomField' | 'cCustomFieldOption'
  /** The field's id. Below 0 stand what records have besides the company's own fields, such as a rating. */
  Id: string
  value: string | number
}

export interface FilterField {
  /** Names the field's element, and its value in the form. */
  name: string
  table: CustomFilter['table']
  Id: string
  label: string
  /** A field without choices takes text. */
  choices?: Choice[]
}

interface Uses {
  /** One of `fieldsOf`. */
  cTableId: number
  /** The code of this filter among those that the list offers. */
  code: number
  /** The filter in force. */
  current: () => CustomFilter[]
  keep: (chosen: CustomFilter[]) => void
  /** Narrows the list by one of its filters. */
  setFilter: (filter: number) => Promise<void>
}

const nameOf = (table: string, Id: string | number): string => `txt---${table}---${Id}`

const field = (table: CustomFilter['table'], { Id, name }: Choice, choices?: Choice[]): FilterField =>
  ({ name: nameOf(table, Id), table, Id: String(Id), label: name, choices })

const OFF = 0

/** The filter chosen last, if the list offers it. The custom one is forgotten with its values when the app ends. */
export function lastFilterOf(setting: string, offered: { filter: number }[], custom: number): number {
  const last = Number(GetSetting(setting))
  return last !== custom && offered.some(({ filter }) => filter === last) ? last : OFF
}

/** The form that narrows a list by the company's own fields. */
export function createCustomFilter({ cTableId, code, current, keep, setFilter }: Uses) {
  const [form, setForm] = createStore({
    shown: false,
    fields: [] as FilterField[],
    values: {} as Record<string, string>,
  })

  /** Shows the filter in force, so that a cancelled form leaves nothing behind. */
  async function open(): Promise<void> {
    const { fields, options, values } = await handleRequest('getCustomFieldFilters', { cTableId })
    const choicesOf = (option: Choice) => values.filter((value) => value.miscId === option.Id)
    setForm({
      shown: true,
      values: Object.fromEntries(current().map(({ table, Id, value }) => [nameOf(table, Id), String(value)])),
      fields: [
        ...fields.map((text) => field('cCustomField', text)),
        ...options.map((option) => field('cCustomFieldOption', option, choicesOf(option))),
      ],
    })
  }

  const enter = (name: string, value: string): void => setForm('values', name, value)
  const close = (): void => setForm('shown', false)

  const reset = (): void => setForm({ values: {} })

  async function confirm(): Promise<void> {
    const chosen = form.fields
      .map(({ table, Id, name }) => ({ table, Id, value: form.values[name] ?? '' }))
      .filter(({ value }) => value !== '')
    close()
    keep(chosen)
    await setFilter(code)
  }

  /** Any of the list's filters; this one first asks for its values. */
  const choose = (filter: number): Promise<void> => (filter === code ? open() : setFilter(filter))

  return { form, choose, enter, close, reset, confirm }
}

export type CustomFilterForm = ReturnType<typeof createCustomFilter>
