/*
 * Holds each report as data with a function: parameters tell what can be entered, and make queries
 * the database and returns a table. The queries return raw numbers, which are summed for the
 * total, while money turns amounts into text for display. Sales and route settle in make what a
 * blank entry means: the user's own sales, the last 30 days, or a whole route.
 */
import type { Database } from 'node-sqlite3-wasm'
import { allowed } from '../calls'
import type { Row } from '../protocol'
import type { User } from '../users'

/** What a user has entered, by the parameter's name; several values are joined by commas. */
export type Given = Map<string, string>

export interface Parameter {
  name: string
  description: string
  datatype: 'Integer' | 'DateTime'
  multivalue?: boolean
  allowblank?: boolean
  /** The parameter whose value decides what can be chosen here. */
  follows?: string
  /**
   * A function, so that a day counted back from today is worked out at each request and not once
   * at the start.
   */
  first?: () => string
  /** `value` is sent, `name` shown. */
  choices?: (db: Database, given: Given) => Row[]
}

export interface Table {
  /** Numbers stand at the end of their column. */
  columns: { name: string; isNumber?: boolean }[]
  rows: (string | number)[][]
  total?: (string | number)[]
}

/**
 * The group and the name form the path by which a report is found, so no two reports may share
 * both.
 */
export interface Report {
  group: string
  name: string
  description: string
  iconPath: string
  parameters: Parameter[]
  make: (db: Database, user: User, given: Given) => Table
}

export const money = (amount: unknown): string =>
  Number(amount).toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
const sum = (rows: Row[], name: string): number => rows.reduce((total, row) => total + Number(row[name]), 0)
const today = (daysAgo = 0): string => new Date(Date.now() - daysAgo * 86_400_000).toISOString().slice(0, 10)

/** A customer's contacts are rows of their own. */
const customers = `(SELECT cAccountId, name, city, accountRepId, lastVisit, balance, min(cContactId) FROM cAccount
  GROUP BY cAccountId)`
const SALES_REP = 3
/**
 * It stands in quotes in the query, as the fields of a received document are compared as text: in
 * SQLite the JSON number 2 would not equal '2'.
 */
const APPROVED = 2
/** Devices send an invoice as an order that is to be invoiced at once. */
const isInvoice = `(content ->> 'OrderTypeId' = '2' OR content ->> 'OrderTypeId' = '1'
  AND content ->> 'SyncFlag' LIKE '2%')`

const sales: Report = {
  group: 'Sales',
  name: 'Sales by Representative',
  description: 'What each of your people has invoiced in a period',
  iconPath: 'chart1.png',
  parameters: [
    {
      name: 'employeeIds',
      description: 'Sales Rep',
      datatype: 'Integer',
      multivalue: true,
      allowblank: true,
      choices: (db) =>
        db.all(
          `SELECT cContactId AS value, name FROM cAccount WHERE cContactTypeId = ${SALES_REP} ORDER BY name`,
        ) as Row[],
    },
    { name: 'startDate', description: 'From', datatype: 'DateTime', first: () => today(30) },
    { name: 'endDate', description: 'To', datatype: 'DateTime' },
  ],
  make(db, user, given) {
    // Without a choice the report is about the user alone. What is chosen still passes through
    // allowed, whose JSON list the query reads with json_each.
    const people = given.get('employeeIds') || String(user.cContactId)
    // Invoices in cInvoice count for the customer's representative, approved documents from
    // devices for the user who sent them. The customers subquery yields one row an account;
    // otherwise an invoice would count once for each contact. The days are compared in the ON
    // clause, since in WHERE they would drop people without invoices, who are to appear with 0. A
    // day with a time behind it is greater as text than the day alone, so without substr the last
    // day would be missed.
    const rows = db.all(
      `
      WITH invoice AS (
        SELECT accountRepId AS rep, cInvoiceDate AS day, totalAmount AS amount
        FROM cInvoice JOIN ${customers} USING (cAccountId) WHERE void = 0
        UNION ALL
        SELECT cContactId, content ->> 'OrderReqDate', CAST(content ->> 'totalAmount' AS REAL)
        FROM received JOIN officeUser USING (userId)
        WHERE kind = 'newOrder' AND ${isInvoice} AND content ->> 'cStatusId' = '${APPROVED}'
        AND content ->> 'void' IS NOT '1'
      )
      SELECT name, count(amount) AS invoices, coalesce(sum(amount), 0) AS total
      FROM cAccount LEFT JOIN invoice ON rep = cContactId AND substr(day, 1, 10) BETWEEN ? AND ?
      WHERE cContactTypeId = ${SALES_REP} AND cContactId IN (SELECT value FROM json_each(?))
      GROUP BY cContactId ORDER BY total DESC`,
      [given.get('startDate') || today(30), given.get('endDate') || today(), allowed(db, user, people)],
    ) as Row[]
    return {
      columns: [{ name: 'Sales Rep' }, { name: 'Invoices', isNumber: true }, { name: 'Total', isNumber: true }],
      rows: rows.map(({ name, invoices, total }) => [String(name), Number(invoices), money(total)]),
      total: ['Total', sum(rows, 'invoices'), money(sum(rows, 'total'))],
    }
  },
}

/**
 * Shared by the choices and the report, so that both see the same customers. It holds one ?, the
 * route's id, and ends inside WHERE: further conditions or an ORDER BY can follow.
 */
const ofRoute = `FROM cRouteXref JOIN ${customers} USING (cAccountId) WHERE cRouteId = ? AND cRouteXref.active = 1`

const route: Report = {
  group: 'Sales',
  name: 'Customers of a Route',
  description: 'Last visits and open balances, in the order of the route',
  iconPath: 'customer.png',
  parameters: [
    {
      name: 'routeId',
      description: 'Route',
      datatype: 'Integer',
      choices: (db) => db.all('SELECT id AS value, name FROM cRoute WHERE active = 1 ORDER BY sortId') as Row[],
    },
    {
      name: 'customerIds',
      description: 'Customers',
      datatype: 'Integer',
      multivalue: true,
      allowblank: true,
      follows: 'routeId',
      choices: (db, given) =>
        db.all(`SELECT cAccountId AS value, name ${ofRoute} ORDER BY sortId`, [Number(given.get('routeId'))]) as Row[],
    },
  ],
  make(db, _, given) {
    // Blanks must go before Number: splitting '' gives [''], and Number('') is 0, which would look
    // for customer 0 instead of showing the whole route.
    const chosen = (given.get('customerIds') ?? '').split(',').filter(Boolean).map(Number)
    const all = db.all(`SELECT * ${ofRoute} ORDER BY sortId`, [Number(given.get('routeId'))]) as Row[]
    const rows = all.filter(({ cAccountId }) => !chosen.length || chosen.includes(Number(cAccountId)))
    return {
      columns: [{ name: 'Customer' }, { name: 'City' }, { name: 'Last visit' }, { name: 'Balance', isNumber: true }],
      rows: rows.map(({ name, city, lastVisit, balance }) => [
        String(name),
        String(city),
        String(lastVisit).slice(0, 10),
        money(balance),
      ]),
      total: ['Total', '', '', money(sum(rows, 'balance'))],
    }
  },
}

const MAIN_WAREHOUSE = 1

const stock: Report = {
  group: 'Warehouse',
  name: 'Stock',
  description: 'What lies in the main warehouse, and its value',
  iconPath: 'inventory.png',
  parameters: [],
  make(db) {
    // Beside max(), SQLite takes runningQty from the row that holds the maximum, so quantity is
    // that of the latest entry. Entries of the same date are decided by their id, padded to 12
    // digits because text is compared: '9' would beat '10', but '000000000009' does not beat
    // '000000000010'.
    const rows = db.all(`
      SELECT code, name, quantity, quantity * listPrice AS value
      FROM cItem JOIN (
        SELECT cItemId, runningQty AS quantity, max(cInventoryItemDate || printf('%012d', cInventoryItemId))
        FROM cInventoryItem WHERE cWarehouseId = ${MAIN_WAREHOUSE} GROUP BY cItemId
      ) USING (cItemId)
      WHERE quantity <> 0 ORDER BY sortId`) as Row[]
    return {
      columns: [
        { name: 'Code' },
        { name: 'Product' },
        { name: 'Cases', isNumber: true },
        { name: 'Value', isNumber: true },
      ],
      rows: rows.map(({ code, name, quantity, value }) => [String(code), String(name), Number(quantity), money(value)]),
      total: ['Total', '', '', money(sum(rows, 'value'))],
    }
  },
}

/**
 * The catalogue numbers reports by their place here, so a new one at the end leaves the other ids
 * as they are.
 */
export const reports = [sales, route, stock]
