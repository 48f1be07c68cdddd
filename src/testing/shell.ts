/*
 * Stands in for the app's main object: it remembers the current card, a stack of ways back and the
 * action of the third button, and does nothing for what is only drawn. Each call of useShell puts
 * a new one on ZORRovo, with no way back and no button action yet.
 */
import { ZORRovo } from '../framework/zorRovo'
import type { Card } from '../ui'

/** The shell's side in tests: the card on show and the way back. */
export function useShell(): { shown: () => string | undefined; back: () => void; third: () => unknown } {
  const steps: (() => unknown)[] = []
  const buttons = { third: (): unknown => undefined }
  const ui = {
    currentCard: undefined as Card | undefined,
    navigationBar: { setTitle: () => {} },
    onUiBack: () => void steps.pop()?.(),
  }
  const Main = {
    ui,
    switchCards(card?: Card) {
      const last = ui.currentCard
      // Set before the hooks run, so that onHide and onShow already find the new card. Showing the
      // same card again calls only onShow.
      ui.currentCard = card
      if (last !== card) last?.onHide?.()
      void card?.onShow?.()
    },
    clearBackButton: () => { steps.length = 0 },
    showBackButton: (_: string, action: () => unknown) => steps.push(action),
    getTitle: () => '',
    goBackTo(card: Card) {
      while (ui.currentCard !== card && steps.length) ui.onUiBack()
    },
    whose: () => ui.currentCard?.record?.whose?.() ?? 0,
    hasOpener: () => steps.length > 0,
    hideButtons: () => {},
    showSecondButton: () => {},
    showFourthButton: () => {},
    showThirdButton: (_: string, action: () => unknown) => { buttons.third = action },
  }
  Object.assign(ZORRovo, { Main })
  return { shown: () => ui.currentCard?.id, back: ui.onUiBack, third: () => buttons.third() }
}

export const fakeCard = (id: string, more: object = {}): Card => ({ id, view: () => null, ...more })
