/*
 * Opens the model of the product sheets on a test database and follows it from loading to tapping.
 * The first test checks order, badges and what a tap orders after a scan; the second checks whose
 * prices are shown.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setEdition } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { openCompany, set } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../testing/shell'
import { createLaminates } from './laminates'
import type { ProductStanding } from './screens'

const [PIECE, THERE, LACKING] = [3, 1, 2]

// THERE gets pos 0 and LACKING pos 1, so the database alone would put THERE first. The piece hangs
// below LACKING.
beforeEach(async () => {
  await openCompany()
  setEdition(2)
  await addRows('cItem', [{ cItemId: PIECE, cItemGroupId: 1, name: 'Single piece', parentId: LACKING, active: 1 }])
  await addRows('cItemLaminateType', [{ cItemLaminateTypeId: 1, name: 'laminate3x3' }])
  await addRows('cItemLaminate', [{ cItemLaminateId: 1, cItemLaminateTypeId: 1, name: 'Sheet', active: 1 }])
  await addRows(
    'cItemLaminateXref',
    [THERE, LACKING].map((cItemId, pos) => ({
      cItemLaminateXrefId: cItemId, cItemLaminateId: 1, cItemId, row: 1, pos, active: 1,
    })),
  )
})
afterEach(() => setEdition(1))

it('who orders after a scan sees first what lacks on the shelf, and orders it with a tap', async () => {
  const ordered = new Map<number, number>()
  const standings: Record<number, ProductStanding> = {
    [THERE]: { isOpen: false, isInStock: true, tone: 'green' },
    [LACKING]: { isOpen: true, isInStock: false, tone: 'red' },
  }
  const model = createLaminates()
  await model.ActivityScanInit({
    quantities: {
      // Quantities are kept under the id that is ordered, here the piece, while the standings
      // above go by the product on the shelf.
      of: ({ cItemId }) => ordered.get(cItemId!) ?? 0,
      async set({ cItemId }, quantity) {
        ordered.set(cItemId!, quantity)
        return true
      },
      // No limit, so no tap is refused.
      limit: () => undefined,
      badge: ({ cItemId }) => ({ text: String(ordered.get(cItemId!) ?? 0), tone: 'green' }),
    },
    found: {
      products: [THERE, LACKING].map((cItemId) => ({ cActivityId: 5, cItemId })),
      standing: ({ cItemId }) => standings[cItemId!],
    },
  })
  const { tiles } = model.screen.sheet
  // The first tile is LACKING, as it is still open. Its tap adds one to piece 3, and its badge
  // takes the red of the standing although the quantities say green.
  await model.pressBadge(tiles[0])
  expect(tiles.map((tile) => [tile.onShelf, model.badge(tile)])).toEqual([
    [LACKING, { text: '1', tone: 'red' }],
    [THERE, { text: '0', tone: 'green' }],
  ])
  expect([...ordered]).toEqual([[PIECE, 1]])
})

it('tells what the customer on the screen pays, whoever ordered last', async () => {
  setEdition(1)
  await set({ AutoApplySpecials: 'true' })
  const [AGREED, OTHER] = [2000, 2001]
  await addRows('cCustomerPrice', [{
    cCustomerPriceId: 1, cItemId: THERE, cAccountId: AGREED, newPrice: 7, startDate: '2020-01-01', endDate: '2099-01-01',
  }])
  useShell()
  const prices: number[] = []
  // The customer is switched before each model loads its sheet. The price of 7 is agreed with the
  // first one only, so the second sees the usual 10.
  for (const account of [AGREED, OTHER]) {
    ZORRovo.Main!.switchCards(fakeCard('CustomerDetail', { record: { whose: () => account, lend: () => () => {} } }))
    const model = createLaminates()
    await model.ActivityScanInit({})
    prices.push(model.screen.sheet.tiles.find(({ onShelf }) => onShelf === THERE)!.price)
  }
  expect(prices).toEqual([7, 10])
})
