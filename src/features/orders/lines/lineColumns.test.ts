/*
 * Checks which columns a document's list gets for its type, settings and edition, and what a line
 * leaves to add for a calculator. The tests build on one sample line: `lineColumns` picks the
 * columns and headings when it is called, and each column's `text` then turns the line into words.
 * Edition, device and settings outlive a test, so each test sets them before that call and the
 * hook puts them back.
 */
import { afterEach, beforeAll, expect, it } from 'vitest'
import { config } from '../../../config'
import { setDevice, setEdition } from '../../../framework/environment'
import type { Line } from '../../documents/types'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { lineColumns, quantityHeading, restOfSum } from './lineColumns'

/**
 * Several columns print `misc`, so 'noted' turns up as the previous quantity, the vendor, the tags
 * or the ship date. For one piece the price is 30 / 12 = 2.50 and the discount 1.2 / 12 = 0.10.
 */
const line = {
  code: 'A1', upcCode: '760', qty: 6, cUnitTypeId: 2, packSize: 12, price: 30, discount: 1.2, misc: 'noted', lastprice: '28.5', deptCode: 'D4',
} as Line

beforeAll(openCompany)
afterEach(async () => {
  setEdition(1)
  setDevice(null)
  await forgetSettings()
})

const all = { ShowDiscount: 'true', ShowLastPrice: 'true', OrderShowWeightCol: 'true' }
const [tagsCompany] = config.orderAccounts.suggestedTagsHeader

it.each<[string, number, Record<string, string>, number, Record<string, string>]>([
  ['an order', 1, {}, 1, { Quantity: '', Price: '$2.50' }],
  ['an order of a company that shows everything', 1, all, 1,
    { Weight: '', Price: '$2.50', Discount: '$0.10', 'Last Price': '$28.50', Quantity: 'noted' }],
  ['an order whose discounts are picked', 1, { ...all, ShowLastPrice: '', ShowDiscountLevels: 'true' }, 1,
    { Weight: '', Price: '$2.50', Discount: '$0.10', Quantity: '' }],
  ['a count', 13, all, 1, { NewQty: '', 'Prev-Qty': 'noted', Price: '$2.50', 'Last Price': '$28.50' }],
  ['a count without prices', 13, {}, 4, { NewQty: '', 'Prev-Qty': 'noted', UPC: '760' }],
  ['a transfer', 9, all, 1, { Weight: '', UPC: '760', 'Ship Date': 'noted' }],
  ['a suggested order', 7, { ShowDiscount: 'true' }, 1, { Quantity: '', Tags: 'noted', Price: '$2.50' }],
  ['one for vendors, from a store visit', 7, { cAccountId: config.sampleAccount.cAccountId }, 2, { Quantity: '', Vendor: 'noted', UPC: '760', Dept: 'D4' }],
  ['one of a company with tags', 7, { cAccountId: tagsCompany }, 2, { Quantity: '', Tags: 'noted', Price: '$2.50', Dept: 'D4' }],
])('%s shows', async (_, type, settings, edition, shown) => {
  setEdition(edition)
  await set(settings)
  const columns = lineColumns(type).map(({ heading, text }) => [heading, text(line)])
  // The quantity isn't among the columns, so its heading joins them with an empty text. Comparing
  // objects ignores their order; the phone test compares arrays and does check it.
  expect({ [quantityHeading(type)]: '', ...Object.fromEntries(columns) }).toEqual(shown)
})

it('shows the price of a pack where it holds one piece, and short headings on a phone', async () => {
  setDevice('ios-phone')
  await set({ ShowDiscount: 'true' })
  const columns = lineColumns(1)
  expect([quantityHeading(1), ...columns.map(({ heading }) => heading)]).toEqual(['Qty', 'Price', 'Disc'])
  expect(columns.map(({ text }) => text({ ...line, packSize: 1, discount: 0 }))).toEqual(['$30.00', ''])
})

it.each<[string, Partial<Line>, Record<string, string>, string[]]>([
  ['nothing where price and discount are in cents', {}, {}, []],
  ['the case of a piece that costs a fraction of a cent', { price: 19.14, discount: 0 }, {}, ['$19.14 / 12']],
  ['or gets one off', { discount: 1 }, {}, ['($30.00 − $1.00) / 12']],
  ['nothing for a case, whose price stands there in full', { cUnitTypeId: 1, price: 8.415, discount: 0 }, {}, []],
  ['no deposit to what comes back', { qty: -6, miscAmount: 0.25 }, {}, []],
  ['weight and deposit', { miscAmount: 3, weight: 1.5 }, { MultiplyQtyByWeight: 'true' }, ['× 1.5', '+ $0.25']],
  ['the deposit of a case whose pieces bear a fraction of a cent', { miscAmount: 7, weight: 1.5 }, {}, ['+ $7.00 / 12']],
])('a line adds for the calculator %s', async (_, more, settings, texts) => {
  await set(settings)
  expect(restOfSum({ ...line, ...more }).map((text) => text.replaceAll('\u00a0', ' '))).toEqual(texts)
})
