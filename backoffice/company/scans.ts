import type { Account, Rows } from './rows'

/** What is scanned in stores, beside the questions that are asked there. */

export const SHELF_SCAN = 3
export const RACK_AUTHORISATION = 5
export const ZERO_SALES = 8
export const DISPLAY_SCAN = 10

/** Behind those of the surveys, which are numbered like their kinds. */
const REASON = 101
const ONE_OPTION = 9

const reasons = ['Delisted', 'No room', 'Old stock', 'Never sold']

/** Every product of a custom scan answers the same question. */
export const reasonRows: Rows = {
  cActivityLegend: [
    {
      cActivityLegendId: REASON,
      cActivityLegendTypeId: ONE_OPTION,
      name: 'Reason',
      minValue: '',
      maxValue: '',
      active: 1,
    },
  ],
  cActivityLegendXref: reasons.map((name, index) => ({
    cActivityLegendXrefId: 101 + index,
    cActivityLegendId: REASON,
    name,
    active: 1,
  })),
}

const FIRST_LINE = 1001
const SHELF = 40
/** What the large company looks for on a shelf. */
const LONG_SHELF = 2000

const usual = { parentId: 0, parentResult: 0, cOperatorId: 0, autoFill: 0, autoFillType: 0, isNew: 0, active: 1 }

/** The products that each scan looks for, under their own rating; `grid` says what stands on a chain's racks. */
export function scanLines(products: Account[], grid: number): Rows[string] {
  const productsOf = (cActivityId: number, from: number, count = SHELF) =>
    products.slice(from, from + count).map((product, index) => ({
      ...usual,
      cActivityId,
      cActivityLegendId: product.cItemRatingId,
      cItemId: product.cItemId,
      lineNumber: index + 2,
      details: product.name,
      isNew: product.isNew,
    }))
  return [
    {
      ...usual,
      cActivityId: ZERO_SALES,
      cActivityLegendId: REASON,
      cItemId: 0,
      lineNumber: 1,
      details: 'Why does it not sell?',
    },
    {
      ...usual,
      cActivityId: RACK_AUTHORISATION,
      cActivityLegendId: 0,
      cItemId: grid,
      lineNumber: 1,
      details: 'Racks of the chain',
    },
    ...productsOf(SHELF_SCAN, 0, products.length > LONG_SHELF ? LONG_SHELF : SHELF),
    ...productsOf(ZERO_SALES, SHELF),
    ...productsOf(DISPLAY_SCAN, 2 * SHELF),
  ].map((line, index) => ({ cActivityDetailId: FIRST_LINE + index, ...line }))
}

/** The rating of products for which the office works out how many stores of a chain sell them. */
const SHARED = 2
const FIRST_SHARE = 1_000_001
const shares = [0, 25, 60]
/** The last two answers; the third place holds what the office has worked out. */
const neverSold = { resultValueH1: 104, resultValueDisplayH1: 'Nev', resultValueH2: 104, resultValueDisplayH2: 'Nev' }

/** What a custom scan says of each product besides its history. */
export const shareHistory = (lines: Rows[string], customers: Account[]): Rows[string] =>
  (lines as Account[])
    .filter((line) => line.cActivityId === ZERO_SALES && line.cActivityLegendId === SHARED)
    .flatMap(({ cActivityDetailId }, index) =>
      customers.slice(0, 200).map(({ cAccountId }) =>
        ({ cActivityDetailId, cAccountId, miscValueH3: shares[index % 3] })),
    )
    .map((row, index) => ({
      cActivityResultDetailHistoryId: FIRST_SHARE + index,
      cActivityId: ZERO_SALES,
      ...neverSold,
      miscValue2H3: 'of 12',
      resultValueH3: 4,
      ...row,
    }))
