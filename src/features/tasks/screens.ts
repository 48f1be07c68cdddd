import type { Contact, VisitOfKind } from '../../database/models'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Opener } from '../../shell/unsavedWork'
import type { Card, RecordCard } from '../../ui/card'
import type { TaskLine } from './task'

/** How the user comes back from a task: `leadBack` adds the way. */
export interface TaskOpening {
  leadBack: () => void
  /** Opened in a visit: that is where its user belongs when the page went away. */
  visit?: VisitOfKind
}

export interface NewTask {
  cTaskTypeId: number
  name: string
  customer?: Contact
  lines?: TaskLine[]
}

export interface TaskEditor extends RecordCard {
  openTask: Opener<[cTaskId: number, opening: TaskOpening]>
  newTask: Opener<[task: NewTask, opening: TaskOpening]>
  /** Goes on with what wasn't saved when the page went away. */
  resume(): Promise<void>
}

export interface TaskList extends Card {
  /** Shows the list for a task that was opened from it when the page went away; the answer leads back to it. */
  returnTo(): () => unknown
}

const screens = buildOnFirstUse({
  EditTask: async (): Promise<TaskEditor> => (await import('./frmEditTask')).frmEditTask(),
  Tasks: async (): Promise<TaskList> => (await import('./frmTasks')).frmTasks(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
