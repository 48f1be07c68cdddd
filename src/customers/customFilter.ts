import { createStore } from 'solid-js/store'
import { handleRequest } from '../framework/commands'
import type { CustomFilter } from './customerData'
import type { Choice } from './customerDataResult'
import { customers } from './state'

export interface FilterField {
  /** Names the field's element, and its value in the form. */
  name: string
  table: CustomFilter['table']
  Id: string
  label: string
  /** A field without choices takes text. */
  choices?: Choice[]
}

const nameOf = (table: string, Id: string | number): string => `txt---${table}---${Id}`

const field = (table: CustomFilter['table'], { Id, name }: Choice, choices?: Choice[]): FilterField =>
  ({ name: nameOf(table, Id), table, Id: String(Id), label: name, choices })

/** The form that narrows a customer list by the company's own fields; `apply` runs the list's search again. */
export function createCustomFilter(apply: () => Promise<void>) {
  const [form, setForm] = createStore({ shown: false, fields: [] as FilterField[], values: {} as Record<string, string> })

  /** Shows the filter in force, so that a cancelled form leaves nothing behind. */
  async function open(): Promise<void> {
    const { fields, options, values } = await handleRequest('getCustomFieldFilters', { cTableId: 1 })
    const choicesOf = (option: Choice) => values.filter((value) => value.miscId === option.Id)
    setForm({
      shown: true,
      values: Object.fromEntries(customers.customCustFilter.map(({ table, Id, value }) => [nameOf(table, Id), String(value)])),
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
    customers.customCustFilter = form.fields
      .map(({ table, Id, name }) => ({ table, Id, value: form.values[name] ?? '' }))
      .filter(({ value }) => value !== '')
    close()
    await apply()
  }

  return { form, open, enter, close, reset, confirm }
}

export type CustomFilterForm = ReturnType<typeof createCustomFilter>
