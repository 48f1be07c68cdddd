/*
 * Keeps a running balance for each employee and fund in the table fundTransaction. Documents
 * change it through changeFund and managers through keepTransaction; both go through
 * addTransaction, which reads the last balance and stores the new one with the row. The settings
 * for the devices are read from that last row, so nothing has to be summed up.
 */
import type { Database } from 'node-sqlite3-wasm'
import { insertRow } from './insertRow'
import { BadRequest, serverTime, type Row } from './protocol'
import type { User } from './users'

/** What employees hold of the company's money, or owe it. Their devices know each amount as a setting. */
const funds = [
  { cTransactionTypeId: 1, name: 'Cash On Hand', setting: 'CashOnHand' },
  { cTransactionTypeId: 2, name: 'Deficit Balance', setting: 'DeficitBalance' },
  { cTransactionTypeId: 3, name: 'Reimburse Payment', setting: 'ReimbursePayment' },
  { cTransactionTypeId: 4, name: 'Car Fund', setting: 'CarFund' },
]
const MANAGERS = ['1', '3', '4', '9', '11']
/**
 * Roles are compared as whole texts between the commas: "2,11" makes a manager, "10" doesn't.
 */
export const isManager = ({ roles }: User): boolean => roles.split(',').some((role) => MANAGERS.includes(role))
const RESET = 0
/** A unit's share of the price of its case has more than two. */
const toFourPlaces = (amount: number): number => Math.round(amount * 10_000) / 10_000

export const createFundTable = `CREATE TABLE fundTransaction (
  fundTransactionId INTEGER PRIMARY KEY, cTransactionTypeId INTEGER NOT NULL, cContactId INTEGER NOT NULL,
  madeAt TEXT NOT NULL,
  amount REAL NOT NULL, notes TEXT NOT NULL, userId INTEGER NOT NULL, balance REAL NOT NULL)`

export const fundTypes = (): Row[] => funds.map(({ cTransactionTypeId, name }) => ({ cTransactionTypeId, name }))

/**
 * The row with the highest id counts, not the latest madeAt, so an entry dated back still builds
 * on the balance before it. Without any row the balance is 0.
 */
const balanceOf = (db: Database, cTransactionTypeId: number, cContactId: number) =>
  Number(db.get(`SELECT balance FROM fundTransaction WHERE cTransactionTypeId = ? AND cContactId = ?
    ORDER BY fundTransactionId DESC LIMIT 1`, [cTransactionTypeId, cContactId])?.balance ?? 0)

export const fundSettings = (db: Database, { cContactId }: User): Row[] =>
  funds.map(({ cTransactionTypeId, setting }) => ({
    n: setting, p: String(balanceOf(db, cTransactionTypeId, cContactId)),
  }))

/** The sample company has one manager, whose people are all its representatives. */
export const employees = (db: Database): Row[] =>
  (db.all('SELECT cContactId, contact FROM cAccount WHERE cContactTypeId = 3 ORDER BY contact') as {
    cContactId: number
    contact: string
  }[])
    .map(({ cContactId, contact }) => {
      // The first word is the first name and the rest stays together; a single word leaves the
      // last name empty.
      const [firstName, ...lastName] = contact.split(' ')
      return { cContactId, firstName, lastName: lastName.join(' ') }
    })

interface Transaction {
  cTransactionTypeId: number
  cContactId: number
  madeAt: string
  amount: number
  notes: string
  userId: number
  /** The amount becomes the balance. */
  isReset?: boolean
}

function addTransaction(db: Database, { isReset, ...made }: Transaction): void {
  // A reset starts from 0: with 80 in the fund, an amount of 50 leaves 50 instead of 130. The flag
  // itself is taken off because the table has no column for it.
  const before = isReset ? 0 : balanceOf(db, made.cTransactionTypeId, made.cContactId)
  insertRow(db, 'fundTransaction', { ...made, balance: toFourPlaces(before + made.amount) })
}

/**
 * These numbers must match the cTransactionTypeId of the first two funds above.
 */
export const fund = { cash: 1, deficit: 2 }

/** What a document has changed in the fund of the user who sent it. */
export function changeFund(
  db: Database,
  { cContactId, userId }: User,
  cTransactionTypeId: number,
  change: number,
): void {
  // A change that rounds to nothing, such as 0.00004, leaves no row behind.
  const amount = toFourPlaces(change)
  if (amount) {
    addTransaction(db, { cTransactionTypeId, cContactId, madeAt: serverTime(), amount, notes: 'Documents', userId })
  }
}

/** Nothing means that it is kept. */
export function keepTransaction(
  [type, employee, , madeAt, amount, notes, , kind]: string[],
  db: Database,
  user: User,
): string {
  // A missing right is thrown as a 403, while wrong values come back as a text that the caller can
  // pass on.
  if (!isManager(user)) throw new BadRequest('Only managers change funds', 403)
  const [cTransactionTypeId, cContactId, change] = [type, employee, amount].map(Number)
  const isKnown = funds.some((fund) => fund.cTransactionTypeId === cTransactionTypeId)
  if (!isKnown || !cContactId || !Number.isFinite(change)) return 'Unknown transaction'
  const isReset = Number(kind) === RESET
  // The amount is booked on the named employee, but userId records the manager who entered it.
  addTransaction(db, { cTransactionTypeId, cContactId, madeAt, amount: change, notes, userId: user.userId, isReset })
  return ''
}
