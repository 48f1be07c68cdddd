import { decimalsIn, readNumber } from '../framework/utilities'
import { roundMoney } from '../framework/values'
import { Lang } from '../lang/lang'

/** What the keypad's display holds, and the calculation behind it. */
export interface Calculation {
  entry: string
  first: string
  operation: '' | '*' | '/' | '+' | '-'
  /** The entry stood there before: a digit or "<-" makes it go, and an operation goes on with it. */
  isGiven: boolean
  /** "=" has worked it out: a digit begins a new number, anything else goes on with it. */
  isResult?: boolean
  /** The decimals of an amount of money: a further one is refused, and results are rounded. */
  places?: number
}

export const nothing: Calculation = { entry: '', first: '', operation: '', isGiven: false, isResult: false }

const operations: Record<Calculation['operation'], (first: number, second: number) => number> = {
  '': (_, entry) => entry,
  '*': (first, second) => first * second,
  '/': (first, second) => first / second,
  '+': (first, second) => first + second,
  '-': (first, second) => first - second,
}

function resultOf({ entry, first, operation, places }: Calculation): string {
  // A subtraction stays visible as a whole: "12-5".
  const second = readNumber(operation === '-' ? entry.slice(first.length + 1) : entry)
  if (operation === '/' && second === 0) return Lang.trans('Divide by zero!')
  const result = operations[operation](readNumber(first), second)
  if (Number.isNaN(result)) return Lang.trans('Error!')
  if (!Number.isFinite(result)) return Lang.trans('Too big!')
  return String(places === undefined ? Number(result.toFixed(4)) : roundMoney(result, places))
}

const isOperation = (key: string): key is '*' | '/' | '+' | '-' => /^[*/+-]$/.test(key)

/** What an entry comes to when nobody presses "=": 40 × 0.9 is 36, and -5 stays as it is. */
export const workedOut = (state: Calculation): string => (state.first ? resultOf(state) : state.entry)

/** One key of the keypad: a digit, "." or an operation, "=", "<-" or "C". */
export function press(before: Calculation, key: string): Calculation {
  const state = { ...before, isGiven: false, isResult: false }
  if (key === 'C') return { ...state, ...nothing }
  if (key === '<-') return { ...state, entry: before.isGiven ? '' : state.entry.slice(0, -1) }
  if (key === '=') return { ...state, ...nothing, entry: resultOf(state), isResult: true }
  if (!isOperation(key)) {
    const entry = before.isGiven || before.isResult ? key : state.entry + key
    // What an amount is multiplied with may be as fine as it likes.
    return !state.first && decimalsIn(entry) > (state.places ?? Infinity) ? before : { ...state, entry }
  }
  const first = state.operation ? resultOf(state) : state.entry
  return { ...state, operation: key, first, entry: key === '-' ? `${first}-` : '' }
}
