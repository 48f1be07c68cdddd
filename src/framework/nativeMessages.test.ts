/*
 * Checks the queue of messages to the container: their order, its limit and what is blotted out of
 * logs. The queue and its state are variables of the module, so each test imports a fresh copy
 * through `channel`.
 */
import { beforeEach, expect, it, vi } from 'vitest'

beforeEach(() => vi.resetModules())
const channel = () => import('./nativeMessages')

it('messages wait for the container, and then go one at a time in their order', async () => {
  const { makeCall, messages, okToSend, sendNextMessage } = await channel()
  makeCall('', 'nothing')
  makeCall('deleteFile', '["ä b"]')
  makeCall('ping', '')
  expect(messages).toEqual(["cmd=deleteFile&msg=%5B%22%C3%A4%20b%22%5D", "cmd=ping&msg=''"])
  const sent: string[] = []
  okToSend((message) => sent.push(message))
  makeCall('late', '1')
  expect(sent).toHaveLength(1)
  sendNextMessage()
  // The second call sends `late`; the third finds the queue empty and marks the container as free,
  // so that `free` goes out at once.
  sendNextMessage()
  sendNextMessage()
  expect(sent.map((message) => message.split('&')[0])).toEqual(['cmd=deleteFile', 'cmd=ping', 'cmd=late'])
  makeCall('free', '1')
  expect(sent).toHaveLength(4)
})

it('without a container the queue keeps only the latest messages', async () => {
  const { debug, messages } = await channel()
  for (let statement = 1; statement <= 1000; statement++) debug(`SELECT ${statement}`)
  expect(messages.length).toBeLessThanOrEqual(100)
  expect(messages.at(-1)).toContain('1000')
})

it('no log holds a password', async () => {
  const { debug, logError, messages } = await channel()
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  logError(new Error('Getdata.aspx?id=demo&pw=s3cret%21&v=346 failed for {"password":"s3cret"}'))
  // Secrets are replaced before the payload is encoded: afterwards `=` would be `%3D`, and the
  // pattern wouldn't match.
  debug('id=demo&pw=s3cret')
  const written = `${log.mock.calls.join()} ${messages.join()}`
  log.mockRestore()
  expect(written).toContain('v=346')
  expect(written).not.toContain('s3cret')
})
