import { beforeAll, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../../commands'
import { createDatabase } from '../../database/createDatabase'
import { setDevice } from '../../framework/environment'
import { loadLanguage } from '../../lang/lang'
import { useMemoryDatabase } from '../../testing/memoryDatabase'
import { frmCatalog } from './frmCatalog'

/**
 * Moves 300 pixels to the left. The end is given in changedTouches because a finger that was
 * lifted is no longer among touches.
 */
function swipeLeft(over: Element): void {
  const touch = (clientX: number): Touch => new Touch({ identifier: 0, target: over, clientX, clientY: 200 })
  over.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: [touch(400)] }))
  over.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: [touch(100)] }))
}

const set = vi.fn(async () => true)
/**
 * Every product starts at 0 and has no limit, so the numbers in the calls come from the test's own
 * input.
 */
const quantities = { of: () => 0, set, limit: () => undefined, badge: () => ({ text: '', tone: 'red' as const }) }
const products = [1, 2, 3].map((cItemId) =>
  ({ cItemId, code: `C${cItemId}`, name: `Product ${cItemId}`, imageName: `${cItemId}.jpg` }))
let catalog: ReturnType<typeof frmCatalog>

// A tablet, because a phone shows neither the quantity row nor the product's name in the title.
beforeAll(async () => {
  await page.viewport(1024, 768)
  setDevice('ios-tablet')
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  catalog = frmCatalog()
})

it('the picture, the title and what is counted go on together to what another vendor offers', async () => {
  const [milk, flour] = products
  // Just one product is given, so the step forward has to fetch the second through more.
  catalog.initCatalog({ products: [milk], first: milk, quantities, more: async () => [flour] })
  await page.getByRole('button', { name: 'Next' }).click()
  await expect.element(page.getByRole('heading', { name: '[C2]' })).toBeVisible()
  await page.getByRole('button', { name: 'Quantity +1' }).click()
  await page.getByRole('button', { name: 'Done' }).click()
  expect(set.mock.calls).toMatchObject([[{ cItemId: 2 }, 1]])
  set.mockClear()
})

it('a swipe ends the typing: the next product gets its own number', async () => {
  catalog.initCatalog({ products, first: products[0], quantities })
  for (const [index, digit] of ['3', '2'].entries()) {
    const field = page.getByRole('textbox', { name: 'Quantity' })
    // Clicks only when the focus is elsewhere. Had the swipe left it in the field, the 2 would be
    // typed behind the 3, which is the mistake this test would catch.
    if (document.activeElement !== field.element()) await field.click()
    await userEvent.keyboard(digit)
    swipeLeft(document.querySelector('.productPictureLarge')!)
    await expect.element(page.getByRole('heading', { name: `[C${index + 2}]` })).toBeVisible()
  }
  // One call for each product, with 3 and 2 kept apart.
  expect(set.mock.calls).toMatchObject([[{ cItemId: 1 }, 3], [{ cItemId: 2 }, 2]])
})
