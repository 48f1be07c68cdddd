/**
 * The channel to a native container around the page: messages go out one at a time once the container says that it is
 * ready. What the app needs of the device itself goes through src/device and doesn't wait for a container.
 */
const KEPT = 100

/** The latest messages that no container has fetched yet. */
export const messages: string[] = []
let deliver: ((message: string) => void) | undefined
let delivering = false

export function makeCall(command: string, payload: string): void {
  if (!command) return
  messages.push(`cmd=${command}&msg=${payload ? encodeURIComponent(payload) : "''"}`)
  // Outside a container nobody ever fetches them.
  if (messages.length > KEPT) messages.shift()
  if (deliver && !delivering) sendNextMessage()
}

/** The container is ready; `to` hands it one message. */
export function okToSend(to: (message: string) => void = (message) => location.assign(`call?${message}`)): void {
  deliver = to
  if (messages.length && !delivering) sendNextMessage()
}

/** Without one the browser does what it can. */
export const hasContainer = (): boolean => !!deliver

/** The container has taken the last message and is free for another. */
export function sendNextMessage(): void {
  const message = deliver && messages.shift()
  delivering = message !== undefined
  if (message !== undefined) deliver?.(message)
}

const SECRETS = /\b(pw|password)(["']?\s*[=:]\s*["']?)[^&\s"',;}]+/gi
const withoutSecrets = (text: string) => text.replace(SECRETS, '$1$2…')

/** Passwords are left out: a log is read by others. */
export const debug = (text: string): void => {
  if (text) makeCall('logMessage', withoutSecrets(text))
}

export function logError(failure: unknown): void {
  if (!failure) return
  const text = failure instanceof Error ? (failure.stack ?? failure.message) : String(failure)
  console.error(withoutSecrets(text))
}
