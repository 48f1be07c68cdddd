import type { Database } from 'node-sqlite3-wasm'
import { BadRequest, decode, type Keys } from './protocol'
import { pdf, productPicture } from './pictures'
import { taskPhoto } from './uploads/photos'

const MOST_POINTS = 2048

const points = (wanted: string | undefined, usual: number) => Math.min(Math.max(Math.trunc(Number(wanted)) || usual, 1), MOST_POINTS)

function picture(keys: Keys, number: number) {
  const width = points(keys.get('size'), 600)
  return { type: 'image/png', content: productPicture(number, width, points(keys.get('height'), Math.round(width * 0.75))) }
}

/** A price list holds the prices; other documents say what they are. */
function paper(db: Database, name: string) {
  const file = db.get('SELECT title, note FROM cFile WHERE nameFile = ? AND active = 1', [name])
  if (!file) throw new BadRequest('No such file', 404)
  const products = db.all('SELECT code, name, packSize, listPrice FROM cItem WHERE active = 1 ORDER BY sortId LIMIT 40')
  const prices = products.map(({ code, name: product, packSize, listPrice }) => `${code}   ${product}   ${packSize} x   ${Number(listPrice).toFixed(2)}`)
  return { type: 'application/pdf', content: pdf(String(file.title), [String(file.note ?? ''), '', ...prices]) }
}

/** A file as the web service sends it: the picture of a product, or a document. */
export function officeFile(db: Database, keys: Keys) {
  const name = keys.get('filename') ?? ''
  if (keys.get('type') !== 'img') return paper(db, name)
  const product = Number(keys.get('iId'))
  if (!db.get('SELECT 1 FROM cPicture WHERE cItemId = ? AND nameFile = ? AND active = 1', [product, name])) throw new BadRequest('No such picture', 404)
  return picture(keys, product)
}

/** A file as the cloud keeps it: container, folders, name. */
export function cloudFile(db: Database, path: string, keys: Keys) {
  const [container, folder, ...rest] = path.split('/').map(decode)
  const name = rest.at(-1) ?? ''
  if (folder === 'Catalog') return officeFile(db, new Map([...keys, ['type', 'img'], ['iId', rest[0]], ['filename', name]]))
  if (container !== '1000') return paper(db, name)
  const file = db.get('SELECT cTaskFileId FROM cTaskFile WHERE cAccountId = ? AND nameFile = ?', [Number(folder), name])
  if (!file) throw new BadRequest('No such file', 404)
  return taskPhoto(db, Number(folder), name) ?? picture(keys, Number(file.cTaskFileId))
}
