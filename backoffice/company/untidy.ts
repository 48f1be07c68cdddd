import { columnsOf } from '../uploads/rows'
import { day, type Account, type Rows, type Value } from './rows'

/*
 * Companies that have worked for years have data that nobody would make up: the app has to live with all of this.
 * The changed rows stand at the end of their lists, where no example looks for its first customer or product.
 */

const CUSTOMER = 1

const customersOf = (accounts: Account[]): Account[] =>
  accounts.filter(({ cContactTypeId }) => cContactTypeId === CUSTOMER)

/** Text that looks like the protocol's own signs, like a page, or like SQL. */
const oddNames = [
  'Deli ^| Bar', `O'Brien's "Corner" Deli`, 'Sons & <b>Bold</b>', 'Kiosk 24|7', 'Restaurant 100 % <i>Bio</i>',
]
const oddNote = `Gate code 4^|7, then "ring twice" <br> & wait: it's the 2nd door`

/** Customers of a company that was taken over have kept the numbers that they had there. */
const TAKEN_OVER = 60
const keepOldNumbers = (customers: Account[]): void =>
  customers.slice(-TAKEN_OVER).forEach((customer, index) => { customer.customerId = 3001 + index * 7 })

/** More was sold than the ledger knew of. */
function oversell({ cItem, cInventoryItem }: Rows): void {
  for (const item of (cItem as Account[]).slice(-3)) {
    const [quantity, inStock] = [-Number(item.inStock) - 4, -4]
    Object.assign(item, { inStock })
    cInventoryItem.push(
      [cInventoryItem.length + 1, 10, 2, 0, item.cItemId, day(1), 1, quantity, inStock, 'R999999', 0] as Value[],
    )
  }
}

/** Every contact of a customer comes as a row of its own, the later ones long after the first. */
function furtherContacts(accounts: Account[]): Account[] {
  const last = Math.max(...accounts.map(({ cContactId }) => Number(cContactId)))
  return customersOf(accounts).filter((_, index) => index % 8 === 3).slice(0, 400).flatMap((customer, index) =>
    ['Accounts Payable', 'Night Desk'].slice(0, 1 + (index % 2)).map((contact, turn): Account => ({
      ...customer, cContactId: last + 1 + index * 2 + turn, contact,
      email: `desk${turn}@${String(customer.email).split('@')[1]}`,
    })))
}

/** Some dates were written by another program, with a time. */
const dates: Record<string, string[]> = {
  cAccount: ['lastVisit', 'prevVisit'],
  cCustomerTemplate: ['HistDate1', 'HistDate2'],
  cInvoice: ['cInvoiceDate', 'dueDate', 'shipDate'],
  cCustomerGroupPrice: ['startDate', 'endDate'],
  cCustomerPrice: ['startDate', 'endDate'],
  cItemPromoCal: ['startDate', 'endDate'],
  cMessage: ['startDate', 'endDate'],
  cRMAItem: ['invoiceDate'],
  cNote: ['noteDate'],
  cTask: ['taskDateTime', 'dueDateTime'],
}
const withTime = (value: Value): Value => (/^\d{4}-\d\d-\d\d$/.test(String(value)) ? `${value}T00:00:00` : value)

function addTimes(filled: Rows): void {
  for (const [table, names] of Object.entries(dates)) {
    const isDate = columnsOf(table).map((name) => names.includes(name))
    filled[table] = filled[table].map((row, index) => {
      if (index % 3) return row
      if (Array.isArray(row)) return row.map((value, place) => (isDate[place] ? withTime(value) : value))
      return { ...row, ...Object.fromEntries(names.map((name) => [name, withTime(row[name] ?? '')])) }
    })
  }
}

/** What the office reckons for a customer's template: their own price for a product where they have one. */
function addOwnPrices({ cCustomerPrice, cCustomerTemplate }: Rows): void {
  const today = day(0)
  const prices = new Map((cCustomerPrice as Value[][])
    .filter(([, , , , from, to]) => String(from) <= today && String(to) >= today)
    .map(([, cItemId, cAccountId, price]) => [`${cAccountId} ${cItemId}`, price]))
  for (const row of cCustomerTemplate as Value[][]) row[8] = prices.get(`${row[1]} ${row[2]}`) ?? row[8]
}

/** A task is in a status that was given up since, and another one was never given to anybody. */
function addLooseEnds({ cTask, cTaskStatus }: Rows): void {
  const tasks = cTask as Record<string, Value>[]
  const cTaskStatusId = cTaskStatus.length + 1
  cTaskStatus.push([cTaskStatusId, 'On hold', 0])
  Object.assign(tasks[7], { cTaskStatusId })
  Object.assign(tasks[8], { cTaskStatusId: 1, assignedTo: 0, assignedToName: '' })
}

/** Makes a company as untidy as real ones are. */
export function untidy(filled: Rows): Rows {
  const accounts = filled.cAccount as Account[]
  const customers = customersOf(accounts)
  oddNames.forEach((name, index) => Object.assign(customers.at(-1 - index)!, { name }))
  keepOldNumbers(customers)
  accounts.push(...furtherContacts(accounts))
  oversell(filled)
  const notes = filled.cNote as Value[][]
  notes.push([notes.length + 1, 1, customers[1].cAccountId, oddNote, 1, day(9)])
  Object.assign((filled.cItem as Account[]).at(-1)!, { note: 'Sold in 6" boxes <new> ^| ask first' })
  addOwnPrices(filled)
  addLooseEnds(filled)
  addTimes(filled)
  return filled
}
