import type { VisitOfKind } from '../../database/models'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Opener } from '../../shell/unsavedWork'
import type { Card, RecordCard } from '../../ui/card'
import type { OpenActivity } from '../activities/openActivity'

export interface VisitScreen extends RecordCard {
  /** Opens the customer's visit of a kind over the screen on show, whose way back `leadBack` adds. */
  initActivity: Opener<[visit: VisitOfKind, leadBack: () => void]>
  /** Shows a visit for what was opened from its list when the page went away; the answer leads back to that list. */
  returnTo(visit: VisitOfKind): Promise<() => unknown>
  /** The same for a document of the visit. One that the product scan has led to leads back there. */
  returnFromDocument(visit: VisitOfKind): Promise<{ title: string; goBack: () => unknown }>
  /** Goes on with the visit that was open when the page went away. */
  resumeVisit(): Promise<void>
}

export interface AdHocScreen extends Card {
  /** Lists what a survey was answered with; `goBack` leads to the visit again. */
  initActivityAdHoc(survey: OpenActivity, goBack: () => unknown): Promise<void>
}

export interface AccountPhotosScreen extends Card {
  /** Searches the office for photos of an account, over the screen on show, whose way back `leadBack` adds. */
  showAccountPhotos(cAccountId: number, leadBack: () => void): Promise<void>
}

const screens = buildOnFirstUse({
  Activity: async (): Promise<VisitScreen> => (await import('./frmActivity')).frmActivity(),
  ActivityAdHoc: async (): Promise<AdHocScreen> => (await import('./frmActivityAdHoc')).frmActivityAdHoc(),
  AccountPhotos: async (): Promise<AccountPhotosScreen> => (await import('./frmAccountPhotos')).frmAccountPhotos(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
