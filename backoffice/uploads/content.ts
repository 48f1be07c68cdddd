import { BadRequest, decode } from '../protocol'

/** A record as it came; null where the device holds nothing. */
export type Fields = Record<string, string | null>

/** Reads "a|b|c". It is split before it is decoded, so a text may hold bars. */
export function readRecord(names: string[], data = ''): Fields {
  const values = data.split('|')
  if (values.length !== names.length) {
    throw new BadRequest(`A record of ${names.length} fields is expected, not ${values.length}`)
  }
  return Object.fromEntries(names.map((name, index) => [name, values[index] === 'null' ? null : decode(values[index])]))
}

const PIECE = /<(\/?)([A-Za-z]\w*)\s*(\/?)>|[^<]+/gy
const signs: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
const unescape = (text: string) => text.replace(/&(amp|lt|gt|quot|apos);/g, (_, name: string) => signs[name])
const [RECORD, FIELD] = [2, 3]

/** Reads the records of an XML document: a root, its records, their fields, and nothing deeper. */
export function readDocument(text: string): Fields[] {
  const records: Fields[] = []
  const open: string[] = []
  let [value, end] = ['', 0]
  const check = (isRight: boolean) => {
    if (!isRight) throw new BadRequest('Unreadable document')
  }

  for (const [piece, closes, name, isEmpty] of text.matchAll(PIECE)) {
    end += piece.length
    if (!name) {
      if (open.length === FIELD) value += piece
      else check(!piece.trim())
      continue
    }
    if (!closes) {
      check(open.length < FIELD && (open.length > 0 || records.length === 0))
      open.push(name)
      value = ''
      if (open.length === RECORD) records.push({})
    }
    if (closes || isEmpty) {
      if (open.length === FIELD) records[records.length - 1][name] = isEmpty ? null : unescape(value)
      check(open.pop() === name)
    }
  }
  check(end > 0 && end === text.length && open.length === 0)
  return records
}
