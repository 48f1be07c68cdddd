/*
 * Runs a whole back office on a temporary data file and speaks to it over HTTP as a device, a
 * browser or a foreign page would. Requests are texts of keys that start from one demo login; the
 * helpers post them to whatever office is running and unpack the reply into its result sets. The
 * tests share that office and its data and run in the order written, so a password, a balance or a
 * device number that one of them stores is there for the next. Some stop the office and start it
 * again on the same file, which shows what survives a restart.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { config } from '../src/config'
import { channelKeys } from './channel'
import { companies, type Company } from './companies'
import { downloads } from './downloads'
import type { Row, SetDocument } from './protocol'
import { startOffice } from './server'
import { downloadForm, readReply } from './testing'

const folder = mkdtempSync(join(tmpdir(), 'office-'))
const appFolder = join(folder, 'app')
const dataFile = join(folder, 'office.sqlite')
/**
 * Port 0 lets the system pick a free port, so tests take the address from office.url at the time
 * of each call and never keep it across a restart.
 */
const start = () => startOffice({ port: 0, company: 'sample', dataFile, appFolder })
let office: Awaited<ReturnType<typeof start>>

beforeAll(async () => {
  mkdirSync(join(appFolder, 'assets'), { recursive: true })
  // Each file holds its own name as content. The last one lands beside the app's folder, not in
  // it, so that the paths tried further down have something real to reach if they escape.
  for (const file of ['index.html', 'sw.js', 'assets/sqlite3-a1.wasm', '../secret.txt']) {
    writeFileSync(join(appFolder, file), file)
  }
  office = await start()
})
// The office must let go of its data file before the folder around it is deleted.
afterAll(async () => {
  await office.stop()
  rmSync(folder, { recursive: true })
})

/**
 * Other logins are made from this text with replace(), which changes the first match only. It
 * works because "demo", "1234" and "RovoSample" each stand here once; the contact and employee
 * numbers stay those of the demo user whoever logs in.
 */
const asDemo = 'db=RovoSample&id=demo&pw=1234&cContactId=1001&cEmployeeId=1&spltid=1&v=346&appId=1'
const everything = 'SyncFlag=-1&lastSync=1/1/2010'
/**
 * A plain string goes out as text/plain, which the office reads as keys just like a form. Tests
 * that need another type or other headers call fetch or request themselves.
 */
const post = (body: string, path = '/zorws/Getdata.aspx') => fetch(office.url + path, { method: 'POST', body })

const ask = async (body: string): Promise<SetDocument[]> => readReply(await (await post(body)).text())

/**
 * Gives 0 for a refused login, since refusals carry the id 0. The password is encoded because "&",
 * "+" and "%" would otherwise cut or change it.
 */
const userId = async (name: string, password: string, db = 'RovoSample') => {
  const [{ Login }] = await ask(`table=cUserConfig&id=${name}&pw=${encodeURIComponent(password)}&db=${db}`)
  return Number(Login?.[0].id)
}

describe('company configuration', () => {
  const configure = (account: string, identifier = config.accessIdentifier) =>
    post(`table=cfg&id=${identifier}&db=${account}`)

  // The address in the answer is built from the Host header of the request, so it has to match the
  // port that this run happened to get.
  test('leads to the web service under the address that the caller used', async () => {
    const { ResultSet } = await (await configure('4711')).json()
    expect(ResultSet).toMatchObject({ TotalRecords: 1, Result: [{ db: 'RovoSample', url: `${office.url}/zorws/` }] })
  })

  // The two refusals differ: an unknown account number is a normal reply with no results, while a
  // wrong identifier ends in 403 before the account is looked up.
  test('knows no other account number, and answers nobody without the access identifier', async () => {
    expect((await (await configure('4712')).json()).ResultSet).toEqual({ TotalRecords: 0, Result: [] })
    expect((await configure('4711', 'guessed')).status).toBe(403)
  })
})

describe('the companies that it plays', () => {
  // Account numbers sit in lists within two groups of lists; flatMap removes one level and flat
  // the other, which leaves plain numbers to search.
  const exceptions = [config.accounts, config.orderAccounts].flatMap((lists) => Object.values<string[]>(lists)).flat()

  test.each(Object.entries<Company>(companies))('%s', async (name, { cAccountId, db, settings, lacks = [] }) => {
    // Of all companies, only the sample one may have its account number in these lists.
    expect(exceptions.includes(cAccountId)).toBe(name === 'sample')
    const login = asDemo.replace('RovoSample', db)
    const [{ Result }] = await ask(`table=cUserConfig&${login}`)
    // Settings arrive as pairs of n and p and are folded into one object. The company's own
    // settings are spread last, so a company that names EnableTax1 itself overrides the general
    // expectation.
    expect(Object.fromEntries(Result!.map(({ n, p }) => [n, p]))).toMatchObject({ EnableTax1: 'true', ...settings })
    const lists = (await ask(downloadForm('RefTables', login))).flatMap((list) => list.Result)
    // Rows are counted, not sets: a company that lacks this download still gets its main set, but
    // an empty one. A company with anything in "lacks" is therefore expected to lack RefTables.
    expect(lists.length > 0).toBe(!lacks.length)
  })
})

test('managers change what their people hold, who learn it with their next login', async () => {
  // No "table" is sent, so the office takes the call for "General". The manager still has the
  // first password here; the login tests below change it, so this test has to run before them.
  const as = (user: string, spName: string, params: string) =>
    post(`spName=${spName}&params=${params}&${asDemo.replace('demo', user)}`)
  const settings = async () => (await ask(`table=cUserConfig&${asDemo}`))[0]
  const employee = (await settings()).Login?.[0].cCId
  const people = await (await as('manager', 'spGetManagerOrgTree', '1')).json()
  expect(people.ResultSet.Result).toContainEqual({
    cContactId: employee, firstName: expect.any(String), lastName: expect.any(String),
  })
  // The last field tells a change from a new amount: 0 sets what the employee holds, 1 adds to it.
  const change = (amount: number, isChange: 0 | 1) =>
    `1|${employee}|0|2026-01-01T00:00:00+01:00|${amount}|Till|2|${isChange}`
  expect((await as('demo', 'spTransactionHistoryInsert', change(1000, 0))).status).toBe(403)
  // 50 is set, then replaced by 20, then changed by -2.5, which makes 17.5. Were the second amount
  // added instead, the result would be 67.5.
  for (const [amount, isChange] of [[50, 0], [20, 0], [-2.5, 1]] as const) {
    expect(await (await as('manager', 'spTransactionHistoryInsert', change(amount, isChange))).text()).toBe('')
  }
  expect((await settings()).Result).toContainEqual({ n: 'CashOnHand', p: '17.5' })
})

test.each([['gzip, br', 'gzip'], ['identity', null]])('a long reply to "%s" travels as %s, and says how long it is', async (accepted, used) => {
  const body = downloadForm('RefTables', asDemo)
  const headers = { 'Accept-Encoding': accepted }
  const reply = await fetch(`${office.url}/zorws/Getdata.aspx`, { method: 'POST', body, headers })
  // fetch unpacks the body but leaves the headers as sent, so they still show how the reply
  // travelled. A missing length would become 0 and fail the comparison.
  expect([reply.headers.get('Content-Encoding'), Number(reply.headers.get('Content-Length')) > 0]).toEqual([used, true])
  expect(readReply(await reply.text()).length).toBeGreaterThan(3)
})

describe('login', () => {
  // Capitals and a blank at the end of the user name do no harm, as "Demo " shows, but the
  // password and the company must match.
  test.each([
    ['demo', '1234', 'RovoSample', true],
    ['Demo ', '1234', 'RovoSample', true],
    ['demo', '12345', 'RovoSample', false],
    ['nobody', '1234', 'RovoSample', false],
    ['demo', '', 'RovoSample', false],
    ['demo', '1234', 'Elsewhere', false],
  ])('of "%s" with "%s" to %s: %s', async (name, password, db, accepted) => {
    const id = await userId(name, password, db)
    expect(id > 0).toBe(accepted)
  })

  test('a new password holds after a restart, and no file keeps it readable', async () => {
    // Chosen so that decoding twice would show: "%41" would turn into "A" and "+" into a blank.
    // The umlaut checks that the text is read as UTF-8.
    const password = 'grün+50%41&'
    const change = (old: string, wanted: string) =>
      ask(`table=resetpwd&id=manager&pw=${encodeURIComponent(old)}&db=RovoSample&newpw=${encodeURIComponent(wanted)}`)
    expect((await change('wrong', password))[0].Login).toMatchObject([{ id: 0 }])
    // Three characters are one too few. This and the wrong old password must leave the stored one
    // as it is, or the next change would fail.
    expect((await change('1234', 'abc'))[0].Login).toMatchObject([{ id: 0 }])
    expect((await change('1234', password))[0].Login).toMatchObject([{ id: 2 }])

    await office.stop()
    office = await start()
    expect(await userId('manager', '1234')).toBe(0)
    expect(await userId('manager', password)).toBe(2)
    expect(readFileSync(dataFile).includes(password)).toBe(false)
  })
})

describe('customers', () => {
  const page = async (number: number, since = everything, login = asDemo) => {
    const [set] = await ask(`table=cAccount&${since}&${login}&currentPage=${number}&pageSize=150`)
    return set as Required<SetDocument>
  }
  const accounts = (rows: Row[]) => rows.map((row) => row.aId)

  // Page 1 has 150 rows and 348 remain, so there are 498 in all; 348 - 150 = 198 and 198 - 150 =
  // 48 follow. The 450 different contact ids prove that no row came twice.
  test('come in pages without gaps or doubles', async () => {
    const pages = [await page(1), await page(2), await page(3)]
    expect(pages.map((set) => [set.LastPageNumber, set.Result.length, set.RemainingRecords])).toEqual([
      [1, 150, 348],
      [2, 150, 198],
      [3, 150, 48],
    ])
    const [first, , last] = pages.map((set) => new Set(accounts(set.Result)))
    expect(new Set(pages.flatMap((set) => set.Result.map(({ cId }) => cId))).size).toBe(450)
    // Further contacts of a customer come on later pages.
    expect([...first].some((account) => last.has(account))).toBe(true)
  })

  test('come again only when they changed since the last synchronisation', async () => {
    const { serverTime, Result } = await page(1)
    // The office's own time is sent back as the last synchronisation, as a device would do, so the
    // two clocks need not agree.
    const since = `SyncFlag=1&lastSync=${serverTime}`
    expect((await page(1, since)).Result).toEqual([])

    const moved = Result[100]
    const db = new sqlite.Database(dataFile)
    // Written past the office, straight into its file. "changed" has to be set along with the
    // city, because the download picks rows by that time, in milliseconds.
    db.run('UPDATE cAccount SET city = ?, changed = ? WHERE cContactId = ?', ['Olten', Date.now(), Number(moved.cId)])
    db.close()
    expect((await page(1, since)).Result).toEqual([{ ...moved, city: 'Olten' }])
  })

  test("a customer's own user gets their own account and nobody else's", async () => {
    const login = asDemo.replace('demo', 'customer')
    const { Result } = await page(1, everything, login)
    expect(Result).toHaveLength(1)
    const fields = await ask(downloadForm('cCustomField', login))
    // Only rows that belong to an account carry pId; the others drop out through the empty array.
    // Comparing with the customer's account also fails if no such row comes at all.
    const owners = fields.flatMap((set) => set.Result!.flatMap((row) => row.pId ?? []))
    expect(new Set(owners)).toEqual(new Set(accounts(Result)))
  })

  test.each([
    ['cItemSalesHistory', 'what the company sells'], ['InventoryItem', 'what it moves'],
    ['cChat', 'what employees write to each other'],
    ['cItemPromoCal', 'what chains are promised'],
  ])("and nothing of %s: %s", async (kind) => {
    // The demo user has to get rows first; otherwise an empty answer for the customer would prove
    // nothing.
    expect((await ask(downloadForm(kind, asDemo))).flatMap(({ Result }) => Result)).not.toEqual([])
    const login = asDemo.replace('demo', 'customer')
    expect((await ask(downloadForm(kind, login))).flatMap(({ Result }) => Result)).toEqual([])
  })

  test("and doesn't learn where employees are", async () => {
    const call = (user: string) =>
      post(`table=General&${asDemo.replace('demo', user)}&spName=spGetEmployeeLocation&params=1|1|1|`)
    expect([(await call('demo')).status, (await call('customer')).status]).toEqual([200, 403])
  })

  test('nobody gets them without a login', async () => {
    const reply = await ask(`table=cAccount&${everything}&${asDemo.replace('1234', '4321')}&currentPage=1&pageSize=150`)
    // The whole reply is compared, so a set of rows beside the refused login would fail the test.
    expect(reply).toEqual([{ Login: [expect.objectContaining({ id: 0 })] }])
  })
})

// Table names are gathered across all downloads, so a set may belong to one download only. Even a
// download without rows must answer with an array.
test('every download gets an answer, and no result set comes with two of them', async () => {
  const tables: unknown[] = []
  for (const kind of Object.keys(downloads)) {
    const sets = await ask(downloadForm(kind, asDemo))
    for (const set of sets) {
      expect(set.Result, kind).toBeInstanceOf(Array)
      tables.push(set.table)
    }
  }
  expect(tables).toHaveLength(new Set(tables).size)
})

// Refused are an unreadable date, a missing parameter and the procedure of another download. The
// last case gives account numbers instead of a date, which download() doesn't need once accounts
// are chosen.
test.each([
  ['cTaxRate', 'spSyncTaxRate', '1001|soon|-1', 400],
  ['cTaxRate', 'spSyncTaxRate', '1001|-1', 400],
  ['cTaxRate', 'spSyncRoute', '1001|1/1/2010|-1', 400],
  ['cAudit', 'ZOR_1000..spSyncAudit', '1001|1|soon|-1', 400],
  ['cAudit', 'ZOR_1000..spSyncAudit', '1001|1|1/1/2010|-1', 200],
  ['cActivityAccountByIds', 'spSyncActivityAccountByIds', '1001|100015,100024', 200],
])('%s is asked of its own procedure: %s, %s: %i', async (kind, procedure, params, status) => {
  expect((await post(`table=${kind}&${asDemo}&spName=${procedure}&params=${params}`)).status).toBe(status)
})

// The office merges the keys of address and body before it answers, so only the check of the form
// can notice that one came by the wrong way.
test.each([
  ['a download in the address', '', `table=cRoute&${everything}&${asDemo}`],
  ['a record in a form', `table=syncNote&${asDemo}&data=-1|1|100000|Hello|1|2026-12-22|1`, ''],
  [
    'a record in a long address', '',
    `table=syncNote&${asDemo}&data=-1|1|100000|${'Hello '.repeat(400)}|1|2026-12-22|1`,
  ],
  ['a document as a form', `table=newOrder&${asDemo}&data=<a/>`, ''],
  [
    'a request without all the keys of a login',
    'table=cRoute&db=RovoSample&id=demo&pw=1234&SyncFlag=1&lastSync=1/1/2010', '',
  ],
])('refuses %s, as other offices do', async (_, body, query) => {
  expect((await post(body, `/zorws/Getdata.aspx?${query}`)).status).toBe(400)
})

test.each([['application/x-www-form-urlencoded', 413], ['text/xml', 200]])(
  'two million letters as %s, with a wrong password: %i', async (type, status) => {
    const address = `${office.url}/zorws/Getdata.aspx?table=newOrder&${asDemo.replace('1234', '4321')}`
    // Two million bytes are more than the 1,048,576 allowed for keys, but far below the 64 MiB for
    // records. As XML the body is accepted and the wrong password answered, and a refused login
    // has status 200.
    const body = '%&'.repeat(1_000_000)
    expect((await fetch(address, { method: 'POST', body, headers: { 'Content-Type': type } })).status).toBe(status)
  })

test('purchase orders of the asked days come with the goods that their total stands for', async () => {
  const call = (table: string, name: string, params: string) =>
    ask(`table=${table}&${asDemo}&spName=${name}&params=${params}`)
  const pending = async (start: string, end: string) =>
    (await call('cPO', 'sp_wb_getAllPOPending', `0||${start}|${end}`))[0].Result!
  const [order, next] = await pending('2020-01-01', '2999-01-01')
  const [{ Result: items }] = await call('cPOItems', 'sp_wb_GetPOItemsToReceive', String(order.cPoId))
  const total =
    items!.reduce((sum, { quantityReceived, unitPrice }) => sum + Number(quantityReceived) * Number(unitPrice), 0)
  expect(total).toBeCloseTo(Number(order.totalAmount))
  // The same day as start and end must find the order of that day, so both ends of the range
  // count.
  expect(await pending(String(next.PODate), String(next.PODate))).toEqual([next])
})

test('an unreadable date, an unknown request and an unknown procedure are refused, not guessed at', async () => {
  // "constructor" is a name that every plain object inherits, so a simple lookup among the
  // procedures would find something. The last body has no params, which leaves the number of days
  // undefined and outside its range.
  const bodies = [
    'table=cStatus', `table=cRoute&lastSync=soon&${asDemo}`, `table=General&spName=constructor&${asDemo}`,
    `table=InventoryItemGetLast&${asDemo}`,
  ]
  for (const body of bodies) expect((await post(body)).status, body).toBe(400)
})

describe('failures on request', () => {
  const login = `table=cUserConfig&${asDemo}`

  test.each([
    ['refusal', 200, /"id":0/],
    ['error', 500, /./],
    ['empty', 200, /^$/],
    ['notJson', 200, /^<html>/],
  ])('%s: by a key of the request, or switched on for one request kind', async (kind, status, text) => {
    const byKey = await post(login, `/zorws/Getdata.aspx?fault=${kind}`)
    expect([byKey.status, await byKey.text()]).toEqual([status, expect.stringMatching(text)])

    // The office answers this form with a redirect to its page, which fetch follows; the text is
    // that page, with the fault listed on it.
    const page = await post(`kind=${kind}&request=cUserConfig`, '/office/fault')
    expect(await page.text()).toContain('<b>cUserConfig</b>')
    const switched = await post(login)
    expect([switched.status, await switched.text()]).toEqual([status, expect.stringMatching(text)])
    expect((await ask(`table=cRoute&${everything}&${asDemo}`))[0].table).toBe('cRoute')

    // A switched fault stays until it is taken back, and would spoil the tests that follow.
    await post('kind=none&request=all', '/office/fault')
    expect(await userId('demo', '1234')).toBe(1)
  })

  test('silent never answers, and slow answers late', async () => {
    const request = { method: 'POST', body: login, signal: AbortSignal.timeout(300) }
    const silent = fetch(`${office.url}/zorws/Getdata.aspx?fault=silent`, request)
    // A silent office sends nothing and keeps the connection open, so it is the signal of 300 ms
    // that ends the wait.
    await expect(silent).rejects.toThrow('timeout')
    const begin = performance.now()
    expect((await ask(`${login}&fault=slow&seconds=0.3`))[0].Login).toMatchObject([{ id: 1 }])
    // A little less than the 300 ms asked for, as timers may fire slightly early.
    expect(performance.now() - begin).toBeGreaterThan(290)
  })
})

describe('the app', () => {
  // The page and the service worker are checked again on each use, while files under assets may be
  // kept for a year. A "from" that is no whole number counts as 0 and doesn't break the office's
  // page.
  test.each([
    ['/?edition=2', 'text/html; charset=utf-8', 'no-cache'],
    ['/office?from=1.5', 'text/html; charset=utf-8', 'no-store'],
    ['/sw.js', 'text/javascript; charset=utf-8', 'no-cache'],
    ['/assets/sqlite3-a1.wasm', 'application/wasm', 'public, max-age=31536000, immutable'],
  ])('%s is served as %s, %s, and to no frame', async (path, type, keep) => {
    const { status, headers } = await fetch(office.url + path)
    expect([status, headers.get('content-type'), headers.get('cache-control')]).toEqual([200, type, keep])
    expect(headers.get('content-security-policy')).toBe("frame-ancestors 'none'")
  })

  const elsewhere = ['/../secret.txt', '/..%2fsecret.txt', '/assets/..%2f..%2fsecret.txt', '/%', '/assets']
  test.each(elsewhere)('%s leads nowhere', async (path) => {
    // fetch would resolve the ".." before sending; request passes the path on as written. resume()
    // discards the body, which would otherwise hold the connection.
    const status = await new Promise((done) =>
      request(office.url, { path }, (reply) => done(reply.resume().statusCode)).end())
    expect(status).toBe(404)
  })
})

// Only Linux answers to every address of 127.0.0.0/8 without being set up for it.
test.runIf(process.platform === 'linux')("another machine gets the app, and not the office's page", async () => {
  const status = (path: string, localAddress: string, method = 'GET') =>
    new Promise((done) => {
      const address = office.url.replace('localhost', '127.0.0.1') + path
      request(address, { localAddress, method }, (reply) => done(reply.resume().statusCode)).end()
    })
  expect([await status('/', '127.0.0.2'), await status('/office', '127.0.0.1')]).toEqual([200, 200])
  expect([await status('/office', '127.0.0.2'), await status('/office/fault', '127.0.0.2', 'POST')]).toEqual([403, 403])
})

test.each([
  ['its own name', {}, 200],
  ['its address', { host: '127.0.0.1:4700', origin: 'http://127.0.0.1:4700' }, 200],
  ['the name of another site that leads here', { host: 'rebound.example:4700' }, 403],
  ['the page of another site', { origin: 'https://other.example' }, 403],
  ['a page that hides where it is from', { origin: 'null' }, 403],
])("the office's page under %s", async (_, headers, expected) => {
  const status = (path: string, method: string) => new Promise((done) =>
    request(office.url + path, { method, headers }, (reply) => done(reply.resume().statusCode)).end())
  const isOpen = expected === 200
  // The form is posted empty, so it switches nothing. 400 means that it got past the check of its
  // origin and failed for want of a fault; 403 means that it never got that far.
  expect([await status('/office', 'GET'), await status('/office/fault', 'POST')]).toEqual([expected, isOpen ? 400 : 403])
})

test.each([
  ['its own page', {}, 200],
  ['another site', { origin: 'https://other.example' }, 403],
  ['a page that hides where it is from', { origin: 'null' }, 403],
])('a form from %s reaches the service: %s', async (_, headers, expected) => {
  // Browsers send a form of this type to other sites without asking first, so the office itself
  // has to judge by the origin.
  const form = { method: 'POST', headers: { 'Content-Type': 'application/x-www-form-urlencoded', ...headers } }
  const status = await new Promise((done) => request(`${office.url}/zorws/Getdata.aspx`, form, (reply) =>
    done(reply.resume().statusCode)).end(`table=cUserConfig&${asDemo}`))
  expect(status).toBe(expected)
})

test.each([
  ['its own page', 'same-origin', 200], ['another site', 'cross-site', 403], ['another program on this machine', 'same-site', 403],
])('what %s gives as the address of a picture writes to the channel: %s', async (_, site, expected) => {
  // The message is part of the path, so merely loading this address writes it. Such a request
  // names no origin, and only sec-fetch-site tells where it comes from.
  const path = `/publish/${channelKeys.PNpubKey}/${channelKeys.PNsubKey}/0/ZOR4711/0/${encodeURIComponent('{"type":"chat"}')}`
  const status = await new Promise((done) =>
    request(office.url + path, { headers: { 'sec-fetch-site': site } }, (reply) => done(reply.resume().statusCode)).end())
  expect(status).toBe(expected)
})

test('employees on the map have their time, and customers\' own users an empty list of reports', async () => {
  const call = (spName: string, user: string) => ask(`spName=${spName}&params=1|1001|1|&${asDemo.replace('demo', user)}`)
  const [{ Result: employees }] = await call('spGetEmployeeLocation', 'demo')
  expect(employees!.length).toBeGreaterThan(1)
  for (const { gpsDate } of employees!) expect(new Date(String(gpsDate)).getHours()).toBe(7)
  const numbersOf = async (user: string) => (await call('spGetKelbrants', user)).map(({ Result }) => Result!.length > 0)
  // The catalogue consists of two sets. Customers get both, but empty, since this one procedure is
  // exempt from the refusal that meets them elsewhere.
  expect([await numbersOf('demo'), await numbersOf('customer')]).toEqual([[true, true], [false, false]])
})

test('a device has one number, whoever logs in there', async () => {
  const numberOf = async (user: string, device = '') => {
    const [{ Result }] = await ask(`table=cUserConfig&${asDemo.replace('demo', user)}${device}`)
    return Result!.find(({ n }) => n === 'cUserDeviceId')?.p
  }
  const [phone, tablet] = [await numberOf('demo', '&duid=phone'), await numberOf('demo', '&duid=tablet')]
  expect([Number(phone) > 0, phone === tablet]).toEqual([true, false])
  // The number belongs to the device that "duid" names, not to the user. Without a "duid" the
  // setting is left out.
  expect([await numberOf('customer', '&duid=phone'), await numberOf('demo')]).toEqual([phone, undefined])
})

test('no two devices or users print the same invoice number', async () => {
  const prefixOf = async (user: string, device: string) => {
    const [{ Result }] = await ask(`table=cUserConfig&${asDemo.replace('demo', user)}&duid=${device}`)
    return Result!.find(({ n }) => n === 'OrderCustomReqNumberPrefix')?.p
  }
  const prefixes = [await prefixOf('demo', 'phone'), await prefixOf('demo', 'tablet'), await prefixOf('customer', 'phone')]
  // Missing prefixes are dropped before counting, so three different values mean that all three
  // were given. The line below checks that a device keeps its prefix.
  expect(new Set(prefixes.filter(Boolean)).size).toBe(3)
  expect(await prefixOf('demo', 'phone')).toBe(prefixes[0])
})

test('a second office on the same data says so and ends', async () => {
  // The second office gets a port of its own, so what it stumbles over can only be the shared data
  // file.
  await expect(start()).rejects.toThrow('Another back office works with')
  expect(await userId('demo', '1234')).toBe(1)
})

test('a lock that a killed office left behind keeps nobody out', async () => {
  await office.stop()
  mkdirSync(`${dataFile}.lock`)
  // Dates the lock back to 1970, so that it looks long abandoned and not like that of a running
  // office.
  utimesSync(`${dataFile}.lock`, 0, 0)
  office = await start()
  expect(await userId('demo', '1234')).toBe(1)
})

test('data from a version with other tables are set aside, not lost', async () => {
  await office.stop()
  const db = new sqlite.Database(dataFile)
  // user_version is a number that SQLite keeps in the file for the application's own use. The
  // office finds one it doesn't expect, moves the file to ".old" and begins anew, so a test placed
  // after this one would miss whatever earlier tests stored.
  db.exec('PRAGMA user_version = 1')
  db.close()
  office = await start()
  expect(await userId('demo', '1234')).toBe(1)
  expect(existsSync(`${dataFile}.old`)).toBe(true)
})
