/** What opens from the home menu's tiles, tap by tap, beside the tiles alone. */
const FURTHER = [
  ['#menuCustomers', '#custList .listRow'],
  ['#menuProducts', '#ItemList .listRow'],
  ['#menuNewOrder', '#btnAcctSearch', '#custList .listRow', '#itemXrefEdit .editLine'],
]

/**
 * Taps its way through the app, and home again; without taps, only the way home. The page does it by itself: a tap from
 * outside would hold on to what it met.
 */
const goThrough = (page, taps) =>
  page.evaluate(async (selectors) => {
    const pause = (time) => new Promise((resolve) => setTimeout(resolve, time))
    const message = () => document.querySelector('.messageBox')
    /** Whether a screen is still coming. */
    const isBusy = () => document.querySelector('.busy')
    const isHome = () => document.querySelector('.shell.homePage') && !document.querySelector('dialog:modal, .busy')
    const until = async (isSo, what) => {
      for (let time = 0; !isSo(); time += 10) {
        if (time > 20_000) throw new Error(`Nothing came of ${what}`)
        await pause(10)
      }
    }
    const find = (selector) => [...document.querySelectorAll(selector)].find((element) => element.checkVisibility())
    for (const selector of selectors) {
      await until(() => find(selector) || message(), selector)
      if (message()) break
      find(selector).click()
      await pause(50)
    }
    await until(() => !isHome(), selectors.at(-1))
    await pause(50)
    while (!isHome()) {
      await until(() => !isBusy(), 'a screen')
      if (isHome()) break
      // The first button of a question gives up what was begun.
      if (message()) message().querySelector('button').click()
      else {
        const popUp = [...document.querySelectorAll('dialog:modal')].at(-1)
        if (popUp) popUp.dispatchEvent(new Event('cancel', { cancelable: true }))
        else document.querySelector('#backButton').click()
      }
      await pause(50)
    }
  }, taps)

/** What the scripts hold, in bytes. The machine code that the browser makes of whatever runs often isn't theirs. */
function sizeOf({ snapshot, nodes }) {
  const { node_fields: fields, node_types: [types] } = snapshot.meta
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')]
  const others = [types.indexOf('code'), types.indexOf('native')]
  let sum = 0
  for (let node = 0; node < nodes.length; node += fields.length)
    if (!others.includes(nodes[node + type])) sum += nodes[node + size]
  return sum
}

/** The heap once everything is gone that nobody needs any more. */
async function heapOf(page) {
  const browser = await page.context().newCDPSession(page)
  const parts = []
  browser.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => parts.push(chunk))
  await page.waitForTimeout(1000)
  // What one collection frees may have held what the next one frees.
  for (let time = 0; time < 3; time++) await browser.send('HeapProfiler.collectGarbage')
  await browser.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false })
  await browser.detach()
  return sizeOf(JSON.parse(parts.join('')))
}

/**
 * The heap after 10 and after 300 screens. Each was open once before: the app keeps a screen that it has built, so that
 * it opens sooner.
 */
export async function useScreens(page) {
  await goThrough(page, [])
  const tiles = await page.locator('.tile').evaluateAll((all) => all.map(({ id }) => [`#${id}`]))
  const ways = [...tiles, ...FURTHER]
  let opened = 0
  const openUpTo = async (screens) => {
    for (let way = 0; opened < screens; way = (way + 1) % ways.length) {
      await goThrough(page, ways[way])
      opened += ways[way].length
    }
  }
  await openUpTo(ways.flat().length)
  opened = 0
  await openUpTo(10)
  const after10 = await heapOf(page)
  await openUpTo(300)
  return { after10, after300: await heapOf(page) }
}
