/*
 * Runs the picture viewer against quantities kept in a plain map, so each test can compare what
 * was entered with what was really applied. Before each test the viewer opens on the first of
 * three products, and some tests open it again with other callbacks. Steps are awaited because a
 * step first applies what was entered and only then moves on.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../shell/state'
import { openCompany, product, set as setSettings } from '../../testing/company'
import { user } from '../../testing/user'
import '../files/documentData'
import '../products/productData'
import { createPictureViewer } from './pictureViewer'
import { factsOf } from './productFacts'

const held = new Map<number, number>()
/**
 * Stores the quantity before it answers, and answers false for 13 alone. A refused 13 is therefore
 * still in `held` afterwards.
 */
const set = vi.fn(async ({ cItemId }: { cItemId?: number }, quantity: number) => {
  held.set(cItemId!, quantity)
  return quantity !== 13
})
const quantities = {
  of: ({ cItemId }: { cItemId?: number }) => held.get(cItemId!) ?? 0,
  set,
  limit: () => 100,
  badge: () => ({ text: '', tone: 'red' as const }),
}
const closed = vi.fn()
let model: ReturnType<typeof createPictureViewer>

// Clearing the mocks empties their calls but keeps what `set` does. Product 1 starts at -2,
// product 2 at 4, and product 3 has no entry and so reads as 0.
beforeEach(async () => {
  await openCompany()
  vi.clearAllMocks()
  held.clear()
  held.set(1, -2).set(2, 4)
  model = createPictureViewer()
  const products = [1, 2, 3].map((id) => product(id))
  model.initCatalog({ products, first: products[0], quantities, closed })
})

it('looking changes nothing', async () => {
  for (const by of [1, 1, -1, -1, 1] as const) await model.step(by)
  await model.done()
  expect([set.mock.calls.length, closed.mock.calls.length, model.viewer.isOpen]).toEqual([0, 1, false])
})

// The second step finds the first one busy and returns at once, so the viewer moves by one product
// and `set` runs once. The 4 is what product 2 already had.
it('what was entered is applied once with the next step, and outlives a look at the facts', async () => {
  model.enter(7)
  model.toggleFacts()
  expect(model.quantity()).toBe(7)
  await Promise.all([model.step(1), model.step(1)])
  expect([
    set.mock.calls.map(([{ cItemId }, quantity]) => [cItemId, quantity]),
    model.product()?.cItemId,
    model.quantity(),
  ]).toEqual([[[1, 7]], 2, 4])
})

// From -2 the taps give 0, 1, 2 and 1, since a tap never goes below 0; only the last is applied.
it('taps count once they pause, together, and so does what is typed with Enter', async () => {
  for (const by of [1, 1, 1, -1] as const) model.tap(by)
  await vi.waitFor(() => expect(held.get(1)).toBe(1))
  model.enter(5)
  const typed = model.apply()
  // Typed on while the 5 is applied.
  model.enter(56)
  // The step joins the running `apply`, which sees 56 in place of 5 and goes round again before
  // the product changes.
  await Promise.all([typed, model.step(1)])
  expect([set.mock.calls.map(([, quantity]) => quantity), model.product()?.cItemId]).toEqual([[1, 5, 56], 2])
})

it('what is refused stays on show to be corrected', async () => {
  model.enter(13)
  await model.step(1)
  expect([model.product()?.cItemId, model.quantity()]).toEqual([1, 13])
  model.enter(-1)
  await model.step(1)
  expect([user.read.at(-1), model.product()?.cItemId]).toEqual(['ord_msg_2', 1])
  // Entering alone applies nothing: 101 replaces the 10 and is over the limit of 100, so the 13
  // stays held.
  for (const entered of [10, 101]) model.enter(entered)
  await model.step(1)
  expect([user.read.at(-1), model.product()?.cItemId, held.get(1)]).toEqual(['ord_msg_16', 1, 13])
})

it('a step past the end goes back to the document; without one it stays', async () => {
  const first = product(1)
  model.initCatalog({ products: [first], first })
  await model.step(1)
  expect(model.viewer.isOpen).toBe(true)
  model.initCatalog({ products: [first], first, quantities, closed })
  await model.step(-1)
  expect([model.viewer.isOpen, closed.mock.calls.length]).toEqual([false, 1])
})

// The products from `more` replace the list, so going back from 2 asks `more` again instead of
// finding 1.
it('past the end comes what else there is, from its start; whoever watches learns of every product', async () => {
  const shown = vi.fn()
  const more = vi.fn(async (by: number) => (by > 0 ? [product(2), product(3)] : []))
  const first = product(1)
  model.initCatalog({ products: [first], first, shown, more, closed })
  await model.step(1)
  await model.step(1)
  expect(shown.mock.calls.map(([{ cItemId }]) => cItemId)).toEqual([1, 2, 3])
  for (const by of [-1, -1] as const) await model.step(by)
  expect([more.mock.calls, model.viewer.isOpen, closed.mock.calls.length]).toEqual([[[1], [-1]], false, 1])
})

it("customers' own users read no least price beside a picture", async () => {
  await setSettings({ CheckMinPrice: 'true', ShowCatMinPrice: 'true' })
  const shown = (): boolean => factsOf(product(1, { minPrice: 4 })).some(({ value }) => value === '$4.00')
  const toStaff = shown()
  shell.isPLOV = true
  expect([toStaff, shown()]).toEqual([true, false])
  shell.isPLOV = false
})
