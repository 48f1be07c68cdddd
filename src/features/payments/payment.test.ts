/*
 * Checks how typed amounts are read and how a payment is spread over what is unpaid.
 */
import { expect, it } from 'vitest'
import { clearSettings, rememberSetting } from '../../database/settings'
import { readAmount, spread } from './payment'

// A comma before three digits is refused as ambiguous in 1,234 but is a decimal comma in 0,125,
// which rounds to 0.13.
it.each([
  ['12.50', 12.5], ['12,50', 12.5], ['12,5', 12.5], [' $1,234.56 ', 1234.56], ['1,234', NaN],
  ['1,234,567.1', 1234567.1], ['0,125', 0.13],
  ['33.333333', 33.33], ['.5', 0.5], ['-5', -5], ['', NaN], ['abc', NaN], ['12abc', NaN], ['1.2.3', NaN],
  ['1,2,3', NaN], ['1e3', NaN], ['12.5,0', NaN],
])('reads the amount "%s"', (typed, amount) => {
  expect(readAmount(typed)).toBe(amount)
})

// This symbol has a dot of its own, so it must go before the number is read.
it('reads the company\'s own currency', () => {
  rememberSetting('currencySymbol', 'Fr. ')
  expect([readAmount('Fr. 12.50'), readAmount('Fr.12,50'), readAmount('12.50')]).toEqual([12.5, 12.5, 12.5])
  clearSettings()
})

// The balance 60.004 counts as 60. Of 60.1 a little less than 0.1 or more would remain without
// rounding, hence the exact 0.1.
it.each([
  ['less than the first needs', 30, [30, 0]],
  ['a part of the second', 100, [60, 40]],
  ['more than all need', 200, [60, 50]],
  ['cents that computers hold as a little less', 60.1, [60, 0.1]],
])('spreads %s', (_, amount, shares) => {
  const unpaid = [60.004, 50].map((balance, index) => ({ Id: index + 1, refNumber: '', balance }))
  expect(spread(amount, unpaid).map((application) => application.amount)).toEqual(shares)
})
