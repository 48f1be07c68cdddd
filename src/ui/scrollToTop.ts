/** With the next frame: at once, the browser would have to lay out a screen that is still being filled. */
export function scrollToTop(body: Element): void {
  const scroll = (): void => { body.scrollTop = 0 }
  requestAnimationFrame(scroll)
  // Without frames there is nobody, either, who waits for it.
  if (document.hidden) scroll()
}
