import { beforeEach, expect, it, vi } from 'vitest'
import { formatDate, formatPhone, getFrequencyDaysColor } from './formats'

const settings = vi.hoisted(() => ({ DateFormat: '' }))
vi.mock('./settings', () => ({ GetSetting: (key: keyof typeof settings) => settings[key] ?? '' }))

beforeEach(() => { settings.DateFormat = '' })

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

it.each([
  ['0445550180', '044-555-0180'],
  ['+41 44 555 01 80', '+41 44 555 01 80'],
  ['555-0180', '555-0180'],
  [null, ''],
])('the phone number %s loses no digit: %s', (phone, text) => expect(formatPhone(phone)).toBe(text))

it.each([[3, 'green'], [0, 'green'], [-0.5, 'yellow'], [-6, 'yellow'], [-7, 'red'], [Number.NaN, 'red']])(
  'a visit due in %s days is %s', (days, color) => expect(getFrequencyDaysColor(days)).toBe(color))
