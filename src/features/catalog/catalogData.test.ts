/*
 * Checks the two catalog commands against an in-memory database, from the request to the shaped
 * rows. A company is opened afresh before each test and given four lines of activity 7; the tests
 * then add the history, vendors or promotions they need. Importing catalogData for its effect is
 * what registers the commands.
 */
import { beforeEach, expect, it } from 'vitest'
import { handleRequest } from '../../framework/commands'
import { localDay } from '../../framework/values'
import { openCompany, rows } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import './catalogData'

const today = localDay()

beforeEach(async () => {
  await openCompany()
  // Product 1 gets a minimum above its list price, to show that the lower of the two is taken; the
  // others have none.
  await rows('UPDATE cItem SET minPrice = iif(cItemId = 1, 12, NULL)')
  await addRows(
    'cActivityDetail',
    [
      [1, 2, 1],
      [2, 1, 1],
      [3, 1, 0],
      [4, 99, 1],
    ].map(([cActivityDetailId, cItemId, active]) => ({
      cActivityDetailId,
      cActivityId: 7,
      cItemId,
      details: `Line ${cItemId}`,
      active,
    })),
  )
})

it('a custom scan shows the products of its lines in their order, with what was scanned before', async () => {
  await addRows('cActivityResultScanHistory', [
    { cAccountId: 2000, cItemId: 1, resultValueH1: 1, accountRepIdH1: 1, resultValueH3: 5 },
  ])
  // Product 1 has 5 from its history and a minimum cut from 12 to 10. Product 2 has no history,
  // which gives 0, and no minimum, which gives an empty text.
  const found = await handleRequest('searchCatalog', { cActivityTypeId: 8, cActivityId: 7, cAccountId: 2000 })
  expect(found.map(({ cItemId, inStock, minPrice, misc5 }) => [cItemId, inStock, minPrice, misc5])).toEqual([
    [1, 5, 10, 2],
    [2, 0, '', 1],
  ])
})

it('a commitment survey shows what the vendor sells, each product once', async () => {
  await addRows(
    'cActivityDetailMisc',
    [1, 2].map((id) => ({
      cActivityDetailMiscId: id,
      cActivityDetailId: id,
      decVal: 4,
      decVal2: 8,
      dateVal: `2027-01-0${id}`,
      varVal: '',
    })),
  )
  // Two prices for product 1 must not list it twice. Product 2 costs exactly 0.1, which is not
  // above the limit, so it stays out.
  await addRows(
    'cItemVendor',
    [
      [1, 5],
      [1, 6],
      [2, 0.1],
    ].map(([cItemId, price], index) => ({ cItemVendorId: index + 1, cItemId, cAccountId: 601, price, active: 1 })),
  )
  const search = { cActivityTypeId: 6, cActivityId: 7, cAccountId: 2000, vendor: 601 }
  expect(
    (await handleRequest('searchCatalog', search)).map(({ cItemId, misc1, misc2 }) => [cItemId, misc1, misc2]),
  ).toEqual([[1, 4, 8]])
  // Product 1 is not of group 2, so nothing is left.
  expect(await handleRequest('searchCatalog', { ...search, cItemGroupId: 2 })).toEqual([])
})

it("a chain's promotions are shown up to their last day, also of products that are gone", async () => {
  // The comparison yields 1 for product 1 and 0 for the rest, which makes it the sole active
  // product.
  await rows("UPDATE cItem SET imageName = '1.jpg', active = cItemId = 1")
  await addRows(
    'cItemPromoCal',
    [
      [1, 1, today],
      [2, 2, '2090-01-01'],
      [3, 1, '2020-01-01'],
    ].map(([cItemPromoCalId, cItemId, endDate]) => ({
      cItemPromoCalId,
      cItemPromoCalTypeId: 1,
      cAccountId: 1900,
      cItemId,
      name: `Offer ${cItemPromoCalId}`,
      endDate,
      active: 1,
    })),
  )
  // Offer 1 ends today and still counts, offer 2 keeps its row but loses the picture of its
  // inactive product, and offer 3 is over.
  const found = await handleRequest('getItemPromoData', { cAccountId: 1900, type: 1 })
  expect(found.map(({ name, fileName }) => [name, fileName])).toEqual([
    ['Offer 1', '1.jpg'],
    ['Offer 2', null],
  ])
})
