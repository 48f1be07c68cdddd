/**
 * Tells the styles which part of the page the keyboard on the screen leaves: whatever is open fits itself into it.
 * Safari lays the keyboard over the page and shifts what the user sees; other browsers make the page itself lower.
 */
export function followKeyboard(): void {
  const seen = window.visualViewport
  if (!seen) return
  const { documentElement: page } = document
  function follow(): void {
    // Whoever has zoomed in moves about by themselves.
    if (seen!.scale > 1.01) return
    const hidden = Math.max(page.clientHeight - seen!.height, 0)
    // Some Safaris stay shifted when the keyboard has gone.
    const above = Math.min(Math.max(seen!.offsetTop, 0), hidden)
    page.style.setProperty('--above', `${above}px`)
    page.style.setProperty('--below', `${hidden - above}px`)
  }
  seen.addEventListener('scroll', follow)
  seen.addEventListener('resize', () => {
    follow()
    const typedInto = document.activeElement
    if (typedInto?.closest('dialog')) typedInto.scrollIntoView({ block: 'nearest' })
  })
}
