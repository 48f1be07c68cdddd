/*
 * Renders the call search in a browser, opens the surveys of the last of 40 accounts, and checks
 * that the new list starts at the top while the way back restores the scroll position.
 */
import { render } from 'solid-js/web'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { useShell } from '../../testing/shell'
import '../../ui/styles/index.css'
import { frmCallSync } from './frmCallSync'

const ACCOUNTS = 40
/**
 * Hoisted because `vi.mock` is moved above the other statements, and its factory needs this
 * object.
 */
const office = vi.hoisted(() => ({ readList: vi.fn() }))
vi.mock('../../sync/procedures', async (original) => ({ ...(await original<object>()), ...office }))
vi.mock('../../shell/loginGate', () => ({ checkLoginCredentials: async () => true }))

it('the way back from the records of a visit leads to its place in the list', async () => {
  office.readList.mockImplementation(async (_: string, procedure: string, [type]: number[]) => {
    if (procedure !== 'spSearchActivityResultAll') return []
    const named = (length: number, name: string) => Array.from({ length }, (_, Id) => ({ Id, n: `${name} ${Id}`, srv: 1, ct: 1 }))
    return type === 0 ? named(ACCOUNTS, 'Account') : named(1, 'Survey')
  })
  const { back } = useShell()
  const card = frmCallSync()
  const place = document.body.appendChild(document.createElement('div'))
  // Without a fixed height the list would grow with its rows and `scrollTop` would stay 0.
  place.style.cssText = 'height: 500px; display: flex; flex-direction: column'
  onTestFinished(render(() => card.view(), place))
  onTestFinished(() => place.remove())
  await card.showCallSync('Calls', () => {})
  await page.getByRole('dialog').getByRole('button', { name: 'Search' }).click()
  // Pressing the last button first scrolls it into view, which makes the place to come back to.
  await page.getByRole('button', { name: 'Surveys: 1' }).last().click()
  const body = place.querySelector('.body')!
  await expect.element(page.getByText('Survey 0')).toBeVisible()
  expect(body.scrollTop).toBe(0)
  back()
  expect(body.scrollTop).toBeGreaterThan(500)
})
