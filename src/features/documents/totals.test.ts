/*
 * Checks the arithmetic of a single line first, then that of a whole document, and finally that
 * the two agree. Both parts build their lines from one shared sale, so a row names only what
 * differs from it. Expected amounts are worked out by hand to the cent, which also pins down where
 * rounding happens.
 */
import { describe, expect, it } from 'vitest'
import { roundMoney } from '../../framework/values'
import { discountOf, documentTotals, lineTotal, type LineRules, type TotalRules } from './totals'
import type { Totals } from './types'

/**
 * A case of 12 costs 12, so a single unit comes to 1 and most expected totals can be read off the
 * quantity.
 */
const sale = { price: 12, discount: 0, miscAmount: 0, qty: 1, packSize: 12, cUnitTypeId: 1, ItemStatusId: 1, cWarehouseId: 1, weight: 0, grossWeight: 0 }
type TestLine = Partial<typeof sale>

describe('a line', () => {
  // Price, discount and deposit are given per case, also for units: a discount of 1.2 is 0.1 a
  // unit, so 12 units come to 12 - 1.2 = 10.8. With weight, 2 pieces of 1.5 count as 3: 3 * 12 - 3
  // * 1.2 = 32.4. Half a cent rounds upwards, so -0.375 becomes -0.37.
  it.each<[string, TestLine, LineRules, number]>([
    ['cases at the price of a case', { qty: 3 }, {}, 36],
    ['units at a part of it', { qty: 6, cUnitTypeId: 2 }, {}, 6],
    ['units less a part of the case discount', { qty: 12, cUnitTypeId: 2, discount: 1.2 }, {}, 10.8],
    ['units without a pack size', { qty: 2, cUnitTypeId: 2, packSize: 0 }, {}, 24],
    ['a deposit for each piece', { qty: 2, miscAmount: 0.25 }, {}, 24.5],
    ['units with a part of the case deposit', { qty: 6, cUnitTypeId: 2, miscAmount: 7 }, {}, 9.5],
    ['an exchange without value, with its deposit', { qty: 6, price: 24, cUnitTypeId: 2, ItemStatusId: 9, miscAmount: 0.5 }, {}, 0.25],
    ['an exchange with value, under reason codes', { qty: 6, price: 24, cUnitTypeId: 2, ItemStatusId: 9 }, { showReasonCodes: true }, 12],
    ['goods by weight', { qty: 2, weight: 1.5 }, { multiplyQtyByWeight: true }, 36],
    ['by the piece what has no weight', { qty: 2 }, { multiplyQtyByWeight: true }, 24],
    ['their discount by weight as well', { qty: 2, weight: 1.5, discount: 1.2 }, { multiplyQtyByWeight: true }, 32.4],
    ['units of a company that counts in cases', { qty: 10, cUnitTypeId: 2 }, { showInCases: true }, 120],
    ['goods that come back', { qty: -3, price: 0.125 }, {}, -0.37],
    ['them by weight and without deposit', { qty: -2, weight: 1.5, miscAmount: 1 }, { multiplyQtyByWeight: true }, -36],
  ])('counts %s', (_, line, rules, total) => expect(lineTotal({ ...sale, ...line }, rules)).toBe(total))
})

describe('a document', () => {
  // With order type 1 no quantity counts as free, even though the lines' warehouse equals
  // `freeWarehouse`; the row on free goods changes both the type and the warehouse.
  const rules: TotalRules = { OrderTypeId: 1, taxRate: 0, discountAmount: 0, freeWarehouse: 1, prevBalance: 0, payment: 0 }
  const totals = (lines: TestLine[], more: Partial<TotalRules> = {}): Totals =>
    documentTotals(lines.map((line) => ({ ...sale, ...line })), { ...rules, ...more })

  // The tax row runs 120 - 12 - 8 = 100 net, then 8% on that. The weight row is 2 * 6 for the
  // cases plus 6 * 6 / 12 = 3 for the units, while the returned line adds nothing. Paid on
  // delivery, the payment is the document's own 12, so of 62 the earlier 50 stay open.
  it.each<[string, TestLine[], Partial<TotalRules>, Partial<Totals>]>([
    ['nothing', [], {}, { totalAmount: 0, balance: 0, totalQty: 0 }],
    ['units of a case', [{ qty: 10, cUnitTypeId: 2 }], {}, { subTotal: 10, totalQty: 10, totalUnitsQty: 10 }],
    ['units where all are cases', [{ qty: 10, cUnitTypeId: 2 }], { showInCases: true }, { subTotal: 120, totalUnitsQty: 10 }],
    ['a case discount on units', [{ qty: 12, cUnitTypeId: 2, discount: 1 }], {}, { totalDiscount: -1, totalAmount: 11 }],
    ['each line rounded', [{ qty: -3, price: 0.125 }, { qty: 3, price: 0.125 }], {}, { totalCredit: -0.37, subTotal: 0.38, totalAmount: 0.01 }],
    ['an exchange as a quantity only', [{ qty: -2, ItemStatusId: 9 }], {}, { totalCredit: 0, totalQtyCred: 2, totalLineItems: 1 }],
    ['tax on the net after credits and discounts', [{ qty: 10 }, { qty: -1 }], { taxRate: 8, discountAmount: 8 },
      { net: 100, taxAmount: 8, totalAmount: 108 }],
    ['a negative tax on a credit', [{ qty: -10, price: 10 }], { taxRate: 8 }, { taxAmount: -8, totalAmount: -108 }],
    ['deposits of sold goods', [{ qty: 2, miscAmount: 0.25 }, { qty: -2, miscAmount: 0.25 }], {}, { totalMiscAmount: 0.5, totalAmount: 0.5 }],
    ['an exchange as its line shows it', [{ qty: 2, ItemStatusId: 9, discount: 1 }], {}, { totalAmount: 0 }],
    ['the weight of what goes out', [{ qty: 2, grossWeight: 6 }, { qty: 6, cUnitTypeId: 2, grossWeight: 6 }, { qty: -1, grossWeight: 6 }], {},
      { totalGrossWeight: 15 }],
    ['free goods of an invoice', [{ qty: 2, cWarehouseId: 5, price: 0 }, { qty: 1 }], { OrderTypeId: 2, freeWarehouse: 5 },
      { totalQtyFree: 2, totalQty: 1 }],
    ['the balance from before, which is no part of the document', [{ qty: 1 }], { prevBalance: 50, payment: 10 },
      { totalAmount: 12, total: 62, balance: 52 }],
    ['an invoice paid on delivery', [{ qty: 1 }], { prevBalance: 50, payment: 'all' }, { balance: 50 }],
  ])('counts %s', (_, lines, more, expected) => expect(totals(lines, more)).toMatchObject(expected))

  it('is the sum of what its lines show', () => {
    // The first line shows why rounding must match: its discount per unit is 1 / 12, kept as
    // 0.0833, so 1000 units give 83.30 and not 83.33.
    const lines = [{ qty: 1000, cUnitTypeId: 2, discount: 1 }, { qty: 3, price: 0.335, miscAmount: 0.05 }, { qty: -2 }, { qty: 2, ItemStatusId: 9 }]
    const shown = lines.reduce((sum, line) => sum + lineTotal({ ...sale, ...line }), 0)
    // The plain sum can carry a tiny binary remainder, so it is rounded before the exact
    // comparison.
    expect(totals(lines).totalAmount).toBe(roundMoney(shown))
  })

  // The percentage is taken after credits: 120 - 12 = 108, of which 10% is 10.8.
  it('takes a percentage off all lines', () => {
    expect(discountOf([{ ...sale, qty: 10 }, { ...sale, qty: -1 }], rules, 10)).toBe(10.8)
  })
})
