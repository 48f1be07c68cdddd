import { fill } from '../../framework/values'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { setSupportButton } from '../../shell/supportButton'
import { confirmUnbidden, inform, runAction } from '../../ui'
import { ALL, type ChannelMessage, type Publish } from './channelMessage'
import { isOwn, isSameUser } from './chatData'
import { isTaken, untilFree } from './freeScreen'
import type { Agent } from './screens'

/** The ids of an "action". Other programs write them as text or as a number. */
const [REQUEST, END, REFUSED] = [1, 2, -1]
/** An agent who has waited longer has given up. */
const PATIENCE = 60_000
/** After a "No" nobody is asked again for so long: a question over every screen would keep people from their work. */
const QUIET = 60_000

/** The service counts in ten millionths of a second. */
const millisecondsOf = (time: string): number => Number(time) / 10_000

/** What support agents say on the company's channel: may I see your screen, and that is enough. */
export function createViewRequests(publishData: Publish, serviceTime: () => Promise<string>) {
  /** When this device joined the channel, by the service's clock. */
  let joined = 0
  /** Who waits for the user's answer. */
  const asking = new Set<Agent>()
  let refusedAt = -Infinity

  const begin = (time: string): void => void (joined = millisecondsOf(time))

  /** A request comes late after a lost network, or waits until the screen is free. */
  async function isOld(time: string): Promise<boolean> {
    const now = await serviceTime().catch(() => time)
    return millisecondsOf(now) - millisecondsOf(time) > PATIENCE
  }

  async function askUser({ userName }: Agent): Promise<boolean> {
    // The device's clock may be set anew meanwhile.
    if (performance.now() - refusedAt < QUIET) return false
    const question = fill(Lang.trans('{} is requesting view access, allow?'), userName)
    const isAllowed = await confirmUnbidden(Lang.trans('Info'), question)
    if (!isAllowed) refusedAt = performance.now()
    return isAllowed
  }

  async function ask(agent: Agent, time: string): Promise<void> {
    const { servedAgent, isViewerOn } = ZORRovo.SendScreenConfig ?? {}
    const known = isViewerOn?.() ? [...asking, servedAgent?.()] : [...asking]
    if (known.some((one) => one?.channel === agent.channel)) return
    asking.add(agent)
    do {
      await untilFree()
      if (await isOld(time)) asking.delete(agent)
      if (!asking.has(agent)) return
    } while (isTaken())
    const isAllowed = await askUser(agent)
    const isLate = isAllowed && (await isOld(time))
    const sharing = isAllowed && !isLate && (await load('SendScreenConfig'))
    // Who has given up meanwhile sees nothing.
    if (!asking.delete(agent)) return
    if (sharing) return sharing.serve(agent)
    await publishData('action', agent.userName, { Id: String(REFUSED) })
    if (isLate) await inform(fill(Lang.trans('view_late'), agent.userName))
  }

  /** Everyone who ends a session says so to all: only the own agent's word ends this one. */
  function end({ from, to }: ChannelMessage): void {
    for (const agent of asking) if (isSameUser(from, agent.userName)) asking.delete(agent)
    const sharing = ZORRovo.SendScreenConfig
    const agent = sharing?.servedAgent()
    if (!sharing || (!agent && !sharing.isViewerOn())) return
    if (to !== ALL || !agent || isSameUser(from, agent.userName)) sharing.endSupportConnection()
  }

  /** Waits for no answer: the channel goes on meanwhile. */
  function hear(message: ChannelMessage, time: string): void {
    const { type, to, from } = message
    // What this user says to others comes back as well.
    if (to !== ALL && !isOwn(to)) return
    const { Id, fromchannel, channel } = (message.data ?? {}) as Record<string, unknown>
    // What a closed app has missed comes with its next start.
    if (type === 'action' && Number(Id) === REQUEST && millisecondsOf(time) >= joined) {
      runAction(() => ask({ userName: from, channel: String(fromchannel ?? '') }, time))
    }
    if (type === 'action' && Number(Id) === END) end(message)
    if (type === 'pubchannel' && !isOwn(from)) setSupportButton({ isLit: !!channel })
  }

  return { begin, hear, forget: (): void => asking.clear() }
}
