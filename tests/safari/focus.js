/**
 * In Safari a tapped button gets no focus, and the field that had it loses it. This makes another browser do so, too,
 * in each page before the page's own scripts.
 */
const FOCUSABLE = 'button, a[href], summary, input, textarea, select, [contenteditable], [tabindex]'
const BUTTONS = 'button, a, summary, :is([type=checkbox], [type=radio], [type=button], [type=submit], [type=file])'
addEventListener('mousedown', (event) => {
  const tapped = event.target.closest(FOCUSABLE)
  if (event.defaultPrevented || !tapped?.matches(BUTTONS) || tapped.hasAttribute('tabindex')) return
  event.preventDefault()
  const around = tapped.parentElement.closest('[tabindex]')
  if (around) around.focus({ preventScroll: true })
  else document.activeElement?.blur()
})
