import { DatabaseFailure } from '../framework/engine'
import { firstOf } from '../framework/firstOf'
import { encodePairs, get, HttpFailure, isLoopback } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { pause } from '../framework/pause'

/** What a company's devices say to each other: everyone hears all of it. */
export interface Channel {
  /** Rejects unless the service has taken the message. One from before the channel is open waits for it. */
  publish(message: object): Promise<void>
  /** The service's clock, as it stamps messages: a device's own may be set anew at any time. */
  now(): Promise<string>
  close(): void
}

interface ChannelOptions {
  /** The keys of the service, and its host without a scheme. */
  publishKey: string
  subscribeKey: string
  origin: string
  name: string
  /** Tells this device from others. */
  deviceId: string
  /** The time of the last message that was heard; empty for a device that hears from now on. */
  since: string
  /** One at a time, in their order, this device's own as well. One that couldn't be stored comes again. */
  hear(message: unknown, time: string): Promise<void>
  /** The service has answered for the first time, at this time of its own. */
  opened(time: string): Promise<void>
}

interface Heard {
  t: { t: string; r: number }
  m: HeardMessage[]
}
interface HeardMessage {
  d: unknown
  p: { t: string }
}

/** The service answers a waiting device after five minutes at the latest. */
const LONGEST_WAIT = 320_000
const PATIENCE = 10_000
const FIRST_PAUSE = 500
const LONGEST_PAUSE = 15_000

/** Messages are encrypted on their way, unless they never leave this machine. */
const addressOf = (origin: string): string =>
  `${isLoopback(origin.replace(/:\d+$/, '')) ? 'http' : 'https'}://${origin}`

/** Joins a channel, and stays on it through lost networks until it is closed. */
export function openChannel(options: ChannelOptions): Channel {
  const { publishKey, subscribeKey, name, deviceId, hear, opened } = options
  const address = addressOf(options.origin)
  const [channel, uuid] = [encodeURIComponent(name), deviceId]
  const end = new AbortController()
  let setOpen!: () => void
  const whenOpen = new Promise<void>((resolve) => (setOpen = resolve))
  /** Ends a wait on a connection that is gone, or the pause before the next try. */
  let wake = new AbortController()

  async function wait(time: string, region: number): Promise<Heard> {
    const pairs = encodePairs([['tt', time], ['tr', region], ['uuid', uuid]])
    const url = `${address}/v2/subscribe/${encodeURIComponent(subscribeKey)}/${channel}/0?${pairs}`
    const timeout = time === '0' ? PATIENCE : LONGEST_WAIT
    const heard =
      JSON.parse((await get(url, { timeout, signal: firstOf(wake.signal, end.signal) })).text) as Heard
    if (!heard.t?.t || !Array.isArray(heard.m)) throw new Error('The channel gave no time')
    return heard
  }

  /** Gives its time. What makes no sense is skipped: anyone can say anything here, and the others go on talking. */
  async function hand(message: HeardMessage): Promise<string | undefined> {
    try {
      await hear(message.d, message.p.t)
    } catch (failure) {
      if (failure instanceof DatabaseFailure) throw failure
      logError(failure)
    }
    return message?.p?.t
  }

  async function listen(): Promise<void> {
    let [time, region, failures] = ['0', 0, 0]
    while (!end.signal.aborted) {
      try {
        const { t, m } = await wait(time, region)
        failures = 0
        if (time === '0') {
          await opened(t.t)
          setOpen()
          time = options.since || t.t
        } else {
          // Should the next one fail, this one isn't heard again.
          for (const message of m) time = (await hand(message)) ?? time
          time = t.t
        }
        region = t.r
      } catch {
        await pause(
          Math.min(FIRST_PAUSE * 2 ** failures++, LONGEST_PAUSE), firstOf(wake.signal, end.signal),
        )
      }
      if (wake.signal.aborted) wake = new AbortController()
    }
  }

  const retry = (): void => wake.abort()
  globalThis.addEventListener?.('online', retry)
  void listen()

  return {
    async publish(message) {
      const tooLate = AbortSignal.timeout(PATIENCE)
      await Promise.race([
        whenOpen,
        new Promise((_, reject) =>
          tooLate.addEventListener('abort', () => reject(new HttpFailure('No connection')), { once: true })),
      ])
      const payload = encodeURIComponent(JSON.stringify(message))
      const path = [publishKey, subscribeKey].map(encodeURIComponent).join('/')
      const { text } = await get(
        `${address}/publish/${path}/0/${channel}/0/${payload}?${encodePairs([['uuid', uuid]])}`, { timeout: PATIENCE },
      )
      if ((JSON.parse(text) as unknown[])[0] !== 1) throw new HttpFailure('The channel refused the message')
    },
    now: async () => (await wait('0', 0)).t.t,
    close() {
      globalThis.removeEventListener?.('online', retry)
      end.abort()
    },
  }
}
