import { raw, sql } from '../../framework/sql'
import { addJob, clearQueueSync } from '../syncQueue'
import { LoginRefused, upload, withId } from './chain'
import { kinds } from './kinds'
import { taskLine } from './taskKinds'
import type { UploadKind } from './uploadKind'

let refused = false

/** Whether the last run ended because the office refused the login. Asked once: then the user logs in, and all goes on. */
export function takeLoginRefusal(): boolean {
  const was = refused
  refused = false
  return was
}

type Work = (kind: UploadKind, id: number, signal: AbortSignal) => Promise<unknown>

const one: Work = (kind, id, signal) => upload(kind, withId(kind, id), signal)
/** Messages go up together: the office answers for each. */
const all: Work = (kind, _, signal) => upload(kind, sql`true`, signal)

/** The lines of a task that the office knows go up even when it refuses the task's own change. */
const taskWithLines: Work = async (kind, id, signal) => {
  const ids = await one(kind, id, signal) as Map<number, number>
  await upload(taskLine, sql`${raw('cTaskId')} = ${ids.get(id) ?? id}`, signal)
}

const ownWork: Record<string, Work> = { importChatLog: all, importTask: taskWithLines }

for (const [key, kind] of Object.entries(kinds)) {
  const work = ownWork[key] ?? one
  addJob(key, async (id, signal) => {
    try {
      await work(kind, Number(id), signal)
    } catch (failure) {
      if (failure instanceof LoginRefused) {
        refused = true
        clearQueueSync()
      }
      throw failure
    }
  }, kind.minutes)
}
