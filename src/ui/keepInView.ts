import { onCleanup } from 'solid-js'

/**
 * Shows a row in the middle of its list, and keeps it there while a keypad opens or rows take their height, until the
 * user touches the list.
 */
export function createKeepInView(list: () => HTMLElement): (row: HTMLElement) => void {
  let shown: HTMLElement
  const scroll = (): void => shown.scrollIntoView({ block: 'center' })
  const sizes = new ResizeObserver(scroll)
  const leave = (): void => sizes.disconnect()
  onCleanup(leave)
  return (row) => {
    leave()
    shown = row
    scroll()
    for (const grows of [list(), row.parentElement!]) sizes.observe(grows)
    for (const own of ['pointerdown', 'wheel']) list().addEventListener(own, leave, { once: true, passive: true })
  }
}
