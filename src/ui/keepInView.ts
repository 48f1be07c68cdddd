import { scrollerOf } from './keypadRoom'

let leave = (): void => {}

/**
 * Shows a row in the middle of its list; one that is wholly in sight stays where it is, under the eye and the finger.
 * It is kept in sight while a keypad opens or rows take their height, until the user touches the list.
 */
export function keepInView(element: Element | null | undefined): void {
  leave()
  // Safari doesn't scroll to what is inside a row that it hasn't drawn yet.
  const row = element?.closest('li') ?? element
  const list = row && scrollerOf(row)
  if (!list) return

  const place = (): number => row.getBoundingClientRect().top
  const sizes = new ResizeObserver(scroll)
  const touches = new AbortController()
  function scroll(): void {
    if (!row!.isConnected) return leave()
    const before = place()
    // The browser knows what the keypad covers.
    row!.scrollIntoView({ block: 'nearest' })
    if (place() !== before) row!.scrollIntoView({ block: 'center' })
  }
  leave = () => {
    sizes.disconnect()
    touches.abort()
  }
  scroll()
  for (const grows of [list, row.parentElement!]) sizes.observe(grows)
  for (const own of ['pointerdown', 'wheel']) {
    list.addEventListener(own, () => leave(), { signal: touches.signal, passive: true })
  }
}
