/*
 * Checks the customer card against a database in memory: which fields and buttons it shows, how
 * open invoices are added up by age, and how it moves between customers and screens. Each test
 * starts from cleared settings and edition 1, then saves the settings, rows or edition that it
 * needs. The store of activity groups hangs on ZORRovo and is shared, so the tests that add groups
 * clear it at their end.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import type { Contact } from '../../database/models'
import { clearSettings, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { setDevice, setEdition } from '../../framework/environment'
import { addDays, localDay } from '../../framework/values'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import { fakeCard, useShell } from '../../testing/shell'
import '../../commands'
import { createCustomerDetail } from './customerDetail'
import { contactFields, customFields, statementFields, visitFields, type Field } from './customerFields'
import { directionsAddress } from './directions'
import { createStatement } from './statement'

const customer = (values: Partial<Contact>): Contact => ({
  cContactId: 1, cAccountId: 7, name: 'Alpha', phone: '', fax: '', lastVisit: '', prevVisit: '', tax1Exempt: 0, tax2Exempt: 0, custom: [], ...values,
})
const shown = (fields: Field[]): Record<string, string> => Object.fromEntries(fields.map(({ id, value }) => [id, value]))
const daysAgo = (days: number): string => `${localDay(addDays(-days))}T00:00:00`

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  // The credit line cases each expect no fields before they save ShowBalance, so a setting left by
  // the case before would break them.
  clearSettings()
  setEdition(1)
})

/** One that is due today, others that are 10, 45 and 90 days late, and three that aren't owed. */
async function addInvoices() {
  const open = { cInvoiceTypeId: 1, cAccountId: 7, void: 0, totalAmount: 100.1, paymentAmount: 0 }
  // Invoice 1 leaves 100.1 - 50.05 = 50.05. Number 3 has no due date, so its 45 days count from
  // the invoice date, and number 4 has a null payment, which counts as nothing paid. Number 5 is
  // void, number 6 is paid although 0.1 + 0.2 lies a trifle above 0.3, and number 7 is of another
  // type.
  await addRows('cInvoice', [
    { ...open, cInvoiceId: 1, dueDate: daysAgo(0), paymentAmount: 50.05 }, { ...open, cInvoiceId: 2, dueDate: daysAgo(10) },
    { ...open, cInvoiceId: 3, dueDate: '', cInvoiceDate: daysAgo(45) }, { ...open, cInvoiceId: 4, dueDate: daysAgo(90), paymentAmount: null },
    { ...open, cInvoiceId: 5, void: 1 }, { ...open, cInvoiceId: 6, totalAmount: 0.3, paymentAmount: 0.1 + 0.2 }, { ...open, cInvoiceId: 7, cInvoiceTypeId: 4 },
  ])
}

it('shows only what is known of a customer', async () => {
  const plain = customer({ address: 'Quai 1', city: 'Vevey', state: 'VD', zipCode: '1800' })
  expect(shown(contactFields(plain))).toEqual({ cuaccountno: '7', cucontact: '', cuaddress: 'Quai 1\nVevey, VD 1800' })
  expect(visitFields(plain)).toEqual([])
  expect(shown(visitFields(customer({ frequency: 4, frequencyDays: -3 })))).toEqual({ cufrequency: '4, Days Over: 3' })
  expect(shown(visitFields(customer({ frequency: 4, frequencyDays: 2 })))).toEqual({ cufrequency: '4' })
  const custom = Array.from({ length: 14 }, (_, Id) => ({ Id, name: `Field ${Id}`, value: 'x' }))
  expect(customFields(customer({ custom })).at(-1)).toEqual({ id: 'cudtmiscfld12', label: 'Field 11', value: 'x' })
  await SaveSetting('HidecAccountId', 'true')
  await SaveSetting('EnableRefNumber', 'true')
  // The hidden account number drops out, which moves the reference number to the front, now
  // labelled AccountNo.
  expect(contactFields(customer({ refNumber: 'AB' }))[0]).toEqual({ id: 'curefnumber', label: 'AccountNo', value: 'AB' })
})

it.each([[0, undefined], [5000, '$5,000.00'], [9_999_999, '$9,999,999.00'], [10_000_000, undefined]])('a credit line of %s reads %s', async (creditLine, text) => {
  expect(statementFields(customer({ creditLine }))).toEqual([])
  await SaveSetting('ShowBalance', 'true')
  expect(shown(statementFields(customer({ creditLine, balance: 12 })))).toEqual({ txtcuDTtotalDue: '$12.00', ...(text && { txtcuDTcreditln: text }) })
})

it('sums up what is owed by its age', async () => {
  await addInvoices()
  // Those 10, 45 and 90 days late land in Days30, Days60 and Days90; with the 50.05 due today that
  // makes 350.35.
  expect(await handleRequest('getCustomerStatement', { cAccountId: 7 }))
    .toEqual({ Current: 50.05, Days30: 100.1, Days60: 100.1, Days90: 100.1, TotalDue: 350.35 })
})

it('adds up the invoices picked for a payment, for one customer at a time', async () => {
  await addInvoices()
  const { statement, open, toggle, selectedTotal } = createStatement()
  await open(7, false)
  expect([statement.invoices.map(({ cInvoiceId, days }) => [cInvoiceId, days]), statement.totalDue]).toEqual([[[1, 0], [2, 10], [3, 45], [4, 90]], 350.35])
  const [first, second] = statement.invoices
  // Tapped in reverse, because chosen keeps the order of tapping: 100.1 + 50.05 = 150.15, then
  // 100.1 once the first is tapped again.
  for (const tapped of [second, first]) toggle(tapped)
  expect([selectedTotal(), [...statement.chosen]]).toEqual([150.15, [2, 1]])
  toggle(first)
  expect(selectedTotal()).toBe(100.1)
  // Account 8 has no invoices, and opening it also drops the choice made for account 7.
  await open(8, false)
  expect([selectedTotal(), statement.totalDue]).toEqual([0, 0])
})

it('walks through the customers of the list it was opened from, and reads each one\'s statement', async () => {
  await SaveSetting('SyncOpenInvoices', 'true')
  await addInvoices()
  const [alpha, beta] = [customer({}), customer({ cContactId: 2, cAccountId: 8, name: 'Beta' })]
  const { card, record, initCustDetail, activate, turn } = createCustomerDetail()
  await initCustDetail(alpha, [alpha, beta])
  // turn(1) shows Beta before Alpha's statement has been read, so activate must drop the late
  // 350.35 instead of putting it on Beta's card.
  await Promise.all([activate(), turn(1)])
  expect([card.customer?.name, card.statement?.TotalDue, record.whose!()]).toEqual(['Beta', 0, 8])
  await turn(1)
  expect(card.customer?.name).toBe('Beta')
  await turn(-1)
  expect([card.customer?.name, card.statement?.TotalDue]).toEqual(['Alpha', 350.35])
  await turn(-1)
  expect(card.customer?.name).toBe('Alpha')
})

it('offers the buttons of the edition', async () => {
  const texts = () => createCustomerDetail().actions().map(({ text }) => text)
  await SaveSetting('AcceptPayments', 'true')
  expect(texts()).toEqual(['New_Ord', 'New_Cred', 'Open_Inv', 'Log', 'Locate', 'Directions'])
  setEdition(2)
  await SaveSetting('AllowCustomerGPSReset', 'true')
  await addRows('cActivityGroup', [1, 2, 3].map((id) => ({ cActivityGroupId: id, name: `Group ${id}`, active: 1 })))
  await handleRequest('getActivityGroup')
  // Call stands for the first group, which isn't listed again; the others follow from the highest
  // Id down.
  expect(texts()).toEqual(['Call', 'Group 3', 'Group 2', 'Directions', 'Locate', 'Set GPS'])
  // initCustDetail reads the groups only while the store is empty, so leftovers would let the next
  // test pass without a read.
  ZORRovo.ActivityGroup!.clear()
})

it('offers the calls to a customer also to those who come from a route', async () => {
  setEdition(2)
  await addRows('cActivityGroup', [1, 2].map((id) => ({ cActivityGroupId: id, name: `Group ${id}`, active: 1 })))
  const { initCustDetail, actions } = createCustomerDetail()
  await initCustDetail(customer({}), [])
  expect(actions().map(({ text }) => text)).toContain('Group 2')
  ZORRovo.ActivityGroup!.clear()
})

it('a visit leads back to the list that its customer was found in', async () => {
  setEdition(2)
  const shell = useShell()
  const [list, card] = ['Customers', 'CustomerDetail'].map((id) => fakeCard(id))
  const visit = fakeCard('Activity', {
    // Calls the leadBack that the customer card hands over, which has to leave the back button as
    // it was. The constant may name itself here, since this runs only after it has been assigned.
    initActivity: async (_: object, leadBack: () => void) => { leadBack(); ZORRovo.Main!.switchCards(visit, '') },
  })
  Object.assign(ZORRovo, { Activity: visit })
  const { initCustDetail, actions } = createCustomerDetail()
  // Without isPrimary 1 the main visit is refused with a message and no screen opens.
  await initCustDetail(customer({ isPrimary: 1 }), [])
  ZORRovo.Main!.switchCards(card, '')
  ZORRovo.Main!.showBackButton('Customers', () => ZORRovo.Main!.switchCards(list, ''))
  await actions()[0].press()
  expect(shell.shown()).toBe('Activity')
  shell.back()
  expect(shell.shown()).toBe('Customers')
})

it('leads to the stored position, also south of the equator, else to the address', () => {
  setDevice('ios-phone')
  // Both numbers are negative, so a check for values above zero would wrongly fall back to the
  // address.
  expect(directionsAddress(customer({ latitude: -33.9, longitude: -18.4 }))).toMatch(/daddr=-33.9%2C-18.4$/)
  // The & has to become %26, or it would end the daddr parameter.
  expect(directionsAddress(customer({ address: 'Rue & Cie 1', city: 'Vevey' }))).toMatch(/daddr=Rue%20%26%20Cie%201%2C%20Vevey$/)
  setDevice('desktop')
})
