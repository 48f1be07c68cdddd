/** What has been scrolled on the cards, and how far. */
const places = new Map<Element, number>()

export const noteScrolled = {
  handleEvent: ({ target }: Event): void => {
    if (target instanceof Element) places.set(target, target.scrollTop)
  },
  capture: true,
  passive: true,
}

/** Safari forgets how far a hidden element was scrolled when its layout asks how wide it is. */
export function scrollAsLeft(id: string): void {
  for (const [element, top] of places) {
    if (!element.isConnected) places.delete(element)
    else if (element.closest('.card')?.id === id) element.scrollTop = top
  }
}
