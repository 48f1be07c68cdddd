import { afterEach, beforeEach, expect, it } from 'vitest'
import { setEdition } from '../../framework/environment'
import { openCompany } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { createLaminates } from './laminates'
import type { ProductStanding } from './screens'

const [PIECE, THERE, LACKING] = [3, 1, 2]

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
      of: ({ cItemId }) => ordered.get(cItemId!) ?? 0,
      async set({ cItemId }, quantity) {
        ordered.set(cItemId!, quantity)
        return true
      },
      limit: () => undefined,
      badge: ({ cItemId }) => ({ text: String(ordered.get(cItemId!) ?? 0), tone: 'green' }),
    },
    found: {
      products: [THERE, LACKING].map((cItemId) => ({ cActivityId: 5, cItemId })),
      standing: ({ cItemId }) => standings[cItemId!],
    },
  })
  const { tiles } = model.screen.sheet
  await model.pressBadge(tiles[0])
  expect(tiles.map((tile) => [tile.onShelf, model.badge(tile)])).toEqual([
    [LACKING, { text: '1', tone: 'red' }],
    [THERE, { text: '0', tone: 'green' }],
  ])
  expect([...ordered]).toEqual([[PIECE, 1]])
})
