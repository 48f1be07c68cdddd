import { firstOf } from './firstOf'
import { listenFor } from './silence'

/** A request that brought no usable reply. Its message never holds the address: addresses carry the password. */
export class HttpFailure extends Error {
  /** `status` is the reply's, or 0 when none came: no connection, too late, or called off. */
  constructor(message: string, readonly status = 0, readonly timedOut = false) {
    super(message)
  }
}

/** The office is out of reach, or the line broke off before all was here. */
export class NoConnection extends HttpFailure {}

export interface HttpReply {
  text: string
}

export interface HttpOptions {
  /** In milliseconds: so long may nothing be heard. A long reply takes its time, as long as more of it comes. */
  timeout?: number
  /** The same once a reply has begun: then it is mostly the line that is silent. As long as `timeout` unless given. */
  longestGap?: number
  signal?: AbortSignal
  /** Called with every part that arrives; `total` is 0 when the server doesn't say it. */
  onProgress?: (bytes: number, total: number) => void
}

export type Fields = [string, string | number][]

/** name=value&… with every value encoded once, so that none can add or change a pair. */
export const encodePairs = (fields: Fields): string =>
  fields.map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`).join('&')

export const isLoopback = (host: string) => /^(localhost|.+\.localhost|127(\.\d+){3}|\[::1\])$/.test(host)

/** Passwords travel with every request: encrypted, or not out of this device. */
export function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' || (protocol === 'http:' && isLoopback(hostname))
}

const UNSAFE = 'The web service has no safe address: it must begin with https'
const CALLED_OFF = 'The request was called off'

/** The reply, which tells of every part that arrives. */
function heardBy(reply: Response, hear: NonNullable<HttpOptions['onProgress']>): Response {
  // The stated length of a reply that is packed for its journey is not that of its contents.
  const total = reply.headers.has('Content-Encoding') ? 0 : Number(reply.headers.get('Content-Length'))
  let bytes = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, out) {
      hear((bytes += part.byteLength), total)
      out.enqueue(part)
    },
  })
  return new Response(reply.body?.pipeThrough(counter), { headers: reply.headers })
}

/** Asks, and reads what comes. A reply other than success rejects as well. */
export async function fetchAs<T>(
  url: string,
  init: RequestInit,
  { timeout, longestGap, signal, onProgress }: HttpOptions,
  read: (reply: Response) => Promise<T>,
): Promise<T> {
  if (!isSafeAddress(url)) throw new HttpFailure(UNSAFE)
  const silence = listenFor(timeout, longestGap)
  let hasBegun = false
  try {
    const reply = await fetch(url, {
      ...init,
      signal: firstOf(silence.signal, signal),
      cache: 'no-store',
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
    })
    if (!reply.ok) throw new HttpFailure(`The web service answered ${reply.status}`, reply.status)
    return await read(heardBy(reply, (bytes, total) => {
      hasBegun = true
      silence.heard()
      onProgress?.(bytes, total)
    }))
  } catch (failure) {
    if (failure instanceof HttpFailure) throw failure
    if (signal?.aborted) throw new HttpFailure(CALLED_OFF)
    const { aborted: isSilent } = silence.signal
    // An office that has begun to answer is there: then it is the line that is silent.
    if (isSilent && !hasBegun) throw new HttpFailure('No reply in time', 0, true)
    throw new NoConnection('No connection', 0, isSilent)
  } finally {
    silence.end()
  }
}

const request = async (url: string, init: RequestInit, options: HttpOptions): Promise<HttpReply> =>
  // Followed, a redirect could carry the password to an address that isn't encrypted.
  fetchAs(url, { ...init, redirect: 'error' }, options, async (reply) => ({ text: await reply.text() }))

/** Asks for what an address alone names. */
export const get = (url: string, options: HttpOptions = {}): Promise<HttpReply> =>
  request(url, { method: 'GET' }, options)

export const post = (
  url: string,
  body: string | FormData | undefined,
  /** A form with files names its own. */
  contentType: string | undefined,
  options: HttpOptions = {},
): Promise<HttpReply> =>
  request(url, { method: 'POST', body, headers: contentType ? { 'Content-Type': contentType } : {} }, options)

/** `fields` as text are pairs that are encoded already. */
export const postForm = (url: string, fields: Fields | string, options?: HttpOptions): Promise<HttpReply> =>
  post(url, typeof fields === 'string' ? fields : encodePairs(fields), 'application/x-www-form-urlencoded', options)

export interface SendOptions {
  signal?: AbortSignal
  /** Called with every part that has left. */
  onProgress?: () => void
}

/**
 * Sends a form with files, and gives back the reply's text. A large one takes its time on a slow line, so the caller
 * hears that it is under way: `fetch` can't tell.
 */
export async function sendForm(url: string, form: FormData, { signal, onProgress }: SendOptions = {}): Promise<string> {
  if (!globalThis.XMLHttpRequest) return (await post(url, form, undefined, { signal })).text
  if (!isSafeAddress(url)) throw new HttpFailure(UNSAFE)
  if (signal?.aborted) throw new HttpFailure(CALLED_OFF)
  const request = new XMLHttpRequest()
  await new Promise<void>((resolve, reject) => {
    request.upload.onprogress = () => onProgress?.()
    request.onload = () => {
      const { status, responseURL } = request
      // Led elsewhere, the file has got lost on the way.
      const isTaken = status >= 200 && status <= 299 && responseURL === new URL(url).href
      if (isTaken) resolve()
      else reject(new HttpFailure(`The web service answered ${status}`, status))
    }
    request.onerror = () => reject(new NoConnection('No connection'))
    request.onabort = () => reject(new HttpFailure(CALLED_OFF))
    signal?.addEventListener('abort', () => request.abort(), { once: true })
    request.open('POST', url)
    request.send(form)
  })
  return request.responseText
}
