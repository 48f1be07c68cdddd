/** Fields in which a number is typed, and whatever else the keypad types into. */
const NUMBERS = 'input:is([data-number], .typedInto)'

export const topLayer = (): Element | undefined => [...document.querySelectorAll('dialog:modal')].at(-1)

function isCovered(field: Element): boolean {
  const layer = topLayer()
  return !!layer && !layer.contains(field)
}

/**
 * Another app or a message that comes in between ends no number: its screen hears nothing of it, and whoever comes back
 * types on. Enter ends one, and so does a tap elsewhere, even where a button leaves the focus in the field.
 */
export function typeOnAfterwards(signal: AbortSignal): void {
  let left: { field: HTMLInputElement; start: number | null; end: number | null } | undefined
  let isAway = false
  let isEnded = false

  function leave(event: FocusEvent): void {
    const field = event.target
    if (!(field instanceof HTMLInputElement)) return
    if (!isAway || field !== left?.field) {
      // Of a page that is left for another app, the field stays the active one.
      const isBrokenOff = document.activeElement === field || isCovered(field)
      left = undefined
      if (isEnded || !isBrokenOff || !field.matches(NUMBERS)) return
      left = { field, start: field.selectionStart, end: field.selectionEnd }
      isAway = true
    }
    event.stopImmediatePropagation()
  }

  /** The user has gone on elsewhere: now the screen hears that the field was left. */
  function giveUp(): void {
    if (!isAway || !left || isCovered(left.field)) return
    const { field } = left
    isAway = false
    if (!field.isConnected) return
    field.dispatchEvent(new FocusEvent('blur'))
    field.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  }

  /** Safari may tell it twice. */
  function comeBack(event: FocusEvent): void {
    if (!(event.target instanceof Element)) return
    if (event.target !== left?.field) return giveUp()
    isAway = false
    event.stopImmediatePropagation()
    left.field.setSelectionRange(left.start, left.end)
  }

  function endNumber(): void {
    if (isAway) giveUp()
    else isEnded = true
  }

  const options = { capture: true, signal }
  addEventListener('blur', leave, options)
  addEventListener('focusout', leave, options)
  addEventListener('focus', comeBack, options)
  addEventListener('input', () => {
    isEnded = false
    if (!isAway) left = undefined
  }, options)
  addEventListener('focusin', () => { isEnded = false }, options)
  document.addEventListener('keydown', ({ key }) => { if (key === 'Enter') endNumber() }, options)
  document.addEventListener('click', ({ target }) => {
    if (target !== document.activeElement && !(target as Element).closest('.key:not(.keyEnter)')) endNumber()
  }, options)
}
