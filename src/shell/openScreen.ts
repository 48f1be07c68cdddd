import { load, ZORRovo, type Members } from '../framework/zorRovo'

/** Opens a screen from the one on show. A second tap, or a user who has gone elsewhere while it was built, opens nothing. */
export async function openScreen<N extends keyof Members>(name: N, open: (screen: Members[N]) => unknown): Promise<void> {
  const main = ZORRovo.Main!
  const own = main.ui.currentCard
  const screen = await load(name)
  if (main.ui.currentCard === own) await open(screen)
}
