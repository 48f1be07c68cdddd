import { database } from '../../framework/dataAccess'
import { raw, sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { acrossDrops } from '../acrossDrops'
import { awaitedDownloads } from '../awaitedSettings'
import { runDownload } from '../downloads/runDownload'
import { GetUserConfig } from '../login/login'
import { addJob, QueueSync } from '../syncQueue'
import { syncRun } from '../syncRun'
import { upload, withId } from './chain'
import { kinds } from './kinds'
import { taskLine } from './taskKinds'
import type { UploadKind } from './uploadKind'

type Work = (kind: UploadKind, id: number, signal: AbortSignal) => Promise<unknown>

const one: Work = (kind, id, signal) => upload(kind, withId(kind, id), signal)

/** A message of this device that the office has, too: it was said by the same person in the same second. */
const isAlreadySent = sql`EXISTS (SELECT 1 FROM cChatLog AS sent
  WHERE sent.cChatLogId > 0 AND sent.[from] = cChatLog.[from] COLLATE NOCASE
  AND sent.message = cChatLog.message AND datetime(sent.chatDate) = datetime(cChatLog.chatDate))`

/**
 * A user's devices all hear the same messages, and make a contact of whoever writes. So this device looks first whom
 * and what another has sent, and keeps its own until it can tell.
 */
async function knowsChat(): Promise<boolean> {
  if (!syncRun.complete.has('cChat')) await runDownload('cChat')
  return syncRun.complete.has('cChat')
}

/** One that another device has made has joined the office's by now, and no longer waits. */
const chatContact: Work = async (kind, id, signal) => {
  if (id > 0 || (await knowsChat())) await one(kind, id, signal)
}

/** Messages go up together: the office answers for each. */
const chatMessages: Work = async (kind, _, signal) => {
  if (!(await knowsChat())) return
  await database.setData(sql`DELETE FROM cChatLog WHERE cChatLogId < 0 AND ${isAlreadySent}`)
  await upload(kind, sql`true`, signal)
}

/** The lines of a task that the office knows go up even when it refuses the task's own change. */
const taskWithLines: Work = async (kind, id, signal) => {
  const ids = await one(kind, id, signal) as Map<number, number>
  await upload(taskLine, sql`${raw('cTaskId')} = ${ids.get(id) ?? id}`, signal)
}

/** A commitment's customer gets the recap in the same run. */
const resultWithRecap: Work = async (kind, id, signal) => {
  await one(kind, id, signal)
  await one(kinds.ActivityRecap, id, signal)
}

const ownWork: Record<string, Work> = {
  syncChatContact: chatContact, importChatLog: chatMessages, importTask: taskWithLines, ActivityResult: resultWithRecap,
}

for (const [key, kind] of Object.entries(kinds)) {
  const work = ownWork[key] ?? one
  addJob(key, async (id, signal) => void (await work(kind, Number(id), signal)), kind.minutes)
}

/** What a new setting waits for comes in the same run. Whoever has just sent a document waits for no line. */
addJob('GetUserConfig', async () => {
  const before = awaitedDownloads()
  syncRun.header(Lang.trans('Security'))
  await (syncRun.fetchedAreas ? acrossDrops(GetUserConfig) : GetUserConfig())
  syncRun.log(Lang.trans('Done'))
  const news = awaitedDownloads().filter((key) => !before.includes(key))
  if (syncRun.fetchedAreas) news.forEach((key) => QueueSync(key))
})
