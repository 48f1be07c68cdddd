import { day, numbered, type Account, type Rows } from './rows'

const TILES_A_ROW = 4
const slide = '<h1>Winter Range</h1><p>Warm drinks, strong cheese, and chocolate for long evenings.</p>'

const kinds = ['Calendar', 'New item', 'Push item', 'Distribution']

/** What representatives show their customers: sheets of products, presentations, and the chains' promotion calendar. */
export const promotionRows = (products: Account[], customers: Account[]): Rows => ({
  cItemLaminateType: [[1, 'Shelf'], [2, 'Promotion']],
  cItemLaminate: [[1, 1, 'Dairy Shelf', 'As it stands in the store', 1, 1], [2, 2, 'Winter Promotion', '', 2, 1]],
  cItemLaminateXref: numbered(
    [1, 2].flatMap((sheet) =>
      products.slice(sheet * 20, sheet * 20 + 16).map(({ cItemId }, place) => [sheet, cItemId, 1 + Math.floor(place / TILES_A_ROW), 1 + (place % TILES_A_ROW), 1]),
    ),
  ),
  cItemLaminateActivityXref: [[1, 1, 3, 1], [2, 2, 3, 1]],
  cItemLaminateConfig: [[1, 'Columns', String(TILES_A_ROW)]],
  cItemLaminateConfigXref: [[1, 2, 1, '4', 1]],
  cImageMap: [[1, 1, 'Winter Range', 'What is new this winter', slide, 1]],
  cItemPromoCal: [...new Set(customers.map(({ parentId }) => parentId).filter(Boolean))].slice(0, 20).flatMap((chain, turn) =>
    kinds.map((text, kind) => {
      const { cItemId, code, upcCode, name, listPrice } = products[turn * kinds.length + kind]
      return {
        cItemPromoCalId: turn * kinds.length + kind + 1, cItemPromoCalTypeId: kind + 1, cAccountId: chain, cItemId, code, upcCode, name,
        startDate: day(10), endDate: day(-30), unitCost: String(listPrice), discount: '5%', miscText: text, active: 1,
      }
    }),
  ),
})
