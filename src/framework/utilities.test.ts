/*
 * Holds tables of inputs and expected results for the helpers that read dates, amounts, typed
 * numbers, keys and mail addresses. Each case stands alone, and `toBe` also tells a number from a
 * text that looks the same.
 */
import { describe, expect, it } from 'vitest'
import { getNumber, get_time_difference, isValidEmail, numberSort, readNumber, roundNumber, setISO8601, takesKey, toProperCase } from './utilities'

describe('dates', () => {
  // The zone's offset is taken off: 10:20 at -05:00 becomes 15:20, and 00:10 at +01:30 falls back
  // to 28 February. Fractions are cut, not rounded, to 250 ms, and month 13 runs on into January.
  it.each([
    ['2013-05-01T10:20:30-05:00', '2013-05-01T15:20:30.000Z'],
    ['20130501T102030Z', '2013-05-01T10:20:30.000Z'],
    ['saved 2013-05-01T10:20:30.2509Z by', '2013-05-01T10:20:30.250Z'],
    ['2012-02-29T00:10:00+01:30', '2012-02-28T22:40:00.000Z'],
    ['2013-13-01T00:00:00Z', '2014-01-01T00:00:00.000Z'],
  ])('reads %s', (text, iso) => expect(setISO8601(text).toISOString()).toBe(iso))

  it('reads a text without a zone as local time, and says when there is no date', () => {
    expect(setISO8601('2013-05-01')).toEqual(new Date(2013, 4, 1))
    expect(setISO8601('2013-05-01 10:20:30')).toEqual(new Date(2013, 4, 1, 10, 20, 30))
    expect(setISO8601('5/1/2013')).toEqual(new Date(2013, 4, 1))
    for (const text of ['', 'soon', null, undefined]) expect(setISO8601(text).getTime()).toBeNaN()
  })
  // -1 ms is floored to -1 s, which is day -1 and the 86,399 s left over, 23:59:59.
  it.each([
    [90_061_001, { days: 1, hours: 1, minutes: 1, seconds: 1 }],
    [-1, { days: -1, hours: 23, minutes: 59, seconds: 59 }],
  ])('tells a difference of %d ms', (milliseconds, difference) => {
    expect(get_time_difference(new Date(5), new Date(5 + milliseconds))).toEqual(difference)
  })
})

describe('numbers', () => {
  // `Number` can read '12.50' and '', so they come back as texts. The point of 'Fr.' goes because
  // a letter stands before it; that of '$.50' stays.
  it.each([['12.50', '12.50'], ['', ''], [7, 7], ['2,500', 2500], ['$2,500.75', 2500.75], ['($5.00)', -5], ['Fr.12.50', 12.5], ['-S/.1,200.50', -1200.5], ['$.50', 0.5], ['none', 0], [undefined, 0]])(
    'reads the amount %j as %j', (value, number) => expect(getNumber<unknown>(value)).toBe(number))
  // '1,000' is ambiguous, but '0,125' and '1234,567' can't be groups of thousands, so their comma
  // is a decimal one.
  it.each([
    ['12,75', 12.75], [' 2.5 ', 2.5], ['-5', -5], [',5', 0.5], ['0,125', 0.125], ['1234,567', 1234.567], ['1,234.50', 1234.5],
    ['1,000', NaN], ['-1,000', NaN], ['1,5,5', NaN], ['12-5', NaN], ['', NaN], ['1e3', NaN],
  ])('reads the typed %j as %d', (typed, number) => expect(readNumber(typed)).toBe(number))
  it.each([[2.345, 2, 2.35], [2.344, 0, 2], [1.005, 2, 1], [2.5, 0, 3], [-2.5, 0, -2]])(
    'rounds %d to %d places', (number, places, rounded) => expect(roundNumber(number, places)).toBe(rounded))
  it.each([
    ['.', '3.5', true, false], ['-', '3.5', true, false], ['7', '3.5', true, true], ['.', '3', true, true], [',', '3', true, true], [',', '3.5', true, false],
    ['.', '3', false, false], ['-', '', false, true], ['Enter', '3', true, false], ['e', '3', true, false],
  ])('the key %s after "%s" (decimal: %s) is taken: %s', (key, text, decimal, taken) => expect(takesKey(key, text, decimal)).toBe(taken))
  // 3.7 and 3 both count as 3 and keep their order; 'none' counts as Infinity and goes last.
  it('sorts by the whole numbers that texts begin with, column by column', () => {
    expect(numberSort(['12 cm', 3.7, 3, '-1', 'none'])).toEqual(['-1', 3.7, 3, '12 cm', 'none'])
    const rows = [{ row: '2', place: 1 }, { row: '10', place: 2 }, { row: '2', place: 0 }]
    expect(numberSort(rows, 'row', 'place').map(({ row, place }) => `${row}.${place}`)).toEqual(['2.0', '2.1', '10.2'])
  })
})

describe('texts', () => {
  // A comma anywhere becomes the only separator, so the ';' in the mixed list stays inside one
  // address and fails. A ';' at the end leaves an empty address.
  it.each([
    ['a.b@shop.example', true], ['a@shop.example;b@shop.example', true], ['a@shop.example; b@shop.example', false],
    ['a@shop.example,b@shop.example;c@shop.example', false], ['a@shop.example;', false], ['', false],
    ['"front desk"@[10.0.0.999]', true], ['a..b@shop.example', false], ['a@shop', false],
  ])('"%s" can be mailed to: %s', (text, valid) => expect(isValidEmail(text)).toBe(valid))
  it('are cased as names need them', () => {
    expect(toProperCase('mc DONALD  st')).toBe('Mc DONALD  St')
  })
})
