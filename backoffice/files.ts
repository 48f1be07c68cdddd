/*
 * Answers requests for files, by the web service's keys in officeFile or by a cloud path in
 * cloudFile. Both look the file up in the database before they produce anything, and both end in
 * paper for documents or in picture for drawn images. An uploaded file goes before a made-up one.
 * A file that is unknown and one that belongs to another customer get the same 404.
 */
import type { Database } from 'node-sqlite3-wasm'
import { winterSlide } from './company/catalog'
import { contractFile } from './company/contracts'
import film from './company/media/shelf.mp4?inline'
import { BadRequest, decode, type Keys } from './protocol'
import { pdf, productPicture } from './pictures'
import { storedPhoto } from './uploads/photos'
import type { User } from './users'

const MOST_POINTS = 2048

/**
 * Text, nothing and 0 give the usual size, and the rest is cut to the range: "300.7" becomes 300,
 * "-5" becomes 1 and "5000" becomes 2048.
 */
const points = (wanted: string | undefined, usual: number) =>
  Math.min(Math.max(Math.trunc(Number(wanted)) || usual, 1), MOST_POINTS)

function picture(keys: Keys, number: number) {
  // The usual height follows from the width after its limit: 600 gives 450, and a wish for 5000
  // gives 2048 by 1536.
  const width = points(keys.get('size'), 600)
  return {
    type: 'image/png', content: productPicture(number, width, points(keys.get('height'), Math.round(width * 0.75))),
  }
}

const LISTED_PRODUCTS = 300

/** A price list holds the prices; other documents say what they are. */
function paper(db: Database, { cAccountId }: User, name: string) {
  const file = db.get('SELECT title, note, cAccountId FROM cFile WHERE nameFile = ? AND active = 1', [name])
  // A user without a customer number may have every active document; a customer gets their own and
  // those filed under 0.
  const isTheirs = file && (!cAccountId || [0, cAccountId].includes(Number(file.cAccountId)))
  if (!isTheirs) throw new BadRequest('No such file', 404)
  const sent = storedPhoto(db, Number(file.cAccountId), name)
  if (sent) return sent
  if (name.endsWith('.mp4')) {
    // The film is built in as a data URL, so its base64 content starts after the first comma.
    return { type: 'video/mp4', content: Buffer.from(film.slice(film.indexOf(',') + 1), 'base64') }
  }
  if (name.endsWith('.svg')) return { type: 'image/svg+xml', content: Buffer.from(winterSlide) }
  const contract = contractFile(name, String(file.title))
  if (contract) return { type: 'application/pdf', content: contract }
  // Whatever no case above has taken becomes a PDF with the title, the note and the first products
  // by sortId.
  const products = db.all(
    'SELECT code, name, packSize, listPrice FROM cItem WHERE active = 1 ORDER BY sortId LIMIT ?', [LISTED_PRODUCTS],
  )
  const prices = products.map(({ code, name: product, packSize, listPrice }) =>
    `${code}   ${product}   ${packSize} x   ${Number(listPrice).toFixed(2)}`)
  return { type: 'application/pdf', content: pdf(String(file.title), [String(file.note ?? ''), '', ...prices]) }
}

/** A file as the web service sends it: the picture of a product, or a document. */
export function officeFile(db: Database, user: User, keys: Keys) {
  const name = keys.get('filename') ?? ''
  if (keys.get('type') !== 'img') return paper(db, user, name)
  const product = Number(keys.get('iId'))
  // Number and name must belong together, although the picture is drawn from the number alone.
  if (!db.get('SELECT 1 FROM cPicture WHERE cItemId = ? AND nameFile = ? AND active = 1', [product, name])) {
    throw new BadRequest('No such picture', 404)
  }
  return picture(keys, product)
}

/** A file as the cloud keeps it: container, folders, name. */
export function cloudFile(db: Database, user: User, path: string, keys: Keys) {
  // Splitting comes before decoding, so an encoded slash stays inside its part.
  const [container, folder, ...rest] = path.split('/').map(decode)
  const name = rest.at(-1) ?? ''
  if (folder === 'Catalog') {
    // Later entries of a Map replace earlier ones, so the path decides on type, product and name,
    // while size and height still come from the request.
    return officeFile(db, user, new Map([...keys, ['type', 'img'], ['iId', rest[0]], ['filename', name]]))
  }
  if (container !== '1000') return paper(db, user, name)
  const file = db.get('SELECT cTaskFileId FROM cTaskFile WHERE cAccountId = ? AND nameFile = ?', [Number(folder), name])
  // In container 1000 the folder is the customer's number, and a customer can only open their own.
  if (!file || (user.cAccountId && user.cAccountId !== Number(folder))) throw new BadRequest('No such file', 404)
  return storedPhoto(db, Number(folder), name, true) ?? picture(keys, Number(file.cTaskFileId))
}
