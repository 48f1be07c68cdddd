/*
 * Checks that stored visit dates keep their calendar day in time zones on both sides of UTC.
 */
import { expect, it, vi } from 'vitest'
import type { Contact } from '../../database/models'
import { storeFields } from './visitInfo'

it.each(['America/New_York', 'Asia/Tokyo'])('shows the days of earlier visits as they were, in %s', (zone) => {
  vi.stubEnv('TZ', zone)
  // Plain `new Date('2026-12-20')` means UTC midnight, which is still December 19 in New York.
  const customer = { cAccountId: 5, phone: '', custom: [], lastVisit: '2026-12-20', prevVisit: '2026-11-05T00:00:00' }
  const days = storeFields(customer as unknown as Contact).filter(({ id }) => id === 'spnLastVisit' || id === 'spnPrevVisit')
  expect(days.map(({ value }) => value)).toEqual(['Sun, Dec 20, 2026', 'Thu, Nov 5, 2026'])
})
