/*
 * Runs the whole synchronization against a sample office while something goes wrong, and checks
 * that no record is lost or doubled. Most tests write rows that wait to be sent, choose a failure
 * with fail, run, lift it with fail('none') and run again. run gives the messages of what went
 * wrong, so an empty list means success; with a name such as 'Notes' it stands for the download
 * that comes in between. At the end the tables of the device, the office or both are compared with
 * what must be there.
 */
import { expect, it, vi } from 'vitest'
import '../../commands'
import { config } from '../../config'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import type { SqlValue } from '../../framework/sql'
import { useSampleOffice } from '../../testing/sampleOffice'
import { takeLoginRefusal } from '../syncQueue'

// Any path reads as a small blob that holds the path itself, so a photo needs no real file.
vi.mock('../../device/files', () => ({ readFile: async (path: string) => new Blob([path]) }))

const { run, fail, stored, startDevice } = useSampleOffice()
const { username, password } = config.sampleAccount

/**
 * Reads the tables of this device, whereas stored reads those of the office.
 */
const select = async (query: string): Promise<SqlValue[][]> => (await database.getData(query)).rows

/**
 * Runs on through all tests of the file: the first call writes at 09:00, the next at 09:01. Beyond
 * 60 calls the times would no longer be valid.
 */
let minute = 0
/** Notes of one moment, which tells them from those of other tests. */
async function writeNotes(count: number): Promise<string> {
  // One time for the whole call; the ids run from -1 down to -count, as for records made here that
  // have no office id yet.
  const noteDate = `2026-12-22T09:${String(minute++).padStart(2, '0')}:00+01:00`
  await addRows('cNote', Array.from({ length: count }, (_, index) => ({
    cNoteId: -1 - index, cNoteGroupId: 1, cAccountId: 100377, note: `Note ${index}`, cNoteTypeId: 2, noteDate, SyncFlag: 1,
  })))
  return noteDate
}

/** How many the office has of them, by its own ids. */
const received = (noteDate: string): unknown => stored(`SELECT count(*) FROM cNote WHERE noteDate = '${noteDate}'`)[0][0]

it('the answer is lost after the office has stored everything, and a download brings the copies first', async () => {
  const noteDate = await writeNotes(3)
  await fail('dropped')
  expect(await run()).toHaveLength(3)
  await fail('none')
  expect(await run('Notes')).toEqual([])
  expect(await run()).toEqual([])
  // Three rows, all under positive ids, none waiting. The downloaded copies stood beside the
  // negative ones until the second answer named the same ids; then renumber deleted the copies and
  // the device's own rows took their place. Six rows here would mean that the copies had stayed.
  expect(await select(`SELECT count(*), min(cNoteId) > 0, max(SyncFlag) FROM cNote WHERE noteDate = '${noteDate}'`)).toEqual([[3, 1, 0]])
  expect(received(noteDate)).toBe(3)
})

it('after a lost answer the copy that a download brought is corrected, and stays so on both sides', async () => {
  const noteDate = await writeNotes(1)
  await database.setData('UPDATE cNote SET cNoteId = -1000000')
  await fail('dropped')
  await run()
  await fail('none')
  await run('Notes')
  // Only the downloaded copy is corrected, while the negative original still waits. Its SyncFlag
  // of 1 keeps renumber from deleting the copy, so the original goes instead, and the correction
  // must reach the office after the old text has gone up again.
  await database.setData(`UPDATE cNote SET note = 'Corrected', SyncFlag = 1 WHERE cNoteId > 0 AND noteDate = '${noteDate}'`)
  expect(await run()).toEqual([])
  const notes = `SELECT note FROM cNote WHERE noteDate = '${noteDate}'`
  expect([await select(notes), stored(notes)]).toEqual([[['Corrected']], [['Corrected']]])
})

it('one refused record among fifty', async () => {
  const noteDate = await writeNotes(50)
  await fail('refusedRecord', 'syncNote', '-20')
  // No reason is listed for code -1, so the message shows the bare number.
  expect(await run()).toEqual(['Status: office_refused Error: -1'])
  // The other 49 are confirmed from the same answer; one refusal doesn't hold them back.
  expect(await select('SELECT cNoteId FROM cNote WHERE SyncFlag = 1')).toEqual([[-20]])
  await fail('none')
  expect(await run()).toEqual([])
  expect(received(noteDate)).toBe(50)
})

it('the answer to the first of two orders of a new customer is lost, and the office opens one account', async () => {
  const made = '2026-12-22T09:30:00+01:00'
  await run('Customers')
  // The orders below name this customer by cAccountId 999 and misc2Id 4711, whose digits together
  // make 9994711.
  await addRows('cAccount', [{ cAccountId: 9994711, cContactId: 9994711, name: 'Kiosk at the Ford', syncFlag: 0 }])
  await addRows('OrderReq', [8001, 8002].map((OrderReqId) => ({
    OrderReqId, OrderTypeId: 1, cAccountId: 999, misc2Id: 4711, OrderReqDate: made, insertDateTime: made, SyncFlag: 100,
  })))
  await addRows('ItemXref', [8001, 8002].map((OrderReqId) => ({ OrderReqId, cItemId: 2001, ItemStatusId: 1, qty: 1, cUnitTypeId: 1, unitPrice: 30 })))
  await fail('dropped', 'newOrder')
  expect(await run()).toHaveLength(1)
  await fail('none')
  expect(await run()).toEqual([])
  // The office chooses the id, so any will do, but there must be exactly one row. Both orders then
  // have to carry that id, which DISTINCT shows as a single row.
  const accounts = stored("SELECT cAccountId, active FROM cAccount WHERE name = 'Kiosk at the Ford'")
  expect(accounts).toEqual([[expect.anything(), 1]])
  expect(await select('SELECT DISTINCT cAccountId FROM OrderReq')).toEqual([[accounts[0][0]]])
})

it('the device dies in the middle of the renumbering', async () => {
  await addRows('cRoute', [{ cRouteId: -1, name: 'Half-way', sortId: 1, active: 1, SyncFlag: 1 }])
  await addRows('cRouteXref', [{ cRouteXrefId: -1, cRouteId: -1, cAccountId: 100377, sortId: 1, active: 1, SyncFlag: 1 }])
  // Renumbering first changes cRoute and then the cRouteXref rows that refer to it. The trigger
  // breaks off the second step, so both have to fall back to -1 together; otherwise the member
  // would point to a route that is gone.
  await database.setData("CREATE TRIGGER death BEFORE UPDATE ON cRouteXref BEGIN SELECT RAISE(ABORT, 'no power'); END")
  expect(await run()).toHaveLength(1)
  expect(await select('SELECT cRouteId FROM cRoute UNION ALL SELECT cRouteId FROM cRouteXref')).toEqual([[-1], [-1]])
  await database.setData('DROP TRIGGER death')
  expect(await run()).toEqual([])
  const [[cRouteId]] = await select('SELECT cRouteId FROM cRoute')
  expect(await select('SELECT cRouteId, SyncFlag FROM cRouteXref')).toEqual([[cRouteId, 0]])
  await run('Routes')
  // The office had stored the route before the device failed. Sent again, it must be recognized,
  // or the download would bring a second one.
  expect(await select("SELECT count(*) FROM cRoute WHERE name = 'Half-way'")).toEqual([[1]])
})

it('a customer who is taken off a route and put back stays on it, and a second route of the same name is another one', async () => {
  const route = { cRouteId: 0, name: 'Lake side', sortId: 1, active: 1, SyncFlag: 1 }
  const member = { cRouteXrefId: -1, cAccountId: 100377, sortId: 1, active: 1, SyncFlag: 1 }
  await addRows('cRouteXref', [{ ...member, cRouteId: await handleRequest('addRoute', route) }])
  await run()
  const [[first]] = await select('SELECT cRouteId FROM cRoute')
  await database.setData('UPDATE cRouteXref SET active = 0, SyncFlag = 1')
  // The removed membership still waits to be sent when the same customer joins the same route
  // again, so one run carries both the end and the new beginning.
  await addRows('cRouteXref', [{ ...member, cRouteId: first }])
  await handleRequest('addRoute', route)
  expect(await run()).toEqual([])
  expect(await select('SELECT cAccountId, cRouteId, SyncFlag FROM cRouteXref WHERE active = 1')).toEqual([[100377, first, 0]])
  expect(stored(`SELECT active FROM cRouteXref WHERE cRouteId = ${first} AND active = 1`)).toHaveLength(1)
  // Equal names don't merge routes: both stay active at the office.
  expect(stored("SELECT active FROM cRoute WHERE name = 'Lake side'")).toEqual([[1], [1]])
})

it('two racks of a kind are two, sent one by one or at once; whose lane is put right after a lost answer stays one', async () => {
  const MERCHANDISER = 2
  await startDevice(MERCHANDISER)
  const [cActivityId, cAccountId, cItemRetailRackLocationXrefId] = [5, 100377, 3]
  const save = (name: string, quantity: number, cActivityRackXrefId = 0) => handleRequest('saveActivityRackXref', {
    cActivityRackXrefId, cActivityId, cAccountId, cItemRetailRackLocationXrefId, name, quantity, cActivityResultId: 0,
  })
  await save('0', 2)
  await run()
  await save('0', 3)
  await save('0', 4)
  await save('7', 5)
  await fail('dropped', 'newActivityRackXref')
  await run()
  await fail('none')
  const [[inLane]] = await select("SELECT cActivityRackXrefId FROM cActivityRackXref WHERE name = '7'")
  // The answer for this rack was lost, so the office may know it with lane 7. Saving under the
  // same id changes that link to lane 8 and must not make a fifth rack.
  await save('8', 5, Number(inLane))
  expect(await run()).toEqual([])
  const racks = `SELECT quantity, cActivityRackXrefId FROM cActivityRackXref
    WHERE cAccountId = ${cAccountId} AND cItemRetailRackLocationXrefId = 3 AND active = 1 ORDER BY quantity`
  const here = await select(racks)
  // The quantities tell the racks apart: 2 was sent alone, 3 and 4 went up in one run, and 5 is
  // the one whose lane changed.
  expect(here.map(([quantity]) => quantity)).toEqual([2, 3, 4, 5])
  expect(stored(racks)).toEqual(here)
})

it('what an emptied device records on the same day is no repeat of what it sent before', async () => {
  const payment = {
    cPaymentId: 0, cPaymentSourceId: 2, cPaymentTypeId: 1, cAccountId: 100377, paymentDate: '2026-12-22T09:00:00+01:00', amount: 12.35,
    refNumber: '', note: '',
  }
  for (const _ of [1, 2]) {
    // Starts with an empty device each time, so the second payment equals the first in all that is
    // entered. The office must still keep both.
    await startDevice()
    await handleRequest('savePayment', { payment, applications: [{ Id: 7, refNumber: 'R-7', amount: 12.35 }] })
    expect(await run()).toEqual([])
  }
  expect(stored("SELECT content ->> 'amount' FROM received WHERE kind = 'newPayment' AND content ->> 'paymentDate' = '2026-12-22'")).toEqual([['12.35'], ['12.35']])
})

it('a visit whose answer was lost moves the dates of its customer once, although a download has brought them', async () => {
  await run('Customers')
  const dates = () => select('SELECT lastVisit, prevVisit FROM cAccount WHERE cAccountId = 100377')
  const [[before]] = await dates()
  const visit = (cAccountStartEndTimeId: number, time: string) =>
    addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId, cAccountId: 100377, startDateTime: time, endDateTime: time, SyncFlag: 1 }])
  await visit(77, '2026-12-22T09:40:00+01:00')
  await fail('dropped')
  await run()
  await fail('none')
  await run('Customers')
  expect(await run()).toEqual([])
  // One visit moves the old lastVisit to prevVisit. Had the repeated upload moved the dates again,
  // both would read 2026-12-22, which is right only after the second visit below.
  expect(await dates()).toEqual([['2026-12-22', before]])
  await visit(78, '2026-12-22T15:00:00+01:00')
  await run()
  expect(await dates()).toEqual([['2026-12-22', '2026-12-22']])
})

it('a colleague who writes first is one contact on all devices of a user, with all that was said', async () => {
  const colleague = config.recoveryUser
  const contact = { chatContactUserId: 4, name: colleague, userName: colleague, pubchannel: '', unread: 1 }
  // Plays one more device of the same user. The unreadable reply makes the first run fail, so the
  // chat goes up twice from each device.
  const useNext = async (writer: string, ...messages: string[]): Promise<void> => {
    await startDevice()
    for (const [index, message] of messages.entries()) {
      // The time comes from the position, so 'Hello' has the same second on both devices and must
      // count once at the office.
      await handleRequest('saveChatLog', { userName: writer, from: writer, message, chatDate: `2026-12-22T09:00:0${index}+01:00`, heard: '1' })
    }
    await handleRequest('addChatContacts', { ...contact, active: 1 })
    await fail('notJson', 'cChat')
    expect(await run()).not.toEqual([])
    await fail('none')
    expect(await run()).toEqual([])
  }
  const known = () => stored(`SELECT active, (SELECT count(*) FROM cChatLog log WHERE log.cChatContactId = contact.cChatContactId)
    FROM cChatContact contact WHERE userName = '${colleague}'`)
  await useNext(colleague, 'Hello')
  // The writer's name in capitals still belongs to the same contact.
  await useNext(colleague.toUpperCase(), 'Hello', 'Are you there?')
  expect(known()).toEqual([[1, 2]])
  expect((await handleRequest('getChatContacts', {})).filter(({ userName }) => userName === colleague)).toMatchObject([{ unread: 1 }])
  expect((await handleRequest('getChatLog', { userName: colleague })).map(({ msg }) => msg)).toEqual(['Hello', 'Are you there?'])

  await handleRequest('addChatContacts', { ...contact, active: 0 })
  await run()
  expect(known()).toEqual([[0, 2]])
  // Adding the contact again, without any message, makes it active and finds the two old messages
  // still there.
  await useNext(colleague)
  expect(known()).toEqual([[1, 2]])
})

it('a photo breaks off half-way', async () => {
  await addRows('cFile', [{ cFileId: -9, cFileTypeId: 3, cAccountId: 100377, nameFile: 'half.jpg', fileDate: '2026-12-22', active: 1, SyncFlag: 1 }])
  await fail('error', 'uploadFile')
  expect(await run()).toHaveLength(1)
  // The bytes go before the record, so a failed file leaves the record unsent under its own id.
  expect(await select('SELECT cFileId, SyncFlag FROM cFile')).toEqual([[-9, 1]])
  await fail('none')
  expect(await run()).toEqual([])
  expect(await select('SELECT cFileId > 0, SyncFlag FROM cFile')).toEqual([[1, 0]])
})

it('the login expires with forty records waiting', async () => {
  const noteDate = await writeNotes(40)
  await iZOR.ChangePassword(username, password, 'changed')
  // One message for the refused login, not one for each of the forty notes.
  expect(await run()).toHaveLength(1)
  expect(takeLoginRefusal()).toBe(true)
  expect(received(noteDate)).toBe(0)
  await iZOR.Login(username, 'changed')
  expect(await run()).toEqual([])
  expect(received(noteDate)).toBe(40)
  // Puts the sample account back as it was.
  await iZOR.ChangePassword(username, 'changed', password)
})
