import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

/** A name that only one process can listen at, and that the system frees when the process dies. */
function addressOf(file: string): string {
  const name = `back-office-${createHash('sha256').update(resolve(file)).digest('hex').slice(0, 24)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
}

const listen = (address: string): Promise<Server> =>
  new Promise((done, fail) => {
    const server = createServer((caller) => caller.destroy())
    server.once('error', fail).listen(address, () => done(server.unref()))
  })

const answers = (address: string): Promise<boolean> =>
  new Promise((done) => {
    const call = connect(address, () => done(true)).once('error', () => done(false))
    call.once('close', () => call.destroy())
  })

/** Keeps a data file for this process: two offices would lock each other out of it. The result lets it go. */
export async function claim(file: string): Promise<() => void> {
  const address = addressOf(file)
  const server = await listen(address).catch(async (problem: NodeJS.ErrnoException) => {
    if (problem.code !== 'EADDRINUSE') throw problem
    if (await answers(address)) {
      throw new Error(
        `Another back office works with ${file}. Stop it, or name another file: DATA=data/second.sqlite npm start`,
      )
    }
    // Left behind by an office that was killed.
    rmSync(address, { force: true })
    return listen(address)
  })
  return () => void server.close()
}
