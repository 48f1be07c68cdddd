/*
 * Checks the helpers for sums, phrases, lengths, dates and form fields, mostly as one table of
 * finished results. The calls in that table run while it is built, before the first test; only the
 * comparison happens inside the tests.
 */
import { expect, it } from 'vitest'
import {
  AddFloatingPoints, addDays, checkOperator, convertBoolToX, daydiff, fill, formatLength, formatLengthMiles, formatShipTo, getMonday, getStockNumber,
  getUniqueTime, roundMoney, setTitleLength, simple_format, wrapString,
} from './values'

it.each<[string, unknown, unknown]>([
  ['money adds up exactly', AddFloatingPoints(4.35, 0.01), 4.36],
  ['so do small parts', AddFloatingPoints(0.1, 0.2), 0.3],
  ['a return is taken off', AddFloatingPoints(2, -1.25), 0.75],
  ['each placeholder takes its value', fill('Buy {} Get {} Free', 10, 2), 'Buy 10 Get 2 Free'],
  ['a numbered one as often as it stands', fill('{0} of {0}', 7), '7 of 7'],
  ['a value with a dollar sign stays as it is', fill('Total {}', '$& 5'), 'Total $& 5'],
  ['a far way', formatLength(12_345), '12 km '],
  ['a short drive', formatLength(1500), '1 km 500 m'],
  ['a walk', formatLength(800), '800 m'],
  ['all but two kilometres', formatLength(1999.7), '2 km 0 m'],
  ['miles are rounded up', formatLengthMiles(1545), '1.0 miles'],
  ['a title that is too long', setTitleLength('x'.repeat(31)), `${'x'.repeat(30)}...`],
  ['a ship-to address of the warehouse', formatShipTo('17|Dock 3|x'), 'Dock 3'],
  ['cases and units as a number', getStockNumber('2[6U]'), '2.6'],
  ['texts are compared as texts', checkOperator(3, 10, 9), false],
  ['an unanswered question', checkOperator(11, '-1', ''), true],
  ['an ending', checkOperator(8, 'ABC', 'BC'), true],
  ['an operator nobody knows', checkOperator(12, 'a', 'a'), false],
  ['one answer of several', convertBoolToX('3,148', 148), 'X'],
  ['a part of a number is no answer', convertBoolToX('3,148', 14), ''],
  ['an answer that isn\'t there', convertBoolToX('3,148', -14), 'X'],
  ['digits in boxes', simple_format('45-67', '##-##'), '45-67'],
  ['a short number is filled up', simple_format('4', '##-##'), '00-04'],
  ['nothing leaves the boxes empty', simple_format('0', '## ##'), ''],
  ['a line ends at a blank', wrapString('Deliveries before ten', 12), ['Deliveries ', 'before ten']],
  ['a long word runs on', wrapString('x'.repeat(50), 34), ['x'.repeat(50)]],
  ['weeks begin on Monday', getMonday(new Date(2026, 11, 27, 9)), new Date(2026, 11, 21, 9)],
  ['a day is a day', daydiff(new Date(2026, 5, 1), addDays(1, new Date(2026, 5, 1))), 1],
])('%s', (_, given, expected) => {
  expect(given).toEqual(expected)
})

// Calls within one millisecond get the last time plus one.
it('never gives the same time twice', () => {
  const times = Array.from({ length: 100 }, getUniqueTime)
  expect(new Set(times).size).toBe(100)
})

// 1.005 * 100 is held as 100.49999999999999; cutting it to 13 digits gives 100.5, which rounds up
// to 1.01. -0.001 must give 0, as `toBe` tells it from -0.
it.each([[0.125, 0.13], [-0.125, -0.12], [1.005, 1.01], [3 * 0.335, 1.01], [-0.001, 0], [1234567.005, 1234567.01]])(
  'rounds the amount %d to %d', (amount, rounded) => expect(roundMoney(amount)).toBe(rounded))
