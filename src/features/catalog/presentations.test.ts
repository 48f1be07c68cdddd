/*
 * Opens the list of presentations under different editions and companies and compares the names
 * offered. One stored page is there in each case, so only the action plans come and go.
 */
import { expect, it } from 'vitest'
import { config } from '../../config'
import { SaveSetting } from '../../database/settings'
import { setEdition } from '../../framework/environment'
import { openCompany } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../testing/shell'
import { ZORRovo } from '../../framework/zorRovo'
import { createPresentations } from './presentations'

const [ORDERS, MERCHANDISING] = [1, 2]
const [GROCERY] = config.accounts.kivGrocery

it.each([
  ['where they come', MERCHANDISING, GROCERY, ['Account action plans']],
  ['not in another edition', ORDERS, GROCERY, []],
  ['not in another company', MERCHANDISING, '4711', []],
])("a chain's action plans are offered %s", async (_, edition, company, offered) => {
  setEdition(edition)
  await openCompany()
  await SaveSetting('cAccountId', company)
  useShell()
  await addRows('cImageMap', [{ cImageMapId: 1, cImageMapTypeId: 1, active: 1 }])
  // The customer's card has to be on show before `show` runs, because the chain is looked up from
  // the account in hand.
  ZORRovo.Main!.switchCards(fakeCard('Customer', { record: { whose: () => 2000 } }))
  const { screen, show } = createPresentations()
  await show()
  // The stored page has no name and sorts first as ''.
  expect(screen.list.map(({ name }) => name)).toEqual(['', ...offered])
})
