/*
 * Plays the channel to the code that handles requests to view the screen, and checks whom it asks
 * about, serves or turns away. A test speaks as an agent through said, the user's answers come
 * from the user helper, and served shows who was let in. In the messages an Id of 1 asks for the
 * view and 2 ends it, while -1 is the answer that turns an agent away. Time is the service's,
 * moved by hand through now.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { SaveSetting } from '../../database/settings'
import { buildOnFirstUse, ZORRovo } from '../../framework/zorRovo'
import { useDevice } from '../../testing/office'
import { user } from '../../testing/user'
import { coverApp } from '../../ui/busy'
import type { Agent, ScreenSharing } from './screens'
import { createViewRequests } from './viewRequests'

const publish = vi.fn<(type: string, to: string, data: unknown) => Promise<void>>()
/** The user's side: whom the app shows the screen. */
let served: Agent | undefined
let requests: ReturnType<typeof createViewRequests>
/** Minutes since the device has joined, by the service's clock. Its own may say anything. */
let now: number
/**
 * One minute is 600,000,000 ticks, so stamp(2) is "17000001200000000". These numbers exceed what a
 * double holds exactly for every integer, but even ones of this size still fit.
 */
const stamp = (minutes: number): string => String(17_000_000_000_000_000 + minutes * 600_000_000)
/**
 * The Id comes as a number or as a string, and both have to count alike. A message is stamped with
 * the present minute unless a test gives another.
 */
const said = (from: string, Id: number | string, to = 'demo', time = now): void =>
  requests.hear({ type: 'action', to, from, data: { Id, fromchannel: `${from}'s` } }, stamp(time))
/** The channel doesn't wait for the user's answer. */
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20))

const sharing: ScreenSharing = {
  // Being served and being viewed are one and the same here. As leave does nothing, only
  // endSupportConnection can clear served, which tells the two ways of ending apart.
  show: () => {}, serve: async (agent) => void (served = agent), servedAgent: () => served, isViewerOn: () => !!served,
  endSupportConnection: () => { served = undefined }, leave: async () => {},
}

beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await SaveSetting('username', 'demo')
  publish.mockReset().mockResolvedValue()
  served = undefined
  ZORRovo.SendScreenConfig = sharing
  now = 0
  requests = createViewRequests(publish, async () => stamp(now))
  // The device joins at minute 0, so a negative minute lies before that.
  requests.begin(stamp(now))
})

it('shows the screen to whom the user allows it, and tells the others, after a "No" for a minute without a question', async () => {
  const clock = vi.spyOn(performance, 'now')
  user.says = 'no'
  said('support', '1')
  await settle()
  user.says = 'yes'
  // The "yes" isn't asked for yet: within the minute after a "No" both agents are turned away,
  // also the one whom the user never refused. With the first refusal that makes three answers, but
  // one question.
  for (const agent of ['support', 'manager']) said(agent, 1)
  await settle()
  expect(publish.mock.calls).toEqual(['support', 'support', 'manager'].map((agent) => ['action', agent, { Id: '-1' }]))
  expect(user.read).toHaveLength(1)
  // The minute of quiet is measured by performance.now, not by the service's stamps, so moving now
  // would not end it.
  clock.mockReturnValue(performance.now() + 60_000)
  said('support', 1)
  await settle()
  expect(served).toEqual({ userName: 'support', channel: "support's" })
  // An agent who is served already and asks again raises no second question.
  said('support', 1)
  await settle()
  expect(user.read).toEqual(['support is requesting view access, allow?', 'support is requesting view access, allow?'])
  clock.mockRestore()
})

it('asks nothing that was meant for others, or that nobody waits for any more', async () => {
  now = 10
  said('support', 1, 'manager')
  said('demo', 1, 'manager')
  // Minute -1 is before the device joined; minute 8, in the next line, is two minutes old at
  // minute 10.
  said('support', 1, 'demo', -1)
  said('support', 1, 'demo', 8)
  await settle()
  expect(user.read).toEqual([])
})

it.each<[string, () => void]>([
  ['an agent gives up', () => said('support', 2)],
  ['too much time goes by', () => { now += 2 }],
  ['somebody else takes the device', () => requests.forget()],
])('a question that waits until the app has done its work is dropped when %s', async (_, happens) => {
  // While the app is covered no question can be shown, so the one from support has to wait, and
  // each case happens during that wait.
  const uncover = coverApp('Saving')
  said('support', 1)
  await settle()
  happens()
  uncover()
  said('manager', 1)
  await vi.waitFor(() => expect(served?.userName).toBe('manager'))
  // Gives the first question time to turn up late, were it still waiting somewhere. Only the
  // manager's may have been read.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(user.read).toEqual(['manager is requesting view access, allow?'])
})

it('tells who allows it after more than a minute that nobody waits any more, and the agent that they may ask again', async () => {
  // The clock moves on while the user looks at the question: asked at minute 0, answered at minute
  // 2. The "yes" then comes too late to serve anybody.
  user.looksAt = () => { now += 2 }
  said('support', 1)
  await settle()
  expect([served, publish.mock.calls]).toEqual([undefined, [['action', 'support', { Id: '-1' }]]])
  expect(user.read).toEqual(['support is requesting view access, allow?', 'view_late'])
})

it('shows nothing to an agent who ends it while the sharing is loaded for the first time', async () => {
  let loaded!: () => void
  // The ready-made sharing has to go first, so that the one built on first use takes its place.
  // Its loading stays open until loaded is called.
  delete ZORRovo.SendScreenConfig
  buildOnFirstUse({ SendScreenConfig: () => new Promise((resolve) => (loaded = () => resolve(sharing))) })
  said('support', 1)
  await vi.waitFor(() => expect(loaded).toBeDefined())
  said('support', 2)
  loaded()
  await settle()
  // The agent has given up by themselves, so they are neither served nor sent a refusal.
  expect([served, publish.mock.calls]).toEqual([undefined, []])
})

// Only the agent who is being served can end the view, whether they tell the user or everyone, and
// "Support" counts as "support". Ends by others, the user's own name included, leave it running.
it.each([
  ['the agent', 'support', 'demo', false],
  ['the agent, to everyone', 'Support', 'all', false],
  ['a colleague who ends their own', 'manager', 'all', true],
  ['the user, on another device', 'demo', 'all', true],
  ['the user, to somebody whose screen they see', 'demo', 'manager', true],
])('an end said by %s', async (_, from, to, goesOn) => {
  said('support', 1)
  await settle()
  // Nothing is awaited after this: an end has to take effect while the message is being heard.
  said(from, '2', to)
  expect(!!served).toBe(goesOn)
})
