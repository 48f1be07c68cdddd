import { middle } from './middle.mjs'

const STARTS = 5
/** How long a slow phone takes for the work that `slowingOf` measures. */
const SLOW_PHONE = 600
/** As long as the quickest finger takes to find its next place. */
const LOOK = 300
const HIDDEN = '[hidden], dialog:not([open])'

/**
 * From the tap to the first frame that shows any change, and to the one in which the screen stands; both painted. What
 * is built unseen shows none.
 */
const untilPainted = async (page, tapped, shown) => {
  await page.waitForTimeout(LOOK)
  return page.evaluate(
    ([button, screen, hidden]) =>
      new Promise((resolve) => {
        // Only by what hides it: to be asked for its style, an element would be laid out first.
        const isInSight = (node) => !(node instanceof Element ? node : node.parentElement)?.closest(hidden)
        const isSeen = ({ type, target, addedNodes, removedNodes }) => (type === 'childList'
          ? isInSight(target) && (removedNodes.length > 0 || [...addedNodes].some(isInSight))
          // What has just been hidden was seen.
          : isInSight(type === 'attributes' && target.parentElement ? target.parentElement : target))
        const begin = performance.now()
        // What a frame shows is worked out after its callbacks, and before anything else that waits for its turn.
        const painted = (tell) =>
          scheduler.postTask(() => tell(performance.now() - begin), { priority: 'user-blocking' })
        const reacted = new Promise((tell) => {
          new MutationObserver((changes, observer) => {
            if (!changes.some(isSeen)) return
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
    [tapped, shown, HIDDEN],
  )
}

/**
 * How many times slower this machine must run the page to be as slow as such a phone: it makes, sorts and maps 60,000
 * records. What others do on the machine meanwhile only makes a try longer, so the shortest one counts.
 */
async function slowingOf(page) {
  const shortest = await page.evaluate(() => {
    const times = Array.from({ length: 8 }, () => {
      const begin = performance.now()
      const records = Array.from({ length: 60_000 }, (_, id) =>
        ({ id, name: `Customer ${(id * 7919) % 60_000}`, city: `City ${id % 97}` }))
      records.sort((one, other) => (one.name < other.name ? -1 : 1))
      new Map(records.map((record) => [record.name, { ...record, label: `${record.name}, ${record.city}` }]))
      return performance.now() - begin
    })
    return Math.min(...times)
  })
  return Math.max(1, SLOW_PHONE / shortest)
}

/** The taps of an order. The browser slows the page down, but no worker. */
async function orderSlowly(page, slowing) {
  const browser = await page.context().newCDPSession(page)
  const slowDown = (rate) => browser.send('Emulation.setCPUThrottlingRate', { rate })
  await slowDown(slowing)
  const products = await untilPainted(page, '#menuProducts', '#ItemList .listRow')
  await page.locator('#backButton').click()
  const order = await untilPainted(page, '#menuNewOrder', '#btnAcctSearch')
  const customers = await untilPainted(page, '#btnAcctSearch', '#custList .listRow')
  const template = await untilPainted(page, '#custList .listRow', '#itemXrefEdit .editLine')
  await slowDown(1)
  await browser.detach()
  return { products, 'new order': order, customers, 'customer and template': template }
}

/** Each tap for the first time since a start: the middle of five starts, and of how much they were slowed down. */
export async function useSlowPhone(page, restart) {
  const starts = []
  const slowings = []
  for (let count = 0; count < STARTS; count++) {
    if (count) await page.locator('#backButton').click()
    slowings.push(await slowingOf(page))
    await restart(page)
    starts.push(await orderSlowly(page, slowings.at(-1)))
  }
  const middleOf = (tap, figure) => middle(starts.map((start) => start[tap][figure]))
  const taps = Object.keys(starts[0]).map((tap) => [
    tap, { reaction: middleOf(tap, 'reaction'), there: middleOf(tap, 'there') },
  ])
  return { slowing: middle(slowings), taps: Object.fromEntries(taps) }
}
