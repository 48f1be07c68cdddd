import { createSignal, onCleanup, onMount, type Accessor } from 'solid-js'

/** A screen's length around it, also within what scrolls by itself where the browser can do that. */
const AROUND = { rootMargin: '100%', scrollMargin: '100%' }

/** True while an element is on the screen, or about to be. */
export function nearScreen(element: () => HTMLElement): Accessor<boolean> {
  const [isNear, setNear] = createSignal(false)
  onMount(() => {
    const watch = new IntersectionObserver((seen) => setNear(seen.at(-1)!.isIntersecting), AROUND)
    watch.observe(element())
    onCleanup(() => watch.disconnect())
  })
  return isNear
}
