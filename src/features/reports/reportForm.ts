import type { Fields } from '../../framework/http'
import { setISO8601 } from '../../framework/utilities'
import { localDay } from '../../framework/values'
import type { Row } from '../../sync/protocol'
import { joinValues } from '../../sync/smallRequests'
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

function readDay(value: string): string {
  const date = setISO8601(value)
  return localDay(Number.isNaN(date.getTime()) ? new Date() : date)
}

function kindOf({ datatype, multivalue, querybased }: Row, hasChoices: boolean): ReportField['kind'] | undefined {
  if (datatype === 'DateTime') return 'date'
  const isList = datatype === 'Integer' || (datatype === 'String' && (isTrue(multivalue) || isTrue(querybased)))
  if (isList) return hasChoices ? 'list' : 'number'
  return datatype === 'String' ? 'text' : undefined
}

function choicesFor(name: string, valid: Row[], people: Option[]): Option[] {
  const choices = valid.filter(({ param }) => text(param) === name)
  if (choices.length && people.length && PEOPLE.includes(name)) return people
  return choices.map((choice) => ({ value: text(choice.value), label: text(choice.name) }))
}

/** From what the office says of a report's parameters and their valid values. What the app can't ask for has no field. */
export function fieldsFor(parameters: Row[], valid: Row[], people: Option[]): ReportField[] {
  return parameters
    .filter(({ visible }) => isTrue(visible))
    .flatMap((parameter) => {
      const name = text(parameter.name)
      const choices = choicesFor(name, valid, people)
      const kind = kindOf(parameter, choices.length > 0)
      if (!kind) return []
      const isTyped = kind === 'number' || kind === 'text'
      return {
        name,
        kind,
        choices,
        label: text(parameter.description),
        value: kind === 'date' ? readDay(text(parameter.values)) : text(parameter.values),
        isMulti: isTrue(parameter.multivalue),
        isRequired: text(parameter.allowblank).toLowerCase() === 'false',
        isWaiting: isTyped && parameter.state !== 'HasValidValue' && !!text(parameter.dependencies),
        isFollowed: !!text(parameter.dependents),
      }
    })
}

/** Only where several can be chosen is a comma more than a part of the value. */
export const chosenValues = ({ value, isMulti }: ReportField): string[] => (isMulti ? value.split(',') : [value])

/** The office reads numbers with a point. Between several values, and in a text, a comma is one. */
const sent = ({ kind, value, isMulti }: ReportField): string =>
  kind === 'number' && !isMulti ? value.trim().replace(/^(-?\d*),(\d*)$/, '$1.$2') : value

/** Which report, with which values, as the page that shows it takes them. */
export const viewerKeys = (path: string, fields: ReportField[]): Fields => [
  ['path', path],
  ['params', joinValues(fields.map(({ name }) => name))],
  ['values', joinValues(fields.map(sent))],
]
