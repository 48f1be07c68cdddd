import engineFile from '@sqlite.org/sqlite-wasm/sqlite3.wasm?url'
import type { EngineLink } from './dataAccess'
import type { WorkerReply, WorkerRequest } from './databaseWorker'
import { DatabaseFailure, type JobResult } from './engine'

interface Waiting {
  resolve: (reply: WorkerReply) => void
  reject: (failure: DatabaseFailure) => void
}

let recoverInto: ((file: Blob) => Promise<void>) | undefined
let copyOpen: (() => Promise<Blob>) | undefined

/**
 * Puts another database in the place of the open one; when it rejects, the old one is there and goes on. Then the page
 * must start anew: what it still asks for or records belongs to the old database, and gets no answer.
 */
export async function recoverStoredDatabase(file: Blob): Promise<void> {
  if (!recoverInto) throw new DatabaseFailure('No database is open', 'refused')
  await recoverInto(file)
}

/** The open database as a file, whole and as it is at this moment. */
export async function copyStoredDatabase(): Promise<Blob> {
  if (!copyOpen) throw new DatabaseFailure('No database is open', 'refused')
  return copyOpen()
}

/** Where that fails the worker tries by itself, and says what is wrong. */
const compileEngine = (): Promise<WebAssembly.Module | undefined> =>
  WebAssembly.compileStreaming(fetch(engineFile)).catch(() => undefined)

/** Opens the database that the browser keeps for this app, in a worker of its own. */
export async function openStoredDatabase(name: string): Promise<EngineLink> {
  // Browsers keep data for encrypted addresses and this machine's own only.
  if (!isSecureContext) throw new DatabaseFailure('An unencrypted address keeps no data', 'refused')
  // Unasked, the browser may clear the data of the day when the device runs short of room.
  navigator.storage.persist().catch(() => false)
  const worker = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' })
  // The worker takes as long to start as the engine to load.
  const engine = compileEngine()
  const waiting: Waiting[] = []
  // The worker answers in the order in which it was asked.
  worker.onmessage = ({ data }: MessageEvent<WorkerReply>) => {
    const first = waiting.shift()
    if (data.failure) first?.reject(new DatabaseFailure(data.failure.message, data.failure.reason))
    else first?.resolve(data)
  }
  worker.onerror = (event) => {
    const failure = new DatabaseFailure(event.message || 'The database stopped', 'refused')
    for (const { reject } of waiting.splice(0)) reject(failure)
  }
  const ask = (request: WorkerRequest) =>
    new Promise<WorkerReply>((resolve, reject) => {
      waiting.push({ resolve, reject })
      worker.postMessage(request)
    })
  try {
    await ask({ open: name, engine: await engine })
  } catch (failure) {
    worker.terminate()
    throw failure
  }
  recoverInto = async (file) => {
    await ask({ recover: file })
    worker.onmessage = null
    worker.terminate()
  }
  copyOpen = async () => (await ask({ copy: true })).file!
  return async (job) => (await ask({ job })).result as JobResult
}
