import { sql, type Sql } from '../framework/sql'
import { secretKey } from './secretKey'

/**
 * A customer's payment card: number, expiry and code, as "4111-1111-1111-1234 12/27 123". It is kept as the text that
 * may be shown, a tab, and the whole text encrypted.
 */
const SEPARATOR = '\t'
const IV_LENGTH = 12

const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes))
const fromBase64 = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))

/** What people may see of a kept card; other texts stay as they are. */
export const maskedCard = (kept: string): string => kept.split(SEPARATOR)[0]

/** The number's last four digits, and nothing of expiry and code. */
export const maskCard = (card: string): string => card.trim().split(' ')[0].replace(/\d(?=(\D*\d){4})/g, 'X')

const isKept = (card: string): boolean => card.includes(SEPARATOR) || /X/.test(card)

/** For the database. What is kept or masked already stays. */
export async function keepCard(card: string): Promise<string> {
  if (!card || isKept(card)) return card
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH))
  const encrypted = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv }, await secretKey(), new TextEncoder().encode(card),
  )
  return maskCard(card) + SEPARATOR + toBase64(new Uint8Array([...iv, ...new Uint8Array(encrypted)]))
}

/**
 * For the office, which charges the card; never for a screen or a log. In a database that came from another device
 * nobody can read it: its document goes up all the same, with the digits that tell whose card to ask for.
 */
export async function readCard(kept: string): Promise<string> {
  const [masked, secret] = kept.split(SEPARATOR)
  if (!secret) return kept
  const key = await secretKey()
  const bytes = fromBase64(secret)
  const card = crypto.subtle.decrypt({ name: 'AES-GCM', iv: bytes.slice(0, IV_LENGTH) }, key, bytes.slice(IV_LENGTH))
  return card.then((text) => new TextDecoder().decode(text), () => masked)
}

/** Belongs to the script that stores the office's acceptance of a document. */
export const forgetCard = (OrderReqId: number): Sql => sql`UPDATE OrderReq
  SET refNumber = substr(refNumber, 1, instr(refNumber, ${SEPARATOR}) - 1)
  WHERE OrderReqId = ${OrderReqId} AND instr(refNumber, ${SEPARATOR}) > 0`
