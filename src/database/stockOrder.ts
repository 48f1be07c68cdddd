/**
 * Orders movements of stock (`cInventoryItem`), the newest first. Those of one document share a time stamp: then the device's own
 * entries, whose keys run down from -1, are newer than the office's, and the one written last is the newest.
 */
export const newestMovementFirst = 'cInventoryItemDate DESC, cInventoryItemId > 0, abs(cInventoryItemId) DESC'
