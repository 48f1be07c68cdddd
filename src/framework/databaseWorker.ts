import sqlite3InitModule, { type Database, type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { liveFile, recover } from './databaseRecovery'
import { DatabaseFailure, Engine, type FailureReason, type Job, type JobResult } from './engine'
import { pause } from './pause'

interface OpenRequest {
  open: string
  engine: WebAssembly.Module
  /** It was open before: if its files are gone, no empty database may take their place. */
  isKnown?: boolean
}

export type WorkerRequest =
  | OpenRequest
  | { job: Job }
  | { recover: Blob }
  | { copy: true }
  | { end: true }
export type WorkerReply = { result?: JobResult; file?: Blob; failure?: { message: string; reason: FailureReason } }

const POOL = 'rovo'
/** After a reload the browser may hold the old page's files for up to two seconds. */
const PATIENCE = 4000
const PAUSE = 200

/** Held as long as this worker lives, so that two tabs never write the same file. */
async function claim(name: string): Promise<void> {
  const deadline = Date.now() + PATIENCE
  const tryOnce = () =>
    new Promise<boolean>((resolve, reject) => {
      navigator.locks
        .request(name, { ifAvailable: true }, (lock) => {
          resolve(lock !== null)
          return lock && new Promise<void>(() => {})
        })
        .catch(reject)
    })
  while (!(await tryOnce())) {
    if (Date.now() > deadline) throw new DatabaseFailure('Another tab holds the data', 'elsewhere')
    await pause(PAUSE)
  }
}

/**
 * The engine creates a file, to see that it closes at once, as files do in all browsers that are served. Where no room
 * is left at all this fails, and would keep people from what they have recorded.
 */
function spareTheCheck(): void {
  const { prototype } = FileSystemDirectoryHandle
  const { getFileHandle, removeEntry } = prototype
  const isCheck = (name: string): boolean => name.startsWith('.opfs-sahpool-sync-check-')
  const checked = { createSyncAccessHandle: async () => ({ close() {} }) } as unknown as FileSystemFileHandle
  prototype.getFileHandle = async function (name, options) {
    return isCheck(name) ? checked : getFileHandle.call(this, name, options)
  }
  prototype.removeEntry = async function (name, options) {
    if (!isCheck(name)) await removeEntry.call(this, name, options)
  }
}
spareTheCheck()

interface OpenFile {
  pool: SAHPoolUtil
  db: Database
}

async function openFile(sqlite: Sqlite3Static, name: string, isKnown = false): Promise<OpenFile> {
  const deadline = Date.now() + PATIENCE
  // Without `preserveOnInitFailure` the pool deletes the stored data when it can't open it.
  const options = {
    name: POOL, directory: `/${name}`, preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true,
  }
  for (;;) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(options)
      if (isKnown && !pool.getFileCount()) throw new Error('The data are gone')
      return { pool, db: new pool.OpfsSAHPoolDb(liveFile(pool, name)) }
    } catch (cause) {
      // Whoever reads that the browser keeps no data clears it, and with it the work of the day.
      if ((cause as Error).name === 'QuotaExceededError') throw new DatabaseFailure(String(cause), 'full')
      if (Date.now() > deadline) throw new DatabaseFailure(String(cause), 'refused')
      await pause(PAUSE)
    }
  }
}

interface OpenDatabase extends OpenFile {
  name: string
  engine: Engine
}

let opened: OpenDatabase | undefined

/** A full device still lets its files be read. */
function isClosed({ pool, db }: OpenDatabase): boolean {
  try {
    // That reads the first bytes, whatever is in memory.
    new pool.OpfsSAHPoolDb(db.filename).close()
    return false
  } catch {
    return true
  }
}

interface EngineOptions {
  instantiateWasm: (imports: WebAssembly.Imports, done: (engine: WebAssembly.Instance) => void) => void
}

/** The types leave its options out. */
const startEngine = sqlite3InitModule as (options: EngineOptions) => Promise<Sqlite3Static>

const withCompiled = (engine: WebAssembly.Module): EngineOptions => ({
  instantiateWasm: (imports, done) => done(new WebAssembly.Instance(engine, imports)),
})

async function open({ open: name, engine, isKnown }: OpenRequest): Promise<void> {
  const [sqlite] = await Promise.all([startEngine(withCompiled(engine)), claim(`${name}-database`)])
  const { pool, db } = await openFile(sqlite, name, isKnown)
  // Larger pages and a cache of 32 MB: half of a download's time goes into writing pages.
  db.exec(
    'PRAGMA page_size = 16384; PRAGMA cache_size = -32768; PRAGMA temp_store = MEMORY; PRAGMA locking_mode = EXCLUSIVE',
  )
  opened = { name, pool, db, engine: new Engine(sqlite, db) }
}

async function use({ name, pool, db, engine }: OpenDatabase, request: WorkerRequest): Promise<WorkerReply> {
  if ('job' in request) return { result: engine.run(request.job) }
  if ('recover' in request) await recover(pool, name, db, request.recover)
  // Between two jobs the file is whole.
  if ('copy' in request) return { file: new Blob([pool.exportFile(liveFile(pool, name)) as Uint8Array<ArrayBuffer>]) }
  if ('end' in request) {
    opened = undefined
    db.close()
  }
  return {}
}

async function answer(request: WorkerRequest): Promise<WorkerReply> {
  const isOpening = 'open' in request
  try {
    if (!isOpening) return await use(opened!, request)
    await open(request)
    return {}
  } catch (failure) {
    const message = failure instanceof Error ? failure.message : String(failure)
    if (!isOpening && (!opened || isClosed(opened))) return { failure: { message, reason: 'closed' } }
    return { failure: { message, reason: failure instanceof DatabaseFailure ? failure.reason : 'statement' } }
  }
}

/** Answers go out in the order of the requests, whichever takes longer. */
let last = Promise.resolve()
addEventListener('message', ({ data }: MessageEvent<WorkerRequest>) => {
  last = last.then(async () => {
    postMessage(await answer(data))
    if ('end' in data) close()
  })
})
