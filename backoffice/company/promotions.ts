/*
 * Gives each of the first chains one promotion of each kind, with prices worked out from the
 * product's list price. Chains are found through the parentId of their shops.
 */
import { day, type Account, type Rows } from './rows'

const kinds = ['Calendar', 'New item', 'Push item', 'Distribution']
const SHOWN_CHAINS = 20

const money = (amount: number) => amount.toFixed(2)

/** The promotion calendar of the chains: one product of each kind. */
export const promotionRows = (products: Account[], customers: Account[]): Rows => ({
  cItemPromoCal: [...new Set(customers.map(({ parentId }) => parentId).filter(Boolean))]
    .slice(0, SHOWN_CHAINS)
    .flatMap((chain, turn) =>
      kinds.map((text, kind) => {
        // Each chain gets the next four products: turn 2 and kind 3 lead to place 11. Twenty
        // chains need 80 products.
        const { cItemId, code, upcCode, name, listPrice } = products[turn * kinds.length + kind]
        const price = Number(listPrice)
        // At a list price of 10, the discount is 0.50, the net cost 9.50 and the sale price 12.50.
        // The gross profit of 24 percent is (12.50 - 9.50) / 12.50 and holds for any price, as
        // long as these factors stay.
        return {
          cItemPromoCalId: turn * kinds.length + kind + 1,
          cItemPromoCalTypeId: kind + 1,
          cAccountId: chain,
          cItemId,
          code,
          upcCode,
          name,
          startDate: day(10),
          endDate: day(-30),
          unitCost: money(price),
          retail: money(price * 1.4),
          discount: money(price * 0.05),
          netCost: money(price * 0.95),
          salePrice: money(price * 1.25),
          grossProfit: '24',
          miscDate: day(-7),
          miscQty: 12,
          miscText: text,
          active: 1,
        }
      }),
    ),
})
