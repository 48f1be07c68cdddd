/** So close to the edge of the screen's body, a dragged row scrolls it. */
const EDGE = 70
const FASTEST = 14

const between = (least: number, value: number, most: number): number => Math.max(least, Math.min(value, most))

/** How far the list scrolls by itself while the finger rests near an edge. */
function scrollStep(y: number, { top, bottom }: DOMRect): number {
  const beyond = y < top + EDGE ? y - top - EDGE : y > bottom - EDGE ? y - bottom + EDGE : 0
  return between(-1, beyond / EDGE, 1) * FASTEST
}

/** The place that a row takes once its middle has reached the middles of others. */
export function placeFor(middles: number[], from: number, moved: number): number {
  const middle = middles[from] + moved
  return moved < 0
    ? middles.findIndex((other) => other >= middle)
    : middles.findLastIndex((other) => other <= middle)
}

/** Drags the list row whose handle was pressed; the others make room. `drop` learns its new place. */
export function dragRow(event: PointerEvent, drop: (to: number) => void): void {
  const handle = event.currentTarget as HTMLElement
  const row = handle.closest('li')!
  const rows = [...row.parentElement!.children] as HTMLElement[]
  const body = row.closest('.body')!
  const from = rows.indexOf(row)
  const middles = rows.map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight / 2)
  const start = event.clientY + body.scrollTop
  let y = event.clientY
  let to = from
  let frame = 0

  function draw(): void {
    body.scrollTop += scrollStep(y, body.getBoundingClientRect())
    const moved = between(middles[0] - middles[from], y + body.scrollTop - start, middles.at(-1)! - middles[from])
    to = placeFor(middles, from, moved)
    rows.forEach((other, index) => {
      const makesRoom = index > from && index <= to ? -1 : index < from && index >= to ? 1 : 0
      other.style.translate = other === row ? `0 ${moved}px` : makesRoom ? `0 ${makesRoom * row.offsetHeight}px` : ''
    })
    frame = requestAnimationFrame(draw)
  }

  function end({ type }: PointerEvent): void {
    cancelAnimationFrame(frame)
    events.abort()
    row.classList.remove('dragged')
    for (const other of rows) other.style.translate = ''
    if (type === 'pointerup' && to !== from) drop(to)
  }

  const events = new AbortController()
  const { signal } = events
  event.preventDefault()
  handle.setPointerCapture(event.pointerId)
  handle.addEventListener('pointermove', ({ clientY }) => { y = clientY }, { signal })
  handle.addEventListener('pointerup', end, { signal })
  handle.addEventListener('pointercancel', end, { signal })
  row.classList.add('dragged')
  draw()
}
