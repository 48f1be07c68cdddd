import { documentType } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { GetSetting, SaveSetting } from '../../../database/settings'

/** Whether the company's product scans take over what a document of this type holds. */
export const countsFor = (type: number): boolean =>
  iZOR.showActivityScanQty() || (type === documentType.suggestedOrder && iZOR.isKIVGrocery())

/**
 * The document that a product scan has led to. What it holds counts for the scan, also when the page goes away
 * before its user is back there.
 */
const FOLLOWED = 'ScanFollows'

export const followDocument = (visit: number, type: number): Promise<void> =>
  SaveSetting(FOLLOWED, `${visit}|${type}`)
export const forgetDocument = (): Promise<void> => SaveSetting(FOLLOWED, '')

/** The document's type; 0 where the visit's scan has nothing to take over. */
export function followedDocument(visit: number): number {
  const [of, type] = GetSetting(FOLLOWED).split('|').map(Number)
  return of === visit ? type : 0
}
