import { iZOR } from '../../database/iZOR'

const PATIENCE = 10_000

/**
 * Who hasn't confirmed a message within ten seconds has closed the app, and gets a notice:
 * one, until they confirm again.
 */
export function createReceipts() {
  const awaited = new Map<string, ReturnType<typeof setTimeout>>()
  const keyOf = (userName: string): string => userName.toLowerCase()

  const notify = (userName: string): void => void iZOR.sendNotification(iZOR.getUserName(), userName, '', 'chat', 0)

  /** False when one is awaited already. */
  function expect(userName: string): boolean {
    const key = keyOf(userName)
    if (awaited.has(key)) return false
    awaited.set(key, setTimeout(() => notify(userName), PATIENCE))
    return true
  }

  function end(userName: string): void {
    clearTimeout(awaited.get(keyOf(userName)))
    awaited.delete(keyOf(userName))
  }

  return { expect, end }
}
