import { keyPad, running } from '../ui'

/** What lies over the screen goes first. True when the press has done its work. */
function closePopUp(): boolean {
  if (running()) return true
  if (keyPad.isShown()) {
    keyPad.hide()
    return true
  }
  const popUp = [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.querySelector(':popover-open')
  popUp?.dispatchEvent(new Event('cancel', { cancelable: true }))
  return !!popUp
}

/**
 * Leads the back button of the browser and the phone to the shell. A step back in the history can't be refused, so the
 * history always holds one more than the shell needs. Each is added while the user acts: browsers skip the others.
 * Returns what a screen does when it opens.
 */
export function answerBackButton(goBack: () => unknown): () => void {
  let place = Number(history.state) || 0
  const addStep = (): void => history.pushState(++place, '')
  if (!place) {
    history.replaceState(0, '')
    addStep()
  }
  window.addEventListener('popstate', ({ state }) => {
    const isBack = Number(state) < place
    place = Number(state)
    if (!place) addStep()
    if (isBack && !closePopUp()) goBack()
  })
  return addStep
}
