import { vi } from 'vitest'
import { createDatabase } from '../database/createDatabase'
import { lastSyncKeys, NEVER } from '../database/lastSync'
import { clearSettings, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { setEdition } from '../framework/environment'
import { useMemoryDatabase } from './memoryDatabase'
import type { ResultSet } from '../sync/protocol'

export type Request = Record<string, string>
type Answer = string | Response | Error

/** The web service's side in tests: each request goes to `answer`, which sees its fields and its address. */
export function useOffice(answer: (fields: Request, url: string, body: string) => Answer | Promise<Answer>): Request[] {
  const requests: Request[] = []
  vi.stubGlobal('fetch', async (url: string, { body = '', signal }: RequestInit = {}) => {
    // A record travels in the address.
    const fields = Object.fromEntries(new URLSearchParams((body as string) || new URL(url).search))
    requests.push(fields)
    // Asked first: an answer that throws would leave the other promise to reject unheard.
    const answered = answer(fields, url, body as string)
    const calledOff = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
    const given = await Promise.race([answered, calledOff])
    if (given instanceof Error) throw given
    const reply = given instanceof Response ? given : new Response(given)
    // Called off, also a reply that has begun comes no further.
    return new Response(reply.body?.pipeThrough(new TransformStream(), { signal: signal ?? undefined }), reply)
  })
  return requests
}

export const silence = new Promise<never>(() => {})

export const document = (table: string, Result: object[], more: Partial<ResultSet> = {}): string =>
  JSON.stringify({ ResultSet: { table, serverTime: '2024-05-01T08:00:00+02:00', Result, ...more } })

/** A device that is set up and has never been synchronised, or was complete at `lastSync`. */
export async function useDevice(lastSync = NEVER, edition = 1): Promise<void> {
  setEdition(edition)
  await useMemoryDatabase()
  clearSettings()
  await createDatabase()
  for (const key of lastSyncKeys) await SaveSetting(key, lastSync)
  Object.assign(session, {
    webservice: 'https://office.example/ws/', loginData: '&db=Sample&id=demo&pw=1234', password: '1234',
    syncFlag: lastSync === NEVER ? -1 : 1,
  })
}
