/*
 * Keeps a zoom factor from 1 to 6 and hands it to the styles as `--zoom`. Pinch, double tap and
 * wheel all go through one function, which also scrolls so that the point under the gesture stays
 * put.
 */
import { createSignal, type JSX, type ParentProps } from 'solid-js'

const MOST = 6
const DOUBLE_TAP = 2.5

interface Place {
  clientX: number
  clientY: number
}

const middle = ([a, b]: Place[]): Place => ({
  clientX: (a.clientX + b.clientX) / 2,
  clientY: (a.clientY + b.clientY) / 2,
})
const distance = ([a, b]: Place[]): number => Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)

/**
 * What it holds grows with two fingers, a double tap, or Ctrl and the wheel. The browser scrolls what no longer fits.
 */
export function ZoomArea(props: ParentProps<{ class: string }>): JSX.Element {
  const [zoom, setZoom] = createSignal(1)
  let area!: HTMLDivElement
  let pinch = { zoom: 1, distance: 1 }

  /** What lies under the finger stays there. */
  function zoomTo(wanted: number, { clientX, clientY }: Place): void {
    const next = Math.min(Math.max(wanted, 1), MOST)
    const growth = next / zoom()
    const { left, top } = area.getBoundingClientRect()
    const [x, y] = [clientX - left, clientY - top]
    // With x = 100, scrollLeft = 50 and zoom going from 1 to 2, the point at 150 moves to 300, so
    // scrolling to 200 shows it at 100 again.
    const place = { left: (area.scrollLeft + x) * growth - x, top: (area.scrollTop + y) * growth - y }
    // Has to come before the scrolling, which the browser limits to the size that the content has
    // by then.
    setZoom(next)
    area.scrollTo(place)
  }

  return (
    <div
      ref={area}
      class={`zoomArea ${props.class}`}
      style={{ '--zoom': zoom() }}
      onTouchStart={({ touches }) => {
        // Moves are measured from this start, not from each other: zoom 2 with fingers going from
        // 100 to 150 apart gives 3.
        if (touches.length === 2) pinch = { zoom: zoom(), distance: distance([...touches]) }
      }}
      onTouchMove={(event) => {
        if (event.touches.length !== 2) return
        event.preventDefault()
        const fingers = [...event.touches]
        zoomTo((pinch.zoom * distance(fingers)) / pinch.distance, middle(fingers))
      }}
      onDblClick={(event) => zoomTo(zoom() > 1 ? 1 : DOUBLE_TAP, event)}
      onWheel={(event) => {
        if (!event.ctrlKey) return
        event.preventDefault()
        zoomTo(zoom() * Math.exp(-event.deltaY / 200), event)
      }}
    >
      {props.children}
    </div>
  )
}
