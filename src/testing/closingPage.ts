import { beforeAll, vi } from 'vitest'
import { runAction } from '../ui'

const turns = async (count: number): Promise<void> => {
  for (let turn = 0; turn < count; turn++) await new Promise((resolve) => { setImmediate(resolve) })
}
const QUIET = 12

/** A page that may close while it waits for the office, which hears it all the same: no answer reaches it any more. */
export function useClosingPage() {
  let [page, waiting] = [0, 0]
  beforeAll(() => {
    const online = globalThis.fetch
    vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
      const mine = page
      waiting++
      try {
        const answer = await online(...request)
        return new Response(await answer.text(), answer)
      } finally {
        if (mine !== page) await new Promise(() => {})
        waiting--
      }
    })
  })

  async function untilQuiet(): Promise<void> {
    do await turns(QUIET)
    while (waiting)
  }

  return {
    /** Tells whether all of it was done: some actions end only with what the user does next. */
    async act(action: () => unknown): Promise<boolean> {
      let isDone = false
      runAction(async () => {
        await action()
        isDone = true
      })
      await untilQuiet()
      return isDone
    },
    /** After so many turns of `action`. */
    async closeDuring(action: () => unknown, count: number): Promise<void> {
      runAction(action)
      await turns(count)
      page++
      waiting = 0
      await untilQuiet()
    },
  }
}
