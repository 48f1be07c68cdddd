import type { Fields } from '../../framework/http'
import { setISO8601 } from '../../framework/utilities'
import { localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import type { Row } from '../../sync/protocol'
import { joinValues } from '../../sync/protocol'
import type { Option } from '../../ui'

/** What the user is asked for a report of the office. */
export interface ReportField {
  name: string
  label: string
  kind: 'list' | 'date' | 'number' | 'text'
  /** A day as YYYY-MM-DD; chosen values are joined by commas. */
  value: string
  choices: Option[]
  isMulti: boolean
  isRequired: boolean
  /** Can't be filled in before another one. */
  isWaiting: boolean
  /** Others have to be asked for anew once it changes. */
  isFollowed: boolean
}

/** Under these names the office wants people, of whom each user has a list of their own. */
const PEOPLE = ['employeeIds', 'Employee', 'accountRepId']

const text = (value: Row[string]): string => String(value ?? '')
const isTrue = (value: Row[string]): boolean => /^(true|1)$/i.test(text(value))

const isOfPeople = ({ name }: Row): boolean => PEOPLE.includes(text(name))
/** Whether the form offers the user's own list. */
export const asksForPeople = (parameters: Row[]): boolean =>
  parameters.some((parameter) => isTrue(parameter.visible) && isOfPeople(parameter))

/** Today where nobody has said another day. */
function readDay(value?: string): string {
  if (value === '') return ''
  const date = value ? setISO8601(value) : new Date()
  return localDay(Number.isNaN(date.getTime()) ? new Date() : date)
}

function kindOf({ datatype, multivalue, querybased }: Row, hasChoices: boolean): ReportField['kind'] | undefined {
  if (datatype === 'DateTime') return 'date'
  const isList = datatype === 'Integer' || (datatype === 'String' && (isTrue(multivalue) || isTrue(querybased)))
  if (isList) return hasChoices ? 'list' : 'number'
  return datatype === 'String' ? 'text' : undefined
}

const valuesOf = (value: string, isMulti: boolean): string[] => (isMulti ? value.split(',') : [value]).filter(Boolean)

function choicesFor(parameter: Row, valid: Row[], people: Option[]): Option[] {
  const ofOffice = valid
    .filter(({ param }) => text(param) === text(parameter.name))
    .map(({ name, value }): Option => ({ value: text(value), label: text(name) || text(value) }))
  if (!ofOffice.length || !people.length || !isOfPeople(parameter)) return ofOffice
  // Whom the office has chosen is sent with the form, so the user must see them, too.
  const chosen = valuesOf(text(parameter.values), isTrue(parameter.multivalue))
  const others =
    ofOffice.filter(({ value }) => chosen.includes(String(value)) && !people.some((one) => one.value === value))
  return [...others, ...people]
}

/**
 * From what the office says of a report's parameters and their valid values. What the app can't ask for has no field.
 * `entered` is what the user has changed: a day that was taken out stays out.
 */
export function fieldsFor(
  parameters: Row[], valid: Row[], people: Option[], entered = new Map<string, string>(),
): ReportField[] {
  return parameters
    .filter(({ visible }) => isTrue(visible))
    .flatMap((parameter) => {
      const name = text(parameter.name)
      const choices = choicesFor(parameter, valid, people)
      const kind = kindOf(parameter, choices.length > 0)
      if (!kind) return []
      const isTyped = kind === 'number' || kind === 'text'
      return {
        name,
        kind,
        choices,
        label: text(parameter.description),
        value: kind === 'date' ? readDay(text(parameter.values) || entered.get(name)) : text(parameter.values),
        isMulti: isTrue(parameter.multivalue),
        isRequired: text(parameter.allowblank).toLowerCase() === 'false',
        isWaiting: isTyped && parameter.state !== 'HasValidValue' && !!text(parameter.dependencies),
        isFollowed: !!text(parameter.dependents),
      }
    })
}

/** Only where several can be chosen is a comma more than a part of the value. */
export const chosenValues = ({ value, isMulti }: ReportField): string[] => valuesOf(value, isMulti)

/** What is chosen, in words. A value without any is sent all the same, so it shows as it is. */
export function chosenText(field: ReportField): string {
  const { choices } = field
  const values = chosenValues(field)
  const taken = choices.filter(({ value }) => values.includes(String(value)))
  if (taken.length > 1 && taken.length === choices.length) return Lang.trans('All')
  const unknown = values.filter((value) => !choices.some((choice) => String(choice.value) === value))
  return [...taken.map(({ label }) => label), ...unknown].join(', ')
}

/** The office reads numbers with a point. Between several values, and in a text, a comma is one. */
const sent = ({ kind, value, isMulti }: ReportField): string =>
  kind === 'number' && !isMulti ? value.trim().replace(/^(-?\d*),(\d*)$/, '$1.$2') : value

/** Which report, with which values, as the page that shows it takes them. */
export const viewerKeys = (path: string, fields: ReportField[]): Fields => [
  ['path', path],
  ['params', joinValues(fields.map(({ name }) => name))],
  ['values', joinValues(fields.map(sent))],
]
