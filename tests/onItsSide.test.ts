/*
 * Phones lying on their side are imitated by a viewport and safe-area insets, and the tests then
 * ask the page where things really are. The first test opens the keypad on order lines in several
 * sizes and checks that the number, and where there is room the product, isn't hidden by something
 * else. The second walks from screen to screen and expects no text or control within the strips at
 * the left and right edge. Both do their measuring inside the page, with its own coordinates.
 */
import type { Locator } from 'playwright'
import { expect, it } from 'vitest'
import { useCompany, type Device } from './device'

const company = useCompany()

/** As wide as the camera's island on both sides of an iPhone, whichever way it is turned. */
const SIDES = 59

/**
 * On this screen, what lies between 59 and 793 of 852 pixels is clear of the camera.
 */
const BIG = { viewport: { width: 852, height: 393 }, insets: { left: SIDES, right: SIDES, bottom: 21 } }
const SMALL = { viewport: { width: 640, height: 360 }, insets: { left: 0, right: 0, bottom: 0 } }
/** That of an iPhone SE whose user wants everything larger. */
const SMALLEST = { ...SMALL, viewport: { width: 568, height: 320 } }

async function turn({ context, page }: Device, { viewport, insets } = BIG): Promise<void> {
  await page.setViewportSize(viewport)
  // Insets can't be set through the page itself, so they go through a DevTools session; the page
  // sees them as its safe-area values.
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setSafeAreaInsetsOverride', { insets })
}

/** What can be read or pressed, and reaches under the camera. */
const covered = ({ page }: Device): Promise<string[]> => page.evaluate((sides) => {
  // With 59 and a width of 852, a box from 50 to 200 reaches under the camera, one from 59 to 793
  // does not. Boxes without width or wholly above or below the screen don't count.
  const reaches = ({ left, right, top, bottom, width }: DOMRect): boolean =>
    width > 0 && bottom > 0 && top < innerHeight && (left < sides || right > innerWidth - sides)
  const parts = [...document.querySelectorAll('*')].filter((element) => element.checkVisibility())
  const texts = parts.flatMap(({ childNodes }) => [...childNodes]).filter((node) => node instanceof Text)
  const isUnderCamera = (node: Node): boolean => {
    // A text node has no box of its own, but a range around it has; the same works for controls.
    const range = new Range()
    range.selectNode(node)
    return reaches(range.getBoundingClientRect())
  }
  const controls = parts.filter((element) => element.matches('button, input, select, textarea'))
  // An input has no text, so its markup stands in the failure message instead. The function runs
  // in the page and can't see the constants of the test, which is why SIDES is handed over.
  return [...texts, ...controls].filter(isUnderCamera).map((node) => node.textContent || (node as Element).outerHTML)
}, SIDES)

it('whoever types a quantity on a phone\'s side sees it, and the product', async () => {
  const device = await company().newDevice()
  await device.becomeReady()
  await turn(device)
  await device.beginDocument('#menuNewOrder')
  const { page } = device
  const lines = device.page.locator('.orderLines li')
  const isSeen = (part: Element): boolean => {
    // Asks what lies on top at a point 9 pixels in from the left and halfway down: for a box at
    // 100, 40 that is 30 high, at 109, 55. Outside the screen the answer is null, which no element
    // contains, so a part that is scrolled away counts as unseen.
    const { left, top, height } = part.getBoundingClientRect()
    return part.contains(document.elementFromPoint(left + 9, top + height / 2))
  }
  const expectSeen = async (line: Locator, ...parts: string[]): Promise<void> => {
    await line.locator('.numberCell').click()
    await page.locator('.keypad').waitFor()
    for (const part of parts) expect(await line.locator(part).first().evaluate(isSeen), part).toBe(true)
    // Closes the keypad, so that the next call opens it afresh and its wait means something.
    await page.keyboard.press('Escape')
  }
  // The first and the last line, as the two ends of the list are where a line is most easily left
  // behind the keypad.
  for (const line of [lines.first(), lines.last()]) await expectSeen(line, '.numberCell', 'b')
  await turn(device, SMALL)
  await expectSeen(lines.first(), '.numberCell', 'b')
  // Here, and in large letters, the product stands above its number, where there is no room for both.
  await turn(device, SMALLEST)
  await expectSeen(lines.first(), '.numberCell')
  await turn(device, SMALL)
  // Twice the root font size stands for large letters; it is taken back below, before the upright
  // sizes are tried.
  await page.evaluate(() => { document.documentElement.style.fontSize = '200%' })
  await expectSeen(lines.first(), '.numberCell')
  await page.evaluate(() => { document.documentElement.style.fontSize = '' })
  // Upright, while the phone's own keyboard is still going.
  await page.setViewportSize({ width: 360, height: 380 })
  await lines.first().locator('.numberCell').click()
  // The screen grows after the keypad was asked for, so the line may still be moving; hence the
  // polling below instead of a single look.
  await page.setViewportSize({ width: 360, height: 640 })
  for (const part of ['.numberCell', 'b']) {
    await expect.poll(() => lines.first().locator(part).first().evaluate(isSeen), { message: part }).toBe(true)
  }
  await page.keyboard.press('Escape')
  await turn(device, SMALLEST)
  await lines.first().locator('b').first().click()
  for (const name of ['Quantity', 'Price']) {
    const field = page.locator('.lineForm .field').filter({ has: page.getByText(name, { exact: true }) })
    await expectSeen(field, '.numberCell')
  }
})

it('a phone on its side shows nothing under its camera', async () => {
  const device = await company().newDevice()
  await device.becomeReady()
  await turn(device)
  const { page, press } = device
  const escape = (): Promise<void> => page.keyboard.press('Escape')
  // Each key is a selector that must show up, and its function leads there from the screen of the
  // entry before. The order therefore matters: a new entry has to start where the previous one
  // ends and leave the next one its starting point.
  const ways: Record<string, () => Promise<void>> = {
    '.homeMenu': async () => {},
    '#custList': () => device.openCustomers(),
    '.byButton': () => page.locator('#Customers .top .button').last().click(),
    '#itemXref': async () => {
      await escape()
      await device.goBack()
      await device.beginDocument('#menuNewOrder', ['Koller Lager'])
    },
    '.keypad': () => page.locator('#itemXref .numberCell').first().click(),
    '.signature canvas': async () => {
      await escape()
      await device.showTab('Total')
      await press('Sign')
    },
    '.fullScreen': async () => {
      await press('Cancel')
      await device.showTab('Items')
      await page.locator('#btnItemSearch').click()
      await page.locator('#ItemList .picture').first().click()
    },
  }
  for (const [shown, open] of Object.entries(ways)) {
    await open()
    // A selector may also match something hidden on another screen, so the wait is for a visible
    // match.
    await page.locator(shown).filter({ visible: true }).first().waitFor()
    expect(await covered(device), shown).toEqual([])
  }
})
