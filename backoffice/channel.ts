import { BadRequest, decode, type Keys, type Row } from './protocol'

/** The company's keys for its devices' channel, and for notices to them. */
export const channelKeys = { PNpubKey: 'pub-sample', PNsubKey: 'sub-sample', token: 'notices-sample' }

/** With the host that answers for the service, here the office itself. */
export const channelSettings = (serviceAddress: string): Row[] =>
  Object.entries({ ...channelKeys, PNorigin: new URL(serviceAddress).host }).map(([n, p]) => ({ n, p }))

interface Published {
  channel: string
  /** Counted in ten millionths of a second. */
  time: bigint
  message: unknown
}

const KEPT = 100
const LONGEST_WAIT = 25_000
const REGION = 1

/**
 * Hands what one device publishes to all that wait on the same channel, and keeps the last
 * messages for those that come back.
 */
export function createChannels() {
  let published: Published[] = []
  let last = 0n
  const waiting = new Set<() => void>()

  /** Every message has a time of its own. */
  function nextTime(): bigint {
    const now = BigInt(Date.now()) * 10_000n
    return (last = now > last ? now : last + 1n)
  }

  function publish(channel: string, text: string): string {
    let message: unknown
    try {
      message = JSON.parse(text)
    } catch {
      throw new BadRequest('Invalid JSON')
    }
    const time = nextTime()
    published = [...published, { channel, time, message }].slice(-KEPT)
    for (const wake of waiting) wake()
    return JSON.stringify([1, 'Sent', String(time)])
  }

  async function subscribe(channel: string, since: bigint, closed: AbortSignal): Promise<string> {
    const answer = (time: bigint, messages: Published[]): string => JSON.stringify({
      t: { t: String(time), r: REGION },
      m: messages.map((one) => ({ c: one.channel, d: one.message, p: { t: String(one.time), r: REGION } })),
    })
    if (!since) return answer(nextTime(), [])
    const news = (): Published[] => published.filter((one) => one.channel === channel && one.time > since)
    const until = Date.now() + LONGEST_WAIT
    while (!news().length && Date.now() < until && !closed.aborted) {
      await new Promise<void>((resolve) => {
        const go = (): void => { clearTimeout(clock); waiting.delete(go); resolve() }
        const clock = setTimeout(go, until - Date.now())
        waiting.add(go)
        closed.addEventListener('abort', go, { once: true })
      })
    }
    const messages = news()
    return answer(messages.at(-1)?.time ?? since, messages)
  }

  /** Answers the two addresses of the service. */
  return async (pathname: string, keys: Keys, closed: AbortSignal): Promise<string> => {
    const parts = pathname.split('/').slice(1).map(decode)
    const isPublish = parts[0] === 'publish' && parts.length === 7
    if (!isPublish && !(parts[0] === 'v2' && parts[1] === 'subscribe' && parts.length === 5)) {
      throw new BadRequest('Not found', 404)
    }
    const known = isPublish
      ? parts[1] === channelKeys.PNpubKey && parts[2] === channelKeys.PNsubKey
      : parts[2] === channelKeys.PNsubKey
    if (!known) throw new BadRequest('Invalid key', 403)
    if (isPublish) return publish(parts[4], parts[6])
    const since = keys.get('tt') ?? '0'
    if (!/^\d+$/.test(since)) throw new BadRequest('Invalid time')
    return subscribe(parts[3], BigInt(since), closed)
  }
}
