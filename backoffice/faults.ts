import type { Keys } from './protocol'

/** The ways in which the office can fail on request, so that every failure can be tried. */
export const faultKinds = {
  refusal: 'The request is refused',
  error: 'HTTP status 500',
  empty: 'An empty reply',
  notJson: "A reply that isn't JSON",
  silent: 'No answer at all',
  slow: 'The right answer, late',
  refusedRecord: 'Records are refused',
  dropped: 'The connection breaks once everything is stored',
}

type FaultKind = keyof typeof faultKinds

export interface Fault {
  kind: FaultKind
  /** How late a slow answer comes. */
  seconds: number
  /** The device's id of the refused record; the empty text stands for every one. */
  record: string
}

export const EVERY_REQUEST = 'all'
const SLOW_SECONDS = 5

export const isFaultKind = (kind = ''): kind is FaultKind => Object.hasOwn(faultKinds, kind)

export const fault = (kind: FaultKind, keys: Keys): Fault => ({
  kind,
  seconds: Number(keys.get('seconds')) || SLOW_SECONDS,
  record: keys.get('record') ?? '',
})

/** The faults that are switched on, by request kind. */
export type Faults = Map<string, Fault>
