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

/** In pixels. */
const THUMB = { radiusX: 10, radiusY: 12 }

const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', time: number, ...places: Place[]): Promise<unknown> => {
  const touchPoints = places.map((place) => ({ ...onScreen(place), ...THUMB }))
  return cdp().send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: time / 1000 })
}

/** A finger on the glass, as the browser itself feels it. It keeps its own time, however busy the machine. */
export const finger = {
  comesDown: (on: Element | Place, time = Date.now()): Promise<unknown> =>
    touch('touchStart', time, on instanceof Element ? middleOf(on) : on),
  moves: (to: Place, time = Date.now()): Promise<unknown> => touch('touchMove', time, to),
  lifts: (time = Date.now()): Promise<unknown> => touch('touchEnd', time),
  async taps(on: Element | Place, time = Date.now()): Promise<void> {
    await finger.comesDown(on, time)
    await finger.lifts(time + 30)
  },
}
