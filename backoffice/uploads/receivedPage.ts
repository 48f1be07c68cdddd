/*
 * Builds the office's HTML list of received records, a page at a time. Each stored JSON text is
 * split into its own fields and its lines, and both become tables inside an entry that folds out.
 * Values are escaped on the way into the markup, except signatures, whose strict pattern leaves no
 * room for quotes or tags.
 */
import type { Database } from 'node-sqlite3-wasm'
import { escape } from '../protocol'
import type { Fields } from './content'
import type { Content } from './upload'

const ON_A_PAGE = 200

/** Signatures come as pictures. */
const shown = (value: string | null) =>
  /^data:image\/(png|jpeg);base64,[\w+/=]+$/.test(value ?? '')
    ? `<img src="${value}" alt="Signature" width="240">`
    : escape(value ?? '')

/**
 * A "0" counts as filled and is shown.
 */
const isFilled = (value: string | null) => value !== null && value !== ''

/** A document has dozens of fields, most of them empty. */
const fieldTable = (record: Fields) => {
  const filled = Object.entries(record).filter(([, value]) => isFilled(value))
  const rows = filled.map(([name, value]) => `<tr><th>${escape(name)}</th><td>${shown(value)}</td></tr>`)
  return `<table>${rows.join('')}</table>`
}

export const FILE = '/office/file/'

const fileLink = ({ nameFile, cAccountId }: Fields) =>
  nameFile ? `<a href="${FILE}${Number(cAccountId)}/${encodeURIComponent(nameFile)}">Open</a>` : ''

/**
 * Puts the values in as they are, so callers must escape them first.
 */
const cells = (tag: string, values: string[]) =>
  `<tr>${values.map((value) => `<${tag}>${value}</${tag}>`).join('')}</tr>`

const lineTable = (lines: Fields[]) => {
  // The first line names the columns; one that is empty in all lines is dropped.
  const names = Object.keys(lines[0] ?? {}).filter((name) => lines.some((line) => isFilled(line[name])))
  const rows = lines.map((line) => cells('td', names.map((name) => shown(line[name]))))
  return names.length ? `<table>${cells('th', names.map(escape))}${rows.join('')}</table>` : ''
}

/** As "2026-03-14 09:26:53". */
const localTime = (time: string) => new Date(time).toLocaleString('sv')

/** What devices sent, the newest first. */
export function receivedPage(db: Database, from: number) {
  // A repeated record gets a new receivedAt and moves up again. The id settles equal times, which
  // keeps the order of pages definite.
  const rows = db.all(
    `SELECT kind, deviceId, serverId, content, receivedAt, username FROM received JOIN officeUser USING (userId)
    ORDER BY receivedAt DESC, id DESC LIMIT ? OFFSET ?`,
    [ON_A_PAGE, from],
  )
  if (!rows.length) return '<p>Nothing yet.</p>'
  const list = rows.map(({ kind, deviceId, serverId, content: stored, receivedAt, username }) => {
    // Only kinds with lines store them, so lines may be undefined here.
    const { lines, ...record } = JSON.parse(String(stored)) as Content
    const [name, number, sender] = [kind, deviceId, username].map((value) => escape(String(value)))
    const title = `<b>${name}</b> ${number} → ${serverId}, ${sender}, ${localTime(String(receivedAt))}`
    const content = [fileLink(record), fieldTable(record), lineTable(lines ?? [])].join('')
    return `<details><summary>${title}</summary>${content}</details>`
  })
  return `<p>Each with its number on the device and here, who sent it, and when.</p>
    ${list.join('\n    ')}` + (rows.length === ON_A_PAGE
      ? `<p><a href="/office?from=${from + ON_A_PAGE}">Older ones</a></p>`
      : '')
}
