import { documentType } from '../database/documentCodes'
import { bGetSetting } from '../database/settings'
import { device, isBOJ, isYUT } from '../framework/environment'

/** On a phone or tablet, and not in a plain desktop page. */
export const isAppLocal = (): boolean => device.platform !== 'desktop'
export const isAndroidLocal = (): boolean => device.platform === 'android'

export const isCatalogEnabled = (): boolean => bGetSetting('SyncProductCatalog') && !isBOJ
/** Only the app on iOS keeps documents on the device, and not in the warehouse. */
export const syncFiles = (): boolean => device.platform === 'ios' && !isYUT
export const isNewAccountsEnabled = (): boolean => bGetSetting('CreateNewAccounts')

const DISTRIBUTOR_DOCUMENTS: number[] = [documentType.eOrder, documentType.suggestedOrder]
/** An eOrder and a suggested order always name their distributor. */
export const showDistributor = (OrderTypeId: number): boolean =>
  bGetSetting('OrderDistributorShow') || DISTRIBUTOR_DOCUMENTS.includes(OrderTypeId)
