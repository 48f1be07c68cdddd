/*
 * Turns a mounted pager while signals change its list and the record on show.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { RecordPager } from './'

const [ale, beer, cider, oil] = ['Ale', 'Beer', 'Cider', 'Oil'].map((name) => ({ name }))

it('goes on from the record on the screen, wherever it stands by now, and ends with the list', async () => {
  const [among, setAmong] = createSignal([ale, beer, cider])
  const [shown, setShown] = createSignal(beer)
  const view = () => <RecordPager isCounted among={among()} shown={shown()} onShow={(next) => setShown(() => next)} />
  onTestFinished(render(view, document.body))
  const [back, next] = ['Back', 'Next'].map((name) => page.getByRole('button', { name }))
  await expect.element(page.getByText('2 of 3')).toBeVisible()
  // Beer moves from index 1 to 2, so Next must find cider at 3; a remembered index would give beer
  // again.
  setAmong([oil, ale, beer, cider])
  await next.click()
  expect(shown()).toBe(cider)
  await expect.element(next).toBeDisabled()
  // Cider is not in this list: its index is -1, which leaves no neighbour either way.
  setAmong([oil])
  await expect.element(back).toBeDisabled()
})
