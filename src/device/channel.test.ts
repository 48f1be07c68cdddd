/*
 * Runs the device's channel client against the back office's channel handler over real HTTP on the
 * loopback address. A server on a free port starts before each test; the tests join clients to it,
 * publish, and compare what each client heard. Clients are closed before the server stops, or
 * their listening loops would go on trying to reach it.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { channelKeys, createChannels } from '../../backoffice/channel'
import { readKeys } from '../../backoffice/protocol'
import { DatabaseFailure } from '../framework/engine'
import { openChannel, type Channel } from './channel'

let server: Server
let origin: string
const open: Channel[] = []

/**
 * Port 0 lets the system choose a free one. A restart passes the earlier port, since clients that
 * are already open keep their address.
 */
async function listen(port: number, channels = createChannels()): Promise<void> {
  server = createServer((request, response) => {
    const closed = new AbortController()
    response.once('close', () => closed.abort())
    const [path, query] = request.url!.split('?')
    channels(path, readKeys(query), closed.signal).then((text) => response.end(text), () => response.writeHead(403).end())
  })
  await new Promise<void>((done) => server.listen(port, '127.0.0.1', done))
  origin = `localhost:${(server.address() as AddressInfo).port}`
}
async function stop(): Promise<void> {
  // A subscription that waits for messages holds its connection open, and close() calls back only
  // once all connections have ended.
  server.closeAllConnections()
  await new Promise((done) => server.close(done))
}
beforeEach(() => listen(0))
afterEach(async () => {
  for (const channel of open.splice(0)) channel.close()
  await stop()
})

/**
 * What is in `more` comes last and wins: a test that gives its own `hear` finds `heard` and
 * `times` empty.
 */
function join(since = '', more: { publishKey?: string; name?: string; hear?: (message: unknown) => Promise<void> } = {}) {
  const heard: unknown[] = []
  const times: string[] = []
  let isReady!: () => void
  const ready = new Promise<void>((resolve) => (isReady = resolve))
  const channel = openChannel({
    publishKey: channelKeys.PNpubKey, subscribeKey: channelKeys.PNsubKey, origin, name: 'ZOR1', deviceId: 'a device', since,
    hear: async (message, time) => { heard.push(message); times.push(time) },
    opened: async () => isReady(),
    ...more,
  })
  open.push(channel)
  return { channel, heard, times, ready }
}

it('everyone on a channel hears each message once, in its order, whatever it holds', async () => {
  const [anna, ben, other] = [join(), join(), join('', { name: 'ZOR2' })]
  await Promise.all([anna.ready, ben.ready, other.ready])
  // A message travels inside the path of a URL, so these hold characters that would break it or
  // change on the way if not encoded.
  const texts = ['50% / half?', 'Grüezi & "hello" #1\nnext line 🙂', '+']
  for (const msg of texts) await anna.channel.publish({ msg })
  await vi.waitFor(() => expect([anna.heard, ben.heard]).toEqual([texts.map((msg) => ({ msg })), texts.map((msg) => ({ msg }))]))
  expect(other.heard).toEqual([])
})

it('a device that comes back hears what it has missed, and nothing twice', async () => {
  const [anna, ben] = [join(), join()]
  await Promise.all([anna.ready, ben.ready])
  await anna.channel.publish({ n: 1 })
  await vi.waitFor(() => expect(ben.heard).toHaveLength(1))
  ben.channel.close()
  await anna.channel.publish({ n: 2 })
  // The stamp of message 1 is where listening resumes, so only message 2 is new.
  const again = join(ben.times[0])
  await vi.waitFor(() => expect(again.heard).toEqual([{ n: 2 }]))
})

it('goes on after a lost network, and says when a message was not taken', async () => {
  const anna = join()
  await anna.ready
  const port = Number(origin.split(':')[1])
  await stop()
  await expect(anna.channel.publish({ n: 1 })).rejects.toThrow('No connection')
  await listen(port)
  await anna.channel.publish({ n: 2 })
  // The listening loop may still be in one of its growing pauses, 500 ms and then 1000 ms, so this
  // waits longer than usual.
  await vi.waitFor(() => expect(anna.heard).toEqual([{ n: 2 }]), 5000)
  await expect(join('', { publishKey: 'wrong' }).channel.publish({ n: 3 })).rejects.toThrow('403')
})

it('hears on after a message that makes no sense, and again what could not be stored', async () => {
  const heard: unknown[] = []
  const hear = async (message: unknown): Promise<void> => {
    heard.push(message)
    if (message === 'senseless') throw new TypeError('It has no text')
    // True at the first delivery only, when the list is "senseless", "first". The failure leaves
    // the listening time at the stamp of "senseless", so "first" is delivered again; by then the
    // list has three entries and it passes.
    if (message === 'first' && heard.length === 2) throw new DatabaseFailure('No room', 'full')
  }
  const { channel, ready } = join('', { hear })
  await ready
  for (const message of ['senseless', 'first', 'second']) await channel.publish(message as unknown as object)
  await vi.waitFor(() => expect(heard).toEqual(['senseless', 'first', 'first', 'second']), 5000)
})
