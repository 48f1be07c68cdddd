import { readNumber } from '../framework/utilities'
import { Lang } from '../lang/lang'

/** What the keypad's display holds, and the calculation behind it. */
export interface Calculation {
  entry: string
  first: string
  operation: '' | '*' | '/' | '+' | '-'
  /** The entry stood there before: a digit begins anew, and anything else goes on with it. */
  isGiven: boolean
}

export const nothing: Calculation = { entry: '', first: '', operation: '', isGiven: false }

const operations: Record<Calculation['operation'], (first: number, second: number) => number> = {
  '': (_, entry) => entry,
  '*': (first, second) => first * second,
  '/': (first, second) => first / second,
  '+': (first, second) => first + second,
  '-': (first, second) => first - second,
}

function resultOf({ entry, first, operation }: Calculation): string {
  // A subtraction stays visible as a whole: "12-5".
  const second = readNumber(operation === '-' ? entry.slice(first.length + 1) : entry)
  if (operation === '/' && second === 0) return Lang.trans('Divide by zero!')
  const result = operations[operation](readNumber(first), second)
  if (Number.isNaN(result)) return Lang.trans('Error!')
  return Number.isFinite(result) ? String(Number(result.toFixed(4))) : Lang.trans('Too big!')
}

const isOperation = (key: string): key is '*' | '/' | '+' | '-' => /^[*/+-]$/.test(key)

/** What an entry comes to when nobody presses "=": 40 × 0.9 is 36, and -5 stays as it is. */
export const workedOut = (state: Calculation): string => (state.first ? resultOf(state) : state.entry)

/** One key of the keypad: a digit, "." or an operation, "=", "<-" or "C". */
export function press(before: Calculation, key: string): Calculation {
  const state = { ...before, isGiven: false }
  if (key === 'C') return nothing
  if (key === '<-') return { ...state, entry: state.entry.slice(0, -1) }
  if (key === '=') return { ...nothing, entry: resultOf(state) }
  if (!isOperation(key)) return { ...state, entry: before.isGiven ? key : state.entry + key }
  const first = state.operation ? resultOf(state) : state.entry
  return { ...state, operation: key, first, entry: key === '-' ? `${first}-` : '' }
}
