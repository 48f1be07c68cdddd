import engineFile from '@sqlite.org/sqlite-wasm/sqlite3.wasm?url'
import { isStorageBlocked } from './browserStorage'
import type { EngineLink } from './dataAccess'
import type { WorkerReply, WorkerRequest } from './databaseWorker'
import { DatabaseFailure, type JobResult } from './engine'
import { loadPart, MissingPart } from './parts'

interface Waiting {
  request: WorkerRequest
  resolve: (reply: WorkerReply) => void
  reject: (failure: Error) => void
  /** Asked of another worker again, because the files of the first were closed. */
  isRepeated?: boolean
}

/** The fast way wants a file of the right type, which not every server gives it. */
async function loadEngine(): Promise<WebAssembly.Module> {
  try {
    return await WebAssembly.compileStreaming(fetch(engineFile))
  } catch {
    const file = await fetch(engineFile).then((reply) => (reply.ok ? reply.arrayBuffer() : undefined)).catch(() => {})
    if (!file) throw new MissingPart("The database's engine is missing")
    return WebAssembly.compile(file)
  }
}

/** One database and the worker that holds its files. */
class Connection {
  private readonly waiting: Waiting[] = []
  private engine!: WebAssembly.Module
  private worker = this.startWorker()
  private missing: MissingPart | undefined

  constructor(private readonly name: string) {}

  async open(): Promise<this> {
    try {
      // The worker takes as long to start as the engine to load.
      this.engine = await loadEngine()
      await this.ask({ open: this.name, engine: this.engine })
      return this
    } catch (failure) {
      this.leave()
      throw failure
    }
  }

  ask(request: WorkerRequest): Promise<WorkerReply> {
    return new Promise((resolve, reject) => {
      if (this.missing) throw this.missing
      this.waiting.push({ request, resolve, reject })
      this.worker.postMessage(request)
    })
  }

  /** What is still asked gets no answer. */
  leave(): void {
    this.worker.onmessage = null
    this.worker.terminate()
  }

  /** The same, after what was asked before. */
  end(): void {
    this.worker.onmessage = null
    this.worker.postMessage({ end: true } satisfies WorkerRequest)
  }

  private startWorker(): Worker {
    const worker = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' })
    worker.onmessage = ({ data }: MessageEvent<WorkerReply>) => this.take(data)
    worker.onerror = ({ message }) => {
      // Only a worker that has come can say what is wrong.
      if (!message) this.missing = new MissingPart("The database's worker is missing")
      const failure = this.missing ?? new DatabaseFailure(message, 'refused')
      for (const { reject } of this.waiting.splice(0)) reject(failure)
    }
    return worker
  }

  /** The worker answers in the order in which it was asked. */
  private take(reply: WorkerReply): void {
    const { failure } = reply
    if (failure?.reason === 'closed' && !this.waiting[0]?.isRepeated) return this.reopen()
    const first = this.waiting.shift()
    if (failure) first?.reject(new DatabaseFailure(failure.message, failure.reason))
    else first?.resolve(reply)
  }

  /** Some browsers close the files of an app that lay in the background. Another worker opens them and goes on. */
  private reopen(): void {
    this.leave()
    this.worker = this.startWorker()
    const open = { open: this.name, engine: this.engine, isKnown: true }
    // Where that fails, so does all that follows.
    this.waiting.unshift({ request: open, resolve: () => {}, reject: () => {} })
    for (const entry of this.waiting) {
      entry.isRepeated = true
      this.worker.postMessage(entry.request)
    }
  }
}

let connection: Connection | undefined

function connected(): Connection {
  if (!connection) throw new DatabaseFailure('No database is open', 'refused')
  return connection
}

/**
 * Puts another database in the place of the open one; when it rejects, the old one is there and goes on. Then the page
 * must start anew: what it still asks for or records belongs to the old database, and gets no answer.
 */
export async function recoverStoredDatabase(file: Blob): Promise<void> {
  const open = connected()
  await open.ask({ recover: file })
  open.leave()
}

/** The open database as a file, whole and as it is at this moment. */
export const copyStoredDatabase = async (): Promise<Blob> => (await connected().ask({ copy: true })).file!

/**
 * Browsers keep a page that was left, and the worker with it: the next page would find the files in use. So the worker
 * ends, after whatever else the page does when it is hidden. A page that is shown again starts anew.
 */
function endWithPage(open: Connection): void {
  const end = (): void => open.end()
  addEventListener('pagehide', () => {
    if (document.hidden) end()
    else addEventListener('visibilitychange', end, { once: true })
    addEventListener('pageshow', () => location.reload())
  }, { once: true })
}

/** Opens the database that the browser keeps for this app, in a worker of its own. */
export async function openStoredDatabase(name: string): Promise<EngineLink> {
  // Browsers keep data for encrypted addresses and this machine's own only.
  if (!isSecureContext) throw new DatabaseFailure('An unencrypted address keeps no data', 'refused')
  if (isStorageBlocked) throw new DatabaseFailure('The browser blocks all storage', 'refused')
  // Unasked, the browser may clear the data of the day when the device runs short of room.
  navigator.storage.persist().catch(() => false)
  const opened = await loadPart(() => new Connection(name).open())
  connection = opened
  endWithPage(opened)
  return async (job) => (await opened.ask({ job })).result as JobResult
}
