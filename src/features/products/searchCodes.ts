/**
 * What a product search looks at. The codes are stored in settings and passed between screens; no user searches by id.
 */
export const searchBy = { all: '0', category: '1', code: '2', name: '3', upc: '4', id: 'id' } as const
export type SearchBy = (typeof searchBy)[keyof typeof searchBy]

export const productFilter = {
  off: 0, inStock: 1, withPhoto: 2, onSale: 3, outOfStock: 4, isNew: 5, inactive: 6, over50: 7, over100: 8, custom: 10,
} as const
export type ProductFilter = (typeof productFilter)[keyof typeof productFilter]

/** What a search asks for in place of a warehouse's id. */
export const warehouseFilter = { vendorPurchase: -1, physicalCount: -2 } as const
