/*
 * Renders the shipping fields with no values, once for each kind of company, and compares the
 * starred labels in their order on the page.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { loadLanguage } from '../../../lang/lang'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { AddressFields } from './addressFields'

beforeEach(async () => {
  await openCompany()
  await loadLanguage('Rovo')
})
afterEach(forgetSettings)

// The second address line appears in neither list, as its row has no `neededBy`.
it.each([
  ['at home', '4999', ['Name', 'Contact', 'Address', 'City']],
  ['abroad', '1102', ['Name', 'Address', 'City', 'State', 'Zip Code', 'Country']],
])('a company that sells %s marks what it asks a new customer for', async (_, cAccountId, needed) => {
  await set({ cAccountId })
  onTestFinished(render(() => <AddressFields values={{}} disabled={false} onEnter={() => {}} />, document.body))
  // The match is by substring, so the star finds whole labels.
  const labels = page.getByText('*').elements().map(({ textContent }) => textContent)
  expect(labels).toEqual(needed.map((label) => `${label}\u00A0*`))
})
