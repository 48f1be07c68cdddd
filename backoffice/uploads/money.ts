import type { Database } from 'node-sqlite3-wasm'
import { SALE } from '../../src/features/documents/lineMeaning'
import { amountsOf, weightOf, type LineRules } from '../../src/features/documents/totals'
import { roundMoney } from '../../src/framework/values'
import { changeFund, fund } from '../funds'
import { settingOf } from '../settings'
import type { Fields } from './content'
import { INVOICE, isApproved, meantLines, PURCHASE, typeOf, type MeantLine } from './stock'
import type { Content, Upload } from './upload'

const UNITS = 2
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

/** The goods as they were billed, without tax and deposit. */
function moneyOfLine(db: Database, line: MeantLine, rules: LineRules): Money {
  const product = db.get('SELECT packSize, unitWeight AS weight FROM cItem WHERE cItemId = ?', [Number(line.cItemId)])
  const [packSize, weight] = [Number(product?.packSize) || 1, Number(product?.weight)]
  const [cUnitTypeId, price, discount] = [line.cUnitTypeId, line.price, line.discount].map(Number)
  const isUnits = cUnitTypeId === UNITS
  // Units arrive as a part of their case with four places.
  const qty = isUnits ? Math.round(Number(line.qty) * packSize) : Number(line.qty)
  const counted = { qty, price, discount, packSize, cUnitTypeId, weight, miscAmount: 0, ItemStatusId: SALE }
  if (line.meaning === 'exchanged') {
    // By the piece, to a hundredth of a cent.
    const piece = roundMoney(price / packSize, 4)
    return { cash: 0, deficit: isUnits ? roundMoney(-qty * weightOf(counted, rules) * piece) : 0 }
  }
  const billed = amountsOf(counted, rules)
  return { cash: billed.goods - billed.discount, deficit: discount > 0 && isDeal(db, line) ? billed.discount : 0 }
}

/** All that was billed counts, also goods that nobody can sell again, less what was taken off the whole document. */
function moneyOf(upload: Upload, record?: Content, lines: Fields[] = []): Money {
  const type = record && isApproved(record) && record.void !== '1' ? typeOf(record) : 0
  if (![INVOICE, PURCHASE].includes(type)) return nothing
  const rules = { multiplyQtyByWeight: settingOf(upload.user.company, 'MultiplyQtyByWeight') === 'true' }
  const { cash, deficit } = meantLines(upload, lines).map((line) => moneyOfLine(upload.db, line, rules))
    .reduce(add, { cash: -Number(record?.discountAmount), deficit: 0 })
  return type === PURCHASE ? { cash: -cash, deficit: 0 } : { cash, deficit }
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
