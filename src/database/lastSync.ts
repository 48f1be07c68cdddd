/** An area that was never synchronised: its next download is a full one. */
export const NEVER = '1/1/2010'

/** The areas whose last synchronisation is remembered, each in a setting of its own. */
export const lastSyncKeys = [
  'lastActivityAccountSync', 'lastActivityGridSync', 'lastActivityHistorySync', 'lastActivityRackSync',
  'lastActivityScanHistorySync', 'lastActivitySync', 'lastAuditSync', 'lastCatalogSync', 'lastChatSync',
  'lastContractSync', 'lastCustSync', 'lastCustTemplateSync', 'lastCustomFieldSync', 'lastFileSync', 'lastImageMapSync',
  'lastInventoryItemSync', 'lastInvoiceSync', 'lastItemLaminateSync', 'lastItemMiscSync', 'lastItemPriceLevelSync',
  'lastItemPromoCalSync', 'lastItemSalesHistory', 'lastItemSync', 'lastItemVendorSync', 'lastMessageSync',
  'lastNoteSync', 'lastPriceSync', 'lastRMAItemSync', 'lastRefTableSync', 'lastRouteSync', 'lastTaskSync',
  'lastTaxRateSync',
] as const
export type LastSync = (typeof lastSyncKeys)[number]
