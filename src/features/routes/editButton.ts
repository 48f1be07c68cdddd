import { createEffect, on } from 'solid-js'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import type { Card } from '../../ui'
import { mayEditRoutes } from './routeManager'

interface EditButton {
  text: string
  isOn: boolean
  press: () => unknown
}

/** The toolbar's button by which a card starts and ends its edit mode. `button` reads the mode from a store. */
export function editButton(card: () => Card, button: () => EditButton) {
  function show({ text, isOn, press }: EditButton = button()): void {
    if (mayEditRoutes()) main().showSecondButton(text, press, isOn ? Lang.trans('ON') : '')
  }
  return {
    show: (): void => show(),
    /** Within the card's view: the button follows the mode while the card is on show. */
    follow: (): void => createEffect(on(button, (changed) => { if (main().ui.currentCard === card()) show(changed) })),
  }
}
