import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { setSupportButton } from '../../shell/supportButton'
import { confirm, runAction, running } from '../../ui'
import { message as openMessage } from '../../ui/messageBox'
import { ALL, type ChannelMessage, type Publish } from './channelMessage'
import { isOwn, isSameUser } from './chatData'
import type { Agent } from './screens'

/** The ids of an "action". Other programs write them as text or as a number. */
const [REQUEST, END, REFUSED] = [1, 2, -1]
/** An agent who has waited longer has given up. */
const PATIENCE = 60_000
const LOOK_AGAIN = 300

/** The service counts in ten millionths of a second. */
const millisecondsOf = (time: string): number => Number(time) / 10_000

/** There is one box for all messages: a question of somebody else's would take the place of the user's own, or uncover work that is going on. */
async function untilFree(): Promise<void> {
  while (openMessage() || running()) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN))
}

/** What support agents say on the company's channel: may I see your screen, and that is enough. */
export function createViewRequests(publishData: Publish) {
  /** When this device joined the channel, by the service's clock, and how far that is ahead of its own. */
  let [joined, ahead] = [0, 0]
  /** Who waits for the user's answer. */
  const asking = new Set<Agent>()

  function begin(time: string): void {
    joined = millisecondsOf(time)
    ahead = joined - Date.now()
  }

  /** What a closed app has missed comes with its next start, and late after a lost network. */
  const isOld = (time: string): boolean =>
    millisecondsOf(time) < joined || Date.now() + ahead - millisecondsOf(time) > PATIENCE

  async function ask(agent: Agent): Promise<void> {
    const { servedAgent, isViewerOn } = ZORRovo.SendScreenConfig ?? {}
    const known = isViewerOn?.() ? [...asking, servedAgent?.()] : [...asking]
    if (known.some((one) => one?.channel === agent.channel)) return
    asking.add(agent)
    await untilFree()
    if (!asking.has(agent)) return
    const isAllowed = await confirm(Lang.trans('Info'), `${agent.userName} is requesting view access, allow?`)
    // Who has given up meanwhile sees nothing.
    if (!asking.delete(agent)) return
    if (isAllowed) await (await load('SendScreenConfig')).serve(agent)
    else await publishData('action', agent.userName, { Id: String(REFUSED) })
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
    if (type === 'action' && Number(Id) === REQUEST && !isOld(time)) runAction(() => ask({ userName: from, channel: String(fromchannel ?? '') }))
    if (type === 'action' && Number(Id) === END) end(message)
    if (type === 'pubchannel' && !isOwn(from)) setSupportButton({ isLit: !!channel })
  }

  return { begin, hear }
}
