/** A request that brought no usable reply. Its message never holds the address: addresses carry the password. */
export class HttpFailure extends Error {
  /** `status` is the reply's, or 0 when none came: no connection, too late, or called off. */
  constructor(message: string, readonly status = 0, readonly timedOut = false) {
    super(message)
  }
}

export interface HttpReply {
  status: number
  text: string
}

export interface HttpOptions {
  /** In milliseconds, for the whole reply. */
  timeout?: number
  signal?: AbortSignal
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

/** A reply other than success rejects as well. */
async function request(url: string, init: RequestInit, { timeout, signal }: HttpOptions): Promise<HttpReply> {
  if (!isSafeAddress(url)) throw new HttpFailure(UNSAFE)
  const clock = timeout === undefined ? undefined : AbortSignal.timeout(timeout)
  const ends = [clock, signal].filter((end) => end !== undefined)
  let reply: HttpReply
  try {
    const response = await fetch(url, {
      ...init,
      signal: ends.length ? AbortSignal.any(ends) : undefined,
      cache: 'no-store',
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
      // Followed, it could carry the password to an address that isn't encrypted.
      redirect: 'error',
    })
    reply = { status: response.status, text: await response.text() }
  } catch {
    if (signal?.aborted) throw new HttpFailure('The request was called off')
    throw clock?.aborted ? new HttpFailure('No reply in time', 0, true) : new HttpFailure('No connection')
  }
  if (reply.status < 200 || reply.status > 299) {
    throw new HttpFailure(`The web service answered ${reply.status}`, reply.status)
  }
  return reply
}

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
    request.onerror = () => reject(new HttpFailure('No connection'))
    request.onabort = () => reject(new HttpFailure('The request was called off'))
    signal?.addEventListener('abort', () => request.abort(), { once: true })
    request.open('POST', url)
    request.send(form)
  })
  return request.responseText
}
