const SLOWER = 6
/** As long as the quickest finger takes to find its next place. */
const LOOK = 300

/** From the tap to the first frame that shows any change, and to the one in which the screen stands; both painted. */
const untilPainted = async (page, tapped, shown) => {
  await page.waitForTimeout(LOOK)
  return page.evaluate(
    ([button, screen]) =>
      new Promise((resolve) => {
        const begin = performance.now()
        // What a frame shows is worked out after its callbacks, and before anything else that waits for its turn.
        const painted = (tell) =>
          scheduler.postTask(() => tell(performance.now() - begin), { priority: 'user-blocking' })
        const reacted = new Promise((tell) => {
          new MutationObserver((_, observer) => {
            observer.disconnect()
            requestAnimationFrame(() => painted(tell))
          }).observe(document.body, { childList: true, subtree: true, characterData: true, attributes: true })
        })
        const stands = new Promise((tell) => {
          const isThere = () => document.querySelector(screen)?.checkVisibility()
          const look = () => (isThere() ? painted(tell) : requestAnimationFrame(look))
          requestAnimationFrame(look)
        })
        document.querySelector(button).click()
        resolve(Promise.all([reacted, stands]).then(([reaction, there]) => ({ reaction, there })))
      }),
    [tapped, shown],
  )
}

/** The taps of an order, each for the first time since the start. The browser slows the page down, but no worker. */
export async function useSlowPhone(page) {
  const browser = await page.context().newCDPSession(page)
  const slowDown = (rate) => browser.send('Emulation.setCPUThrottlingRate', { rate })
  await slowDown(SLOWER)
  const products = await untilPainted(page, '#menuProducts', '#ItemList .listRow')
  await page.locator('#backButton').click()
  const order = await untilPainted(page, '#menuNewOrder', '#btnAcctSearch')
  const customers = await untilPainted(page, '#btnAcctSearch', '#custList .listRow')
  const template = await untilPainted(page, '#custList .listRow', '#itemXrefEdit .editLine')
  await slowDown(1)
  return { products, 'new order': order, customers, 'customer and template': template }
}
