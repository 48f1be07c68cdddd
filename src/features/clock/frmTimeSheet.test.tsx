/*
 * Shows the time sheet in a real browser page and checks that it returns to its first tab, both
 * when it is opened again and when a new day begins.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { loadLanguage } from '../../lang/lang'
import { openCompany } from '../../testing/company'
import { frmTimeSheet } from './frmTimeSheet'

afterEach(() => vi.useRealTimers())

it('is ready to clock in, whatever it showed last: opened again, and the next morning', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  await openCompany()
  await loadLanguage('Rovo')
  const card = frmTimeSheet()
  onTestFinished(render(card.view, document.body))
  const clockIn = page.getByRole('button', { name: 'Clock-In' })
  // Moves the date on by 24 hours; the event then makes the page look at the date again, as when
  // somebody comes back to it.
  const nextMorning = (): void => {
    vi.setSystemTime(Date.now() + 86_400_000)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  for (const begin of [card.onShow!, nextMorning]) {
    await page.getByText('Log', { exact: true }).click()
    await expect.element(clockIn).not.toBeInTheDocument()
    await begin()
    await expect.element(clockIn).toBeVisible()
  }
})
