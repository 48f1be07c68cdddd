/*
 * Checks the texts that dates, stocks, codes and amounts take for the user. The formatters read
 * their settings through a mock from one shared object, so a test sets a value before it calls
 * them. Only the date format and the stock switch are reset before each test; currency, edition,
 * clock, time zone and language are put back by the test that changes them.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { setEdition } from '../framework/environment'
import { getNumber } from '../framework/utilities'
import { speak } from '../testing/language'
import {
  convertBoolToDate, formatDate, formatDateTime, formatDay, formatMoney, formatPhone, formatPrice, formatStock, formatTime, formatUPC, getFrequencyDaysColor,
  priceText,
} from './formats'

/**
 * Hoisted along with the mock, which runs before the imports: a plain constant would not exist yet
 * if a module read a setting while loading.
 */
const settings = vi.hoisted((): Record<string, string> => ({}))
vi.mock('./settings', async (original) => ({ ...await original<object>(), GetSetting: (key: string) => settings[key] ?? '', bGetSetting: (key: string) => settings[key] === 'true' }))

beforeEach(() => Object.assign(settings, { DateFormat: '', ShowInventory: 'true' }))

// Five past midnight is 12:05 am, since 0 % 12 gives 0 and falls back to 12.
it.each([
  ['', '2026-03-09', false, '2026-03-09'],
  ['m-d-Y', '2026-03-09T15:07:09', true, '03-09-2026 3:07:09 pm'],
  ['j M y', '2026-03-09T00:05:00', true, '9 Mar 26 12:05:00 am'],
  ['d.m.Y', 'no date', true, ''],
  ['d.m.Y', null, false, ''],
])('with the format "%s", %s (time: %s) reads "%s"', (format, value, showTime, text) => {
  settings.DateFormat = format
  expect(formatDate(value, showTime)).toBe(text)
})

it('writes the day on which it was here, also once the device has travelled on', () => {
  // In Zurich this is 05:30 on the 25th, in New York 23:30 on the 24th. The second call reuses the
  // cached formatter, which must not keep the first zone.
  const lateEvening = new Date('2026-07-25T03:30:00Z')
  const days = ['Europe/Zurich', 'America/New_York'].map((zone) => {
    vi.stubEnv('TZ', zone)
    return formatDay(lateEvening)
  })
  vi.unstubAllEnvs()
  expect([...days, formatDay('no date'), formatDay(null)]).toEqual(['Jul 25', 'Jul 24', '', ''])
})

it.each([
  ['0445550180', '044-555-0180'],
  ['+41 44 555 01 80', '+41 44 555 01 80'],
  ['555-0180', '555-0180'],
  [null, ''],
])('the phone number %s loses no digit: %s', (phone, text) => expect(formatPhone(phone)).toBe(text))

// NaN fails both comparisons and so ends as red; -7 is the first whole day that does.
it.each([[3, 'green'], [0, 'green'], [-0.5, 'yellow'], [-6, 'yellow'], [-7, 'red'], [Number.NaN, 'red']])(
  'a visit due in %s days is %s', (days, color) => expect(getFrequencyDaysColor(days)).toBe(color))

// 2.99 cases of 6 leave 5.94 units, which round to a full pack and so to 3 cases; 2.05 leave 0.3,
// shown as 0 units.
it.each<[number, number, boolean, string | number]>([
  [12, 1, false, 12], [2.99, 6, false, 3], [2.5, 6, false, '2[3U]'], [0.5, 6, false, '[3U]'], [2.05, 6, false, '2[0U]'], [2.4, 1, false, 2], [-3, 6, false, 0],
  [-3, 6, true, -3], [-2.5, 6, true, '-2[3U]'],
])('a stock of %s cases of %s reads %s', (stock, packSize, showNegative, shown) => expect(formatStock(stock, packSize, showNegative)).toBe(shown))

it('users who may not see the stock learn whether there is any', () => {
  settings.ShowInventory = 'false'
  expect([formatStock(0.5, 6), formatStock(-3, 6)]).toEqual([1000, 0])
  // The warehouse's people always see it.
  setEdition(4)
  expect(formatStock(0.5, 6)).toBe('[3U]')
  setEdition(1)
})

it.each([['012345678905', '0-12345-67890-5'], ['1234567890', '12345-67890'], ['12345A', '12345A']])('the barcode %s reads %s', (code, shown) =>
  expect(formatUPC(code)).toBe(shown))

it('a moment of today is its time alone', () => {
  // Months count from 0, so this is 9 March. The time keeps the space that would part it from the
  // day.
  vi.useFakeTimers({ now: new Date(2026, 2, 9, 18) })
  const read = [formatDateTime('2026-03-09T15:07:09'), formatDateTime('2026-03-08T09:07:09'), formatDateTime(''), convertBoolToDate(1), convertBoolToDate(0)]
  vi.useRealTimers()
  expect(read).toEqual([' 3:07:09 pm', '2026-03-08 9:07:09 am', '', '03/09/2026', ''])
})

it.each([[0.125, '$0.125', '0.125'], [12, '$12.00', '12.00'], [2500.75, '$2,500.75', '2500.75'], [-0.3333, '-$0.3333', '-0.3333']])(
  'a price of %d reads %s, and %s in its field', (price, shown, typed) => expect([formatPrice(price), priceText(price)]).toEqual([shown, typed]))

it.each([['', '-$1,250.50'], ['Fr.', '-Fr.1,250.50'], ['CHF ', '-CHF 1,250.50'], ['B/.', '-B/.1,250.50'], ['€', '-€1,250.50']])(
  'writes amounts in the currency "%s", and reads them back', (currencySymbol, shown) => {
    settings.currencySymbol = currencySymbol
    const texts = [-1250.5, 12.5, 0.05].map((amount) => formatMoney(amount))
    // The texts are read back with the symbol no longer set, and the reset before each test would
    // leave it.
    settings.currencySymbol = ''
    expect([texts[0], ...texts.map(getNumber)]).toEqual([shown, -1250.5, 12.5, 0.05])
  })

it('counts the hours to 24, but in English', async () => {
  expect(formatTime('2024-05-02T15:04:05')).toBe('3:04:05 pm')
  await speak('Pусский')
  expect(formatTime('2024-05-02T15:04:05')).toBe('15:04:05')
  await speak('English')
})
