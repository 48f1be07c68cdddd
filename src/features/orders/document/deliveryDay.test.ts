/*
 * Checks that the day in a customer's own field becomes the ship date of a new order, in each of
 * three notations.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { addRows } from '../../../testing/memoryDatabase'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { openDocument } from '../saving/opening'
import { order } from './document'

beforeEach(openCompany)
afterEach(forgetSettings)

it.each([['2026-12-24'], ['12-24-2026'], ['12/24/2026']])('delivers on the day that the customer wants: %s', async (value) => {
  // deliveryDay looks at the field only where reason codes are shown; otherwise it returns an
  // empty text.
  await set({ ShowReasonCodes: 'true' })
  await addRows('cCustomField', [{ cCustomFieldId: 1, cTableId: 1, name: 'Delivery', active: 1 }])
  await addRows('cCustomFieldValue', [{ cCustomFieldValueId: 1, cCustomFieldId: 1, pkId: 2000, value }])
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  expect(order.orderReq.ShipDate).toBe('2026-12-24')
})
