import type { Database } from 'node-sqlite3-wasm'
import type { User } from '../users'
import type { Fields } from './content'
import type { Values } from './rows'

/** One record on its way into the office's database. */
export interface Upload {
  db: Database
  user: User
  /** Of the app that sends it. */
  edition: number
  record: Fields
  lines: Fields[]
  serverId: number
  /** What the office answered when the record came before, and how it was then. */
  answered?: Values
  before?: Content
}

/** A record as the office keeps it. */
export type Content = Fields & { lines?: Fields[] }

/** The office doesn't take a record; the code says why. */
export class Refusal extends Error {
  constructor(readonly code = -1) {
    super(`Refused with ${code}`)
  }
}

export const NO_FILE = -2

/** Documents write 0 for an empty text. */
export const textOf = (value: string | null | undefined) => (value === '0' ? '' : (value ?? ''))
