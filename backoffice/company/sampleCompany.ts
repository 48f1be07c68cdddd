/*
 * Puts the whole sample company together and writes it to the database. makeAccounts creates
 * everybody the company deals with, the other fillers build their tables from those accounts and
 * products, and fillCompany gathers all rows before inserting them. Accounts and links share one
 * seeded generator, so the order of calls and draws decides the data. The accounts that can log in
 * come last, as they refer to contacts made earlier.
 */
import type { Database } from 'node-sqlite3-wasm'
import { config } from '../../src/config'
import { addUser } from '../users'
import { catalogRows } from './catalog'
import { contractRows } from './contracts'
import { fileRows } from './files'
import { families, firstNames, houses, signs, trades } from './names'
import { paperworkRows } from './paperwork'
import { productRows } from './products'
import { promotionRows } from './promotions'
import { deliveryNotes, openingHours, referenceRows } from './reference'
import { addRows, FIRST_VENDOR, numbered, seeded, workday, type Account, type Rows } from './rows'
import { addressIn, beyond, region } from './towns'
import { untidy } from './untidy'
import { visitRows } from './visits'
import { fillWarehouse } from './warehouse'

/**
 * Numbers of customers.
 */
const named = { sample: 400, large: 50_000 }
/** A number is that of its customers; none has fewer than the sample. */
export type CompanySize = keyof typeof named | number

/** `gap` is the widest one between the account numbers of two customers, which all have six digits. */
function sizesOf(company: CompanySize) {
  const customers = Math.max(named.sample, typeof company === 'number' ? company : named[company])
  // The average step between account numbers is about half the gap. For 50,000 customers the gap
  // is 30, the average step 15.5, and the last number lies near 875,000, still six digits. The
  // sample gets the full 240.
  return {
    customers,
    products: Math.max(320, Math.round(customers * 0.4)),
    towns: customers > named.sample ? [...region, ...beyond] : region,
    gap: Math.min(240, Math.floor(1_500_000 / customers)),
  }
}

/**
 * Of every 50 customers, the first six are a chain: a head office and five shops.
 */
const CHAIN_EVERY = 50
const CHAIN_SHOPS = 6
const CHAINS_GROUP = 3
const SHOPS_A_ROUTE = 12
const FIRST_CUSTOMER = 100_000

/** Projects are worked on in visits to the company itself. */
const ownCompany = { cContactId: 1000, cAccountId: 1003, customerId: 1003, cContactTypeId: 1, name: 'Rovo Projects' }

/**
 * Taking accents apart and dropping the marks keeps the base letter: 'Café Rössli' becomes
 * 'cafe-rossli'. Anything else between letters shrinks to one hyphen.
 */
const slug = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z]+/g, '-')

/** Everybody whom the company deals with: its representatives, suppliers, distributors and customers. */
function makeAccounts(company: CompanySize, random: () => number) {
  const { customers, towns, gap } = sizesOf(company)
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]
  // Counted up before use, so the first contact is 1001 and 1000 stays free for ownCompany.
  let contactId = 1000

  function account(cContactTypeId: number, cAccountId: number, name: string, town = pick(towns)): Account {
    const contact = `${pick(firstNames)} ${pick(families)}`
    const phone = () => `${town.areaCode}555${String(Math.floor(random() * 10_000)).padStart(4, '0')}`
    // Common values for every kind of account; representatives and customers spread this and
    // override what differs.
    return {
      cContactId: ++contactId,
      cAccountId,
      customerId: cAccountId,
      cContactTypeId,
      cStatusId: 1,
      accountRepId: 0,
      name,
      contact,
      refNumber: '',
      terms: '30 days net',
      ...addressIn(town, random),
      address2: '',
      country: 'Switzerland',
      phone: phone(),
      fax: random() < 0.2 ? phone() : '',
      email: `${slug(contact).replace('-', '.')}@${slug(name)}.example`,
      creditLine: 0,
      balance: 0,
      parentId: 0,
      frequency: 4,
      isPrimary: 1,
      tax1Exempt: 0,
      tax2Exempt: 1,
      cInvoiceTemplateId: 1,
      lastVisit: '',
      prevVisit: '',
      active: 1,
    }
  }

  // A representative is named after the contact drawn inside account, so the name can only be
  // filled in afterwards. The first six towns are their homes.
  const reps = Array.from({ length: 6 }, (_, index): Account => {
    const rep = account(3, 501 + index, '', towns[index])
    return { ...rep, name: rep.contact, email: `${slug(String(rep.contact)).replace('-', '.')}@rovo.example` }
  })
  // Steps of 7 give each supplier a different family name, which the product names use to tell
  // makers apart.
  const vendors = Array.from({ length: 12 }, (_, index) =>
    account(2, FIRST_VENDOR + index, `${families[index * 7]} ${pick(['Dairy', 'Mills', 'Beverages', 'Import'])}`))
  const distributors = Array.from({ length: 4 }, (_, index) =>
    account(6, 701 + index, `${families[index * 9 + 3]} Logistics`))

  // Runs parallel to the customers: the same index is the same shop, which makeLinks relies on.
  const groups: number[] = []
  let cAccountId = FIRST_CUSTOMER
  let chain = { name: '', head: 0 }

  // Remembers the current chain between calls, so customers must be made in order, and cAccountId
  // must already be that of the customer being named.
  function customerName(index: number, town: string): [name: string, group: number] {
    const place = index % CHAIN_EVERY
    if (place === 0) chain = { name: `${pick(families)} ${pick(['Markets', 'Bakeries', 'Bistros'])}`, head: cAccountId }
    if (place < CHAIN_SHOPS) return [place === 0 ? `${chain.name} Head Office` : `${chain.name} ${town}`, CHAINS_GROUP]
    const [trade, group] = pick(trades)
    const kind = random()
    if (kind < 0.25) return [`${pick(houses)} ${pick(signs)}`, 2]
    if (kind < 0.55) return [`${pick(families)} & ${pick(families)} ${trade}`, group]
    return [`${pick(families)} ${trade}`, group]
  }

  function customer(_: unknown, index: number): Account {
    cAccountId += 1 + Math.floor(random() * gap)
    // The power favours the front of the list: with 30 towns, a draw of 0.5 gives place 9 instead
    // of 15.
    const town = towns[Math.floor(random() ** 1.6 * towns.length)]
    const [name, group] = customerName(index, town.name)
    groups.push(group)
    const frequency = pick([1, 2, 2, 4, 4, 4, 8, 12])
    // Up to one and a half times the interval: with a visit every 4 weeks the last was up to 42
    // days ago, so about a third of the customers are overdue.
    const daysAgo = random() * frequency * 7 * 1.5
    const visited = random() > 0.04
    const creditLine = pick([0, 2000, 5000, 10_000])
    // Customers never visited have the status New and no visit dates. The balance is at most 60
    // percent of the credit line, so those without one pay cash and owe nothing. All customers of
    // a town share a representative.
    return {
      ...account(1, cAccountId, name, town),
      cStatusId: visited ? pick([1, 1, 1, 1, 1, 1, 3, 4]) : 2,
      accountRepId: reps[towns.indexOf(town) % reps.length].cContactId,
      refNumber: `${town.canton}-${cAccountId}`,
      terms: creditLine ? pick(['30 days net', '10 days net']) : 'Cash',
      creditLine,
      balance: Math.round(random() * creditLine * 60) / 100,
      parentId: index % CHAIN_EVERY > 0 && index % CHAIN_EVERY < CHAIN_SHOPS ? chain.head : 0,
      frequency,
      isPrimary: random() < 0.92 ? 1 : 0,
      lastVisit: visited ? workday(daysAgo) : '',
      prevVisit: visited ? workday(daysAgo + frequency * 7) : '',
    }
  }

  return { reps, vendors, distributors, customers: Array.from({ length: customers }, customer), groups }
}

/** What hangs on the customers, by table. */
function makeLinks(customers: Account[], groups: number[], random: () => number): Rows {
  const ids = customers.map((customer) => customer.cAccountId)
  const choose = (from: number, count: number) => from + Math.floor(random() * count)
  const some = (share: number) => ids.filter(() => random() < share)
  // Ids of cCustomFieldOptionValue: 1 to 5 are the weekdays, and 6 to 8, drawn below, the shop
  // sizes.
  const days = ids.map((id) => [choose(1, 5), id])
  const shopSizes = some(0.7).map((id) => [choose(6, 3), id])
  const texts = [
    ...some(0.6).map((id) => [1, id, openingHours[choose(0, openingHours.length)]]),
    ...some(0.25).map((id) => [2, id, deliveryNotes[choose(0, deliveryNotes.length)]]),
  ]
  // Customers of the gastronomy group get the second tax rate.
  const standardTax = ids.filter((_, index) => groups[index] === 2)
  const routed = ids.slice(0, 5 * SHOPS_A_ROUTE)
  // The 60 routed customers are dealt out in turn: index 7 goes to route 3 as its second stop.
  return {
    cCustomerGroupAccountXref: numbered(ids.map((id, index) => [groups[index], id])),
    cCustomFieldOptionValueXref: numbered([...days, ...shopSizes].map((row) => [...row, 1])),
    cCustomFieldValue: numbered(texts),
    cTaxRateAccountXref: numbered(standardTax.map((id) => [2, id, 1])),
    cRouteXref: numbered(routed.map((id, index) => [1 + (index % 5), id, 1 + Math.floor(index / 5), 1])),
  }
}

/** Fills new tables with the sample company and the people who can log in to it. */
export async function fillCompany(db: Database, company: CompanySize) {
  const random = seeded(4711)
  const { reps, vendors, distributors, customers, groups } = makeAccounts(company, random)
  const [rep, manager, storekeeper] = reps
  const { products, rows } = productRows(sizesOf(company).products, { vendors, distributors, customers })
  // Made ahead of the rest, because fileRows needs the finished tasks.
  const paperwork = paperworkRows(customers, rep, manager)
  const filled: Rows = {
    cAccount: [...reps, ...vendors, ...distributors, ...customers],
    ...referenceRows,
    ...makeLinks(customers, groups, random),
    ...rows,
    ...visitRows(products, customers, rep),
    ...promotionRows(products, customers),
    ...catalogRows(products),
    ...paperwork,
    ...fileRows(products, paperwork.cTask as Account[]),
  }
  // Added to the rows already there; spreading them in above would replace any table of the same
  // name.
  for (const [table, list] of Object.entries(contractRows(customers))) {
    filled[table] = [...(filled[table] ?? []), ...list]
  }
  for (const [table, list] of Object.entries(untidy(filled))) addRows(db, table, list)
  // Borrows the first representative's values for the remaining columns, with ids and name
  // replaced.
  addRows(db, 'cAccount', [{ ...rep, ...ownCompany }])
  fillWarehouse(db, products, customers)

  const { username, password } = config.sampleAccount
  // The first six customers are a chain, so this is the first shop that stands alone.
  const owner = customers[CHAIN_SHOPS]
  const [cContactId, managerId] = [Number(rep.cContactId), Number(manager.cContactId)]
  // Contacts and employees are tied by id to the representatives above; the recovery user shares
  // those of the manager.
  const people = [
    { userId: 1, username, roles: '2', cContactId, cEmployeeId: 1, cAccountId: 0 },
    { userId: 2, username: 'manager', roles: '3', cContactId: managerId, cEmployeeId: 2, cAccountId: 0 },
    { userId: 4, username: config.recoveryUser, roles: '1', cContactId: managerId, cEmployeeId: 2, cAccountId: 0 },
    {
      userId: 5, username: 'warehouse', roles: '4', cContactId: Number(storekeeper.cContactId), cEmployeeId: 3,
      cAccountId: 0,
    },
    {
      userId: 3, username: 'customer', roles: '7', cContactId: Number(owner.cContactId), cEmployeeId: 0,
      cAccountId: Number(owner.cAccountId),
    },
  ]
  // Waits for each one, so users are added one after another and a failure stops the rest.
  for (const person of people) await addUser(db, { ...person, password })
}
