/** Within these; of what lies around them the shell takes care, and the browser. */
const LAYERS = 'dialog, .card'

/** From its parent on. */
function placesAround(control: Element): HTMLElement[] {
  const place = control.parentElement
  return place && !place.matches(LAYERS) ? [place, ...placesAround(place)] : []
}

/** Until it is left again: no tap nor key is meant for it. */
function focusPlace(place: HTMLElement): void {
  place.tabIndex = -1
  place.addEventListener('blur', () => place.removeAttribute('tabindex'), { once: true })
  place.focus({ preventScroll: true })
}

/**
 * Keys and screen readers go on from what has the focus, and a button may go with its own press, or take no more of
 * them. Then the focus stays around it, and in a list on the row that has come there: never on another button, which a
 * key that is held would press as well.
 */
export const keepsFocus = (control: HTMLElement, action: () => unknown) => async (): Promise<void> => {
  const places = document.activeElement === control ? placesAround(control) : []
  const { left, top } = control.getBoundingClientRect()
  try {
    await action()
  } finally {
    if (places.length) requestAnimationFrame(() => {
      const { activeElement } = document
      const isLost = activeElement === document.body || (activeElement === control && control.matches(':disabled'))
      const around = isLost && places.find((place) => place.checkVisibility())
      if (!around) return
      const row = document.elementFromPoint(left, top)?.closest('li')
      focusPlace(row && around.contains(row) ? row : around)
    })
  }
}
