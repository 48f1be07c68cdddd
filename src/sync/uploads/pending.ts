import { formatDate } from '../../database/formats'
import { database } from '../../framework/dataAccess'
import { logError } from '../../framework/nativeMessages'
import { joinSql, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { wordsFor } from '../../ui'
import { addJob, QueueSync } from '../syncQueue'
import { syncRun } from '../syncRun'
import { NewDB } from '../syncSetup'
import { ownKinds } from './kinds'
import type { PendingLists, PendingRecord } from './pendingTypes'
import { orderOf, type UploadKind } from './uploadKind'

const textOf = (value: SqlValue): string => String(value ?? '')
const unlisted = { Type: '', cAccountId: null, Company: '', name2: '', date: '' }

async function pendingOf(key: string, kind: UploadKind): Promise<PendingRecord[]> {
  const { table, listing } = kind
  const {
    type = 'NULL', cAccountId = listing ? 'cAccountId' : 'NULL', Company = "''", name2 = "''", date = 'NULL',
  } = listing ?? {}
  const columns = [kind.key, type, cAccountId, Company, name2, date].join(', ')
  const { rows } = await database.getData(sql`SELECT ${raw(columns)} FROM ${raw(table)} WHERE ${raw(kind.pending)}
    ORDER BY ${raw(orderOf(kind))}`)
  return rows.map(([id, typeId, account, company, second, day]) => {
    const record = { Id: Number(id), key, TypeId: listing?.TypeId ?? 0 }
    if (!listing) return { ...record, ...unlisted }
    return {
      ...record, Type: listing.typeName(typeId), cAccountId: account, Company: String(company ?? ''),
      name2: (listing.tellName2 ?? textOf)(second), date: formatDate(day as string | null),
    }
  })
}

/**
 * Everything that waits for the next synchronisation. What can't be read leaves the list as
 * it was, and the others alone.
 */
export async function getPending(): Promise<PendingLists> {
  const lists: PendingLists = { kinds: {}, listed: [], problems: [] }
  let isComplete = true
  for (const [key, kind] of ownKinds()) {
    try {
      lists.kinds[key] = await pendingOf(key, kind)
      if (kind.listing) lists.listed.push(...lists.kinds[key])
    } catch (failure) {
      logError(failure)
      lists.problems.push(`${Lang.label(kind.title)} ${wordsFor(failure)}`)
      if (kind.listing) isComplete = false
    }
  }
  if (isComplete) ZORRovo.PendingStore?.load(lists.listed)
  return lists
}

/** What a run has left here for its user to finish, a text for each kind. */
export async function leftOpen(): Promise<string[]> {
  const texts = await Promise.all(ownKinds().map(async ([, { table, leftOpen: left, listing }]) => {
    if (!left) return []
    const { rows } = await database.getData(sql`SELECT DISTINCT ${raw(left.name)}, ${raw(listing?.type ?? 'NULL')}
      FROM ${raw(table)} WHERE ${raw(left.which)} ORDER BY 1`)
    const names = rows.map(([name, type]) => `${listing ? `${listing.typeName(type)} ` : ''}${name}`)
    return names.length ? [`${Lang.trans(left.says)}\n${names.join('\n')}`] : []
  }))
  return texts.flat()
}

/** For the badge of the menu. */
export async function countPending(): Promise<number> {
  const counts = ownKinds().flatMap(([, { table, pending, listing }]): Sql[] =>
    listing ? [sql`(SELECT count(*) FROM ${raw(table)} WHERE ${raw(pending)})`] : [])
  const { rows } = await database.getData(sql`SELECT ${joinSql(counts, ' + ')}`)
  return Number(rows[0][0])
}

export interface Choice {
  orders: boolean
  activities: boolean
}

/** The jobs that a choice or a database without its first download leaves out. */
function isLeftOut(key: string, { orders, activities }: Choice): boolean {
  if (key === 'Order') return !orders || NewDB()
  if (key === 'ActivityRackXref') return !activities || NewDB()
  return key === 'ActivityResult' && !activities
}

/** A run that leaves records behind because they can't be read has failed. */
const UNREADABLE = 'unreadable'
addJob(UNREADABLE, async (problem) => syncRun.fail(String(problem)))

/** Queues every waiting record, in an order in which each finds the office's ids of what it belongs to. */
export async function queueUploads(choice: Choice = { orders: true, activities: true }): Promise<PendingLists> {
  const lists = await getPending()
  for (const [key, records] of Object.entries(lists.kinds)) {
    if (!records.length || isLeftOut(key, choice)) continue
    if (key === 'importChatLog') QueueSync(key, 0)
    else for (const { Id } of records) QueueSync(key, Id)
  }
  for (const problem of lists.problems) QueueSync(UNREADABLE, problem)
  return lists
}
