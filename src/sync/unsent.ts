import type { TableName } from '../database/schema'
import { database } from '../framework/dataAccess'
import { joinSql, raw, sql } from '../framework/sql'
import { neverSent, waiting } from './uploads/uploadKind'

/** What the device has recorded and the office doesn't know yet. */
const unsent: Partial<Record<TableName, string>> = {
  OrderReq: `${waiting} OR OrderId IS NULL`,
  cPayment: waiting,
  cActivityResult: `${waiting} OR SyncFlag = 2`,
  cActivityRackXref: waiting,
  cAccountStartEndTime: waiting,
  cGPSData: `${waiting} AND latitude IS NOT NULL`,
  cEmployeeTime: waiting,
  cOrderCallGroupLog: waiting,
  cNote: `${waiting} OR (SyncFlag = -1 AND cNoteId > 0)`,
  cRoute: `${waiting} AND NOT ${neverSent('cRouteId')}`,
  cRouteXref: waiting,
  cFile: `${waiting} AND nameFile <> ''`,
  cMessage: 'SyncFlag = 1 AND cMessageId > 0',
  cChatContact: `${waiting} AND NOT ${neverSent('cChatContactId')}`,
  cChatLog: waiting,
  cContractNumber: waiting,
  cContractFileXref: waiting,
  cCustomerTemplate: 'syncFlag = 1',
  cTask: waiting,
  cTaskDetail: 'SyncFlag = 1',
  cTaskNote: waiting,
  cTaskFile: 'SyncFlag = 1',
}

export async function countUnsent(): Promise<number> {
  const counts = Object.entries(unsent).map(([table, condition]) => raw(`(SELECT count(*) FROM ${table} WHERE ${condition})`))
  const { rows } = await database.getData(sql`SELECT ${joinSql(counts, ' + ')}`)
  return Number(rows[0][0])
}
