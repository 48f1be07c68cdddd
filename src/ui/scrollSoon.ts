/** With the next frame: at once, the browser would have to lay out a screen that is still being filled. */
export function scrollSoon(body: Element, top = 0): void {
  const scroll = (): void => { body.scrollTop = top }
  requestAnimationFrame(scroll)
  // Without frames there is nobody, either, who waits for it.
  if (document.hidden) scroll()
}
