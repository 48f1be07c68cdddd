/** The fields of a request, from its address and its body. */
export type Keys = Map<string, string>

export const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The key of a record, whose fields are decoded one by one. */
const RECORD = 'data'

/** Reads "a=1&b=2". A "+" stays one: devices send dates with their offset as they stand. */
export const readPairs = (...texts: string[]): [name: string, value: string][] =>
  texts.flatMap((text) => text.split('&')).filter((pair) => pair && !pair.startsWith('=')).map((pair) => {
    const [name, ...rest] = pair.split('=')
    const value = rest.join('=')
    return [decode(name), name === RECORD ? value : decode(value)]
  })

/** Of a name that comes twice, the last value counts. */
export const readKeys = (...texts: string[]): Keys => new Map(readPairs(...texts))

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** Text from outside, for a page. */
export const escape = (text: string) => text.replace(/[&<>"']/g, (sign) => escapes[sign])

export type Row = Record<string, unknown>

export interface SetDocument {
  table?: string
  serverTime?: string
  Result?: Row[]
  Login?: Row[]
  TotalRecords?: number
  LastPageNumber?: number
  RemainingRecords?: number
  /** The rows are those of chosen accounts: the date of the last synchronisation stays. */
  noReset?: number
}

/** A reply is one or more documents, each with one result set. */
export const reply = (...documents: SetDocument[]) =>
  documents.map((ResultSet) => JSON.stringify({ ResultSet })).join('^|')

/** A login's answer; an id of 0 refuses, and the status says why. */
export const refusedLogin = (status: string) => reply({ Login: [{ id: 0, status, cCId: 0, cEId: 0 }] })

export const serverTime = (now = new Date()) => now.toISOString().replace('Z', '+00:00')

/** Devices that start anew ask from this day on. */
export const NEVER = Date.parse('1/1/2010')

/** A date that a device got from an earlier reply, or the one that stands for "never"; no date means never, too. */
export function readSince(text = ''): number {
  const since = text.trim() === '' ? 0 : Date.parse(text)
  if (Number.isNaN(since)) throw new BadRequest(`Unreadable date: ${text}`)
  return since
}

/** What a caller got wrong; its message is the reply. */
export class BadRequest extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message)
  }
}
