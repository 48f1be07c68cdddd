/*
 * Checks what the detail screen tells about a product and how it behaves while the user moves on.
 * The first group calls `detailRows` on made-up products, with no screen. The tests after it drive
 * `createProductDetail`: they open a product with its list, go on to a neighbour, and look at the
 * store or at what was picked. The modules imported for their effect alone register the commands
 * that the screen asks for.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings, SaveSetting } from '../../database/settings'
import { setEdition } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { shell } from '../../shell/state'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { useShell } from '../../testing/shell'
import './productData'
import { createProductDetail, detailRows } from './productDetail'
import type { ListedProduct } from './productSearchData'
import './specialData'

/**
 * Twelve pieces for $24.00 make $2.00 a unit. The note is the word "null", which must not show up
 * as a note.
 */
const product = (more: Partial<ListedProduct> = {}): ListedProduct => ({
  cItemId: 1, code: 'C1', name: 'Ale', category: 'Drinks', price: '$24.00', minPrice: null, packSize: 12, inStock: 5, imageName: null, note: 'null',
  upcCode: '761', inSpecial: 0, custom: [], ...more,
})

/**
 * One more than the twelve that the screen shows, so that the cut after "Field 12" can be seen.
 */
const custom = Array.from({ length: 13 }, (_, index) => ({ pkId: 1, Id: index, name: `Field ${index + 1}`, value: 'x' }))

// The tables can be created only once the memory database is in place.
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
})
// Edition and `isPLOV` are shared by the whole program and would carry over into the next test.
afterEach(() => {
  setEdition(1)
  shell.isPLOV = false
})

describe('of a product', () => {
  // Undefined means that the product has no such row.
  const valueOf = (label: string, more: Partial<ListedProduct>) => detailRows(product(more)).find((row) => row.label === label)?.value

  it.each<[string, string, Partial<ListedProduct>, unknown]>([
    ['the least price', 'minPrice', { minPrice: 4.5 }, '$4.50'],
    ['no least price that is the price', 'minPrice', { minPrice: 24 }, undefined],
    ['no least price of nothing', 'minPrice', { minPrice: 0 }, undefined],
    ['the price of a unit', 'UPrice', {}, '$2.00'],
    ['no unit of a single piece', 'UPrice', { packSize: 1 }, undefined],
    ['no retail price of a few cents', 'MSRP', { msrp: 0.05 }, undefined],
    ['no missing note', 'Notes', {}, undefined],
    ['the lines of a note', 'Notes', { note: 'Keep<BR/>cool' }, 'Keep\ncool'],
    ['the weight, if there is one', 'Gross_Weight', { grossWeight: 0 }, undefined],
    ["the company's twelfth field", 'Field 12', { custom }, 'x'],
    ['no thirteenth', 'Field 13', { custom }, undefined],
  ])('users see %s', async (_, label, more, value) => {
    // With both settings on, a missing unit price or weight is due to the product: a pack of 1, or
    // a weight of 0.
    await SaveSetting('ShowUnitPrice', 'true')
    await SaveSetting('ShowGrossWeight', 'true')
    expect(valueOf(label, more)).toBe(value)
  })

  it('the warehouse sees no prices', () => {
    setEdition(4)
    expect(detailRows(product({ minPrice: 4, msrp: 9 })).filter(({ value }) => String(value).includes('$'))).toEqual([])
  })

  // 4 lies above zero and differs from the price of 24, so only `isPLOV` can hide it.
  it("customers' own users see no least price", () => {
    shell.isPLOV = true
    expect(detailRows(product({ minPrice: 4 })).map(({ value }) => value)).not.toContain('$4.00')
  })
})

it('shows the offers of each product', async () => {
  await addRows('cItem', [{ cItemId: 1, name: 'Ale', listPrice: 24 }])
  await addRows('cItemSpecial', [
    { cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 6, name: 'Spring', amount: 1, startDate: '2000-01-01', endDate: '2999-12-31', active: 1 },
  ])
  // Both are marked as on special, but only the first has an offer in the table. The second must
  // therefore end with an empty text and not keep "Spring".
  const listed = [product({ inSpecial: 1 }), product({ cItemId: 2, inSpecial: 1 })]
  const { detail, updateProductDetail } = createProductDetail()
  await updateProductDetail(listed[0], listed)
  expect(detail.more).toContain('Spring: $1.00')
  // Without a list of its own the call keeps the one given before.
  await updateProductDetail(listed[1])
  expect([detail.product?.cItemId, detail.more]).toEqual([2, ''])
})

it('adds the product on the screen, whatever a search has listed since', async () => {
  useShell()
  const listed = [product(), product({ cItemId: 2 })]
  ZORRovo.ProductsStore!.load(listed)
  const picked: unknown[] = []
  shell.callbackfn = (chosen) => picked.push(chosen?.cItemId)
  const { updateProductDetail, add } = createProductDetail()
  await updateProductDetail(listed[1], listed)
  // The store now holds other products, yet `add` must hand over number 2, the one that was
  // opened.
  ZORRovo.ProductsStore!.load([product({ cItemId: 8 }), product({ cItemId: 9 })])
  await add()
  shell.callbackfn = null
  expect(picked).toEqual([2])
})

it('shows the price at another level, of this product only', async () => {
  // Answers for an amount of 24 only, which also shows that "$24.00" is turned back into a number.
  // The second product costs 9 and gets no level, so the "Gold" of the first must be gone.
  ZORRovo.PriceLevels = { getPriceLevels: async (_, price) => (price === 24 ? { name: 'Gold ($20.00)', price: 20 } : undefined) }
  const listed = [product(), product({ cItemId: 2, price: '$9.00' })]
  const { detail, updateProductDetail, showLevel } = createProductDetail()
  await updateProductDetail(listed[0], listed)
  await showLevel()
  expect(detail.level).toBe('Gold ($20.00)')
  await updateProductDetail(listed[1])
  await showLevel()
  expect(detail.level).toBe('')
})
