import { keyPad, running } from '../ui'

/** More than anybody goes back before they touch the screen again. */
const STEPS = 10

/** What lies over the screen goes first. True when the press has done its work. */
function closePopUp(): boolean {
  if (running() || keyPad.stepBack()) return true
  const popUp = [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.querySelector(':popover-open')
  popUp?.dispatchEvent(new Event('cancel', { cancelable: true }))
  return !!popUp
}

/**
 * Leads the back button of the browser and the phone to the shell. A step back in the history can't be refused, and a
 * quick second one comes before the app hears of the first. So the history always holds several: beyond its first step
 * the app would be left. Chromium skips those that the page adds before the first touch until there was one, Safari for
 * good: so taps add as many again.
 */
export function answerBackButton(goBack: () => unknown): void {
  let place = Number(history.state) || 0
  const addSteps = (until = STEPS): void => {
    while (place < until) history.pushState(++place, '')
  }
  if (!place) history.replaceState(0, '')
  addSteps()
  window.addEventListener('click', ({ isTrusted }) => { if (isTrusted) addSteps(2 * STEPS) }, { capture: true })
  window.addEventListener('popstate', ({ state }) => {
    const isBack = Number(state) < place
    place = Number(state)
    if (!place) addSteps()
    if (isBack && !closePopUp()) goBack()
  })
}
