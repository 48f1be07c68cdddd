import { spawn, type ChildProcess } from 'node:child_process'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as pause } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { find, findCollapsed, isStored } from './inPage'

/** For what never comes: on a busy machine everything else takes its time. */
const PATIENCE = 120_000
/** The app takes two quick taps on one place for a double tap. */
const BETWEEN_TAPS = 500
const PICTURES = 'dist/safari'

/** Ends with this process at the latest, and takes along whatever it has started itself. */
function start(command: string, args: string[], env = process.env): ChildProcess {
  const child = spawn(command, args, { detached: true, stdio: ['ignore', 'pipe', 'ignore'], env })
  process.once('exit', () => end(child))
  return child
}

function end({ pid }: ChildProcess): void {
  try {
    process.kill(-pid!)
  } catch {
    // It has ended by itself.
  }
}

interface Size {
  width: number
  height: number
}

/** One that nobody sees. Its pointer stands in the middle, and only the window below it has the focus. */
async function startScreen({ width, height }: Size): Promise<{ screen: ChildProcess; number: string }> {
  const screen = start('Xvfb', ['-displayfd', '1', '-screen', '0', `${width}x${height}x24`])
  // Without the rest of the line the screen would go out again.
  const number = await new Promise<string>((told) => createInterface(screen.stdout!).once('line', told))
  return { screen, number }
}

const findPort = (): Promise<number> => new Promise((found) => {
  const server = createServer().listen(0, '127.0.0.1', () => {
    const { port } = server.address() as AddressInfo
    server.close(() => found(port))
  })
})

async function until<T>(attempt: () => Promise<T>, what: string): Promise<NonNullable<T>> {
  for (const deadline = Date.now() + PATIENCE; ; await pause(100)) {
    let reason = 'not there'
    const result = await attempt().catch(({ message }: Error) => void (reason = message))
    if (result) return result
    if (Date.now() > deadline) throw new Error(`${what}: ${reason}`)
  }
}

export type Safari = Awaited<ReturnType<typeof openSafari>>

/**
 * A device with Safari's engine, as WebKit brings it to Linux. `tap`, `type` and `see` wait for what they are told:
 * words on the screen ('Next'), or a selector that begins with # . or [.
 */
export async function openSafari(address: string, size: Size) {
  const folder = await mkdtemp(join(tmpdir(), 'safari-'))
  const { screen, number } = await startScreen(size)
  const port = await findPort()
  const env = { ...process.env, DISPLAY: `:${number}`, TMPDIR: folder }
  const driver = start('WebKitWebDriver', [`--port=${port}`], env)

  let session = '/session'
  async function ask<T>(method: string, path: string, body?: unknown): Promise<T> {
    const url = `http://127.0.0.1:${port}${session}${path}`
    const reply = await fetch(url, { method, body: body ? JSON.stringify(body) : undefined })
    const { value } = (await reply.json()) as { value: T & { error?: string; message?: string } }
    if (value?.error) throw new Error(value.message || value.error)
    return value
  }
  const binary = fileURLToPath(new URL('browser.py', import.meta.url))
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': { binary, args: [folder] } } }
  const { sessionId } = await until(() => ask<{ sessionId: string }>('POST', '', { capabilities }), 'The browser')
  session += `/${sessionId}`
  await ask('POST', '/window/rect', size)
  await ask('POST', '/url', { url: address })

  const run = <T, Args extends unknown[]>(script: (...args: Args) => T, ...args: Args): Promise<Awaited<T>> =>
    ask('POST', '/execute/sync', { script: `return (${script})(...arguments)`, args })

  let pictures = 0
  await rm(PICTURES, { recursive: true, force: true })
  await mkdir(PICTURES, { recursive: true })
  async function shoot(name: string): Promise<void> {
    const file = `${String(++pictures).padStart(2, '0')} ${name}.png`
    await writeFile(join(PICTURES, file), await ask<string>('GET', '/screenshot'), 'base64')
  }
  /** Once it is there, and again while the app is just building it anew. */
  async function act(what: string, action?: string, values: object = {}): Promise<void> {
    try {
      await until(async () => {
        const element = await run(find, what, !action)
        if (element && action) await ask('POST', `/element/${Object.values(element)[0]}/${action}`, values)
        return element
      }, what)
    } catch (problem) {
      await shoot('failed')
      throw problem
    }
  }

  return {
    run,
    /** Leaves a picture as well. No sheet may be lower than its content. */
    async see(what: string): Promise<void> {
      await act(what)
      await shoot(what.replace(/\W+/g, ' ').trim())
      const collapsed = await run(findCollapsed)
      if (collapsed) throw new Error(`A sheet is lower than its content: ${collapsed}`)
    },
    /** Adds to what the field holds. */
    type: (what: string, text: string): Promise<void> => act(what, 'value', { text }),
    async tap(what: string): Promise<void> {
      await act(what, 'click')
      await pause(BETWEEN_TAPS)
    },
    /** With a finger, across the middle of something. */
    async draw(what: string): Promise<void> {
      const element = await run(find, what, false)
      const moves = [-60, 0, 60].map((x) => ({ type: 'pointerMove', origin: element, x, y: x / 3, duration: 50 }))
      const [first, ...others] = moves
      const [down, up] = ['pointerDown', 'pointerUp'].map((type) => ({ type, button: 0 }))
      const finger = { type: 'pointer', id: 'finger', actions: [first, down, ...others, up] }
      await ask('POST', '/actions', { actions: [finger] })
    },
    /** Once everything is stored, also what the app keeps a second behind. */
    async reload(): Promise<void> {
      await until(() => run(isStored), 'What was recorded')
      await ask('POST', '/refresh', {})
    },
    async close(): Promise<void> {
      await ask('DELETE', '').catch(() => {})
      end(driver)
      end(screen)
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
