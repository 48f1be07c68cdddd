import { raw, sql } from '../../framework/sql'
import { addJob } from '../syncQueue'
import { upload, withId } from './chain'
import { kinds } from './kinds'
import { taskLine } from './taskKinds'
import type { UploadKind } from './uploadKind'

type Work = (kind: UploadKind, id: number, signal: AbortSignal) => Promise<unknown>

const one: Work = (kind, id, signal) => upload(kind, withId(kind, id), signal)
/** Messages go up together: the office answers for each. */
const all: Work = (kind, _, signal) => upload(kind, sql`true`, signal)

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

const ownWork: Record<string, Work> = { importChatLog: all, importTask: taskWithLines, ActivityResult: resultWithRecap }

for (const [key, kind] of Object.entries(kinds)) {
  const work = ownWork[key] ?? one
  addJob(key, async (id, signal) => void (await work(kind, Number(id), signal)), kind.minutes)
}
