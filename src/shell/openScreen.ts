import { load, type Members } from '../framework/zorRovo'
import { createRequests } from '../ui'
import { main } from './main'

/**
 * Opens a screen from the one on show. A second tap, or a user who has gone elsewhere while
 * it was built, opens nothing.
 */
export async function openScreen<N extends keyof Members>(
  name: N,
  open: (screen: Members[N]) => unknown,
): Promise<void> {
  const own = main().ui.currentCard
  const screen = await load(name)
  if (main().ui.currentCard === own) await open(screen)
}

const { ask } = createRequests()

/** Opens a document over the screen on show. Of two taps, also on two rows, one opens its document. */
export async function openDocumentOver(...opening: Parameters<Members['Order']['openOver']>): Promise<void> {
  const own = main().ui.currentCard
  const order = await ask(() => load('Order'))
  if (main().ui.currentCard === own) await order.openOver(...opening)
}
