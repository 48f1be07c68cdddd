import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Opener } from '../../shell/unsavedWork'
import type { Card, RecordCard } from '../../ui/card'
import type { Line } from '../documents/types'
import type { PriceChoice } from './prices/priceChoiceData'

/** Adds a back step. */
export type WayBack = () => void

/** A stored document by its number; without one a new document of a type, for an account or for none. */
export interface DocumentToOpen {
  OrderReqId?: number
  OrderTypeId?: number
  cAccountId?: number
  /** The one that is counted; else the user's own. */
  warehouse?: number
  /** A copy starts with these. */
  lines?: Line[]
  /** The store visit that a new document belongs to. */
  visit?: number
}

/** A document that is opened, or with 0 made, in a store visit. */
export interface DocumentOfVisit {
  OrderReqId: number
  OrderTypeId: number
  cAccountId: number
  cAccountStartEndTimeId: number
  /** The chain that the customer belongs to: its codes and prices. */
  chain: number
  /** It follows from what was scanned on the shelf or on racks, and begins with that, whatever its type. */
  scanned?: 'shelf' | 'racks'
  /** A suggestion holds only these items; all when empty. */
  items?: number[]
}

export interface OrderScreen extends RecordCard {
  /** Opens a document over another screen. The way back there is added only once nothing refuses the document. */
  openOver: Opener<[leadBack: WayBack, document: DocumentToOpen]>
  /**
   * The same from a visit's list: the document belongs to that visit, and a new one begins with what was counted there.
   */
  openInVisit: Opener<[leadBack: WayBack, document: DocumentOfVisit]>
  /** Goes on with what wasn't saved when the page went away. */
  resume(): Promise<void>
  /** Opens the new document that an item of the home menu stands for, by the item's id. */
  isNewOrder: Opener<[menuId: string]>
  /** Tells why the user can't begin it now. The menu asks before anything is left for it. */
  isMenuRefused(menuId: string): Promise<boolean>
  /** Adds a product from the list; only while the order screen is shown. */
  showSearchProducts(): Promise<void>
}

export interface EditAllScreen extends Card {
  /** Shows all lines of the open document; its back button leads to the order screen. */
  editAllItems(): void
}

export interface LineEditorScreen extends Card {
  /** Shows one line of the open document. `leave` goes back to the list that it was chosen from. */
  openItemXref(line: Line, leave: () => void): void
}

interface PriceLevels {
  getPriceLevels(cItemId: number, shownPrice?: number): Promise<PriceChoice | undefined>
}

const screens = buildOnFirstUse({
  Order: async (): Promise<OrderScreen> => (await import('./frmOrder')).frmOrder(),
  OrderEditList: async (): Promise<EditAllScreen> => (await import('./editing/frmEditAll')).frmOrderItemListEdit(),
  OrderItemXref: async (): Promise<LineEditorScreen> => (await import('./editing/frmLineEditor')).frmOrderItemEdit(),
  PriceLevels: async (): Promise<PriceLevels> => import('./prices/pricePickers'),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
