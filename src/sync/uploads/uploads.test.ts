/*
 * Runs whole synchronisations on a test database against a simulated office, and checks what goes
 * up, in which order, what the answers change and what the user is told. A test adds rows,
 * installs an office with openOffice, which returns the list that fills with the requests, and
 * calls synchronise. A second openOffice puts another office in place with a fresh list while the
 * database stays, and that is how a later run is played. Three further tests compare the upload
 * kinds with the schema and with the modules that declare them.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { columnsOf, tables, type TableName } from '../../database/schema'
import { SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import type { SqlValue } from '../../framework/sql'
import { turningTheClock } from '../../testing/clock'
import { document, silence, useDevice, useOffice } from '../../testing/office'
import { QueueSync, StartSync, stopSync, takeLoginRefusal } from '../syncQueue'
import type { LogLine } from '../syncRun'
import { countPending, getPending, leftOpen, queueUploads } from './index'
import { kinds } from './kinds'
import type { Answer, UploadKind } from './uploadKind'

// A path with "lost" in it has no file; any other path yields a blob. Vitest moves this call above
// the imports, so the code under test already gets the replacement.
vi.mock('../../device/files', () => ({ readFile: async (path: string) => (path.includes('lost') ? undefined : new Blob([path])) }))

/** What the office got: the request's kind and its record, as a list of values or as XML. */
interface Got {
  /**
   * The value of `table` in the request, such as syncNote.
   */
  kind: string
  /**
   * A list is kept with its values decoded and joined by bars again, so a bar inside a note looks
   * like one between values. It is empty for the upload of a photo, whose body isn't text.
   */
  record: string
}
/**
 * Parts of an answer replace the usual ones for that record, and undefined leaves the usual
 * confirmation as it is. A Response or an Error takes the place of the whole answer.
 */
type Reply = Partial<Answer> | Response | Error | undefined

/**
 * Under which name the answer gives the new id, where that isn't iId.
 */
const ids: Record<string, string> = { newOrder: 'oId', newPayment: 'pId' }
const idsIn = (record: string): number[] =>
  record.startsWith('<') ? [...record.matchAll(/<(\w+)>(?:<\1>)?<c?\w+Id>(-?\d+)</g)].map(([, , id]) => Number(id)) : [Number.parseInt(record, 10)]

/** Confirms every record with 1000 and its number, unless `reply` knows better. `chatLog` is what other devices have sent. */
function openOffice(reply: (got: Got, id: number) => Reply | Promise<Reply> = () => undefined, chatLog: object[] = []): Got[] {
  // The caller gets this same array and may read it while a run is still going on.
  const received: Got[] = []
  useOffice(async (_, url, body) => {
    const text = typeof body === 'string' ? body : ''
    // The fields of a request stand in its body if that is plain text. With XML or a photo as the
    // body they stand in the address.
    const query = text.startsWith('<') || !text ? new URL(url).search.slice(1) : text
    const kind = /(?:^|&)table=([^&]*)/.exec(query)?.[1]
    // Somebody looks whether the line is back.
    if (!kind) return (await reply({ kind: 'line', record: '' }, 0)) instanceof Error ? new TypeError('Failed to fetch') : ''
    const values = /&data=(.*)$/.exec(query)?.[1] ?? ''
    const record = text.startsWith('<') ? text : values.split('|').map(decodeURIComponent).join('|')
    // Asking for the chat is a download. It is answered before the request is recorded, so that
    // `received` holds uploads alone.
    if (kind === 'cChat') return document('cChatLog', chatLog)
    received.push({ kind, record })
    const Result = []
    // One document may carry several records, and each gets its own entry in the answer. The Set
    // keeps an id that occurs twice from being answered twice.
    for (const id of new Set(idsIn(record))) {
      const special = await reply({ kind, record }, id)
      // Trouble with one record ends the whole request, so the others in the same document get no
      // answer either.
      if (special instanceof Response || special instanceof Error) return special
      // Record -2 is confirmed with 1002, an order 1001 with 2001. What `reply` gave comes last
      // and wins, even over Id: with { Id: 99 } the answer speaks of a record that nobody sent.
      Result.push({ Id: id, [ids[kind] ?? 'iId']: 1000 + Math.abs(id), ...special })
    }
    return JSON.stringify({ ResultSet: { Result } })
  })
  return received
}

/**
 * The records that wait are queued first, then the run works through the queue. `errors` holds the
 * texts of the log's error lines alone; the header that names the record stays in `log`.
 */
async function synchronise(): Promise<{ succeeded: boolean; log: LogLine[]; errors: string[] }> {
  const log: LogLine[] = []
  await queueUploads()
  const succeeded = await StartSync((line) => log.push(line))
  return { succeeded, log, errors: log.filter(({ kind }) => kind === 'error').map(({ text }) => text) }
}

const select = async (query: string): Promise<SqlValue[][]> => (await database.getData(query)).rows
const QEL = 2

beforeEach(async () => {
  await useDevice('2024-05-01T08:00:00+02:00', QEL)
  // Asking for a refused login also clears it, so one that an earlier test left behind can't show
  // up in the next.
  takeLoginRefusal()
})

type Area = Record<string, Record<string, UploadKind>>
/**
 * The glob finds each module whose name ends in Kinds.ts, so a new area is checked without being
 * entered here. Its other exports, such as taskLine, are dropped by the filter on the next line.
 */
const areas = Object.values(import.meta.glob<Area>('./*Kinds.ts', { eager: true })).flatMap(Object.entries)
it.each(areas.filter(([name]) => name.endsWith('Kinds')))('all %s have a job that sends them', (_, area) => {
  const forgotten = Object.keys(area).filter((name) => !Object.values(kinds).includes(area[name]))
  expect(forgotten).toEqual([])
})

/** Their rows go up with others, by a request of their own, or not at all. */
const withoutKind = [
  'cConfig', 'cAccount', 'cImage', 'cItemFileXref', 'cOrderItemXref', 'cInvoice', 'cActivityLegendXref', 'cActivityResultBak', 'cTaskDetail',
]
// A table counts as one that marks what waits if it has a column syncflag in whatever case. It
// must be the table of a kind, the table of its lines, or stand in `withoutKind`. A new table of
// that sort fails here until one of the three is true.
it('every table that marks what waits has a kind that sends it', () => {
  const sent = [...withoutKind, ...Object.values(kinds).flatMap(({ table, lines }) => [table, lines?.table])]
  const marked = Object.keys(tables).filter((table) => columnsOf(table as TableName).some((name) => /^syncflag$/i.test(name)))
  expect(marked.filter((table) => !sent.includes(table))).toEqual([])
})

/** A caption goes with its file, the office has the pictures of products, and finds a line's answer by the device's id. */
const staying = ['cFile.cNoteId', 'cItemFileXref.cFileId', 'cTaskDetail.cTaskAnswerId']
// For each kind whose records change their id, the schema is searched for other tables with a
// column of the same name as its key. Such a table must be in `references`, or its rows would go
// on pointing to a negative id that no longer exists. `staying` holds the columns that are exempt.
it('whatever names a record by its key follows it to its new id', () => {
  const forgotten = Object.values(kinds).filter(({ keepsId }) => !keepsId).flatMap(({ table, key, references = [] }) => {
    const naming = (Object.keys(tables) as TableName[]).filter((other) =>
      other !== table && (columnsOf(other) as string[]).includes(key) && !references.some(([known]) => known === other))
    return naming.map((other) => `${other}.${key}`)
  })
  expect(forgotten.filter((column) => !staying.includes(column))).toEqual([])
})

const time = '2024-05-02T09:30:00+02:00'

// The rows name each other by negative ids, so the tests can follow each new id to where it is
// needed: file -5 hangs on task -2 and on its line -7. Some rows must stay behind, such as visit
// 78, which has no end, message -1, and template 61, whose flag is null.
describe('a day of work', () => {
  beforeEach(async () => {
    // Two contacts share account 5. The list of what waits must still show each record once.
    await addRows('cAccount', [{ cContactId: 51, cAccountId: 5, name: 'Kiosk', lastVisit: '2024-04-01' }, { cContactId: 52, cAccountId: 5, name: 'Kiosk' }])
    await addRows('cAccountStartEndTime', [
      { cAccountStartEndTimeId: 77, TypeId: 2, cAccountId: 5, startDateTime: time, endDateTime: '2024-05-02T10:00:00+02:00', SyncFlag: 1 },
      { cAccountStartEndTimeId: 78, cAccountId: 5, startDateTime: time, endDateTime: null, SyncFlag: 1 },
    ])
    await addRows('cOrderCallGroupLog', [{ cOrderCallGroupLogId: -1, cOrderCallGroupStatusId: 2, cAccountId: 5, note: 'Nobody there', logDate: time, SyncFlag: 1 }])
    await addRows('cGPSData', [{ cGPSDataId: 1, pkTypeId: 7, pkId: -1, longitude: 8.5, latitude: 47.25, insertDateTime: time, SyncFlag: 1 }])
    await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 2, cStatusId: 2, cAccountId: 5, CompanyName: 'Müller & Co', OrderReqDate: time, totalAmount: 12.5, SyncFlag: 210 }])
    // Seven pieces with a pack size of 3 in unit type 2 are expected to go up as 7 / 3 = 2.3333,
    // while the two in unit type 1 stay 2.
    await addRows('ItemXref', [
      { ItemXrefId: 1, OrderReqId: 1001, cItemId: 9, qty: 7, packSize: 3, cUnitTypeId: 2, unitPrice: 30 },
      { ItemXrefId: 2, OrderReqId: 1001, cItemId: 10, qty: 2, packSize: 3, cUnitTypeId: 1, unitPrice: 4.5 },
    ])
    await addRows('cActivityRackXref', [{ cActivityRackXrefId: -3, cActivityId: 4, cItemRetailRackLocationXrefId: 6, cAccountId: 5, active: 1, SyncFlag: 1 }])
    await addRows('cActivityResult', [{
      cActivityResultId: 31, cAccountId: 5, cActivityId: 4, cActivityTypeId: 3, cActivityStatusId: 3, cAccountStartEndTimeId: 77, name: 'Shelf', miscId: -3,
      cImpActivityResultId: 0, startDateTime: time, SyncFlag: 1,
    }])
    await addRows('cActivityResultMisc', [{ cActivityResultId: 31, intVal: 12, memo: '' }])
    await addRows('cActivityResultDetail', [{ cActivityResultDetailId: 1, cActivityResultId: 31, cActivityDetailId: 8, resultValue: 3, miscValue: 0, resultValueDisplay: 'C' }])
    await addRows('cActivityResultDetailHistory', [{
      cActivityResultDetailHistoryId: 1, cAccountId: 5, cActivityId: 4, cActivityDetailId: 8, resultValueH1: 1, resultValueH2: 2, cActivityResultIdH1: 20,
    }])
    await addRows('cEmployeeTime', [{ cEmployeeTimeId: 1, cEmployeeTimeTypeId: 1, CheckInDate: time, CheckOutDate: time, SyncFlag: 1 }])
    await addRows('cMessage', [{ cMessageId: 12, cMessageStatusId: 2, dateTimeRead: null, SyncFlag: 1 }, { cMessageId: -1, SyncFlag: 1 }])
    // Each of the three goes another way: -1 is new, 4711 is the caption of the photo below and
    // goes up inside its description, and 30 has a SyncFlag of -1, which tells the office to
    // delete it.
    await addRows('cNote', [
      { cNoteId: -1, cNoteGroupId: 1, cAccountId: 5, note: 'Rings | back & 50% "+"', cNoteTypeId: 1, noteDate: time, SyncFlag: 1 },
      { cNoteId: 4711, cAccountId: 5, note: 'The shelf', cNoteTypeId: 4, noteDate: time, SyncFlag: 1 },
      { cNoteId: 30, cAccountId: 5, note: 'Old', cNoteTypeId: 1, noteDate: time, SyncFlag: -1 },
    ])
    await addRows('cFile', [{ cFileId: -9, cFileTypeId: 3, cAccountId: 5, nameFile: 'shelf.jpg', cNoteId: 4711, fileDate: '2024-05-02', active: 1, SyncFlag: 1 }])
    await addRows('cRoute', [{ cRouteId: -1, name: 'North', sortId: 1, active: 1, SyncFlag: 1 }])
    // This row isn't flagged, and is expected to go up all the same once its route has its new
    // number.
    await addRows('cRouteXref', [{ cRouteXrefId: -1, cRouteId: -1, cAccountId: 5, sortId: 1, active: 1, SyncFlag: 0 }])
    await addRows('cChatContact', [{ cChatContactId: -4, chatContactUserId: 3, userName: 'anna', pubchannel: 'a', unread: 0, active: 1, syncFlag: 1 }])
    await addRows('cChatLog', [
      { cChatLogId: -1, cChatContactId: -4, '[from]': 'demo', message: 'Hello', chatDate: time, syncFlag: 1 },
      { cChatLogId: -2, cChatContactId: -4, '[from]': 'demo', message: 'Are you there?', chatDate: time, syncFlag: 1 },
    ])
    await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 1, cPaymentTypeId: 2, cAccountId: 5, paymentDate: time, amount: 12.5, syncFlag: 1 }])
    await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 1001, amount: 12.5, syncFlag: 1 }])
    await addRows('cContractNumber', [{ cContractNumberId: -1, cContractId: 3, number: 'A 17', active: 1, SyncFlag: 1 }])
    await addRows('cContractFileXref', [{ cContractFileXrefId: -1, cContractId: 3, cAccountId: 5, cContractNumberId: -1, cFileId: -9, active: 1, syncFlag: 1 }])
    await addRows('cCustomerTemplate', [{ cCustomerTemplateId: 60, cAccountId: 5, active: 0, syncFlag: 1 }, { cCustomerTemplateId: 61, syncFlag: null }])
    await addRows('cTaskQuestion', [{ cTaskQuestionId: -1, refId: 4, name: 'Clean?', active: 1, SyncFlag: 1 }])
    await addRows('cTaskAnswer', [{ cTaskAnswerId: -1, cTaskQuestionId: -1, refId: 4, name: 'Yes', active: 1, SyncFlag: 1 }])
    await addRows('cTask', [{
      cTaskId: -2, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 1, cTaskCategoryId: 1, cTaskNo: 'New-2', name: 'Clean the shelf', createdBy: 1,
      taskDateTime: time, active: 1, accountName: 'Kiosk', SyncFlag: 1,
    }])
    await addRows('cTaskDetail', [{ cTaskDetailId: -7, cTaskId: -2, cTaskQuestionId: -1, name: 'Clean?', questionName: 'Clean?', active: 1, SyncFlag: 1 }])
    await addRows('cTaskNote', [{ cTaskNoteId: -1, cTaskId: -2, note: 'Soon', active: 1, SyncFlag: 1 }])
    await addRows('cTaskFile', [{ cTaskFileId: -5, cAccountId: 5, nameFile: 'before.jpg', active: 1, SyncFlag: 1 }])
    await addRows('cTaskFileXref', [{ cTaskFileXrefId: -1, cTaskFileId: -5, cTaskId: -2, active: 1, SyncFlag: 1 }])
    await addRows('cTaskDetailFileXref', [{ cTaskDetailFileXrefId: -1, cTaskFileId: -5, cTaskDetailId: -7, active: 1, SyncFlag: 1 }])
    // Three different numbers show which setting a request has taken: task requests end in 17 and
    // 2, the removed template product carries 8.
    await SaveSetting('userIdTask', 17)
    await SaveSetting('cUserDBIdTask', 2)
    await SaveSetting('userId', 8)
  })

  // Most of the day's records go up without being listed. The five that are have a kind with a
  // `listing`, and countPending must agree with them. The task shows the customer's name in the
  // place of the account's id because its listing puts it there.
  it('lists what the user knows by name, each record once, and counts it', async () => {
    const { listed, problems } = await getPending()
    expect(problems).toEqual([])
    expect(listed.map(({ key, Id, Type, cAccountId, Company, name2, date }) => [key, Id, Type, cAccountId, Company, name2, date])).toEqual([
      ['Order', 1001, 'Invoice', 5, 'Müller & Co', '', '2024-05-02'],
      ['ActivityResult', 31, 'Product_Scan', 5, 'Kiosk', 'Shelf', '2024-05-02'],
      ['syncFile', -9, 'Picture', 5, '', 'shelf.jpg', '2024-05-02'],
      ['syncPayment', -1, 'Payment', 5, '', '', '2024-05-02'],
      ['importTask', -2, 'Task', 'Kiosk', 'Clean the shelf', '', '2024-05-02'],
    ])
    expect(await countPending()).toBe(5)
  })

  // The ids tell whether the order was right. The position carries 1001 because the call log -1
  // was answered before it, the contract's file carries 1001 and 1009 for number -1 and file -9,
  // and the file of the task's line carries 1005 and 1007. Requests in XML are filtered out here.
  it('goes up once, each record after what it belongs to and with its id', async () => {
    const received = openOffice()
    expect(await synchronise()).toMatchObject({ succeeded: true, errors: [] })
    expect(received.filter(({ record }) => !record.startsWith('<')).map(({ kind, record }) => `${kind} ${record}`)).toEqual([
      `syncAccountStartTime 77|1|5|${time}|2024-05-02T10:00:00+02:00`,
      `syncGPSData 1|7|1001|8.5|47.25|${time}|1`,
      'syncContractNumber -1|3|A 17|1',
      `syncEmployeeTime 1|1|${time}|${time}|1|null`,
      'updateMessage 12|2|',
      `syncNote -1|1|5|Rings | back & 50% "+"|1|${time}|1`,
      `syncNote 30|null|5|Old|1|${time}|-1`,
      'uploadFile ',
      'syncRoute -1|North|1|1',
      'syncRouteXref -1|1001|5|1|1',
      'syncChatContact -4|3|a|0|1',
      'syncContractFileXref -1|3|5|1001|1009|1',
      'deleteCustomerTemplate 60|8',
      'uploadTaskFile ',
      'cTaskFileXref -1|1005|1002|1|17|2',
      'cTaskDetailFileXref -1|1005|1007|1|17|2',
    ])
    expect(await countPending()).toBe(0)
    const { kinds } = await getPending()
    expect(Object.values(kinds).flat()).toEqual([])
    // A second run has nothing left to send, and so nothing to log.
    expect(await synchronise()).toMatchObject({ succeeded: true, log: [] })
  })

  // The patterns fix the order of the elements and skip what lies between them with `.*`; where
  // two tags stand side by side in a pattern, nothing may come between them.
  it('writes its documents as the office reads them', async () => {
    const received = openOffice()
    await synchronise()
    const xml = (kind: string) => received.find((got) => got.kind === kind)?.record
    expect(xml('newOrder')).toMatch(/^<DatasetOrder><DatasetOrder><OrderReqId>1001<\/OrderReqId><OrderTypeId>2<.*<CompanyName>Müller &amp; Co<.*<SyncFlag>210<.*<cImageId\/><sign\/>/)
    expect(xml('newOrder')).toMatch(/<\/DatasetOrder><OrderItemXref><cItemXrefId>1<.*<qty>2.3333<.*<\/OrderItemXref><OrderItemXref>.*<qty>2<.*<\/DatasetOrder>$/)
    expect(xml('newOrder')).not.toContain('NewCoName')
    // The payment's line keeps the device's number of the document in pkId and gives the office's
    // in cOrderId: 1000 + 1001 = 2001. It can be filled in because the order was answered first.
    expect(xml('newPayment')).toMatch(/<paymentDate>2024-05-02<.*<PaymentXref><cPaymentXrefId>-1<.*<pkId>1001<.*<cOrderId>2001<\/cOrderId><\/PaymentXref>/)
    expect(xml('newActivityResult')).toMatch(/<miscId>1003<.*<sign\/><intVal>12<\/intVal><intVal2>-1<\/intVal2><varVal\/><varVal2>-1<\/varVal2><memo>-1<.*<miscValue>-1<\/miscValue><miscValue2\/>/)
    expect(xml('newChatLog')).toMatch(/^<DataSetChatLog><DataSetChatLog><cChatLogId>-1<.*<cChatContactId>1004<.*<cChatContactFromId>8<.*<cChatLogId>-2</)
    expect(xml('newFile')).toContain('<note>The shelf</note>')
    expect(xml('newTask')).toMatch(/<cTaskNo>New<.*<managerName>-1<.*<userId>17<\/userId><cUserDBId>2</)
    // A new line sends its own id without the sign as refId, so -7 gives 7.
    expect(xml('newTaskDetail')).toMatch(/<cTaskDetailId>-7<\/cTaskDetailId><cTaskId>1002<\/cTaskId><refId>7<\/refId><cTaskQuestionId>1001</)
  })

  // The two fields treat a zero differently. In miscValue both an empty text and 0 become -1,
  // while miscValue2 turns just the empty text into -1 and sends 0 as it is. Null leaves either
  // element empty, which the pattern reports as undefined.
  it('tells an answer of 0 from none', async () => {
    await addRows('cActivityResultDetail', [['', ''], [0, '0'], [5, 0], [null, null]].map(([miscValue, miscValue2], index) =>
      ({ cActivityResultDetailId: 2 + index, cActivityResultId: 31, cActivityDetailId: 9 + index, miscValue, miscValue2 })))
    const received = openOffice()
    await synchronise()
    const [{ record }] = received.filter(({ kind }) => kind === 'newActivityResult')
    const found = [...record.matchAll(/<miscValue(?:>([^<]*)<\/miscValue|\/)><miscValue2(?:>([^<]*)<\/miscValue2|\/)>/g)]
    // The first match belongs to the line that the day's rows already had, so it is skipped.
    expect(found.slice(1).map(([, misc, misc2]) => [misc, misc2])).toEqual([['-1', '-1'], ['-1', '0'], ['5', '0'], [undefined, undefined]])
  })

  // An empty root element goes up, because the office waits for this document even when the task
  // has no lines.
  it('tells the office of a task without lines that it has none', async () => {
    await database.setData('DELETE FROM cTaskDetail')
    const received = openOffice()
    expect(await synchronise()).toMatchObject({ succeeded: true })
    expect(received.filter(({ kind }) => kind === 'newTaskDetail').map(({ record }) => record)).toEqual(['<DataSetTaskDetail/>'])
  })

  // The answer to a photo also carries the new number of its caption: note 4711 becomes 400, and
  // the photo's cNoteId follows. The photo itself takes the usual 1009.
  it('takes over the numbers of the office everywhere', async () => {
    openOffice(({ kind }) => (kind === 'newFile' ? { nId: 400, onId: 4711 } : kind === 'newActivityResult' ? { arId: 900 } : {}))
    await synchronise()
    // An order keeps its own number and gets the office's beside it, unlike a note, whose id is
    // replaced.
    expect(await select(`SELECT OrderId, InvoiceId, SyncFlag, OrderReqId FROM OrderReq`)).toEqual([[2001, null, 0, 1001]])
    expect(await select('SELECT cPaymentXrefId, cPaymentId, syncFlag FROM cPaymentXref')).toEqual([[-1, 1001, 0]])
    // Note 30 is gone from the device, as the office has confirmed its deletion.
    expect(await select('SELECT cNoteId, note, SyncFlag FROM cNote ORDER BY cNoteId')).toEqual([[400, 'The shelf', 0], [1001, 'Rings | back & 50% "+"', 0]])
    expect(await select('SELECT cFileId, cNoteId, SyncFlag FROM cFile')).toEqual([[1009, 400, 0]])
    // The date of the last visit moves to prevVisit before the new one takes its place.
    expect(await select('SELECT prevVisit, lastVisit FROM cAccount WHERE cContactId = 51')).toEqual([['2024-04-01', '2024-05-02']])
    // The new answer 3 of result 900 comes in front and the older ones move back by one place: 1
    // from result 20 becomes the second, 2 the third.
    expect(await select('SELECT resultValueH1, cActivityResultIdH1, resultValueH2, cActivityResultIdH2, resultValueH3 FROM cActivityResultDetailHistory')).toEqual([[3, 900, 1, 20, 2]])
  })

  // The newest place already names result 900, so nothing may move. A second shift would put a 3
  // in the second place and push the 2 out of it.
  it('adds answers to the history once, although a download has brought them after a lost answer', async () => {
    await database.setData('UPDATE cActivityResultDetailHistory SET resultValueH1 = 3, cActivityResultIdH1 = 900')
    openOffice(({ kind }) => (kind === 'newActivityResult' ? { arId: 900 } : {}))
    await synchronise()
    expect(await select('SELECT resultValueH1, resultValueH2 FROM cActivityResultDetailHistory')).toEqual([[3, 2]])
  })
})

// Of three documents just 1003 goes at first, and the 3 beside it is the id of its item line. The
// payment names 1001 and waits with it. After the approval two documents and the payment follow,
// which makes four requests in all. The message leaves out the customer's name where that is 'NA'.
it('an invoice that nobody has approved waits with its payment, and the user is told; approved, both go', async () => {
  await addRows('OrderReq', [[1001, 2], [1002, 10], [1003, 1]].map(([OrderReqId, OrderTypeId]) =>
    ({ OrderReqId, OrderTypeId, cAccountId: 5, CompanyName: OrderTypeId === 10 ? 'NA' : 'Kiosk', refNumber: `1-${OrderReqId}`, OrderReqDate: time, SyncFlag: 100 })))
  await addRows('ItemXref', [1001, 1002, 1003].map((OrderReqId) => ({ OrderReqId, qty: 1 })))
  await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 3, cAccountId: 5, paymentDate: time, amount: 30, syncFlag: 1 }])
  await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 1001, amount: 30, syncFlag: 1 }])
  const received = openOffice()
  expect(await synchronise()).toMatchObject({ succeeded: true })
  expect(received.map(({ kind, record }) => [kind, ...idsIn(record)])).toEqual([['newOrder', 1003, 3]])
  expect(await leftOpen()).toEqual(['Not approved yet, and not sent (open it, then "Total"):\nInvoice # 1-1001 Kiosk\nPurchase # 1002'])
  await database.setData('UPDATE OrderReq SET cStatusId = 2')
  expect(await synchronise()).toMatchObject({ succeeded: true })
  expect([received.length, await countPending(), await leftOpen()]).toEqual([4, 0, []])
})

/** The answer to each try, and whether the office must hear when the document is deleted then. */
it.each<[string, Reply[], number]>([
  ['refused', [{ oId: -2 }], 0],
  ['without an answer', [new TypeError('Failed to fetch')], 1],
  ['without an answer, then changed and refused', [new TypeError('Failed to fetch'), { oId: -2 }], 1],
])('a document that was sent once and %s', async (_, replies, mayHaveArrived) => {
  await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 1, cAccountId: 5, SyncFlag: 100 }])
  await addRows('ItemXref', [{ OrderReqId: 1001, qty: 1 }])
  // Each reply is the office's word in a run of its own. In the third case the refusal comes after
  // a lost answer and must not clear the mark, since the first try may have arrived even so.
  for (const reply of replies) {
    openOffice(() => reply)
    await synchronise()
  }
  expect(await select('SELECT OrderId, mayHaveArrived FROM OrderReq')).toEqual([[null, mayHaveArrived]])
})

// The payment still waits, and its mark records that the office may have it already.
it('a payment without an answer is one that the office may have', async () => {
  await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 2, cAccountId: 5, paymentDate: time, amount: 30, syncFlag: 1 }])
  await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 7, amount: 30, syncFlag: 1 }])
  openOffice(() => new TypeError('Failed to fetch'))
  await synchronise()
  expect(await select('SELECT syncFlag, mayHaveArrived FROM cPayment')).toEqual([[1, 1]])
})

/**
 * A note that waits for its upload. Tests spread it and override its flag or its id where they
 * need another state.
 */
const note = (cNoteId: number, text = 'Rings back') => ({ cNoteId, cAccountId: 5, note: text, cNoteTypeId: 1, noteDate: time, SyncFlag: 1 })

// The office's copy of "Hello" counts as the same message although its sender is written "Anna"
// instead of "ANNA" and its time in UTC: 07:00+00:00 is 09:00+02:00. The local row takes over id
// 70 without being sent. The second message has no counterpart, so it goes up and becomes 1002.
it("a message that another of the user's devices has sent doesn't go up again", async () => {
  const message = { cChatContactId: 4, '[from]': 'ANNA', chatDate: '2024-05-02T09:00:00+02:00', syncFlag: 1 }
  await addRows('cChatContact', [{ cChatContactId: 4, chatContactUserId: 3, userName: 'anna', active: 1, syncFlag: 0 }])
  await addRows('cChatLog', [{ cChatLogId: -1, message: 'Hello', ...message }, { cChatLogId: -2, message: 'Are you there?', ...message }])
  const received = openOffice(undefined, [{ Id: 70, cId: 4, fr: 'Anna', msg: 'Hello', cd: '2024-05-02T07:00:00+00:00' }])
  expect((await synchronise()).succeeded).toBe(true)
  expect(received.map(({ record }) => record.match(/<(cChatContactFromId|message)>.*?</g))).toEqual([['<cChatContactFromId>4<', '<message>Are you there?<']])
  expect(await select('SELECT cChatLogId, message FROM cChatLog ORDER BY cChatLogId')).toEqual([[70, 'Hello'], [1002, 'Are you there?']])
})

describe('bad days', () => {
  // Just note -2 meets the trouble. Notes -1 and -3 must still get their new ids, or one bad
  // record would hold up the rest of the queue. The log has to name the note and give the reason.
  it.each<[string, Reply, RegExp]>([
    ['a refusal', { iId: -1 }, /Error: -1/],
    ['no word about the record', { Id: 99 }, /sync_unconfirmed/],
    ['a page instead of an answer', new Response('<html>'), /no JSON/],
    ['an error of the office', new Response('', { status: 500 }), /500/],
    ['no connection', new TypeError('Failed to fetch'), /no_answer/],
  ])('%s leaves the record waiting, says why, and the others go on', async (_, reply, reason) => {
    await addRows('cNote', [note(-1), note(-2), note(-3)])
    openOffice((_, id) => (id === -2 ? reply : undefined))
    const { succeeded, errors, log } = await synchronise()
    expect([succeeded, errors]).toEqual([false, [expect.stringMatching(reason)]])
    expect(log.find(({ kind }) => kind === 'header')?.text).toBe('Note: -2')
    expect(await select('SELECT cNoteId, SyncFlag FROM cNote ORDER BY cNoteId')).toEqual([[-2, 1], [1001, 0], [1003, 0]])
  })

  /** What goes up, and which notes the office confirms, while from the second one on something is wrong. */
  async function synchroniseNotes(troubled: () => Reply | Promise<Reply>) {
    // Note -1 is confirmed, so the trouble begins in a run that was going well. `sent` counts the
    // requests and `waiting` the notes still unconfirmed, so a run that gives up shows a small
    // `sent` and one that goes on shows 40.
    await addRows('cNote', Array.from({ length: 40 }, (_, index) => note(-1 - index)))
    const received = openOffice((_, id) => (id === -1 ? undefined : troubled()))
    const { errors } = await turningTheClock(synchronise)
    const [[waiting]] = await select('SELECT count(*) FROM cNote WHERE SyncFlag = 1')
    return { errors, sent: received.length, waiting }
  }

  // One note is confirmed and three more are sent without an answer. The first two are reported as
  // timed out, and the third ends the run, so the remaining 36 aren't tried and 39 wait.
  it('an office that falls silent ends the run with one word, and not after an hour', async () => {
    expect(await synchroniseNotes(() => silence)).toEqual({
      errors: ['Status: Timed_out', 'Status: Timed_out', 'Status: office_silent'], sent: 4, waiting: 39,
    })
    openOffice()
    expect(await synchronise()).toMatchObject({ succeeded: true })
  })

  it('one that answers in between costs only what it misses', async () => {
    // Of the requests after the first, numbers 1, 2, 4, 5, 7, 8, 10 and 11 stay without an answer.
    // That makes eight losses but no more than two in a row, so the run goes through all 40 notes.
    let asked = 0
    expect(await synchroniseNotes(() => (++asked % 3 && asked < 12 ? silence : undefined))).toEqual({
      errors: Array(8).fill('Status: Timed_out'), sent: 40, waiting: 8,
    })
  })

  it.each([
    ['for a while costs the record that was on its way', 40_000, { errors: ['Status: no_answer'], sent: 40, waiting: 1 }],
    ['for good ends the run', Infinity, { errors: ['Status: no_answer', 'Status: connection_lost'], sent: 2, waiting: 39 }],
  ])('a line that is lost %s', async (_, time, expected) => {
    let back = 0
    expect(await synchroniseNotes(() => {
      // The first failure sets the moment when the line is back. Checks whether it is back pass
      // through here too and fail until then, but they don't count as sent. After 40 seconds the
      // run goes on, with one note lost; with Infinity it ends after two requests.
      back ||= Date.now() + time
      return Date.now() < back ? new TypeError('Failed to fetch') : undefined
    })).toEqual(expected)
  })

  // The note is in the queue by its id and also among all that waits, and one request must be the
  // result. The check of the line comes with id 0 and gets an answer, so the run doesn't end for
  // want of a connection.
  it('a record without an answer waits for the next run, also when it was asked for twice', async () => {
    await addRows('cNote', [note(-1)])
    const received = openOffice((_, id) => (id ? new TypeError('Failed to fetch') : undefined))
    QueueSync('syncNote', -1)
    expect(await synchronise()).toMatchObject({ errors: ['Status: no_answer'] })
    expect(received).toHaveLength(1)
    openOffice()
    expect((await synchronise()).succeeded).toBe(true)
  })

  // Four parents are refused: the call log, the rack, the route and the chat contact. Their
  // children would carry a negative id that means nothing to the office, so they aren't sent at
  // all and cause no errors of their own. The next run sends four parents and four children.
  it('children wait for a refused parent', async () => {
    await addRows('cRoute', [{ cRouteId: -1, name: 'North', active: 1, SyncFlag: 1 }])
    await addRows('cRouteXref', [{ cRouteXrefId: -1, cRouteId: -1, cAccountId: 5, active: 1, SyncFlag: 1 }])
    await addRows('cOrderCallGroupLog', [{ cOrderCallGroupLogId: -1, cAccountId: 5, SyncFlag: 1 }])
    await addRows('cGPSData', [{ cGPSDataId: 1, pkTypeId: 7, pkId: -1, longitude: 8, latitude: 47, SyncFlag: 1 }])
    await addRows('cChatContact', [{ cChatContactId: -4, active: 1, syncFlag: 1 }])
    await addRows('cChatLog', [{ cChatLogId: -1, cChatContactId: -4, '[from]': 'demo', syncFlag: 1 }])
    await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 77, endDateTime: time, SyncFlag: 0 }])
    await addRows('cActivityRackXref', [{ cActivityRackXrefId: -3, cActivityId: 4, cAccountId: 5, SyncFlag: 1 }])
    await addRows('cActivityResult', [{ cActivityResultId: 31, cActivityStatusId: 3, cAccountStartEndTimeId: 77, miscId: -3, SyncFlag: 1 }])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 31, cActivityDetailId: 8 }])
    const refusing = openOffice(() => ({ iId: 0 }))
    expect((await synchronise()).errors).toHaveLength(4)
    expect(refusing.map(({ kind }) => kind)).toEqual(['newCallLog', 'newActivityRackXref', 'syncRoute', 'syncChatContact'])
    const received = openOffice()
    expect((await synchronise()).succeeded).toBe(true)
    expect(received).toHaveLength(8)
  })

  // The task doesn't depend on the question and goes up alone, as 1002. Its line takes over that
  // number but waits for the question, and the task counts as pending again because of it.
  it("a task's lines wait for their new question", async () => {
    await addRows('cTaskQuestion', [{ cTaskQuestionId: -1, refId: 4, name: 'Clean?', active: 1, SyncFlag: 1 }])
    await addRows('cTask', [{
      cTaskId: -2, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 3, cTaskCategoryId: 1, name: 'Audit',
      createdBy: 1, taskDateTime: time, active: 1, SyncFlag: 1,
    }])
    await addRows('cTaskDetail', [{
      cTaskDetailId: -7, cTaskId: -2, cTaskQuestionId: -1, name: 'Shelf', questionName: 'Clean?', active: 1, SyncFlag: 1,
    }])
    const lines = () => select('SELECT cTaskDetailId, cTaskId, cTaskQuestionId, SyncFlag FROM cTaskDetail')
    openOffice(({ kind }) => (kind === 'newTaskQuestion' ? new TypeError('Failed to fetch') : undefined))
    expect((await synchronise()).errors).toHaveLength(1)
    expect([await lines(), await countPending()]).toEqual([[[-7, 1002, -1, 1]], 1])
    // The task has its number by now, so a positive id is answered with itself; the usual answer
    // would move it on to 2002.
    openOffice((_, id) => (id > 0 ? { iId: id } : undefined))
    expect(await synchronise()).toMatchObject({ succeeded: true })
    expect([await lines(), await countPending()]).toEqual([[[1007, 1002, 1001, 0]], 0])
  })

  // Rack and contract number both have the id -1, and so do the miscIds of the two results. When
  // the rack becomes 71, just the rack's result may follow. The contract's result must keep its -1
  // until the contract number has become 72.
  it('contract and rack of the same number each give theirs to their own result', async () => {
    // Each number serves as activity, as activity type and as the id of the result.
    const [RACK, CONTRACT] = [5, 9]
    const of = { cAccountId: 5, cActivityStatusId: 3, cAccountStartEndTimeId: 77, miscId: -1, SyncFlag: 1 }
    await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 77, endDateTime: time, SyncFlag: 0 }])
    await addRows('cActivityRackXref', [{ cActivityRackXrefId: -1, cActivityId: RACK, cAccountId: 5, quantity: 1, SyncFlag: 1 }])
    await addRows('cContractNumber', [{ cContractNumberId: -1, cContractId: 3, number: 'A 17-1', active: 0, SyncFlag: 1 }])
    await addRows('cActivityResult', [RACK, CONTRACT].map((type) =>
      ({ ...of, cActivityResultId: type, cActivityId: type, cActivityTypeId: type })))
    await addRows('cActivityResultDetail', [RACK, CONTRACT].map((cActivityResultId) => ({ cActivityResultId, cActivityDetailId: 8 })))
    const results = (received: { kind: string; record: string }[]): (string | undefined)[] =>
      received.filter(({ kind }) => kind === 'newActivityResult').map(({ record }) => /<miscId>.*?</.exec(record)?.[0])
    const refusing = openOffice(({ kind }) => (kind === 'syncContractNumber' ? { iId: 0 } : kind === 'newActivityRackXref' ? { iId: 71 } : undefined))
    await synchronise()
    expect(results(refusing)).toEqual(['<miscId>71<'])
    const received = openOffice(({ kind }) => (kind === 'syncContractNumber' ? { iId: 72 } : undefined))
    await synchronise()
    expect(results(received)).toEqual(['<miscId>72<'])
  })

  // The simulated office changes the row before it answers, so what is stored no longer matches
  // what was sent. The order isn't marked as sent and keeps its flag of 100. The note takes its
  // new id 1001 but goes on waiting. The next run sends the quantity 8 and the new text.
  it("a record that is edited while it is being sent goes again, under the office's id", async () => {
    await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 1, cAccountId: 5, SyncFlag: 100 }])
    await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 1001, cItemId: 9, qty: 7 }])
    await addRows('cNote', [note(-1)])
    openOffice(async ({ kind }) => {
      await database.setData(kind === 'newOrder' ? 'UPDATE ItemXref SET qty = 8' : "UPDATE cNote SET note = 'Rings tomorrow'")
      return undefined
    })
    expect(await synchronise()).toMatchObject({ succeeded: true })
    expect(await select('SELECT OrderId, SyncFlag FROM OrderReq')).toEqual([[null, 100]])
    const received = openOffice()
    await synchronise()
    expect(received.map(({ record }) => record)).toEqual([expect.stringContaining('<qty>8</qty>'), expect.stringContaining('1001|null|5|Rings tomorrow')])
    expect(await select('SELECT OrderId FROM OrderReq')).toEqual([[2001]])
  })

  // The rack takes its new id although it has to go up again. The result of activity 4 must change
  // with it to 1003, while the one of activity 6 has the same -3 but belongs to another activity
  // and stays.
  it('a rack that is changed while it is being sent takes its results along', async () => {
    await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 77, endDateTime: time, SyncFlag: 0 }])
    await addRows('cActivityRackXref', [{ cActivityRackXrefId: -3, cActivityId: 4, cAccountId: 5, quantity: 1, SyncFlag: 1 }])
    await addRows('cActivityResult', [4, 6].map((cActivityId) => (
      { cActivityResultId: cActivityId, cActivityId, cAccountId: 5, cActivityStatusId: 3, cAccountStartEndTimeId: 77, miscId: -3, SyncFlag: 0 })))
    openOffice(async () => void (await database.setData('UPDATE cActivityRackXref SET quantity = 2')))
    await synchronise()
    expect(await select('SELECT cActivityId, miscId FROM cActivityResult ORDER BY 1')).toEqual([[4, 1003], [6, -3]])
    const received = openOffice()
    await synchronise()
    expect(received.map(({ record }) => record)).toEqual([expect.stringMatching(/<cActivityRackXrefId>1003<.*<quantity>2</)])
  })

  it.each([
    ['before a download brings it', []],
    ['and comes back with a download', [{ ...note(1001), SyncFlag: 0 }]],
  ])('a note that is deleted after a lost answer, %s, is deleted at the office', async (_, copies) => {
    // Note -1 was deleted after a try whose answer was lost, so the office has to hear of it. Note
    // -2 was deleted before it was ever sent and goes without a request, and -3 is an ordinary new
    // one.
    await addRows('cNote', [{ ...note(-1), SyncFlag: -1, mayHaveArrived: 1 }, { ...note(-2, 'Never sent'), SyncFlag: -1 }, note(-3), ...copies])
    const refusing = openOffice((_, id) => (id === -1 ? { iId: -1 } : undefined))
    await synchronise()
    const received = openOffice()
    expect(await synchronise()).toMatchObject({ errors: [] })
    // The first run sends two notes and the deletion of -1 is refused, so that one alone goes
    // again. Once it is confirmed, the downloaded copy 1001 must be gone as well.
    expect([refusing.length, received.map(({ record }) => record)]).toEqual([2, [`-1|null|5|Rings back|1|${time}|-1`]])
    expect(await select('SELECT cNoteId FROM cNote')).toEqual([[1003]])
  })

  // The deletion arrives while the note is on its way as a new one. The answer still gives it the
  // id 1001, and the next run uses that id to have it deleted at the office before the row
  // disappears here.
  it('a record that is deleted while it is being sent is deleted at the office, too', async () => {
    await addRows('cNote', [note(-1)])
    openOffice(async () => void (await database.setData('UPDATE cNote SET SyncFlag = -1')))
    await synchronise()
    const received = openOffice()
    await synchronise()
    expect(received.map(({ record }) => record)).toEqual([`1001|null|5|Rings back|1|${time}|-1`])
    expect(await select('SELECT * FROM cNote')).toEqual([])
  })

  // Both new notes are answered with an id that a downloaded row already has. Row 1001 is
  // untouched and makes way for the local one. Row 1002 has changes waiting, so it survives and
  // the local -2 gives way; it then goes up itself and is answered with its own id.
  it('after a lost answer the copy that a download brought goes, but not work done on it', async () => {
    await addRows('cNote', [note(-1), { ...note(1001), SyncFlag: 0 }, note(-2), { ...note(1002, 'Edited since'), SyncFlag: 1 }])
    openOffice(({ record }) => (record.startsWith('1002') ? { iId: 1002 } : undefined))
    expect(await synchronise()).toMatchObject({ errors: [] })
    expect(await select('SELECT cNoteId, note FROM cNote ORDER BY cNoteId')).toEqual([[1001, 'Rings back'], [1002, 'Edited since']])
  })

  it('an answer that the device cannot store is an error, and none of it holds', async () => {
    await addRows('cRoute', [{ cRouteId: -1, name: 'North', active: 1, SyncFlag: 1 }])
    await addRows('cRouteXref', [{ cRouteXrefId: -1, cRouteId: -1, cAccountId: 5, active: 1, SyncFlag: 1 }])
    // The trigger fails the moment the route's new id is to be passed on to its customers. The
    // route must then keep its old id and its flag as well, or its rows would point to a route
    // that no longer exists.
    await database.setData("CREATE TRIGGER broken BEFORE UPDATE ON cRouteXref BEGIN SELECT RAISE(ABORT, 'broken'); END")
    openOffice()
    expect((await synchronise()).succeeded).toBe(false)
    expect(await select('SELECT cRouteId, SyncFlag FROM cRoute')).toEqual([[-1, 1]])
  })

  // Notes -1 and -2 are confirmed before the third request meets the refusal, which leaves 38 of
  // 40 waiting. The refusal can be asked for once; the second question gets false.
  it('a refused login ends the run at once, and everything waits', async () => {
    await addRows('cNote', Array.from({ length: 40 }, (_, index) => note(-1 - index)))
    const received = openOffice((_, id) => (id === -3 ? new Response(JSON.stringify({ ResultSet: { Login: [{ id: 0, status: 'Wrong password.' }] } })) : undefined))
    expect(await synchronise()).toMatchObject({ succeeded: false, errors: ['Status: Wrong password.'] })
    expect(received).toHaveLength(3)
    expect([takeLoginRefusal(), takeLoginRefusal()]).toEqual([true, false])
    expect(await select('SELECT count(*) FROM cNote WHERE SyncFlag = 1')).toEqual([[38]])
  })

  // A photo goes up before its description. If the file can't be read neither request is made for
  // it, and the other photo still sends both.
  it('a photo that is not there stays alone', async () => {
    await addRows('cFile', [{ cFileId: -1, cAccountId: 5, nameFile: 'lost.jpg', SyncFlag: 1 }, { cFileId: -2, cAccountId: 5, nameFile: 'here.jpg', SyncFlag: 1 }])
    const received = openOffice()
    expect((await synchronise()).errors).toHaveLength(1)
    expect(received.map(({ kind }) => kind)).toEqual(['uploadFile', 'newFile'])
  })

  // A positive id means that the office already has the photo, so a missing file must not keep the
  // new title back. Photo 12 sends its description alone, photo 13 its file as well.
  it('a photo that the office has is renamed, whether its file is on this device or not', async () => {
    const renamed = { cAccountId: 5, title: 'Left side', active: 1, SyncFlag: 1 }
    await addRows('cTaskFile', [{ cTaskFileId: 12, nameFile: 'lost.jpg', ...renamed }, { cTaskFileId: 13, nameFile: 'here.jpg', ...renamed }])
    const received = openOffice((_, id) => ({ iId: id }))
    expect((await synchronise()).errors).toEqual([])
    expect(received.map(({ kind }) => kind)).toEqual(['newTaskFile', 'uploadTaskFile', 'newTaskFile'])
  })

  it('a kind that cannot be read keeps the list as it was, and the others go up', async () => {
    await addRows('cPayment', [{ cPaymentId: -1, syncFlag: 1 }])
    await addRows('cNote', [note(-1)])
    // Renaming a column makes the query for payments fail, which stands for a kind that can't be
    // read.
    await database.setData('ALTER TABLE cPayment RENAME COLUMN paymentDate TO missing')
    openOffice()
    expect(await synchronise()).toMatchObject({ succeeded: false, errors: [expect.stringMatching(/^PaymentNo: /)] })
    expect(await select('SELECT SyncFlag FROM cNote')).toEqual([[0]])
  })
})

// The stop comes while the first note is on its way, and the answer arrives 20 milliseconds later.
// It must still be stored, or the note would go up a second time. Note -2 isn't started and goes
// with the next run.
it('a record on its way is answered before a stopped run ends, and goes up once', async () => {
  await addRows('cNote', [-1, -2].map((cNoteId) => ({ cNoteId, cAccountId: 1, note: 'Closed', noteDate: time, SyncFlag: 1 })))
  const received = openOffice(async () => {
    if (received.length === 1) stopSync()
    await new Promise((resolve) => setTimeout(resolve, 20))
    return undefined
  })
  expect(await synchronise()).toMatchObject({ succeeded: false, errors: ['sync_stopped'] })
  expect(await select('SELECT cNoteId, SyncFlag FROM cNote ORDER BY 1')).toEqual([[-2, 1], [1001, 0]])
  expect((await synchronise()).succeeded).toBe(true)
  expect(received).toHaveLength(2)
})

describe('payments and new customers', () => {
  beforeEach(async () => {
    await SaveSetting('CreateNewAccounts', true)
    await addRows('cAccount', [{ cContactId: 99912, cAccountId: 99912, refNumber: '1001', name: 'New Kiosk', city: 'Chur', cContactTypeId: 3, syncFlag: 1 }])
    // The orders carry 999 and 12 where the customer's own row has 99912, and the tests expect
    // both forms to lead to the same customer.
    await addRows('OrderReq', [1001, 1002].map((OrderReqId) => ({ OrderReqId, OrderTypeId: 1, cAccountId: 999, misc2Id: 12, SyncFlag: 100 })))
    await addRows('ItemXref', [{ OrderReqId: 1001, qty: 1 }, { OrderReqId: 1002, qty: 1 }])
    await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 1, cAccountId: 99912, paymentDate: time, amount: 30, syncFlag: 1 }])
    await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 1001, syncFlag: 1 }, { cPaymentXrefId: -2, cPaymentId: -1, pkId: 1002, syncFlag: 1 }])
  })
  // What the office gives a new customer: aId becomes its account, cId its contact.
  const opened = { aId: 700, cId: 701 }

  // The first order carries the customer's data and the answer opens the account. The second order
  // and the payment already go up with 700 in the same run. One row of the customer must remain in
  // each case; if a download has brought it already, that copy is kept, as its city "Chur GR"
  // shows. Forbidding new customers meanwhile changes nothing for one that exists.
  it.each([[false, 'true'], [true, 'true'], [false, 'false']])('all of a new customer moves to its account (downloaded already: %s, new ones allowed still: %s)', async (isDownloaded, isAllowed) => {
    await SaveSetting('CreateNewAccounts', isAllowed)
    if (isDownloaded) await addRows('cAccount', [{ cContactId: 701, cAccountId: 700, name: 'New Kiosk', city: 'Chur GR', cContactTypeId: 1, syncFlag: 0 }])
    const received = openOffice((_, id) => (id === 1001 ? opened : undefined))
    expect(await synchronise()).toMatchObject({ errors: [] })
    expect(received[0].record).toMatch(/<NewCoName>New Kiosk<.*<NewCity>Chur<.*<NewSyncFlag>1<\/NewSyncFlag><\/DatasetOrder>/)
    expect(received[1].record).toContain('<cAccountId>700</cAccountId><cContactId>701<')
    expect(received[2].record).toContain('<cAccountId>700</cAccountId>')
    expect(await select('SELECT cAccountId, cContactId, city, cContactTypeId, syncFlag FROM cAccount')).toEqual([[700, 701, isDownloaded ? 'Chur GR' : 'Chur', 1, 0]])
  })

  it('what was written under the number that a new customer had here goes to its account', async () => {
    await database.setData('UPDATE OrderReq SET cAccountId = 99912 WHERE OrderReqId = 1002')
    await addRows('cNote', [{ ...note(-1), cAccountId: 99912 }])
    const received = openOffice((_, id) => (id === 1001 ? opened : undefined))
    expect(await synchronise()).toMatchObject({ errors: [] })
    expect(received.filter(({ record }) => record.includes('99912'))).toEqual([])
    // UNION drops duplicates, so a single row means that the orders and the note all agree on
    // account 700.
    expect(await select('SELECT cAccountId FROM OrderReq UNION SELECT cAccountId FROM cNote')).toEqual([[700]])
  })

  // The row is changed while its first upload is under way, so the first answer mustn't clear the
  // flag. The next request brings the newer name, and the one after that has no customer data any
  // more.
  it('a correction goes up once, and again only if it was changed since', async () => {
    await database.setData('UPDATE OrderReq SET cAccountId = 5')
    await database.setData('DELETE FROM cPayment')
    await addRows('cAccount', [{ cContactId: 6, cAccountId: 5, name: 'Corrected', cContactTypeId: 1, syncFlag: 1 }])
    // `reply` is asked once for each id in a document, so this flag limits the change to the first
    // time.
    let isChanged = true
    const received = openOffice(async () => {
      if (isChanged) await database.setData("UPDATE cAccount SET name = 'Corrected again'")
      isChanged = false
      return undefined
    })
    await synchronise()
    await synchronise()
    expect(received.map(({ record }) => /<NewCoName>(.*?)</.exec(record)?.[1])).toEqual(['Corrected', 'Corrected again', undefined])
    expect(await select('SELECT name, syncFlag FROM cAccount WHERE cAccountId = 5')).toEqual([['Corrected again', 0]])
  })

  // The customer isn't tied to one particular document: with 1001 deleted, order 1002 brings its
  // data instead.
  it('a new customer goes up with the document that is left of it', async () => {
    await database.setData('DELETE FROM OrderReq WHERE OrderReqId = 1001')
    const received = openOffice(() => opened)
    await synchronise()
    expect(received[0].record).toContain('<NewCoName>New Kiosk<')
  })

  // Order 1001 is accepted and 1002 refused. The payment doesn't wait for the second one, and the
  // log names it as pending. Both of its lines are marked as sent, so when order 1002 goes up
  // later the payment isn't booked again.
  it('a payment goes once, with the documents that the office has, and names the others', async () => {
    openOffice((_, id) => (id === 1001 ? opened : id === 1002 ? { oId: -2 } : undefined))
    const { errors } = await synchronise()
    expect(errors).toEqual(['Status: Error: gen_msg_4', 'ordReqNo: 1002: Pending'])
    const lines = () => select('SELECT cPaymentXrefId, cPaymentId, syncFlag FROM cPaymentXref ORDER BY pkId')
    expect(await lines()).toEqual([[-1, 1001, 0], [-2, 1001, 0]])
    const received = openOffice()
    for (const _ of [1, 2]) expect((await synchronise()).errors).toEqual([])
    expect(received.map(({ kind }) => kind)).toEqual(['newOrder'])
    expect(await countPending()).toBe(0)
  })

  // While the fate of the first document is open, the office may already have opened the account,
  // and a second one with the same data could open another. After a refusal that can't be, so the
  // second document brings the customer in the same run.
  it.each<[string, Reply, boolean]>([
    ['waits while the first one may have arrived', new Error('No answer'), false],
    ['brings the customer once the first one was refused', { oId: -2 }, true],
  ])('a second document of a new customer %s', async (_, reply, isSent) => {
    const received = openOffice((_got, id) => (id === 1001 ? reply : opened))
    await synchronise()
    const [, second] = received.filter(({ kind }) => kind === 'newOrder')
    expect(second?.record.includes('<NewCoName>New Kiosk<') ?? false).toBe(isSent)
    const later = openOffice(() => opened)
    await synchronise()
    // Where the customer was brought already, later requests use its account. Otherwise one of the
    // two documents brings it now, and the other follows with the account's number.
    expect(later.filter(({ record }) => record.includes('<NewCoName>'))).toHaveLength(isSent ? 0 : 1)
    expect(await select('SELECT DISTINCT cAccountId, SyncFlag FROM OrderReq')).toEqual([[700, 0]])
  })

  // Two errors come from the orders and the third from the payment, which has no accepted document
  // to refer to.
  it('a payment of none but refused documents waits', async () => {
    openOffice(({ kind }) => (kind === 'newOrder' ? { oId: -1 } : undefined))
    expect((await synchronise()).errors).toHaveLength(3)
    expect(await select('SELECT cPaymentId, syncFlag FROM cPayment')).toEqual([[-1, 1]])
  })
})

// Vendor 40 is active and asks 5 for the cups, so ten are worth 50, at neither the list price of 9
// nor the 6 of the inactive vendor 41. Tea has no vendor and counts with its list price: 4 * 3 =
// 12. With warehouse 2 as the free one, the six cups stay out of the subtotal of 12; without it
// they add 30 and make it 42. By weight, cups count half, and tea without a weight stays the same.
it.each<[string, settings: Record<string, string | number>, table: string]>([
  ['a warehouse of free goods', { Warehouse2Id: 2 },
    '10 (RESET) B2 Cups $50.00 Physical_Inventory $: $50.00 6 B2 (rack_free) Cups Free 4 A1 Tea &#60;green&#62; $12.00 Purchase $: $12.00'],
  ['no second warehouse', {},
    '10 (RESET) B2 Cups $50.00 Physical_Inventory $: $50.00 6 B2 Cups $30.00 4 A1 Tea &#60;green&#62; $12.00 Purchase $: $42.00'],
  ['goods by weight', { MultiplyQtyByWeight: 'true', currencySymbol: 'Fr.' },
    '10 (RESET) B2 Cups Fr.25.00 Physical_Inventory Fr.: Fr.25.00 6 B2 Cups Fr.15.00 4 A1 Tea &#60;green&#62; Fr.12.00 Purchase Fr.: Fr.27.00'],
])('tells which goods have come into the stock, with what they are worth to a company with %s', async (_, settings, table) => {
  await addRows('cItem', [{ cItemId: 1, code: 'A1', name: 'Tea <green>', listPrice: 3 }, { cItemId: 2, code: 'B2', name: 'Cups', listPrice: 9, unitWeight: 0.5 }])
  await addRows('cAccount', [{ cContactId: 1, cAccountId: 40, active: 1 }, { cContactId: 2, cAccountId: 41, active: 0 }])
  await addRows('cItemVendor', [40, 41].map((cAccountId) => ({ cItemVendorId: cAccountId, cItemId: 2, cAccountId, price: cAccountId - 35, active: 1 })))
  // With -1 taken, the new message must get an id below it.
  await addRows('cMessage', [{ cMessageId: 5 }, { cMessageId: -1 }])
  for (const [name, value] of Object.entries(settings)) await SaveSetting(name, value)
  // In each row stand the id, the type, the item, the warehouse and the quantity. The message
  // sorts by type and then warehouse, so movement 25 comes before 18.
  const movements = [[17, 1, 2, 1, 10], [18, 4, 1, 3, 4], [25, 4, 2, 2, 6]]
  useOffice(() => document('InventoryItem', movements.map(([Id, tId, iId, wId, qty]) => ({ Id, tId, iId, wId, qty, rqty: qty, d: '2024-05-02' }))))
  // The download has to run first, because it collects the movements that the message job then
  // takes.
  QueueSync('InventoryItem')
  QueueSync('newInvMessage')
  expect(await StartSync()).toBe(true)
  const [[id, text]] = await select("SELECT cMessageId, message FROM cMessage WHERE subject = 'Received New Inventory'")
  expect(id).toBeLessThan(-1)
  // Just the contents of the cells are compared. Escaped signs stay escaped, which shows that a
  // product's name can't bring tags into the message.
  const cells = [...String(text).matchAll(/<td[^>]*>(.*?)<\/td>/g)].map(([, cell]) => cell)
  expect(cells.join(' ')).toBe(`Quantity Code Product Value ${table}`)
})
