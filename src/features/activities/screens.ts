import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Opener } from '../../shell/unsavedWork'
import type { Card } from '../../ui/card'
import type { FoundOnShelf } from '../catalog/screens'
import type { OpenActivity } from './openActivity'
import type { ScanOpening } from './scans/openScan'

export interface ActivityDetail {
  /**
   * Opens an activity of a visit over the list that it was tapped in. `goBack` leads there again, once what was
   * recorded is stored or given up; the list then reads anew. A note stays over the list, and `goBack` runs once it is
   * read and stored.
   */
  initActivityDetail: Opener<[opened: OpenActivity, goBack: () => unknown]>
  /** Goes on with what wasn't saved when the page went away. */
  resume(): Promise<void>
}

export interface ScanScreen extends Card {
  /** Opens a scan over the list that it was tapped in; `goBack` leads there again. */
  initScan: Opener<[opening: ScanOpening, goBack: () => unknown]>
  /** What a visit's product scan has found, while it is open below an order. */
  foundInVisit(visit: number): FoundOnShelf | undefined
  /** Goes on with what wasn't saved when the page went away. */
  resume(): Promise<void>
}

export interface RackScreen extends Card {
  /** Lists the racks of a store, each of which is scanned by itself. */
  initRacks: Opener<[opening: ScanOpening, goBack: () => unknown]>
  /** Goes on with the rack that was being scanned when the page went away. */
  resume(): Promise<void>
}

export interface CommitmentScreen extends Card {
  /** Opens what a customer commits to. `leadBack` sets the way to the list; the questions before it have done so. */
  initActivityCommSurvey: Opener<[opening: OpenActivity, leadBack?: () => void]>
  /** Goes on with what wasn't saved when the page went away. */
  resume(): Promise<void>
}

const survey = () => import('./frmSurvey')
const racks = () => import('./racks/frmRacks')

const screens = buildOnFirstUse({
  ActivityDetail: async (): Promise<ActivityDetail> => (await survey()).activityDetail,
  /** The questions of the open activity. */
  ActivityDetailSurvey: async (): Promise<Card> => (await survey()).surveyCard,
  /** The products of a scan. */
  ActivityScanDetail: async (): Promise<ScanScreen> => (await import('./scans/frmScan')).frmScan(),
  CommitmentSurvey: async (): Promise<CommitmentScreen> =>
    (await import('./commitments/frmCommitment')).frmActivityCommSurvey(),
  RackMgr: async (): Promise<RackScreen> => (await racks()).rackList,
  /** The products of one rack, and on how many of its kind each lacks. */
  RackMgrMulti: async (): Promise<Card> => (await racks()).openRack,
  RackMgrEdit: async (): Promise<Card> => (await racks()).rackEditor,
  /** What chains want on their racks. */
  RetailAuthGrid: async (): Promise<Card> => (await import('./racks/frmRetailAuthGrid')).frmRetailAuthGrid(),
  /** What a store gains by a change of its products. It opens over the screen on show. */
  IRICalculator: async (): Promise<{ show(): Promise<void> }> =>
    (await import('./profit/frmIRICalculator')).frmIRICalculator(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
