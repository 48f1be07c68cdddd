/*
 * Checks how a known customer's correction is opened, dropped, kept open and stored, and when a
 * change of country clears the state. Calls of editCustomer come in pairs: one opens the entry,
 * the next ends it and asks only if something differs.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { order } from '../document/document'
import { openDocument } from '../saving/opening'
import { forgetSettings, openCompany, rows, set } from '../../../testing/company'
import { user } from '../../../testing/user'
import { customerInHand, editCustomer, enterCustomer, shownCustomer, withCountry } from './customerEntry'

beforeEach(async () => {
  await openCompany()
  await set({ cAccountId: '1102' })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(forgetSettings)

const stored = async (): Promise<unknown> => (await rows('SELECT city, country, miscText, syncFlag FROM cAccount WHERE cAccountId = 2000'))[0]

it('stores a corrected customer only when the user says so, and leaves the document as it was written', async () => {
  const before = await stored()
  const { ShipTo } = order.orderReq
  await editCustomer()
  await editCustomer()
  expect([customerInHand(), await stored()]).toEqual([null, before])

  user.says = 'cancel'
  await editCustomer()
  enterCustomer({ city: 'Davos' })
  await editCustomer()
  expect(customerInHand()?.city).toBe('Davos')
  // The cancelled question left the entry open, so this next call asks again instead of opening
  // it.
  user.says = 'no'
  await editCustomer()
  expect([customerInHand(), await stored()]).toEqual([null, before])

  user.says = 'yes'
  await editCustomer()
  enterCustomer({ city: 'Davos', email: 'anna@berg.example' })
  await editCustomer()
  // Only the email changes within miscText: the billing city stays Chur, although the customer's
  // own city is now Davos.
  expect(await stored()).toEqual(['Davos', 'USA', 'Berg Bakery|Anna|Hof 3||Chur|GR|7000|USA||anna@berg.example', 1])
  expect([shownCustomer().ShipTo, order.orderReq.ShipTo, order.selectedAccount?.city]).toEqual(['Hof 3\rDavos, GR 7000\rUSA', ShipTo, 'Davos'])
})

it('takes a state along within its country only', () => {
  expect(withCountry({ country: 'USA' }, 'Canada')).toEqual({ country: 'Canada', state: '' })
  // Two countries other than HOME count as alike, so no state key comes back and the typed state
  // stays.
  expect(withCountry({ country: 'Aruba' }, 'Canada')).toEqual({ country: 'Canada' })
})
