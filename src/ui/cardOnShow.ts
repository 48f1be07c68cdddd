import { createContext, createEffect, on, useContext } from 'solid-js'

/** Whether the card that a control stands on is on the screen, as the shell says. What lies over all cards is. */
export const CardOnShow = createContext<() => boolean>(() => true)

/** For what a control has begun and must not go on with once the user has left its card. */
export function whenCardLeaves(end: () => void): void {
  const isOnShow = useContext(CardOnShow)
  createEffect(on(isOnShow, (shown) => { if (!shown) end() }, { defer: true }))
}
