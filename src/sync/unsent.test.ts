import { beforeEach, expect, it } from 'vitest'
import type { TableName } from '../database/schema'
import { GetSetting, SaveSetting } from '../database/settings'
import { handleRequest } from '../framework/commands'
import type { SqlValue } from '../framework/sql'
import { keptSetting } from '../shell/keptWork'
import { addRows } from '../testing/memoryDatabase'
import { useDevice } from '../testing/office'
import './syncMembers'
import { lossWarning, wipe } from './syncSetup'
import { kinds } from './uploads/kinds'

const waits = { SyncFlag: 1 }
const task = {
  ...waits, cTaskPriorityId: 1, cTaskStatusId: 1, cTaskTypeId: 1, cTaskCategoryId: 1, name: 'Shelf', createdBy: 7, active: 1,
  taskDateTime: '2026-12-22T10:00:00+01:00',
}

/** One record each that only this device has. */
const records: [what: string, table: TableName, row: Record<string, SqlValue>][] = [
  ['a visit that ended', 'cAccountStartEndTime', { ...waits, endDateTime: '2026-12-22T10:00:00+01:00' }],
  ['an open visit', 'cAccountStartEndTime', waits],
  ['an entry of the call log', 'cOrderCallGroupLog', waits],
  ['an order', 'OrderReq', { OrderTypeId: 1, SyncFlag: 100 }],
  ['a transfer that nobody has approved', 'OrderReq', { OrderTypeId: 11, SyncFlag: 100, cStatusId: 0 }],
  ['a place on a rack', 'cActivityRackXref', waits],
  ['a finished survey', 'cActivityResult', { ...waits, cActivityStatusId: 3 }],
  ['an unfinished survey', 'cActivityResult', { ...waits, cActivityStatusId: 2 }],
  ['a survey that leaves once it is sent', 'cActivityResult', { SyncFlag: 2, cActivityStatusId: 2 }],
  ['a recap to be mailed', 'cActivityRecap', { ...waits, cActivityResultId: 5 }],
  ['working time', 'cEmployeeTime', { ...waits, CheckOutDate: '2026-12-22T17:00:00+01:00' }],
  ['a running clock', 'cEmployeeTime', waits],
  ['a message that was read', 'cMessage', { ...waits, cMessageId: 5 }],
  ['a note', 'cNote', waits],
  ['a caption', 'cNote', { ...waits, cNoteTypeId: 4 }],
  ['a deleted note', 'cNote', { cNoteId: 5, SyncFlag: -1 }],
  ['a photo', 'cFile', { ...waits, nameFile: 'shelf.jpg' }],
  ['a route', 'cRoute', waits],
  ['a customer on a route', 'cRouteXref', waits],
  ['a chat contact', 'cChatContact', { ...waits, active: 1 }],
  ['a chat message', 'cChatLog', waits],
  ['a payment', 'cPayment', waits],
  ['a contract number', 'cContractNumber', waits],
  ['a signed contract', 'cContractFileXref', waits],
  ['a product taken out of a template', 'cCustomerTemplate', waits],
  ['a question', 'cTaskQuestion', { ...waits, active: 1 }],
  ['an answer', 'cTaskAnswer', { ...waits, active: 1 }],
  ['a task', 'cTask', task],
  ['a note on a task', 'cTaskNote', waits],
  ['a photo for a task', 'cTaskFile', waits],
  ['a photo on a task', 'cTaskFileXref', waits],
  ['a photo on a question of a task', 'cTaskDetailFileXref', waits],
]

beforeEach(() => useDevice(''))

it.each(records)('whoever wipes the device learns of %s', async (_, table, row) => {
  expect(await lossWarning()).toBe('')
  await addRows(table, [row])
  expect(await lossWarning()).toContain('Pending: 1\n')
  await wipe()
  expect(await lossWarning()).toBe('')
})

it('what is kept of unsaved work is lost with a wipe as well', async () => {
  await SaveSetting(keptSetting('Order'), '{}')
  expect(await lossWarning()).toContain('Pending: 1\n')
  await wipe()
  await handleRequest('loadConfigValues')
  expect([await lossWarning(), GetSetting(keptSetting('Order'))]).toEqual(['', ''])
})

it('of positions nobody is warned: the device finds them by itself', async () => {
  await addRows('cGPSData', [{ ...waits, latitude: 47, longitude: 8 }])
  expect(await lossWarning()).toBe('')
})

it('every kind of upload has its record here', () => {
  const tables = new Set(['cGPSData', ...records.map(([, table]) => table)])
  expect(Object.values(kinds).filter(({ table }) => !tables.has(table))).toEqual([])
})
