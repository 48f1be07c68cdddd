/*
 * Checks which stored products a scanned code picks: an exact match wins, and only where there is
 * none is the form with or without the leading 0 tried.
 */
import { expect, it } from 'vitest'
import { withBarcode } from './barcodes'

/**
 * Weighted 1 and 3 in turn from the right, its digits add up to 60; ending in 3 they give 61,
 * which fails.
 */
const AMERICAN = '036000291452'

it.each([
  ['as it stands', AMERICAN, [AMERICAN, `0${AMERICAN}`], AMERICAN],
  ['as it stands, with its 0', `0${AMERICAN}`, [AMERICAN, `0${AMERICAN}`], `0${AMERICAN}`],
  ['without the 0 of the scanner', `0${AMERICAN}`, [AMERICAN], AMERICAN],
  ['with the 0 of the office', AMERICAN, [`0${AMERICAN}`], `0${AMERICAN}`],
  ['not when it is a company\'s own number, which no check digit proves', '0036000291453', ['036000291453'], undefined],
  ['not when it is shorter', '04711', ['4711'], undefined],
  ['not when it is European', '4006381333931', ['006381333931'], undefined],
])('a scanned code finds its product %s', (_, code, stored, found) => {
  const products = stored.map((upcCode) => ({ upcCode }))
  expect(withBarcode(products, code, ({ upcCode }) => upcCode)[0]?.upcCode).toBe(found)
})
