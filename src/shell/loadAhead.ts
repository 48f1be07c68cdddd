import { isYUT } from '../framework/environment'
import { pause } from '../framework/pause'
import { load } from '../framework/zorRovo'
import type { Card } from '../ui'
import { drawAhead } from '../ui/icons'
import type { ScreenName } from './menuItems'
import { mayOpen } from './rights'

/** What most taps of a day open. */
const usual = (): ScreenName[] => [
  'Customers', 'Order', 'OrderEditList', 'Products', 'CustomerDetail', 'ProductDetail', 'OrderItemXref',
  ...(isYUT ? ['PickingList'] as const : []),
]

/** Long enough for whoever already knows where to tap. */
const PAUSE = 200

/** Gets the usual screens ready while their user still looks at the menu, so that no tap waits for it. */
export async function loadAhead(): Promise<void> {
  await pause(PAUSE)
  // A tap comes in between.
  for (const _ of drawAhead()) await pause(0)
  for (const name of usual().filter(mayOpen)) {
    await pause(PAUSE)
    const screen: Card = await load(name, 'quietly')
    await screen.readAhead?.()
  }
}
