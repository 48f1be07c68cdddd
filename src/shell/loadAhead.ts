import { createRoot } from 'solid-js'
import { isYUT } from '../framework/environment'
import { pause } from '../framework/pause'
import { load } from '../framework/zorRovo'
import { running, type Card } from '../ui'
import { main } from './main'
import type { ScreenName } from './menuItems'
import { mayOpen } from './rights'

/** What most taps of a day open. `vite.config.ts` makes one file of them. */
const usual = (): ScreenName[] => [
  'Customers', 'Order', 'OrderEditList', 'Products', 'CustomerDetail', 'ProductDetail', 'OrderItemXref',
  ...(isYUT ? ['PickingList'] as const : []),
]

/** Room for a tap. It is short, since a finger is at its first button after a third of a second. */
const PAUSE = 20

/**
 * Builds what a screen shows, and throws it away: whatever a browser does for the first time takes it several times as
 * long. Nothing of it is kept, since the next synchronisation may change what screens show.
 */
function tryOut(screen: Card): void {
  if (main().cards().includes(screen)) return
  createRoot((forget) => {
    try {
      screen.view()
    } catch {
      // Whoever opens it hears what is wrong.
    } finally {
      forget()
    }
  })
}

/**
 * Gets the usual screens ready while their user still looks at the menu, so that no tap waits for it. Meanwhile the
 * database reads their lists, one after the other: a tap's own question waits for one at most.
 */
export async function loadAhead(): Promise<void> {
  let reading: Promise<unknown> = Promise.resolve()
  const screens: Card[] = []
  for (const name of usual().filter(mayOpen)) {
    await pause(PAUSE)
    const screen: Card = await load(name, 'quietly')
    screens.push(screen)
    reading = reading.then(() => screen.readAhead?.()).catch(() => {})
  }
  for (const screen of screens) {
    // Whoever waits for an answer has opened a screen meanwhile, which comes first.
    do await pause(PAUSE); while (running())
    tryOut(screen)
  }
  await reading
}
