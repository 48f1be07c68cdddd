import { iZOR } from '../database/iZOR'
import { handleRequest } from '../framework/commands'

/** For records that are sent without the others: a document brings along what must reach the office before it. */
export async function queueRecords(records: { key: string; Id: number }[]): Promise<void> {
  const jobs = new Map<string, [key: string, id: number]>()
  for (const { key, Id } of records) {
    const before = key === 'Order' ? await handleRequest('getMovedBefore', { OrderReqId: Id }) : []
    for (const id of [...before, Id]) jobs.set(`${key} ${id}`, [key, id])
  }
  for (const job of jobs.values()) iZOR.QueueSync(...job)
}
