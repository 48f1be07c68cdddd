/*
 * Checks how a card number is laid out while it is typed, when the document keeps or loses it, and
 * what billing address a new or a known customer gets. The tests drive the billing model and the
 * account functions without any screen and read the results from the shared `order` store. That
 * store outlives a test, which is why each one starts from an empty order.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { NewCustomer } from '../../documents/types'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { changeHeader, emptyOrder, order, setOrder } from '../document/document'
import { setAccount, setNewCustomer } from './account'
import { createBilling, cardAfterKey } from './billing'
import { billingOf } from './billingBlock'

const customer: NewCustomer = {
  name: 'Kiosk', contact: 'Eva', address: 'Pier 1', address2: '', city: 'Miami', state: 'FL', zipCode: '33101', country: 'USA', phone: '305', fax: '',
  email: 'eva@kiosk.example',
}

beforeEach(async () => {
  await openCompany()
  // Cards are taken off, and billing kept apart from shipping, just where `iZOR.isMorv()` holds,
  // so the tests need such a company.
  await set({ cAccountId: '1102' })
  setOrder(emptyOrder())
})
afterEach(forgetSettings)

/**
 * Feeds one key at a time, each on top of the text that the last one left, because the layout
 * depends on what stood there before.
 */
const type = (digits: string, cardType: string): string => [...digits].reduce((text, digit) => cardAfterKey(text + digit, text, cardType), '')

// In the last case "4111" has already become "4111-"; the "x" adds no digit, so the text stays as
// it was.
it.each([
  ['Visa/MC', '41111111111112341227123', '4111-1111-1111-1234 12/27 123'],
  ['Amex', '37111111111123412271234', '3711-111111-11234 12/27 1234'],
  ['Visa/MC', '4111x', '4111-'],
])('lays out a %s card while only digits are typed', (cardType, digits, text) => {
  expect(type(digits, cardType)).toBe(text)
})

it('deletes a separator together with the digit before it', () => {
  // The text got shorter but its digits did not change, so the last digit goes too. Otherwise
  // "4111" would be laid out as "4111-" again.
  expect(cardAfterKey('4111', '4111-', 'Visa/MC')).toBe('411')
})

it('shows a card in full only while it is typed, and keeps it until digits replace it', () => {
  changeHeader({ refNumber: '4111-1111-1111-1234 12/27 123' })
  // The card type is read from the document at this moment, so the number has to be on it first.
  const { shownCard, startCard, typeCard, endCard } = createBilling()
  expect(shownCard()).toBe('•••• 1234')
  startCard()
  expect(shownCard()).toBe('')
  typeCard('5')
  // With the field empty again, `typeCard` falls back to the number that `startCard` put aside.
  typeCard('')
  endCard()
  expect(order.orderReq.refNumber).toBe('4111-1111-1111-1234 12/27 123')
  startCard()
  // All 23 digits at once, as if pasted: 16 for the number, 4 for the date, 3 for the code.
  typeCard('55001111222299990128321')
  endCard()
  expect([order.orderReq.refNumber, shownCard()]).toEqual(['5500-1111-2222-9999 01/28 321', '•••• 9999'])
})

it('bills a new customer where the user says, whatever is typed', () => {
  setNewCustomer(customer)
  const { copyShipping, enterBilling, chooseTerms, takesCard } = createBilling()
  copyShipping(true)
  expect(order.orderReq.BillTo).toBe(order.orderReq.ShipTo)
  // The "|" separates the parts of `miscText`, so it must turn into a space or the city would slip
  // into the next field.
  enterBilling({ address: 'Dock|2' })
  // The e-mail address is repeated at the end of `miscText`, and must follow the customer's while
  // the billing address stays.
  setNewCustomer({ ...order.newCustomer!, email: 'new@kiosk.example' })
  expect(order.newCustomer?.miscText).toBe('Kiosk|Eva|Dock 2||Miami|FL|33101|USA|305|new@kiosk.example')
  expect(order.orderReq).toMatchObject({ ShipTo: 'Pier 1\rMiami, FL 33101\rUSA', BillTo: 'Dock 2\rMiami, FL 33101\rUSA' })
  copyShipping(false)
  // Even an emptied block has a country, since `billingOf` reads a blank one as home.
  expect(billingOf(order.newCustomer?.miscText)).toMatchObject({ name: '', city: '', country: 'USA' })
  // For a new customer the terms decide: those that begin with "CC" take a card, so "CCDB1" does
  // and "COD" doesn't.
  expect(['COD', 'CCDB1', 'WIRE'].map((terms) => { chooseTerms(terms); return takesCard() })).toEqual([false, true, false])
})

it('leaves no card with another customer or with terms that ask for none', async () => {
  const pay = (): void => changeHeader({ refNumber: '4111-1111-1111-1234 12/27 123', cDistributorId: 1 })
  const kept = (): unknown[] => [order.orderReq.refNumber, order.orderReq.cDistributorId]
  setNewCustomer({ ...customer, terms: 'CC1' })
  const { chooseTerms } = createBilling()
  pay()
  // Both terms begin with "CC", so the card and the mark that it is kept on file stay.
  chooseTerms('CC2')
  expect(kept()).toEqual(['4111-1111-1111-1234 12/27 123', 1])
  chooseTerms('COD')
  expect(kept()).toEqual(['', 0])
  // The card is put back so that the change of customer, not the terms, has something to remove.
  pay()
  await setAccount({ ...customer, cAccountId: 2000, cContactId: 2000 } as never)
  expect(kept()).toEqual(['', 0])
})

// The first case also shows the long country name shortened to "USA". In the second, the empty
// `miscText` makes `billingOfAccount` build the block from the customer's own address.
it.each([
  ['its billing address', 'Head office|Max|Main 1||Dallas|TX|75001|United States|1|', 'Main 1\rDallas, TX 75001\rUSA'],
  ['where the goods go, without one', '', 'Pier 1\rMiami, FL 33101\rUSA'],
])('bills a known customer at %s', async (_, miscText, BillTo) => {
  await setAccount({ ...customer, miscText, cAccountId: 2000, cContactId: 2000 } as never)
  expect(order.orderReq.BillTo).toBe(BillTo)
})
