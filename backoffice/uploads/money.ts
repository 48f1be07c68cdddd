import type { Database } from 'node-sqlite3-wasm'
import { changeFund, fund } from '../funds'
import type { Fields } from './content'
import { INVOICE, movingLines, PURCHASE, typeOf, type MovingLine } from './stock'
import type { Content, Upload } from './upload'

const UNITS = '2'
/** A special that takes a named amount off a case; the company pays it back, as it does for exchanged pieces. */
const DEAL = 6

interface Money {
  cash: number
  deficit: number
}

const nothing: Money = { cash: 0, deficit: 0 }
const add = (sum: Money, { cash, deficit }: Money): Money =>
  ({ cash: sum.cash + cash, deficit: sum.deficit + deficit })

const isDeal = (db: Database, { misc, cItemId }: Fields): boolean =>
  !!db.get('SELECT 1 FROM cItemSpecial WHERE cItemSpecialId = ? AND cItemId = ? AND cCalculationTypeId = ?',
    [Number(misc) || 0, Number(cItemId), DEAL])

function moneyOfLine(db: Database, line: MovingLine, type: number): Money {
  const packSize = Number(db.get('SELECT packSize FROM cItem WHERE cItemId = ?', [Number(line.cItemId)])?.packSize) || 1
  const isUnits = line.cUnitTypeId === UNITS
  // Units arrive as a part of their case with four places.
  const cases = isUnits ? Math.round(Number(line.qty) * packSize) / packSize : Number(line.qty)
  const [price, discount] = [Number(line.price), Number(line.discount)]
  if (type === PURCHASE) return { cash: -cases * price, deficit: 0 }
  if (line.meaning === 'exchanged') return { cash: 0, deficit: isUnits ? -cases * price : 0 }
  if (line.meaning !== 'sold') return nothing
  const isPaidBack = discount > 0 && isDeal(db, line)
  return { cash: cases * (price - discount), deficit: isPaidBack ? cases * discount : 0 }
}

function moneyOf(upload: Upload, record?: Content, lines?: Fields[]): Money {
  const type = record ? typeOf(record) : 0
  const counted = [INVOICE, PURCHASE].includes(type) ? movingLines(upload, record, lines) : []
  return counted.map((line) => moneyOfLine(upload.db, line, type)).reduce(add, nothing)
}

/**
 * Vans sell and buy for cash: what an approved document brought is in its user's funds once, however often it arrives,
 * and out again when it comes voided.
 */
export function bookMoney(upload: Upload): void {
  const { db, user, record, lines, before } = upload
  const [now, earlier] = [moneyOf(upload, record, lines), moneyOf(upload, before, before?.lines)]
  changeFund(db, user, fund.cash, now.cash - earlier.cash)
  changeFund(db, user, fund.deficit, now.deficit - earlier.deficit)
}
