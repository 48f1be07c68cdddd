import { cdp } from 'vitest/browser'

interface Place {
  x: number
  y: number
}

export function middleOf(element: Element): Place {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

/** Tests stand in a frame of their own, which may be drawn smaller. */
function onScreen({ x, y }: Place): Place {
  const { left, top, width } = window.frameElement!.getBoundingClientRect()
  const scale = width / innerWidth
  return { x: left + x * scale, y: top + y * scale }
}

const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: Place[]): Promise<unknown> =>
  cdp().send('Input.dispatchTouchEvent', { type, touchPoints: places.map(onScreen) })

/** A finger on the glass, as the browser itself feels it. */
export const finger = {
  comesDown: (on: Element | Place): Promise<unknown> => touch('touchStart', on instanceof Element ? middleOf(on) : on),
  moves: (to: Place): Promise<unknown> => touch('touchMove', to),
  lifts: (): Promise<unknown> => touch('touchEnd'),
  async taps(on: Element | Place): Promise<void> {
    await finger.comesDown(on)
    await finger.lifts()
  },
}
