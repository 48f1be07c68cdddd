/*
 * Runs the sharing of the screen against a simulated office, page and clock. Touches are events on
 * a page of the test's own, time passes only through wait, and the office notes which pictures
 * reach it. What the agent is told is collected in said. Nearly every test first calls serve and
 * waits for the first picture, then changes one thing and counts again.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { SaveSetting } from '../../database/settings'
import { SaveScreenshot } from '../../device/screenshot'
import { setDevice } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { useDevice, useOffice } from '../../testing/office'
import { user } from '../../testing/user'
import { LoggedIn } from '../../sync/login/login'
import '../../sync/syncMembers'
import { createScreenSharing } from './screenSharing'

// No page is drawn here: SaveScreenshot becomes a mock, which beforeEach gives a small blob to
// return.
vi.mock('../../device/screenshot')

const agent = { userName: 'support', channel: 'c' }
let page: EventTarget
let isWriting: boolean
const said: unknown[][] = []
/**
 * The listeners run before dispatchEvent returns, so the timer for the next picture is set once
 * touch is done.
 */
const touch = (): boolean => page.dispatchEvent(new Event('touchend'))
/**
 * The async variant also lets promises settle between the timers, which the chain of drawing,
 * uploading and publishing needs.
 */
const wait = (time: number) => vi.advanceTimersByTimeAsync(time)

/** Counts the pictures that arrive, unless it is `broken`. */
function openOffice() {
  const office = { pictures: [] as string[], checks: 0, isBroken: false }
  useOffice(async (_, url, body) => {
    // A check of the connection is a GET without a body; a picture comes with a form. When the
    // office is broken only pictures fail, so a new connection still succeeds.
    if (!body) office.checks++
    else if (office.isBroken) return new TypeError('Failed to fetch')
    else office.pictures.push(url)
    return ''
  })
  return office
}

beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  setDevice('ios-phone')
  // The plus sign is there on purpose: it has to arrive as %2B, since a bare plus in a query is
  // read as a space.
  for (const [name, value] of Object.entries({ username: 'demo', cUserDeviceId: '12', token: 'a+b' })) await SaveSetting(name, value)
  // A new page for each test, so that listeners left behind by the last one hear no more touches.
  page = new EventTarget()
  const stored = new Map<string, string>()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('localStorage', { getItem: (name: string) => stored.get(name) ?? null, setItem: (name: string, value: string) => stored.set(name, value) })
  // Higher than wide, hence orientation=portrait in the address that the first test expects.
  Object.assign(globalThis, { innerWidth: 390, innerHeight: 844 })
  vi.mocked(SaveScreenshot).mockReset().mockResolvedValue(new Blob(['a picture']))
  isWriting = false
  said.length = 0
  ZORRovo.chat = { show: async () => {}, refreshContacts: async () => {}, isFocused: () => isWriting, publishData: async (...message) => void said.push(message) }
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

it('sends one picture once the screen has come to rest, and none of what the user writes', async () => {
  const office = openOffice()
  const sharing = createScreenSharing()
  await sharing.serve(agent)
  // The first picture takes 1000 ms until takeSendScreen is called, and another 1200 ms for the
  // screen to come to rest.
  await wait(2200)
  expect(office.pictures).toEqual([
    'https://office.example/ws/Getdata.aspx?a=v&table=uploadFile&cAccountId=0&username=demo&udId=12&token=a%2Bb&orientation=portrait',
  ])
  expect([said, vi.mocked(SaveScreenshot).mock.calls]).toEqual([[['refresh', 'all', { refresh: 'demo' }]], [[0.1, 1]]])
  for (let count = 0; count < 3; count++) { touch(); await wait(500) }
  // Each touch starts the 1200 ms anew. The last one was 500 ms ago, so 699 more make 1199 and
  // nothing may have gone out; the next millisecond completes it.
  await wait(699)
  expect(office.pictures).toHaveLength(1)
  await wait(1)
  expect(office.pictures).toHaveLength(2)
})

// Each case begins to write at another of the three points where isWriting is asked: when the
// touch is heard, when the timer fires, and after the drawing. The one picture counted is the
// first, from before.
it.each<[string, () => Promise<unknown> | void]>([
  ['before the touch', () => { isWriting = true; touch() }],
  ['after it', async () => { touch(); await wait(1100); isWriting = true }],
  ['while the picture is drawn', async () => {
    vi.mocked(SaveScreenshot).mockImplementationOnce(async () => { isWriting = true; return new Blob(['a picture']) })
    touch()
  }],
])('nobody sees a message of the chat before it is sent, whether its writer begins %s', async (_, begins) => {
  const office = openOffice()
  const sharing = createScreenSharing()
  await sharing.serve(agent)
  await wait(2200)
  await begins()
  await wait(5000)
  expect(office.pictures).toHaveLength(1)
})

it('on a slow line the agent sees the last screen all the same', async () => {
  let arrive!: (answer: string) => void
  const pictures: string[] = []
  useOffice((_, url, body) => {
    if (!body) return ''
    pictures.push(url)
    return pictures.length === 1 ? new Promise((resolve) => (arrive = resolve)) : ''
  })
  const sharing = createScreenSharing()
  await sharing.serve(agent)
  await wait(2200)
  touch()
  await wait(5000)
  // With a picture on its way the touch waits 5000 ms instead of 1200. The second screen is then
  // drawn but not sent: it only sets isBehind.
  expect([pictures.length, vi.mocked(SaveScreenshot).mock.calls.length]).toEqual([1, 2])
  arrive('')
  // The answer frees the line, and because of isBehind a fresh picture follows 1200 ms later. The
  // long wait after it shows that this happens once and doesn't go round in circles.
  await wait(1300)
  expect(pictures).toHaveLength(2)
  await wait(10_000)
  expect(pictures).toHaveLength(2)
})

it('ends with the login, and tells the agent so', async () => {
  const office = openOffice()
  // The end of the login can reach this sharing only through ZORRovo. It is taken out again at the
  // end, so that later tests don't find it.
  const sharing = (ZORRovo.SendScreenConfig = createScreenSharing())
  await sharing.serve(agent)
  await wait(2200)
  LoggedIn(false)
  touch()
  await wait(5000)
  expect([office.pictures.length, sharing.isViewerOn(), said.at(-1)]).toEqual([1, false, ['action', 'all', { Id: '2' }]])
  delete ZORRovo.SendScreenConfig
})

it('tries once more after a picture that got lost, and shows that it goes on', async () => {
  const office = openOffice()
  const sharing = createScreenSharing()
  await sharing.serve(agent)
  await wait(2200)
  office.isBroken = true
  // The first lost picture leads to a new connection, with which the switch stays on. That one
  // allows no further try, so the second loss turns it off.
  for (const isOn of [true, false]) {
    touch()
    await wait(1300)
    expect([sharing.isViewerOn(), sharing.sharing.isOn]).toEqual([isOn, isOn])
  }
  // One check from serve and one from the single retry. The touch that follows adds none, since
  // the listeners went with the aborted signal.
  expect(office.checks).toBe(2)
  touch()
  await wait(5000)
  expect([office.checks, user.read]).toEqual([2, []])
})

it('nothing leaves the device once the user has ended it', async () => {
  const office = openOffice()
  const sharing = createScreenSharing()
  await sharing.serve(agent)
  let finish!: (picture: Blob) => void
  vi.mocked(SaveScreenshot).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  touch()
  await wait(1200)
  await sharing.disconnect()
  finish(new Blob(['too late']))
  await wait(5000)
  expect([office.pictures, said]).toEqual([[], [['action', 'all', { Id: '2' }]]])
  // The agent was forgotten with the first end, so a second one has nobody to tell.
  await sharing.disconnect()
  expect(said).toHaveLength(1)
})

it('says why the office is out of reach', async () => {
  useOffice(() => new Response('', { status: 500 }))
  const sharing = createScreenSharing()
  await sharing.toggle(true)
  expect(user.read).toEqual([expect.stringMatching(/^Error Connecting to Session: .*500$/)])
  // The settings open after the message, with the switch back at off, where the user can try
  // again.
  expect(sharing.sharing).toMatchObject({ isOn: false, isViewerOn: false, isShown: true })
})
