import { slowLine } from './slowLine.mjs'
import { synchronise } from './useApp.mjs'

const TUNNEL = 6000
/** Well into the customers. */
const ON_THE_WAY = 3000

/** A new device on the road: how soon its first screen stands, and a first synchronisation that survives a tunnel. */
export async function useSlowLine(page, url) {
  const line = await slowLine(url)
  try {
    const start = Date.now()
    await page.goto(line.url)
    await page.getByRole('button', { name: 'Next', exact: true }).waitFor({ timeout: 120_000 })
    const firstScreen = Date.now() - start
    const synchronised = await synchronise(page, async () => {
      await page.waitForTimeout(ON_THE_WAY)
      await line.drop(TUNNEL)
    })
    return { firstScreen, synchronised }
  } finally {
    line.close()
  }
}
