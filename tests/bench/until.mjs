/** From the Enter key to the frame that shows what changed in the list. */
export const untilShown = (page, list, field, text) =>
  page.evaluate(
    ([shown, typedInto, typed]) =>
      new Promise((resolve) => {
        // Without a field, the keys go to the body one by one, as from a scanner. With one, the
        // value is set directly, because made-up key events don't enter any text.
        const target = typedInto ? document.querySelector(typedInto) : document.body
        const send = (key) =>
          target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
        if (typedInto) {
          target.value = typed
          target.dispatchEvent(new Event('input', { bubbles: true }))
        } else for (const key of typed) send(key)
        const begin = performance.now()
        // Watches before Enter is sent, so that even a change made at once is noticed. The first
        // change ends the watching; if the list stays as it is, the promise stays open.
        new MutationObserver((_, observer) => {
          observer.disconnect()
          requestAnimationFrame(() => resolve(performance.now() - begin))
        }).observe(document.querySelector(shown), { childList: true, subtree: true, characterData: true })
        send('Enter')
      }),
    [list, field, text],
  )

/** From the tap to the frame in which the screen stands. */
export const untilThere = (page, tapped, shown) =>
  page.evaluate(
    ([button, screen]) =>
      new Promise((resolve) => {
        const begin = performance.now()
        const isThere = () => document.querySelector(screen)?.checkVisibility()
        // Looks right after the tap and then once a frame, so the screen must not be visible
        // beforehand, or it would count as there immediately.
        const look = () =>
          isThere() ? requestAnimationFrame(() => resolve(performance.now() - begin)) : requestAnimationFrame(look)
        document.querySelector(button).click()
        look()
      }),
    [tapped, shown],
  )
