const LEAST = 60

/**
 * Attributes that turn a sideways swipe into a step: 1 to the left, -1 to the right. Scrolling stays scrolling, and
 * browsers that go back with a swipe to the right leave this one alone.
 */
export function swipes(turn: (step: 1 | -1) => void) {
  let start = { x: 0, y: 0 }
  return {
    style: { 'touch-action': 'pan-y pinch-zoom' },
    onTouchStart: ({ touches: [{ clientX, clientY }] }: TouchEvent): void => {
      start = { x: clientX, y: clientY }
    },
    onTouchEnd: ({ changedTouches: [{ clientX, clientY }] }: TouchEvent): void => {
      const across = clientX - start.x
      if (Math.abs(across) > Math.max(LEAST, 2 * Math.abs(clientY - start.y))) turn(across < 0 ? 1 : -1)
    },
  }
}
