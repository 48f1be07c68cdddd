/** A finger that taps twice doesn't look in between. */
const INTERVAL = 400
/** How far, in pixels, the second tap lies from the first one at most. */
const REACH = 40

/** What changes as a whole within a screen, such as one question after the other, says so itself. */
const layerOf = (target: EventTarget | null): Element | null =>
  (target as Element | null)?.closest?.('dialog, [popover], .card, [data-layer]') ?? null

/**
 * A double tap is one tap. Its second half falls on whatever has come up or away under the finger
 * meanwhile: on the "Yes" of a question that nobody has read, or on the button behind a message. Quick taps
 * on one and the same screen all count.
 */
export function dropEchoes(): void {
  let last = { time: -INTERVAL, x: 0, y: 0, layer: null as Element | null }
  let isEcho = false
  let isTouch = false
  document.addEventListener('pointerdown', ({ pointerType, timeStamp: time, clientX: x, clientY: y, target }) => {
    const layer = layerOf(target)
    isTouch = pointerType === 'touch'
    isEcho = layer !== last.layer && time - last.time < INTERVAL && Math.hypot(x - last.x, y - last.y) < REACH
    // However often somebody taps, all of it is meant for what was there first.
    last = { time, x, y, layer: isEcho ? last.layer : layer }
  }, true)
  document.addEventListener('click', (event) => {
    // Browsers count the clicks of a mouse themselves. Those of a key have no number.
    if (!isEcho || event.detail < (isTouch ? 1 : 2)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }, true)
}
