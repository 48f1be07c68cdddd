/*
 * Sends requests to a real server on this machine, where the path decides what happens: it echoes,
 * stays silent, stops halfway, redirects or refuses. An echo holds the address, content type and
 * body as they arrived, so the tests compare what truly travelled. The first group covers
 * `postForm`, `post` and the check of addresses; the second covers `setData`, which builds on
 * `post` and turns its failures into error numbers.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest'
import { encodePairs, isSafeAddress, NoConnection, post, postForm } from './http'
import { NO_ANSWER, ServerAccessObject } from './serverAccess'

let server: Server
let base: string
/** A reply that has begun. */
let halting: ServerResponse

const bodyOf = async (request: IncomingMessage) => {
  let body = ''
  for await (const piece of request) body += piece
  return body
}

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const { pathname } = new URL(request.url!, 'http://localhost')
    if (pathname === '/silent') return
    // The reply stays open after its first part: a test writes the rest through `halting`, or lets
    // it fall silent.
    if (pathname === '/halting') return void (halting = response).write('first')
    if (pathname === '/moved') return void response.writeHead(307, { Location: '/echo' }).end()
    response.statusCode = pathname === '/broken' ? 500 : 200
    response.end(JSON.stringify([request.url, request.headers['content-type'], await bodyOf(request)]))
  })
  // Port 0 has the system choose a free port, so its number can be read only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterEach(() => vi.useRealTimers())
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

describe('a request to the web service', () => {
  it('sends fields that no value can add to', async () => {
    const fields: [string, string][] = [['pw', 'a&id=2 +%ü'], ['table', 'cfg']]
    const { text } = await postForm(`${base}/echo`, fields)
    const [, type, body] = JSON.parse(text) as string[]
    expect(type).toBe('application/x-www-form-urlencoded')
    expect([...new URLSearchParams(body)]).toEqual(fields)
  })
  it('carries a file in a form', async () => {
    const form = new FormData()
    form.append('file', new Blob(['shelf'], { type: 'image/jpeg' }), '12_rep.jpg')
    // Without a content type given here, `fetch` writes the header itself, with the boundary that
    // it has put between the parts.
    const { text } = await post(`${base}/echo`, form, undefined)
    const [, type, body] = JSON.parse(text) as string[]
    expect(type).toMatch(/^multipart\/form-data; boundary=/)
    expect(body).toMatch(/name="file"; filename="12_rep.jpg"\r\nContent-Type: image\/jpeg\r\n\r\nshelf\r\n/)
  })
  it('may take any time while more of its reply comes, and ends once it falls silent', async () => {
    // Only these two are faked: the traffic with the server goes on in real time while the clock
    // jumps.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    let arrived = (): void => {}
    const nextPart = () => new Promise<void>((resolve) => (arrived = resolve))
    const ask = (path: string) => postForm(base + path, [], { timeout: 60_000, onProgress: () => arrived() })

    let part = nextPart()
    const long = ask('/halting')
    await part
    // Three gaps of 50 seconds make 150, far more than the timeout of 60, but no single gap
    // reaches it. `part` is renewed before each write, since `arrived` resolves only the latest
    // promise.
    for (let count = 0; count < 3; count++) {
      await vi.advanceTimersByTimeAsync(50_000)
      part = nextPart()
      halting.write(', more')
      await part
    }
    halting.end()
    expect((await long).text).toBe('first, more, more, more')

    part = nextPart()
    // Both expectations are attached before the clock moves, so neither rejection goes unhandled.
    // Awaiting `part` ensures that this reply has begun: otherwise its request could count as
    // unanswered too, which is no `NoConnection`.
    const brokenOff = expect(ask('/halting')).rejects.toBeInstanceOf(NoConnection)
    const unanswered = expect(ask('/silent')).rejects.toMatchObject({ status: 0, timedOut: true })
    await part
    await vi.advanceTimersByTimeAsync(60_000)
    await Promise.all([brokenOff, unanswered])
  })
  it('tells a refusal, a redirect, a missing network and a call that was ended apart from an answer', async () => {
    await expect(postForm(`${base}/broken`, '')).rejects.toMatchObject({ status: 500, timedOut: false })
    // The redirect isn't followed, so the status is 0 rather than 307, and `pw` doesn't reach
    // `/echo`.
    await expect(postForm(`${base}/moved`, 'pw=1')).rejects.toMatchObject({ status: 0 })
    await expect(postForm('http://127.0.0.1:1/', '')).rejects.toMatchObject({ status: 0, timedOut: false })
    const call = new AbortController()
    const answer = postForm(`${base}/silent`, '', { signal: call.signal, timeout: 5000 })
    // The caller's signal is looked at before the silence, so this doesn't count as a time-out.
    call.abort()
    await expect(answer).rejects.toMatchObject({ status: 0, timedOut: false })
  })
  it.each([
    ['https://service.example/zorws/', true],
    ['http://localhost:4700/zorws/', true],
    ['http://127.0.0.1/', true],
    ['http://[::1]:80/', true],
    ['http://service.example/', false],
    ['http://localhost.example/', false],
    ['http://127.0.0.1.example/', false],
    ['ftp://localhost/', false],
    ['zorws/', false],
  ])('goes to %s: %s', (address, allowed) => expect(isSafeAddress(address)).toBe(allowed))
})

describe('the caller of the uploads', () => {
  it('puts parameters into the address and the record into the body', async () => {
    const { data } = await new ServerAccessObject(`${base}/echo`, 20).setData(encodePairs([['table', 'order'], ['data', '1|2']]), '<a/>')
    expect(JSON.parse(data)).toEqual(['/echo?table=order&data=1%7C2', 'text/xml', '<a/>'])
  })
  it('answers -100 when nothing came in time, and otherwise what went wrong', async () => {
    // The time-out is given in seconds: 0.05 is 50 milliseconds of real waiting.
    expect(await new ServerAccessObject(`${base}/silent`, 0.05).setData('')).toMatchObject({ data: '', errorNumber: NO_ANSWER })
    expect(await new ServerAccessObject(`${base}/broken`, 20).setData('')).toMatchObject({ data: '', errorNumber: 500 })
  })
})
