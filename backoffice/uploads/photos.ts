import type { Database } from 'node-sqlite3-wasm'
import { fileIn, type Body } from '../fileIn'
import { insertRow } from '../insertRow'
import { BadRequest, type Keys } from '../protocol'
import type { User } from '../users'

/** The bytes of photos and signed papers. They come first, and what they show with the next request. */
export const createPhotoTable = `
  CREATE TABLE receivedFile (
    isTask INTEGER NOT NULL,
    cAccountId INTEGER NOT NULL,
    name TEXT NOT NULL,
    userId INTEGER NOT NULL,
    content BLOB NOT NULL,
    PRIMARY KEY (isTask, cAccountId, name, userId)
  )`

const baseName = (path: string) => path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1)

interface SentPhoto {
  isTask: boolean
  keys: Keys
  body: Body
}

/** Customers' own users send photos of their tasks. Other files can take the place of the company's papers. */
export async function keepPhoto(db: Database, user: User, { isTask, keys, body }: SentPhoto) {
  const account = Number(keys.get('cAccountId')) || user.cAccountId
  if (user.cAccountId && !(isTask && account === user.cAccountId)) {
    throw new BadRequest('Customers send photos of their own tasks only', 403)
  }
  const file = await fileIn(body)
  if (!file) throw new BadRequest('No file, or not all of it')
  insertRow(db, 'receivedFile', {
    isTask: Number(isTask), cAccountId: account, name: baseName(keys.get('fileName') || file.name),
    userId: user.userId, content: new Uint8Array(await file.arrayBuffer()),
  }, 'REPLACE')
}

export const hasPhoto = (db: Database, { userId }: User, isTask: boolean, path: string) =>
  db.get('SELECT 1 FROM receivedFile WHERE isTask = ? AND name = ? AND userId = ?', [
    Number(isTask), baseName(path), userId,
  ]) !== null

/** A photo of a visit to an account, or of one of its tasks. */
export function storedPhoto(db: Database, cAccountId: number, name: string, isTask = false) {
  const file = db.get('SELECT content FROM receivedFile WHERE isTask = ? AND cAccountId = ? AND name = ?', [
    Number(isTask), cAccountId, baseName(name),
  ])
  return file ? asSent(name, file.content as Uint8Array) : undefined
}

/** Whatever the sender called it, a browser must never take it for a page. */
const asSent = (name: string, content: Uint8Array) =>
  ({ type: /\.pdf$/i.test(name) ? 'application/pdf' : 'image/jpeg', content: Buffer.from(content) })
