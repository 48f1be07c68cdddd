/*
 * Checks how one document line becomes a stock movement: its sign, its size in cases, the item it
 * lands on, and when there is none. Each case changes a few fields of one shared line. The edition
 * and the reason code setting are global state, so they are put back after each test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { setEdition } from '../../framework/environment'
import { stockMovement, type StockMovement } from './stockMovement'

const line = { cItemId: 1, ItemStatusId: 1, qty: 5, cUnitTypeId: 1, packSize: 12, cWarehouseId: 2, parentId: 0 }
afterEach(() => {
  setEdition(1)
  vi.restoreAllMocks()
})

// Only the fields named in a row are compared; `undefined` means the line must not move stock. For
// the part of a case, 2 sold with a pack size of 12 become -2 * 12 = -24 on item 9, its parent.
it.each<[string, number, Partial<typeof line>, Partial<StockMovement> | undefined]>([
  ['an invoice takes goods out', 2, {}, { quantity: -5, source: 2, kind: 10 }],
  ['units count as parts of a case', 2, { qty: 12, cUnitTypeId: 2, packSize: 6 }, { quantity: -2 }],
  ['units without a pack size count whole', 2, { cUnitTypeId: 2, packSize: 0 }, { quantity: -5 }],
  ['returned goods come in', 2, { ItemStatusId: 7, qty: -3 }, { quantity: 3 }],
  ['exchanged goods come in', 2, { ItemStatusId: 9, qty: 2 }, { quantity: 2, kind: 11 }],
  ['other credits settle money only', 2, { ItemStatusId: 4 }, undefined],
  ['a credit brings goods back', 4, { ItemStatusId: 7 }, { quantity: 5, source: 3, kind: 10 }],
  ['a credit never takes goods out', 4, { ItemStatusId: 1 }, undefined],
  ['a purchase brings goods in', 10, {}, { quantity: 5, source: 1, kind: 12 }],
  ['a transfer takes them out', 11, {}, { quantity: -5, source: 3, kind: 4 }],
  ['a count says what is there', 13, { qty: 0 }, { quantity: 0, isCount: true, kind: 1 }],
  ['received goods come in', 16, {}, { quantity: 5, source: 3, kind: 1 }],
  ['an order moves nothing', 1, {}, undefined],
  ['a part of a case moves its case', 2, { qty: 2, parentId: 9 }, { item: 9, quantity: -24 }],
])('%s', (_, type, values, movement) => {
  const moved = stockMovement({ ...line, ...values }, type)
  if (movement) expect(moved).toMatchObject(movement)
  else expect(moved).toBeUndefined()
})

// The same parent as in the last row above, but here the line keeps its own item and -5 is not
// multiplied by 12.
it('keeps parts of a case in stocks of their own in other editions', () => {
  setEdition(2)
  expect(stockMovement({ ...line, parentId: 9 }, 2)).toMatchObject({ item: 1, quantity: -5 })
})

it.each([[1, -5], [9, -5], [10, -5], [7, 5], [4, undefined]])(
  'sells at any price, where each has a reason: status %i', (ItemStatusId, quantity) => {
    vi.spyOn(iZOR, 'showReasonCodes').mockReturnValue(true)
    const moved = stockMovement({ ...line, ItemStatusId }, 2)
    // `quantity && 10` is undefined where no movement is expected, so one comparison covers both
    // outcomes.
    expect([moved?.quantity, moved?.kind]).toEqual([quantity, quantity && 10])
  },
)
