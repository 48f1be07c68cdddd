import { beforeEach, expect, it, vi } from 'vitest'
import { SaveSetting } from '../../database/settings'
import { ZORRovo } from '../../framework/zorRovo'
import { useDevice } from '../../testing/office'
import { user } from '../../testing/user'
import { coverApp } from '../../ui/busy'
import type { Agent } from './screens'
import { createViewRequests } from './viewRequests'

const publish = vi.fn<(type: string, to: string, data: unknown) => Promise<void>>()
/** The user's side: whom the app shows the screen. */
let served: Agent | undefined
let requests: ReturnType<typeof createViewRequests>
const minutes = (count: number): string => String((Date.now() + count * 60_000) * 10_000)
const said = (from: string, Id: number | string, to = 'demo', time = minutes(0)): void =>
  requests.hear({ type: 'action', to, from, data: { Id, fromchannel: `${from}'s` } }, time)
/** The channel doesn't wait for the user's answer. */
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20))

beforeEach(async () => {
  vi.useRealTimers()
  await useDevice('2024-04-01T00:00:00+02:00')
  await SaveSetting('username', 'demo')
  publish.mockReset().mockResolvedValue()
  served = undefined
  ZORRovo.SendScreenConfig = {
    show: () => {}, serve: async (agent) => void (served = agent), servedAgent: () => served, isViewerOn: () => !!served,
    endSupportConnection: () => { served = undefined },
  }
  requests = createViewRequests(publish)
  requests.begin(minutes(0))
})

it('shows the screen to whom the user allows it, and tells the others', async () => {
  user.says = 'no'
  said('support', '1')
  await settle()
  expect(publish.mock.calls).toEqual([['action', 'support', { Id: '-1' }]])
  user.says = 'yes'
  said('support', 1)
  await settle()
  expect(served).toEqual({ userName: 'support', channel: "support's" })
  said('support', 1)
  await settle()
  expect(user.read).toEqual(['support is requesting view access, allow?', 'support is requesting view access, allow?'])
})

it('asks nothing that was meant for others, or that nobody waits for any more', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  said('support', 1, 'manager')
  said('demo', 1, 'manager')
  said('support', 1, 'demo', minutes(-11))
  said('support', 1, 'demo', minutes(-2))
  // While the app works, the question waits; then the agent gives up.
  const uncover = coverApp('Saving')
  said('support', 1)
  await settle()
  expect(user.read).toEqual([])
  said('support', 2)
  uncover()
  said('manager', 1)
  await vi.waitFor(() => expect(served?.userName).toBe('manager'))
  expect(user.read).toEqual(['manager is requesting view access, allow?'])
})

it.each([
  ['the agent', 'support', 'demo', false],
  ['the agent, to everyone', 'Support', 'all', false],
  ['a colleague who ends their own', 'manager', 'all', true],
  ['the user, on another device', 'demo', 'all', true],
  ['the user, to somebody whose screen they see', 'demo', 'manager', true],
])('an end said by %s', async (_, from, to, goesOn) => {
  said('support', 1)
  await settle()
  said(from, '2', to)
  expect(!!served).toBe(goesOn)
})
