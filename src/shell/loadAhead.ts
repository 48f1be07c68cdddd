import { isYUT } from '../framework/environment'
import { pause } from '../framework/pause'
import { load } from '../framework/zorRovo'
import type { Card } from '../ui'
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
 * Gets the usual screens ready while their user still looks at the menu, so that no tap waits for it. Meanwhile the
 * database reads their lists, one after the other: a tap's own question waits for one at most.
 */
export async function loadAhead(): Promise<void> {
  let reading: Promise<unknown> = Promise.resolve()
  for (const name of usual().filter(mayOpen)) {
    await pause(PAUSE)
    const screen: Card = await load(name, 'quietly')
    // Whoever opens it hears what is wrong.
    reading = reading.then(() => screen.readAhead?.()).catch(() => {})
  }
  await reading
}
