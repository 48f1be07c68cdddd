/*
 * Feeds space-separated keys one by one through `press`, each call taking the state that the last
 * one returned. The tables check either the display or what `workedOut` makes of an entry left
 * without "=".
 */
import { expect, it } from 'vitest'
import { nothing, press, workedOut } from './calculator'

// There is no precedence: in 5 + 3 * 2 the "*" first works out 8, which gives 16.
it.each([
  ['7 * 6 =', '42'],
  ['5 + 3 * 2 =', '16'],
  ['1 2 - 5', '12-5'],
  ['1 2 - 5 =', '7'],
  ['1 0 / 3 =', '3.3333'],
  ['4 / 0 =', 'Divide by zero!'],
  ['- =', 'Error!'],
  ['- 5', '-5'],
  ['0 1 0 + 1 =', '11'],
  ['3 . 1 4 1 5 9 =', '3.1416'],
  ['=', 'Error!'],
  ['1 2 <- 3', '13'],
  ['9 * 9 C 4', '4'],
  ['. 5 + . 2 5 =', '0.75'],
  ['5 + 3 = 2', '2'],
  ['5 + 3 = - 2 =', '6'],
  ['4 / 0 = 7', '7'],
])('%s shows %s', (keys, shown) => {
  expect(keys.split(' ').reduce(press, nothing).entry).toBe(shown)
})

it.each([['4 0 * . 9', '36'], ['1 2 - 5', '7'], ['- 5', '-5'], ['2 . 5', '2.5'], ['4 0 *', 'Error!']])('%s is left as %s', (keys, left) => {
  expect(workedOut(keys.split(' ').reduce(press, nothing))).toBe(left)
})

it.each([
  ['7', '7'], ['1 2', '12'], ['+ 2 =', '27'], ['<- 8', '8'], ['* 1 2 =', '300'],
])('with 25 there before, %s shows %s', (keys, shown) => {
  expect(keys.split(' ').reduce(press, { ...nothing, entry: '25', isGiven: true }).entry).toBe(shown)
})

// Only the first number is held to two decimals: 40 × 0.125 is 5, where 0.12 would give 4.8.
it.each([
  ['1 2 . 3 4 5', '12.34'],
  ['- 5 . 1 2 3', '-5.12'],
  ['4 0 * . 1 2 5', '5'],
  ['2 0 / 3', '6.67'],
  ['2 0 / 3 = + 1 . 0 0 5', '7.68'],
])('an amount of money: %s is left as %s', (keys, left) => {
  expect(workedOut(keys.split(' ').reduce(press, { ...nothing, places: 2 }))).toBe(left)
})
