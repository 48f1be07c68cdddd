import { sql, type Sql } from '../framework/sql'
import { GetSetting } from './settings'

/** How documents are numbered: each is the next one after all that its user is known to have written. */

/** The first document follows this one, where nothing else is known. */
export const FIRST_DOCUMENT = 1000

/** Beside the databases of this device, of which only the open one can be read. */
const noteKey = (): string => `lastDocument ${GetSetting('cAccountId')} ${GetSetting('userId')}`
const noted = (): number => Number(globalThis.localStorage?.getItem(noteKey()) ?? 0)

/** The highest number that this device gave a document of the user's: their office tells documents apart by it. */
export function noteDocument(number: number): void {
  if (number > noted()) globalThis.localStorage?.setItem(noteKey(), String(number))
}

/** As the office said with the last login or synchronisation, which knows those of the user's other devices. */
const told = (): number => Number.parseInt(GetSetting('OrderCustomReqNumberLastId'), 10) || 0

/** Of a database that the office has prepared the counter is missing. */
export const lastDocument = (): Sql => sql`max(${Math.max(FIRST_DOCUMENT, noted(), told())},
  coalesce((SELECT max(seq) FROM sqlite_sequence WHERE name = 'OrderReq'), 0),
  coalesce((SELECT max(OrderReqId) FROM OrderReq), 0))`

/** The next document that is stored gets the next number. */
export const countOn = (): Sql[] => [
  sql`INSERT INTO sqlite_sequence (name, seq)
    SELECT 'OrderReq', 0 WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'OrderReq')`,
  sql`UPDATE sqlite_sequence SET seq = ${lastDocument()} WHERE name = 'OrderReq'`,
]
