/*
 * Types a card into the rendered billing fields with real clicks and keys, and follows it from the
 * field to the document and back.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { loadLanguage } from '../../../lang/lang'
import '../../../ui/styles/index.css'
import { order } from '../document/document'
import { openDocument } from '../saving/opening'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { BillingFields } from './billingFields'

let dispose = (): void => {}
beforeEach(async () => {
  await openCompany()
  await loadLanguage('Rovo')
  // The company has to be set before the document is opened and the fields are rendered, since
  // they depend on it.
  await set({ cAccountId: '1102' })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  dispose = render(() => <BillingFields />, document.body)
})
afterEach(async () => {
  // The fields go first, so that they don't react to settings being forgotten.
  dispose()
  await forgetSettings()
})

it('shows a card in full only while it is typed', async () => {
  const card = page.getByLabelText('CC Number', { exact: true })
  await userEvent.click(card)
  // The first Backspace removes the 5. The second removes the space after "1234" and the 4 with
  // it, which is why a 4 is typed again before the date.
  await userEvent.keyboard('41111111111112345{Backspace}{Backspace}41227123')
  expect(order.orderReq.refNumber).toBe('4111-1111-1111-1234 12/27 123')
  await userEvent.tab()
  await expect.element(card).toHaveValue('•••• 1234')
  expect(document.body.innerHTML).not.toContain('1111')

  // Entering the field empties it, but leaving without a digit brings the same card back.
  await userEvent.click(card)
  await userEvent.tab()
  await expect.element(card).toHaveValue('•••• 1234')
  await page.getByRole('button', { name: 'Clear: CC Number' }).click()
  await expect.element(card).toHaveValue('')
  expect(order.orderReq.refNumber).toBe('')
})
