import { load, type Members } from '../framework/zorRovo'
import { main } from './main'

let taps = 0

/**
 * Opens a screen from the one on show. Of two taps, also on two rows, one opens its screen; a user who has gone
 * elsewhere while it was built opens nothing.
 */
export async function openScreen<N extends keyof Members>(
  name: N,
  open: (screen: Members[N]) => unknown,
): Promise<void> {
  const [own, tap] = [main().ui.currentCard, ++taps]
  const screen = await load(name)
  if (tap === taps && main().ui.currentCard === own) await open(screen)
}

/** Opens a document over the screen on show. */
export const openDocumentOver = (...opening: Parameters<Members['Order']['openOver']>): Promise<void> =>
  openScreen('Order', (order) => order.openOver(...opening))
