/*
 * Starts a real office on a temporary database and talks to it over HTTP as devices do. `send`
 * writes a record in the form that its kind asks for, and `download` fetches the rows that other
 * devices would get, so most tests send something, often twice, and compare what comes down. A
 * second sending plays a lost answer: it must give the same ids and leave a single row. All tests
 * share one office and its data, so what an earlier one has sent is still there for the later
 * ones.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { config } from '../../src/config'
import { XMLWriter, type XmlValue } from '../../src/database/xmlWriter'
import type { Row, SetDocument } from '../protocol'
import { startOffice } from '../server'
import { downloadForm, readReply } from '../testing'
import { uploadKinds } from './kinds'

/**
 * Holds the database and serves as the office's app folder too, so removing it at the end clears
 * away all that the tests have stored.
 */
const folder = mkdtempSync(join(tmpdir(), 'office-'))
let office: Awaited<ReturnType<typeof startOffice>>
/**
 * Set only once the office runs. Whatever is built while the tests are being collected has to read
 * it later, through a function.
 */
let account = 0

beforeAll(async () => {
  // Port 0 lets the system pick a free one; `office.url` then tells which it is.
  office = await startOffice({ port: 0, company: 'sample', dataFile: join(folder, 'office.sqlite'), appFolder: folder })
  account = Number((await download('cCustomerTemplate'))[0].aId)
})
afterAll(async () => {
  // The office has the database open, so it is stopped before its folder goes.
  await office.stop()
  rmSync(folder, { recursive: true })
})

/**
 * Starts with & so that it can follow the table's name in a query; where it stands alone,
 * `slice(1)` takes the & off. Other users differ in the id only.
 */
const asDemo = '&db=RovoSample&id=demo&pw=1234&cContactId=1001&cEmployeeId=1&spltid=1&v=346&appId=1'
const asCustomer = asDemo.replace('demo', 'customer')
/**
 * A content type is set only when one is given: for a FormData, fetch has to write the header
 * itself, as the boundary between the parts is in it.
 */
const request = (query: string, body?: string | FormData, type?: string) =>
  fetch(`${office.url}/zorws/Getdata.aspx?${query}`, {
    method: 'POST', body, headers: type ? { 'Content-Type': type } : {},
  })

const read = async (response: Response): Promise<SetDocument[]> => readReply(await response.text())

/**
 * One kind can bring several sets, such as cTask with cTask1 to cTask11, so `set` picks the one to
 * look at. The early default for `since` asks for everything, and a set that isn't in the answer
 * counts as empty.
 */
async function download(kind: string, set = kind, since = '1/1/2010', login = asDemo): Promise<Row[]> {
  const sets = await read(await request('', downloadForm(kind, login.slice(1), since)))
  return sets.find(({ table }) => table === set)?.Result ?? []
}

type Values = Record<string, XmlValue>

/** A document as devices write it: the header bears the root's name, lines another one. */
function written(record: Values[], lines: Values[] = []) {
  const writer = new XMLWriter()
  writer.BeginNode('Dataset')
  // The header is written before the lines, and each row becomes a node of its own with one child
  // for each field.
  for (const [name, rows] of [['Dataset', record], ['Line', lines]] as const) {
    for (const row of rows) {
      writer.BeginNode(name)
      for (const [field, value] of Object.entries(row)) writer.Node(field, value)
      writer.EndNode()
    }
  }
  writer.Close()
  return writer.ToString()
}

/** Sends a record as its kind asks for. */
async function send(
  kind: string,
  record: Values,
  { lines = [] as Values[], login = asDemo, more = '' } = {},
): Promise<Row> {
  const { fields, asKeys } = uploadKinds[kind]
  // A | within a text is escaped and can't be taken for the | between two fields. Plus signs and
  // colons go up as they are, as in the +01:00 of a time, so the office must not read a plus as a
  // blank.
  const encoded = (value: XmlValue) =>
    (value === null ? 'null' : encodeURIComponent(String(value)).replaceAll('%2B', '+').replaceAll('%3A', ':'))
  // Kinds with a list of fields go in the query, either by name or as bare values in the order of
  // that list. For bare values a missing field is written as null, since leaving it out would
  // shift those behind it.
  const data = asKeys
    ? fields!.map((name) => `${name}=${encoded(record[name])}`).join('&')
    : `data=${fields?.map((name) => encoded(record[name] ?? null)).join('|')}`
  // Kinds without a list of fields send XML, the only form here that has room for lines.
  const answer = fields
    ? request(`table=${kind}${login}${more}&${data}`, undefined, 'text')
    : request(`table=${kind}${login}${more}`, written([record], lines), 'text/xml')
  return (await read(await answer))[0].Result![0]
}

/**
 * Gives records of the same kind different times, so that the office can tell them apart and a
 * test can find its own again: `at(5)` is 10:05 on that day.
 */
const at = (minute: number) => `2026-12-22T10:${String(minute).padStart(2, '0')}:00+01:00`
/**
 * The text holds what a query or a split could damage: a separator, a plus, quotes, an ampersand,
 * a question mark, a line break, a percent sign and umlauts.
 */
const note = (values: Values = {}): Values => ({
  cNoteId: -1, cNoteGroupId: 1, cAccountId: account, note: 'Öffnet | erst um 9:00 + "Znüni" & Kaffee?\n100 %',
  cNoteTypeId: 2, noteDate: at(0), SyncFlag: 1, ...values,
})
const notes = async () => (await download('cNote')).filter(({ aId }) => aId === account)

describe('notes', () => {
  test('go up and come down unchanged', async () => {
    // The answer names the record twice: `Id` as the device called it, `iId` as the office does.
    const { Id, iId } = await send('syncNote', note())
    expect(Id).toBe(-1)
    expect(await notes()).toEqual([{ Id: iId, gId: 1, aId: account, n: note().note, tId: 2, nd: at(0) }])
  })

  test('one that comes again after a lost answer keeps its id and takes the newer text', async () => {
    const lost = send('syncNote', note({ noteDate: at(1) }), { more: '&fault=dropped' })
    // The office stores the note and then drops the connection, which fetch reports as an error.
    // Since no id came back, the stored note is looked up by its time.
    await expect(lost).rejects.toThrow('fetch failed')
    const [{ Id: stored }] = (await notes()).filter(({ nd }) => nd === at(1))
    const newer = note({ noteDate: at(1), note: 'Closed on Mondays' })
    expect(await send('syncNote', newer)).toEqual({ Id: -1, iId: stored })
    expect((await notes()).filter(({ nd }) => nd === at(1))).toMatchObject([{ Id: stored, n: 'Closed on Mondays' }])
  })

  test('a new one under an old device id is a new one; a deleted one goes', async () => {
    const before = await notes()
    const { iId } = await send('syncNote', note({ noteDate: at(2) }))
    // The device's number -1 was used before, but the time is another one. An id from the list
    // before would mean that an older note had been overwritten.
    expect(before.map(({ Id }) => Id)).not.toContain(iId)
    // Names the note by the office's id this time; SyncFlag -1 asks for its removal, after which
    // the list is what it was before.
    const deleted = note({ cNoteId: Number(iId), noteDate: at(3), SyncFlag: -1 })
    expect(await send('syncNote', deleted)).toEqual({ Id: iId, iId })
    expect(await notes()).toEqual(before)
  })
})

/** Every kind whose rows the downloads carry: the record, the set that brings it down, and how it looks there. */
const carried: [kind: string, record: () => Values, download: string, set: string, row: () => Row][] = [
  ['newActivityRackXref', () => ({ cActivityRackXrefId: -1, cActivityId: 3, cItemRetailRackLocationXrefId: 2, cAccountId: account, name: '', active: 1, quantity: 4, SyncFlag: 1 }),
    'cActivityRackXref', 'cActivityRackXref', () => ({ acId: 3, rId: 2, aId: account, n: '', qty: 4, a: 1 })],
  ['syncRoute', () => ({ cRouteId: -1, name: 'Nord | Süd & Co', sortId: 9, active: 1 }), 'cRoute', 'cRoute', () => ({ n: 'Nord | Süd & Co', sId: 9, a: 1 })],
  ['syncRouteXref', () => ({ cRouteXrefId: -1, cRouteId: 2, cAccountId: account, sortId: 3, active: 1 }), 'cRoute', 'cRouteXref', () => ({ rId: 2, aId: account, a: 1 })],
  ['syncChatContact', () => ({ cChatContactId: -1, chatContactUserId: 4, pubchannel: null, unread: 0, active: 1 }), 'cChat', 'cChatContact', () => ({ cId: 4, un: config.recoveryUser, n: config.recoveryUser, a: 1 })],
  ['newChatLog', () => ({ cChatLogId: -1, cChatLogStatusId: 1, cChatContactId: 1, cChatContactFromId: 1, fromName: 'demo', message: 'On my way <3', chatDate: at(1) }),
    'cChat', 'cChatLog', () => ({ cId: 1, fr: 'demo', msg: 'On my way <3', cd: at(1) })],
  ['syncContractNumber', () => ({ cContractNumberId: -1, cContractId: 1, number: '00817', active: 0 }), 'cContract', 'cContract5', () => ({ cId: 1, n: '00817', a: 0 })],
  ['syncContractFileXref', () => ({ cContractFileXrefId: -1, cContractId: 1, cAccountId: account, cContractNumberId: 2, cFileId: 90_001, active: 1 }),
    'cContract', 'cContract4', () => ({ cId: 1, aId: account, nId: 2, fId: 90_001, a: 1 })],
  ['newTaskQuestion', () => ({ cTaskQuestionId: -3, refId: 2, code: 'Q2', name: 'Why?', active: 1, cUserDBId: 1, modifyDateTime: null, insertDateTime: at(1), userId: 1 }),
    'cTask', 'cTask3', () => ({ rId: 2, c: 'Q2', n: 'Why?', a: 1, mdt: '', idt: at(1) })],
  ['newTaskAnswer', () => ({ cTaskAnswerId: -4, cTaskQuestionId: 1, refId: 3, code: 'A3', name: 'Broken', active: 1, insertDateTime: at(1) }),
    'cTask', 'cTask4', () => ({ tId: 1, n: 'Broken' })],
  ['newTask', () => ({
    cTaskId: -1, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 1, cTaskCategoryId: 1, cTaskNo: 'New', name: 'Mend the cooler', createdBy: 1001, assignedTo: 1002,
    closedBy: -1, taskDateTime: at(1), note: -1, active: 1, insertDateTime: at(1), cAccountId: account, accountName: 'Bakery', lastVisit: -1,
  }), 'cTask', 'cTask', () => ({ tNo: expect.stringMatching(/^T-\d+$/), n: 'Mend the cooler', ato: 1002, clby: '', nt: '', aId: account, lv: '' })],
  ['newTaskDetail', () => ({ cTaskDetailId: -7, cTaskId: 1, refId: 7, cTaskQuestionId: 1, cTaskAnswerId: -4, name: 'Why?', questionName: 'Why?', active: 1, insertDateTime: at(1) }),
    // The answer went up before its line, which still names it by the device's id.
    'cTask', 'cTask1', () => ({ tId: 1, refId: 7, aId: expect.toSatisfy((id: number) => id > 0) })],
  ['newTaskNote', () => ({ cTaskNoteId: -1, cTaskId: 1, noteDate: at(1), note: 'Ordered the part', createdBy: 1001, active: 1 }),
    'cTask', 'cTask2', () => ({ tId: 1, n: 'Ordered the part', cbn: expect.stringMatching(/\w/) })],
  ['cTaskFileXref', () => ({ cTaskFileXrefId: -1, cTaskFileId: 1, cTaskId: 5, active: 1, userId: 1, cUserDBId: 1 }), 'cTask', 'cTask10', () => ({ fId: 1, tId: 5, a: 1 })],
  ['cTaskDetailFileXref', () => ({ cTaskDetailFileXrefId: -1, cTaskFileId: 1, cTaskDetailId: 2, active: 1, userId: 1, cUserDBId: 1 }),
    'cTask', 'cTask11', () => ({ fId: 1, dId: 2, a: 1 })],
]

// The table is read before the office has started, when `account` is still 0. That is why its
// records and rows are functions, called only once the test runs.
test.each(carried)('%s comes down with the next synchronisation, once', async (kind, record, from, set, row) => {
  // Taken before sending, so that the download brings only what changes from here on. A single row
  // in it shows that the second sending has added none.
  const since = new Date().toISOString()
  const { iId } = await send(kind, record())
  expect(iId).toBeGreaterThan(0)
  expect(await send(kind, record())).toMatchObject({ iId })
  expect(await download(from, set, since)).toEqual([expect.objectContaining({ Id: iId, ...row() })])
})

/** Kinds that the office keeps as they came. */
const kept: [kind: string, record: Values, lines?: Values[]][] = [
  ['syncAccountStartTime', { cAccountStartEndTimeId: 5, TypeId: 1, cAccountId: 1, startDateTime: at(1), endDateTime: at(9) }],
  ['syncEmployeeTime', { cEmployeeTimeId: 5, cEmployeeTimeTypeId: 1, CheckInDate: at(1), CheckOutDate: at(9), SyncFlag: 1, cAccountId: null }],
  ['syncGPSData', { cGPSDataId: 5, pkTypeId: 1, pkId: -3, longitude: 8.5, latitude: 47.4, insertDateTime: at(1), SyncFlag: 1 }],
  ['newCallLog', { cOrderCallGroupLogId: -1, cOrderCallGroupStatusId: 2, cAccountId: 1, note: 'Nobody there', logDate: at(1) }],
  ['updateUserConfig', { configname: 'pagerSize', parameter: 25, configuserid: 1, configupuserid: 1 }],
]

test.each(kept)('%s is kept once, and the page shows it', async (kind, record, lines) => {
  const first = await send(kind, record, { lines })
  expect(first.iId).toBeGreaterThan(0)
  expect(await send(kind, record, { lines })).toEqual(first)
  const page = await (await fetch(`${office.url}/office`)).text()
  // Splitting at the heading gives two pieces only if it occurs exactly once on the page.
  expect(page.split(`<b>${kind}</b>`)).toHaveLength(2)
})

describe('orders', () => {
  // A plain order by default; each call reads `account` anew, so the office is running by the time
  // it is used.
  const order = (values: Values): Values => ({
    OrderReqId: 1, OrderTypeId: 1, cAccountId: account, cContactId: 1, SyncFlag: 100, misc2Id: 0, insertDateTime: at(0),
    sign: null, ...values,
  })
  const lines = [{ cItemXrefId: 1, OrderReqId: 1, cItemId: 1, qty: 2.3333, price: 4.2 }]

  test('a new customer comes with a document, once, and later documents find them', async () => {
    const since = new Date().toISOString()
    // The customer has no id from the office yet: 999 with misc2Id 12 stands for them, here and in
    // the order that follows without a name.
    const customer = {
      cAccountId: 999, misc2Id: 12, NewCoName: 'Zum Bären', NewPhone: '0445550101', NewZip: '08001', NewFax: '',
      NewSyncFlag: 1,
    }
    const first = await send('newOrder', order(customer), { lines })
    expect(first).toMatchObject({ Id: 1, oId: expect.any(Number), iId: 0 })
    // The repeated order gets the same answer, yet the city that it adds is taken over, as the
    // download below shows.
    expect(await send('newOrder', order({ ...customer, NewCity: 'Zürich' }), { lines })).toEqual(first)
    const later = await send('newOrder', order({
      OrderReqId: 2, insertDateTime: at(5), cAccountId: 999, misc2Id: 12, NewCoName: null,
    }), { lines })
    expect(later).toMatchObject({ aId: first.aId, cId: first.cId })
    // One row although three documents named the customer. Zip and phone keep their leading zeros
    // because they stay texts, and the position comes from the office, as no document has sent
    // one.
    expect(await download('cAccount', 'cAccount', since)).toEqual([
      expect.objectContaining({
        cId: first.cId, aId: first.aId, ctId: 1, co: 'Zum Bären', ph: '0445550101', zip: '08001', fax: '',
        city: 'Zürich', a: 1, lat: 47.3775, lon: 8.527,
      }),
    ])
    // pkTypeId 6 makes pkId a customer, so the position found on the spot replaces the one that
    // the office had put in.
    const found = { cGPSDataId: 1, pkTypeId: 6, pkId: Number(first.aId), longitude: 8.5, latitude: 47.3, insertDateTime: at(6) }
    await send('syncGPSData', found)
    expect(await download('cAccount', 'cAccount', since)).toMatchObject([{ cId: first.cId, lat: 47.3, lon: 8.5 }])
  })

  test('one of a customer whom nobody knows waits for theirs', async () => {
    // Shares the 999 with the customer above, but misc2Id 13 has never come with a name. The order
    // is refused with -1 instead of being given to the wrong customer.
    const nameless = order({ OrderReqId: 3, cAccountId: 999, misc2Id: 13 })
    expect(await send('newOrder', nameless, { lines })).toEqual({ Id: 3, oId: -1 })
  })

  test('a customer who was edited on the device is changed, by their own documents only', async () => {
    const find = async () => (await download('cAccount')).find(({ aId }) => aId === account)!
    const before = await find()
    const edited = {
      OrderReqId: 6, cContactId: Number(before.cId), NewCoName: 'New name', NewPhone: '0445550102', NewSyncFlag: 1,
    }
    // The contact belongs to `account`, while the order names the customer after it. Such a pair
    // must not change anybody's name.
    await send('newOrder', order({ ...edited, cAccountId: account + 1 }), { lines })
    expect(await find()).toEqual(before)
    // Both ids are 0 because no customer was created; the existing one was changed, and `cre`
    // stays as it was.
    expect(await send('newOrder', order(edited), { lines })).toMatchObject({ aId: 0, cId: 0 })
    expect(await find()).toMatchObject({ cId: before.cId, co: 'New name', ph: '0445550102', cre: before.cre })
  })

  const cards = ['4111-1111-1111-1234 12/27 123', '3782-822463-11234 12/27 1234']
  test.each(cards)('of the card %s only the last digits are kept', async (refNumber) => {
    // The two texts are 29 and 28 characters long, so the orders get different minutes and don't
    // pass for one that came twice under number 7.
    await send('newOrder', order({ OrderReqId: 7, insertDateTime: at(refNumber.length), refNumber }), { lines })
    const page = await (await fetch(`${office.url}/office`)).text()
    // Both cards end in 1234 and are shown in the same form, although the second has its digits
    // grouped otherwise.
    expect(page).toContain('<td>XXXX-XXXX-XXXX-1234</td>')
    expect(page).not.toContain(refNumber.split(' ')[0])
  })

  test("the next device of a user goes on behind the user's highest number", async () => {
    // Asks for a user's settings as a device does at its start, and picks the one with the last
    // order number.
    const told = async (user: string) => {
      const [{ Result }] = await read(await request('', `table=cUserConfig${asDemo.replace('demo', user)}`))
      return Result?.find(({ n }) => n === 'OrderCustomReqNumberLastId')?.p
    }
    await send('newOrder', order({ OrderReqId: 4711, insertDateTime: at(30) }), { lines })
    // The manager has sent no order here and stays at 1000, so one user's numbers don't push up
    // another's.
    expect([await told('demo'), await told('manager')]).toEqual(['4711', '1000'])
  })

  test('an invoice is owed under the number that it gets, less what came with it, and nobody picks it', async () => {
    // Goes up as type 1, but a SyncFlag that begins with 2 makes it an invoice; 210 does, the
    // usual 100 doesn't.
    const billed = order({ OrderReqId: 4, SyncFlag: 210, cStatusId: 2, OrderReqDate: at(1), totalAmount: 90.5 })
    const { oId, iId } = await send('newOrder', billed, { lines: [{ ...lines[0], cItemId: 2001 }] })
    // The payment was made before the invoice had its final number: pkId is still the device's 4,
    // and cOrderId leads to the right one.
    await send('newPayment', {
      cPaymentId: -8, cPaymentSourceId: 1, cPaymentTypeId: 1, cAccountId: account, paymentDate: '2026-12-22', amount: 40,
    }, { lines: [{ cPaymentXrefId: -8, cPaymentId: -8, pkId: 4, amount: 40, cOrderId: Number(oId) }] })
    const owed = async () => (await download('cInvoice')).find(({ Id }) => Id === iId)
    expect(await owed()).toMatchObject({ tId: 1, aId: account, dt: '2026-12-22', ta: 90.5, tp: 40, v: 0 })
    // Its answer was lost, and it was voided meanwhile.
    expect(await send('newOrder', { ...billed, void: 1 }, { lines })).toMatchObject({ oId, iId })
    // Voiding marks the invoice and leaves the 40 that were paid on it, under the same ids.
    expect(await owed()).toMatchObject({ tp: 40, v: 1 })

    // An ordinary order with the same line serves as the counterpart: it must be in the list for
    // picking, while the invoice must not.
    const { oId: ordered } = await send('newOrder', order({ OrderReqId: 5, insertDateTime: at(2) }), { lines: [{ ...lines[0], cItemId: 2001 }] })
    const toPick = await read(await request('', `table=General&spName=getWarehouseOrders&params=1|0|0|0|||1${asDemo}`))
    const numbers = toPick[0].Result!.map(({ cOrderId }) => cOrderId)
    expect([numbers.includes(oId), numbers.includes(ordered)]).toEqual([false, true])
  })
})

test('a payment that grew while its answer was lost is the same; another one of the same day is not', async () => {
  const payment = {
    cPaymentId: -5, cPaymentSourceId: 1, cPaymentTypeId: 1, cAccountId: account, paymentDate: '2026-12-22', amount: 80,
  }
  const line = (cPaymentXrefId: number) => ({ cPaymentXrefId, cPaymentId: -5, pkId: 1, amount: 40, cOrderId: 1001 })
  const { pId } = await send('newPayment', payment, { lines: [line(-2)] })
  // The second line doesn't make it a new payment, because it still goes by the device's number
  // -5. With -6 it is another one, though account, day and amount are the same.
  expect(await send('newPayment', payment, { lines: [line(-1), line(-2)] })).toEqual({ Id: -5, pId })
  expect((await send('newPayment', { ...payment, cPaymentId: -6 }, { lines: [line(-2)] })).pId).toBeGreaterThan(Number(pId))
})

test('what is paid on an invoice is no longer owed, and counts once', async () => {
  // Takes an invoice on which nothing has been paid yet, so that the amount expected at the end is
  // exactly that of the payment.
  const invoice = (await download('cInvoice')).find(({ tp, ta }) => !Number(tp) && Number(ta) > 50)!
  const payment = {
    cPaymentId: -1, cPaymentSourceId: 2, cPaymentTypeId: 1, cAccountId: Number(invoice.aId), paymentDate: '2026-12-21',
    amount: 50,
  }
  const line = { cPaymentXrefId: -9, cPaymentId: -1, pkId: Number(invoice.Id), cOrderId: 0 }
  await send('newPayment', payment, { lines: [{ ...line, amount: 50 }] })
  // The same payment comes again with less on its line. The 30.5 has to replace the 50; added up,
  // they would make 80.5.
  await send('newPayment', payment, { lines: [{ ...line, amount: 30.5 }] })
  expect((await download('cInvoice')).find(({ Id }) => Id === invoice.Id)).toEqual({ ...invoice, tp: 30.5 })
})

test("a visit's answers lead the history, and the visit moves the customer's dates, both once", async () => {
  // A row of this history holds the latest three results side by side, r1 being the newest, so a
  // new result pushes the others back by one.
  const [before] = await download('cActivityResultDetailHistory')
  const result = {
    cActivityResultId: 77, cAccountId: Number(before.aId), cActivityId: Number(before.iId), cActivityTypeId: 1,
    syncFlag: 1, insertDateTime: at(0),
  }
  const cActivityDetailId = Number(before.dId)
  const answer = (resultValue: number) => ({
    lines: [{ cActivityResultDetailId: 1, cActivityResultId: 77, cActivityDetailId, resultValue, miscValue: -1 }],
  })
  const second = { ...result, cActivityResultId: 79, insertDateTime: at(1) }
  await send('newActivityResult', result, answer(3))
  await send('newActivityResult', second, answer(5))
  // Both answers were lost.
  const { arId: first } = await send('newActivityResult', result, answer(4))
  const { arId } = await send('newActivityResult', second, answer(5))
  const [after] = await download('cActivityResultDetailHistory')
  // Two results have come in, so what used to be first is now third. Had the repeated ones
  // counted, it would have dropped out of the row.
  expect(after).toMatchObject({
    Id: before.Id, r1Id: arId, rv1: 5, r2Id: first, rv2: 4, r3Id: before.r1Id, rv3: before.rv1,
  })

  const dates = async () => (await download('cAccount')).find(({ aId }) => aId === account)!
  const { h1 } = await dates()
  const visit = { cAccountStartEndTimeId: 9, TypeId: 1, cAccountId: account, startDateTime: at(1), endDateTime: at(9) }
  // If the repeated visit counted again, the new date would stand in `h2` as well and push the
  // earlier one out.
  for (let time = 0; time < 2; time++) await send('syncAccountStartTime', visit)
  expect(await dates()).toMatchObject({ h1: '2026-12-22', h2: h1 })
})

test('a new result has no number under which an earlier one has left its answers', async () => {
  const history = await download('cActivityResultDetailHistory')
  // Both ids of a row are gathered, since an earlier result may have left its answers in either
  // place.
  const earlier = new Set(history.flatMap(({ r1Id, r2Id }) => [r1Id, r2Id]))
  // The numbers of earlier ones lie ten apart.
  for (let cActivityResultId = 200; cActivityResultId < 210; cActivityResultId++) {
    const result = { cActivityResultId, cAccountId: account, cActivityId: 999, cActivityTypeId: 7, syncFlag: 1, insertDateTime: at(0) }
    expect(earlier).not.toContain((await send('newActivityResult', result, { lines: [] })).arId)
  }
})

test('what a scan finds leads the history of its products, once', async () => {
  const [before] = await download('cActivityResultScanHistory')
  const [cAccountId, cItemId] = [Number(before.aId), Number(before.iId)]
  const scan = {
    cActivityResultId: 78, cAccountId, cActivityId: 3, cActivityTypeId: 3, syncFlag: 1, startDateTime: at(0), insertDateTime: at(0),
  }
  const found = (resultValue: number, resultValueDisplay: string) => ({
    lines: [cItemId, cItemId + 500].map((item) => ({
      cActivityResultDetailId: item, cActivityResultId: 78, cActivityDetailId: item, cItemId: item, resultValue, resultValueDisplay,
    })),
  })
  await send('newActivityResult', scan, found(1, 'OS'))
  await send('newActivityResult', scan, found(2, 'IS'))
  const after = (await download('cActivityResultScanHistory')).filter(({ aId }) => aId === cAccountId)
  // The values moved back by one place only, although the scan came twice: the second sending
  // replaced 1 and OS by 2 and IS.
  expect(after.find(({ iId }) => iId === cItemId)).toMatchObject({
    Id: before.Id, dt: '2026-12-22', rv: 2, vd: 'IS', rv2: before.rv, vd2: before.vd, dt2: before.dt, rn2: before.rn, rv3: before.rv2,
  })
  // With no earlier scan of this product, the second place stays empty.
  expect(after.find(({ iId }) => iId === cItemId + 500)).toMatchObject({ rv: 2, vd: 'IS', rn: before.rn, vd2: '' })
})

test('a read message and a removed product change what is there', async () => {
  const read = { cMessageId: 1, cMessageStatusId: 3, dateTimeRead: '2026/12/22 3:07:09 pm' }
  expect(await send('updateMessage', read)).toEqual({ Id: 1, iId: 1 })
  // The subject wasn't sent and is still there: an update changes the fields that it names and
  // leaves the others.
  expect((await download('cMessage'))[0]).toMatchObject({ Id: 1, sId: 3, su: 'Winter range' })
  const [{ Id }] = await download('cCustomerTemplate')
  const more = '&imp=1&spName=spImpDelCustomerTemplate&impId=' + String(Id)
  const removed = { cCustomerTemplateId: Number(Id), userId: 1 }
  expect(await send('deleteCustomerTemplate', removed, { more })).toEqual({ Id, iId: Id })
  // The row stays and only turns inactive, which is how a device that already has it learns of the
  // removal.
  expect((await download('cCustomerTemplate'))[0]).toMatchObject({ Id, aId: account, a: 0 })
})

test('no two users give away the same contract number', async () => {
  const numbers = (login: string) => download('cContract', 'cContract5', undefined, login)
  const [own, others] = await Promise.all([asDemo, asDemo.replace('demo', 'manager')].map(numbers))
  // Numbers with `a` 1 can still be given away; used ones may be known to both users.
  const free = (rows: Row[]) => rows.filter(({ a }) => a === 1).map(({ n }) => n)
  expect(free(own).length).toBeGreaterThan(5)
  expect(free(own).filter((number) => free(others).includes(number))).toEqual([])

  const { Id, cId, n } = own.find(({ a }) => a === 1)!
  await send('syncContractNumber', { cContractNumberId: Number(Id), cContractId: Number(cId), number: String(n), active: 0 })
  // Before its use the number was kept from the manager. Once it is used it comes down to them
  // too, marked as no longer free.
  expect(await numbers(asDemo.replace('demo', 'manager')), 'once it is used').toContainEqual(
    expect.objectContaining({ Id, n, a: 0 }),
  )
})

describe('photos', () => {
  const photo = (kind: string, fileName: string, { login = asDemo, of = account } = {}) => {
    const form = new FormData()
    // The bytes begin like a JPEG and end with a line break and two dashes, just as the boundary
    // of a form does. An office that cut at those would lose the end of the photo.
    form.append('file', new Blob([new Uint8Array([255, 216, 0, 13, 10, 45, 45])], { type: 'image/jpeg' }), fileName)
    return request(`table=${kind}&cAccountId=${of}&fileName=${encodeURIComponent(fileName)}${login}`, form)
  }
  const file = {
    cFileId: -5, cFileTypeId: 3, cAccountId: 1, title: 'Shelf', nameFile: '1_5 ä.jpg', cNoteId: 4711, fileDate: at(0),
    active: 1, SyncFlag: 1, note: 'Top shelf',
  }

  test('count only once their bytes are here; the caption becomes a note', async () => {
    // The record alone is refused with -2, which is `NO_FILE`; once the bytes are there, the same
    // record is accepted.
    expect(await send('newFile', file)).toEqual({ Id: -5, iId: -2 })
    expect((await photo('uploadFile', file.nameFile)).status).toBe(200)
    const { iId, nId } = await send('newFile', file)
    const changed = { ...file, cFileId: Number(iId), note: 'Top shelf, left' }
    // The changed caption goes into the note that exists, hence the same `nId`. `onId` gives back
    // the number that the device had used for it.
    expect(await send('newFile', changed)).toEqual({ Id: iId, iId, nId, onId: 4711 })
    expect((await download('cNote')).find(({ Id }) => Id === nId)).toMatchObject({ n: 'Top shelf, left', tId: 4 })
  })

  test('of tasks reach the other devices', async () => {
    await photo('uploadTaskFile', 'task.jpg')
    const { iId } = await send('newTaskFile', {
      cTaskFileId: -5, cTaskFileTypeId: 1, cAccountId: account, title: 'Leak', nameFile: 'task.jpg', active: 1,
      insertDateTime: at(0),
    })
    const known = (await download('cTask', 'cTask9')).find(({ Id }) => Id === iId)
    expect(known).toMatchObject({ n: 'task.jpg', aId: account })
    // The address is made of the customer's id and the file's name, and the login goes along in
    // the query.
    const address = `${office.url}/zorws/cloud/1000/${account}/task.jpg?${asDemo.slice(1)}`
    const content = await (await fetch(address)).arrayBuffer()
    expect([...new Uint8Array(content)]).toEqual([255, 216, 0, 13, 10, 45, 45])
  })

  test("of another customer's task stay there, whatever a customer calls their own", async () => {
    await photo('uploadTaskFile', 'theirs.jpg')
    // 0 stands for the customer's own account, which the user needn't know by number.
    await photo('uploadTaskFile', 'own.jpg', { login: asCustomer, of: 0 })
    const own = { cTaskFileTypeId: 1, cAccountId: 0, title: 'Own', active: 1, insertDateTime: at(0) }
    const { iId } = await send('newTaskFile', { cTaskFileId: -5, nameFile: 'own.jpg', ...own }, { login: asCustomer })
    // Gives the user's own record the name of a file that lies with another customer. The record
    // may be called so, but it must not open that file.
    await send('newTaskFile', { cTaskFileId: Number(iId), nameFile: 'theirs.jpg', ...own }, { login: asCustomer })
    const known = (await download('cTask', 'cTask9', undefined, asCustomer)).find(({ Id }) => Id === iId)
    expect(known).toMatchObject({ n: 'theirs.jpg' })
    const found = await fetch(`${office.url}/zorws/cloud/1000/${known!.aId}/theirs.jpg?${asCustomer.slice(1)}`)
    // What was uploaded is a JPEG, so a PNG shows that the office sent a substitute and not the
    // other customer's photo.
    expect([found.status, found.headers.get('Content-Type')], 'a picture in its place').toEqual([200, 'image/png'])
  })

  test.each([
    ['newTaskFile', { cTaskFileId: 7, cTaskFileTypeId: 1, cAccountId: account, title: 'Left', nameFile: 'old.jpg', active: 1 }],
    ['newFile', { ...file, cFileId: 7, nameFile: 'old.jpg' }],
  ])('are renamed by a device without them: %s', async (kind, renamed) => {
    // The device has no bytes to send for old.jpg. As the number is already the office's own, the
    // new name is accepted instead of being answered with -2.
    expect(await send(kind, renamed)).toMatchObject({ Id: 7, iId: 7 })
  })

  test.each([
    ['their own task', 'uploadTaskFile', 0, 200], ["another customer's", 'uploadTaskFile', 1, 403],
    ['what would take the place of a price list', 'uploadFile', 0, 403],
  ])("a customer's own user sends one of %s", async (_, kind, of, status) => {
    // The same file is sent each time; the kind and the customer it is meant for decide. The task
    // file for the user's own account passes, while the other two get 403.
    expect((await photo(kind, 'price-list.pdf', { login: asCustomer, of })).status).toBe(status)
  })

  test('one that broke off half-way is no photo', async () => {
    // Ends without the closing boundary --x--, as when the connection breaks. The body is a plain
    // string here, so the content type has to be given by hand.
    const half = '--x\r\nContent-Disposition: form-data; name="file"; filename="half.jpg"\r\n\r\nhalf of it'
    const query = `table=uploadFile&fileName=half.jpg${asDemo}`
    expect((await request(query, half, 'multipart/form-data; boundary=x')).status).toBe(400)
    // The fragment wasn't kept under the photo's name, or else this record would be accepted.
    expect(await send('newFile', { ...file, cFileId: -6, nameFile: 'half.jpg' })).toEqual({ Id: -6, iId: -2 })
  })
})

describe('what the office refuses', () => {
  const message = (cChatLogId: number) =>
    ({ cChatLogId, cChatContactId: 1, fromName: 'demo', message: `Message ${cChatLogId}`, chatDate: at(30) })

  test('one record on request, while the others of its request stay', async () => {
    const body = written([message(-11), message(-12), message(-13)])
    // Three records travel in one request and the fault names the middle one. Each gets its own
    // answer in the order sent, and the refusal doesn't undo its neighbours.
    const [{ Result }] = await read(
      await request(`table=newChatLog${asDemo}&fault=refusedRecord&record=-12`, body, 'text/xml'),
    )
    expect(Result).toEqual([
      { Id: -11, iId: expect.any(Number) }, { Id: -12, iId: -1 }, { Id: -13, iId: expect.any(Number) },
    ])
    const arrived = (await download('cChat', 'cChatLog')).filter(({ cd }) => cd === at(30))
    expect(arrived.map(({ msg }) => msg)).toEqual(['Message -11', 'Message -13'])
  })

  test('everything without a login', async () => {
    const stranger = asDemo.replace('1234', '4321')
    // A wrong password is no HTTP error: the answer holds a login with id 0 and no result at all.
    const [{ Login, Result }] = await read(await request(`table=syncNote${stranger}&data=-1|1|1|x|2|${at(0)}|1`))
    expect([Login, Result]).toEqual([[expect.objectContaining({ id: 0 })], undefined])
    const [file] = await read(await request(`table=uploadFile${stranger}`, new FormData()))
    expect(file.Login).toMatchObject([{ id: 0 }])
  })

  test.each<[string, Values]>([
    ['syncRouteXref', { cRouteXrefId: -9, cRouteId: -1, cAccountId: 1, sortId: 1, active: 1 }],
    ['newTaskNote', { cTaskNoteId: -9, cTaskId: -1, note: 'Too early' }],
    ['syncGPSData', { cGPSDataId: 9, pkTypeId: 7, pkId: -1, insertDateTime: at(0) }],
  ])('%s before the record that it belongs to', async (kind, record) => {
    // Each record names its parent by -1, which is no id that the office gives out. It is refused
    // with -1 rather than stored without a parent.
    expect(await send(kind, record)).toMatchObject({ iId: -1 })
  })

  // Too few values, an element left open, elements that cross, text behind the root, a document
  // type and an empty body. The office can't tell which record is meant, so the whole request
  // fails with 400 instead of an answer for each one.
  test.each([
    ['syncNote', '&data=-1|1|1', undefined],
    ['newChatLog', '', '<a><b><c>1</c></b>'],
    ['newChatLog', '', '<a><b><c>1</b></c></a>'],
    ['newChatLog', '', '<a><b><c>1</c></b></a> or so'],
    ['newChatLog', '', '<!DOCTYPE a><a/>'],
    ['newChatLog', '', ''],
  ])('%s that it cannot read: %s %s', async (kind, keys, body) => {
    const type = body === undefined ? 'text' : 'text/xml'
    expect((await request(`table=${kind}${asDemo}${keys}`, body, type)).status).toBe(400)
  })
})

describe("a customer's own user", () => {
  // Times of 10:40 keep these orders and tasks apart from those that other users have sent above.
  const order = (values: Values = {}) =>
    ({ OrderReqId: 9, OrderTypeId: 1, SyncFlag: 100, cStatusId: 0, void: 0, insertDateTime: at(40), ...values })
  const task = (values: Values = {}) => ({ cTaskId: -2, cTaskTypeId: 1, name: 'The cooler is warm', cAccountId: -1, active: 1, insertDateTime: at(40), ...values })
  const lines = [{ cItemXrefId: 1, OrderReqId: 9, cItemId: 9, qty: 1, price: 4.2 }]
  // Documents are answered with `oId`, other records with `iId`; a refusal puts -1 in the same
  // place, so one number tells how it went.
  const idOf = async (kind: string, record: Values) => {
    const { iId, oId } = await send(kind, record, { lines: kind === 'newOrder' ? lines : [], login: asCustomer })
    return Number(oId ?? iId)
  }
  // Such a user is sent no customer but their own, so the first row is theirs.
  const own = async () => Number((await download('cAccount', 'cAccount', undefined, asCustomer))[0].aId)

  test.each<[what: string, kind: string, record: () => Promise<Values>]>([
    ["another customer's order", 'newOrder', async () => order({ cAccountId: account })],
    ['an invoice', 'newOrder', async () => order({ OrderTypeId: 2, cAccountId: await own() })],
    ['a count', 'newOrder', async () => order({ OrderTypeId: 13, cAccountId: await own() })],
    ['a note', 'syncNote', async () => note({ noteDate: at(40) })],
    ['the name of a route', 'syncRoute', async () => ({ cRouteId: 2, name: 'Mine', sortId: 1, active: 1 })],
    ['where a customer is', 'syncGPSData', async () => ({ cGPSDataId: 1, pkTypeId: 6, pkId: account, longitude: 8.5, latitude: 47.3, insertDateTime: at(40) })],
    ["another customer's task", 'newTask', async () => task({ cTaskId: Number((await download('cTask'))[0].Id) })],
    ['a word on it', 'newTaskNote', async () => ({ cTaskNoteId: -3, cTaskId: Number((await download('cTask'))[0].Id), note: 'Done', noteDate: at(40), active: 1 })],
  ])("can't send %s", async (_, kind, record) => {
    // The records are built only here, because some of them need ids that have to be fetched from
    // the running office first.
    expect(await idOf(kind, await record())).toBe(-1)
  })

  test('orders, reads messages, and has tasks of their own, which are nobody else\'s', async () => {
    const sent = async (kind: string, record: Values) => {
      const id = await idOf(kind, record)
      // The kind is passed along as a message, since the number alone wouldn't tell which of the
      // records was refused.
      expect(id, kind).toBeGreaterThan(0)
      return id
    }
    const cAccountId = await own()
    await sent('newOrder', order({ cAccountId }))
    await sent('updateMessage', { cMessageId: 2, cMessageStatusId: 3, dateTimeRead: '2026/12/22 3:07:09 pm' })
    const [usual] = await download('cCustomerTemplate', undefined, undefined, asCustomer)
    await sent('deleteCustomerTemplate', { cCustomerTemplateId: Number(usual.Id), userId: 3 })
    const cTaskId = await sent('newTask', task())
    // Comes under the id that the office gave, so it changes the task's name and doesn't create a
    // second one.
    await sent('newTask', task({ cTaskId, name: 'It is cold again' }))
    await sent('newTaskNote', { cTaskNoteId: -3, cTaskId, note: 'Since Monday', noteDate: at(40), active: 1 })
    const tasks = await download('cTask', undefined, undefined, asCustomer)
    // The task went up with cAccountId -1; the office has put in the user's own account.
    expect(tasks.find(({ Id }) => Id === cTaskId)).toMatchObject({ aId: cAccountId, n: 'It is cold again' })
  })
})

test('the page shows the newest first, and no text from outside becomes a part of it', async () => {
  await send('newCallLog', { cOrderCallGroupLogId: -50, note: '<script>alert("&")</script>', logDate: at(50) })
  await send('newCallLog', { cOrderCallGroupLogId: -51, note: 'The newest', logDate: at(51) })
  const page = await (await fetch(`${office.url}/office`)).text()
  expect(page).not.toContain('<script>')
  // The newer note stands further up, so its index is the smaller one. Were the escaped text
  // missing, its index would be -1 and the comparison would fail too.
  expect(page.indexOf('&lt;script&gt;alert(&quot;&amp;&quot;)')).toBeGreaterThan(page.indexOf('The newest'))
})
