/*
 * Plays a whole working day against a sample office, in one test that depends on its order. A
 * download fills the device's database, workAllDay adds and changes rows there, and an upload runs
 * first with a fault and then without one. The device's tables are then compared before and after
 * another download, and the office's own records are searched for duplicates. All steps share the
 * same two databases, so none of them can run alone.
 */
import { expect, test, vi } from 'vitest'
import { config } from '../../src/config'
import { columnsOf, type TableName } from '../../src/database/schema'
import { database } from '../../src/framework/dataAccess'
import { addRows } from '../../src/testing/memoryDatabase'
import type { SqlValue } from '../../src/framework/sql'
import { useSampleOffice } from '../../src/testing/sampleOffice'
import { queueUploads } from '../../src/sync/uploads'

// Vitest hoists this above the imports, so the upload code gets the replacement. The content is
// the path itself, which gives the photos bytes to send without real files; the office refuses a
// new photo's record until its bytes are there.
vi.mock('../../src/device/files', () => ({ readFile: async (path: string) => new Blob([path]) }))

const QEL = 2
/**
 * `stored` asks the office's database, whereas `select` below reads the device's.
 */
const { run, fail, stored } = useSampleOffice(QEL)

const areas = [
  'Customers', 'Notes', 'Routes', 'CustomerTemplate', 'cContract', 'cChat', 'cTask', 'Messages', 'Activity',
  'ActivityHistory', 'ActivityRackXref',
]
/**
 * Rows come as arrays in the order of the selected columns. Callers that unpack the first row
 * throw if the query finds nothing.
 */
const select = async (query: string): Promise<SqlValue[][]> => (await database.getData(query)).rows

const download = () => run(...areas)

/** Nobody has chatted with them yet. */
const colleague = config.recoveryUser
/**
 * One moment serves all dates. The office cuts the day off before the T, here 2026-12-22.
 */
const time = '2026-12-22T09:30:00+01:00'

/** One record of every kind, each in the customer's name and bound to the others. */
async function workAllDay(account: number) {
  // Taken from the downloaded history, so that the new result meets earlier values for the same
  // question: the office has to move those from place 1 to place 2.
  const [[cActivityId, cActivityDetailId]] = await select(`SELECT cActivityId, cActivityDetailId
    FROM cActivityResultDetailHistory WHERE cAccountId = ${account}`)
  // The office looks up a writer's name by cContactId, so id and name must come from the same row
  // or the comparison fails.
  const [[createdBy, createdByName]] = await select('SELECT cContactId, name FROM cAccount WHERE cContactTypeId = 3')
  const visit = { cAccountId: account, SyncFlag: 1 }
  await addRows('cAccountStartEndTime', [{ ...visit, cAccountStartEndTimeId: 77, TypeId: 2, startDateTime: time, endDateTime: time }])
  await addRows('cOrderCallGroupLog', [{ ...visit, cOrderCallGroupLogId: -1, cOrderCallGroupStatusId: 2, note: 'Nobody there', logDate: time }])
  await addRows('cGPSData', [{ cGPSDataId: 1, pkTypeId: 7, pkId: -1, longitude: 8.5, latitude: 47.25, insertDateTime: time, SyncFlag: 1 }])
  // The payment below refers to this order by pkId 1001 and has the same amount, 12.5. The umlaut
  // and the ampersand have to survive the encoding.
  await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 1, cAccountId: account, CompanyName: 'Müller & Co', OrderReqDate: time, insertDateTime: time, totalAmount: 12.5, SyncFlag: 100 }])
  await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 1001, cItemId: 9, qty: 7, packSize: 3, cUnitTypeId: 2, unitPrice: 30 }])
  await addRows('cActivityRackXref', [{ ...visit, cActivityRackXrefId: -3, cActivityId, cItemRetailRackLocationXrefId: 2, name: 'Front', quantity: 1, active: 1 }])
  // Bound to the visit by 77 and to the new rack by -3, the id that the device gave it in the row
  // before.
  await addRows('cActivityResult', [{
    ...visit, cActivityResultId: 31, cActivityId, cActivityTypeId: 3, cActivityStatusId: 3, cAccountStartEndTimeId: 77, name: 'Shelf', miscId: -3,
    cImpActivityResultId: 0, startDateTime: time, insertDateTime: time,
  }])
  await addRows('cActivityResultDetail', [{ cActivityResultDetailId: 1, cActivityResultId: 31, cActivityDetailId, resultValue: 3, miscValue: 5, miscValue2: '', resultValueDisplay: 'C' }])
  await addRows('cEmployeeTime', [{ cEmployeeTimeId: 1, cEmployeeTimeTypeId: 1, CheckInDate: time, CheckOutDate: time, SyncFlag: 1 }])
  // The first text holds the bar that parts fields, along with other signs that need encoding. The
  // second note is the caption of the photo below, which names it by cNoteId 4711; the office
  // dates a caption by the photo's fileDate, so both use the same time.
  await addRows('cNote', [
    { ...visit, cNoteId: -1, cNoteGroupId: 1, note: 'Rings | back & 50% "+"', cNoteTypeId: 2, noteDate: time },
    { ...visit, cNoteId: 4711, cNoteGroupId: 2, note: 'The shelf', cNoteTypeId: 4, noteDate: time },
  ])
  // Only type 1 gets a cFile row at the office. Of this photo, it keeps the caption as a note.
  await addRows('cFile', [{ ...visit, cFileId: -9, cFileTypeId: 3, nameFile: 'shelf.jpg', cNoteId: 4711, fileDate: time, active: 1 }])
  await addRows('cRoute', [{ cRouteId: -1, name: 'North', sortId: 1, active: 1, SyncFlag: 1 }])
  await addRows('cRouteXref', [{ ...visit, cRouteXrefId: -1, cRouteId: -1, sortId: 1, active: 1 }])
  // The office fills in both names from user id 4, so they must already be what it knows.
  await addRows('cChatContact', [{ cChatContactId: -4, chatContactUserId: 4, name: colleague, userName: colleague, pubchannel: 'a', unread: 0, active: 1, syncFlag: 1 }])
  // FROM is an SQL keyword, hence the brackets around the column's name.
  await addRows('cChatLog', [{ cChatLogId: -1, cChatContactId: -4, '[from]': 'demo', message: 'Hello', chatDate: time, syncFlag: 1 }])
  await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 1, cPaymentTypeId: 2, cAccountId: account, paymentDate: time, amount: 12.5, syncFlag: 1 }])
  await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 1001, amount: 12.5, syncFlag: 1 }])
  // The leading zero shows whether the number stays text: read as a number, it would come back as
  // 817.
  await addRows('cContractNumber', [{ cContractNumberId: -1, cContractId: 1, number: '0817', active: 1, SyncFlag: 1 }])
  await addRows('cContractFileXref', [{ cContractFileXrefId: -1, cContractId: 1, cAccountId: account, cContractNumberId: -1, cFileId: -9, active: 1, syncFlag: 1 }])
  await addRows('cTaskQuestion', [{ cTaskQuestionId: -5, refId: 4, code: 'Q4', name: 'Clean?', active: 1, cUserDBId: 1, insertDateTime: time, SyncFlag: 1 }])
  await addRows('cTaskAnswer', [{ cTaskAnswerId: -6, cTaskQuestionId: -5, refId: 5, code: 'A5', name: 'Yes', active: 1, cUserDBId: 1, insertDateTime: time, SyncFlag: 1 }])
  // The number is a placeholder. The office makes its own from the server's id, for example T-1012
  // for id 12, which is why changedHere leaves this column out.
  await addRows('cTask', [{
    cTaskId: -2, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 1, cTaskCategoryId: 1, cTaskNo: 'New-2', name: 'Clean the shelf', createdBy, createdByName,
    taskDateTime: time, cAccountId: account, insertDateTime: time, active: 1, SyncFlag: 1,
  }])
  await addRows('cTaskDetail', [{ cTaskDetailId: -7, cTaskId: -2, refId: 7, cTaskQuestionId: -5, name: 'Clean?', questionName: 'Clean?', active: 1, insertDateTime: time, SyncFlag: 1 }])
  await addRows('cTaskNote', [{ cTaskNoteId: -1, cTaskId: -2, note: 'Soon', noteDate: time, createdBy, createdByName, active: 1, SyncFlag: 1 }])
  // One photo for two references: the task and its detail line both point to -5.
  await addRows('cTaskFile', [{ ...visit, cTaskFileId: -5, nameFile: 'before.jpg', active: 1, insertDateTime: time }])
  await addRows('cTaskFileXref', [{ cTaskFileXrefId: -1, cTaskFileId: -5, cTaskId: -2, active: 1, SyncFlag: 1 }])
  await addRows('cTaskDetailFileXref', [{ cTaskDetailFileXrefId: -1, cTaskFileId: -5, cTaskDetailId: -7, active: 1, SyncFlag: 1 }])
  // From here on, downloaded rows are changed instead of new ones added. An UPDATE that finds no
  // row would pass unnoticed.
  await database.setData('UPDATE cMessage SET cMessageStatusId = 3, SyncFlag = 1 WHERE cMessageId = 1')
  await database.setData(`UPDATE cCustomerTemplate SET active = 0, syncFlag = 1
    WHERE cCustomerTemplateId = (SELECT min(cCustomerTemplateId) FROM cCustomerTemplate)`)
}

/**
 * Orders, payments, visits and cFile are sent as well but not compared. The history at the end is
 * worked out from results, so device and office must agree on it.
 */
const carried: TableName[] = [
  'cNote', 'cMessage', 'cRoute', 'cRouteXref', 'cChatContact', 'cChatLog', 'cActivityRackXref', 'cContractNumber', 'cContractFileXref', 'cCustomerTemplate',
  'cTaskQuestion', 'cTaskAnswer', 'cTask', 'cTaskDetail', 'cTaskNote', 'cTaskFile', 'cTaskFileXref', 'cTaskDetailFileXref', 'cActivityResultDetailHistory',
]

/** The office numbers tasks, a listed file is fetched whoever took it, and a lost answer no longer matters. */
const changedHere = ['cTask.cTaskNo', 'cTaskFile.SyncFlag', 'cNote.mayHaveArrived']

/** Empty texts and unset columns look the same to the user. */
async function carriedRows() {
  const tables: Record<string, SqlValue[][]> = {}
  for (const table of carried) {
    const columns = columnsOf(table).filter((name) => !changedHere.includes(`${table}.${name}`))
    // Sorting by the first column keeps the order of insertion out of the comparison.
    const rows = await select(`SELECT ${columns.join(', ')} FROM ${table} ORDER BY 1`)
    // Only null becomes an empty text; a 0 stays a 0 and still counts as a difference.
    tables[table] = rows.map((row) => row.map((value) => value ?? ''))
  }
  return tables
}

test('a day of work goes up although answers get lost, each record once, and comes down unchanged', async () => {
  expect(await download()).toEqual([])

  const [[account]] = await select('SELECT cAccountId FROM cActivityResultDetailHistory LIMIT 1')
  await workAllDay(Number(account))
  await fail('dropped')
  // What is fetched would wait for the line.
  await fail('refusedRecord', 'cChat')
  // Proves that the fault really struck; without it, the repeated upload below would test nothing.
  expect((await run()).length).toBeGreaterThan(0)
  await fail('none')
  expect(await run()).toEqual([])
  // Queues once more to see that no kind has anything left to send.
  expect(Object.values((await queueUploads()).kinds).flat()).toEqual([])

  // Taken after the upload, so that changes made by the office's answers are part of what the
  // download must match.
  const sent = await carriedRows()
  expect(await download()).toEqual([])
  expect(await carriedRows()).toEqual(sent)

  // A record sent again must be recognised by its kind and device id; a pair found twice would
  // mean that it was taken for a new one.
  expect(stored('SELECT kind, deviceId FROM received GROUP BY kind, deviceId HAVING count(*) > 1')).toEqual([])
  // An empty table would pass the check for duplicates, so the kinds are counted too. Whoever adds
  // a kind to workAllDay has to raise this number.
  expect(stored('SELECT count(DISTINCT kind) FROM received')).toEqual([[26]])
})
