import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

/** Whose photos are shown. */
export interface PhotoOwner {
  /** Photos of a visit lie beside those of tasks, of their lines, and of audit answers that have no task yet. */
  kind: 'activity' | 'task' | 'taskDetail' | 'taskDetailTemp'
  cAccountId: number
  /** The visit, the task, its line or the question. */
  Id: number
  /** Of an audit answer: the chosen option, or 0. */
  answer?: number
  /** The visit in which an audit answer was photographed. */
  visit?: number
  /** Only the photos under this number are shown, and new ones get it: a question has photos of its own. */
  refNumber?: number
}

export interface Camera extends Card {
  /**
   * Shows the owner's photos over the screen on show, whose way back `leadBack` adds. The answer comes as the user
   * leaves: how many there are.
   */
  showPhotos(owner: PhotoOwner, leadBack: () => void, options?: {
    title?: string
    isReadOnly?: boolean
  }): Promise<number>
}

export interface FilesOpening {
  videos?: boolean
  reports?: boolean
  /** The list stands by this button; without one, in the middle. */
  by?: HTMLElement
}

export interface FileManager {
  /**
   * Opens the documents, the videos or the saved reports over the screen on show. What was open last is there again,
   * unless something else is asked for.
   */
  isVideo(opening: FilesOpening): Promise<void>
}

const screens = buildOnFirstUse({
  Camera: async (): Promise<Camera> => (await import('./frmCamera')).frmCamera(),
  FileManager: async (): Promise<FileManager> => (await import('./frmFileManager')).frmFileManager(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
