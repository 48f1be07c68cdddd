import { RecordStore } from '../../database/recordStore'
import { ZORRovo } from '../../framework/zorRovo'
import type { CustomFilter } from '../customFields/customFilter'
import type { ListedProduct } from './productSearchData'
import type { Quantities } from './quantities'

/** The document that products are picked for; whose prices are shown otherwise, `accountInHand` knows. */
interface DocumentInHand {
  cAccountId: number
  OrderTypeId: number
  /** The distributor or vendor chosen on it. */
  selectedDistId?: number
}

/** What product screens share with the screens that pick products through them. */
export const products = {
  /** The warehouse of product lookups, or one of `warehouseFilter`; 0 for none. */
  itemInvFlt: 0,
  /** Set before the list is opened: it shows this warehouse's stock. The list takes it back to 0. */
  openWarehouseId: 0,
  customPrFilter: [] as CustomFilter[],
  /** Filled in by the order screen; asked while `callbackfn` is set. */
  documentInHand: (): DocumentInHand | undefined => undefined,
  /** The same for what it holds of each product. */
  quantities: (): Quantities | undefined => undefined,
}

const stores = { ProductsStore: new RecordStore<ListedProduct>() }
type Stores = typeof stores
declare module '../../framework/zorRovo' {
  interface Members extends Stores {}
}
Object.assign(ZORRovo, stores)
