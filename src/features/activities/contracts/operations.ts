import { convertBoolToDate, writeDate } from '../../../database/formats'
import type { Contact } from '../../../database/models'
import { GetSetting } from '../../../database/settings'
import { convertBoolToX, simple_format } from '../../../framework/values'
import { convertCustomFieldOption, getCustomFieldValue } from '../../customers/customValues'

/**
 * The office's definitions name an operation with its arguments. They are looked up here and never run as a program;
 * what isn't here does nothing.
 */

type Argument = string | number

interface Call {
  name: string
  given: Argument[]
}

/** In place of an argument stands the answer that is formatted. */
const ANSWER = ['tmpVal', 'val']

const argument = /\s*(?:"([^"]*)"|(-?\d+)|(\w+))\s*(?:,|$)/y

function read(definition: string, answer: Argument): Call | undefined {
  const [, name, list = ''] = /^\s*(\w+)\s*(?:\((.*)\))?\s*;?\s*$/s.exec(definition) ?? []
  if (!name) return undefined
  const given: Argument[] = []
  argument.lastIndex = 0
  while (argument.lastIndex < list.trimEnd().length) {
    const found = argument.exec(list)
    if (!found) return undefined
    const [, text, number, variable] = found
    if (variable && !ANSWER.includes(variable)) return undefined
    given.push(text ?? (number === undefined ? answer : Number(number)))
  }
  return { name, given }
}

export interface Signer {
  customer: Contact
  /** The contract's; "0" for none. */
  number: string
}

const YES = 1
type Function = (given: Argument[], signer: Signer) => Argument

/** What a field can be filled with that nobody answers. */
const functions: Record<string, Function> = {
  getContractNumber: (_, { number }) => number,
  getDateFormat: ([pattern]) => writeDate(new Date(), String(pattern)),
  GetSetting: ([name, isUpper]) => (isUpper ? GetSetting(String(name)).toUpperCase() : GetSetting(String(name))),
  getCustomFieldValue: ([field], { customer }) => getCustomFieldValue(Number(field), customer),
  convertCustomFieldOption: ([isOption, option, text, otherwise = ''], { customer }) =>
    isOption === YES ? convertCustomFieldOption(Number(option), String(text), String(otherwise), customer) : otherwise,
}

/** How an answer is written on a form. */
const formats: Record<string, (given: Argument[]) => string> = {
  convertBoolToX: ([answer, value]) => convertBoolToX(answer, value === undefined ? undefined : Number(value)),
  convertBoolToDate: ([answer]) => convertBoolToDate(answer),
  // Without an answer there are no zeros to lay into the boxes.
  simple_format: ([answer, pattern]) => (answer === '' ? '' : simple_format(String(answer), String(pattern))),
}

export function valueOf(definition: string, signer: Signer): Argument {
  const call = read(definition, '')
  return call && Object.hasOwn(functions, call.name) ? functions[call.name](call.given, signer) : ''
}

export function formatted(definition: string, answer: string): string {
  const call = read(definition, answer)
  return call && Object.hasOwn(formats, call.name) ? formats[call.name](call.given) : answer
}
