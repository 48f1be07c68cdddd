const A_LINE = 40

/** How far these keys scroll. */
const steps: Partial<Record<string, (body: HTMLElement) => number>> = {
  ArrowUp: () => -A_LINE,
  ArrowDown: () => A_LINE,
  PageUp: ({ clientHeight }) => A_LINE - clientHeight,
  PageDown: ({ clientHeight }) => clientHeight - A_LINE,
  Home: ({ scrollTop }) => -scrollTop,
  End: ({ scrollHeight }) => scrollHeight,
}

/** These have an answer of their own to the keys, or scroll by themselves. */
const ANSWERS = 'input, select, textarea, [contenteditable], dialog, [popover], .body'

/** Browsers scroll what has the focus; a screen opens with it on the title, and some have nothing else to go to. */
export function scrollByKey(event: KeyboardEvent & { currentTarget: HTMLElement }): void {
  const step = steps[event.key]
  const { target, currentTarget } = event
  if (!step || event.defaultPrevented || (target as Element).closest(ANSWERS)) return
  const body = currentTarget.querySelector<HTMLElement>('.card:not([hidden]) .page > .body')
  if (!body) return
  event.preventDefault()
  body.scrollBy({ top: step(body) })
}
