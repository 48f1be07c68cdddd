import { formatDate } from '../../database/formats'
import type { QueryResult } from '../../framework/dataAccess'
import { WAITING, type SavedLog, type SavedNote } from './noteData'

/** A note or an entry of the call log, as the notes list shows it. */
export interface ListedNote {
  Id: number
  description: string | null
  /** Why the customer was visited; a note has none. */
  status: string | null
  type: ' Note ' | ' Log '
  date: string | null
  /** The note's group or the reason's id. */
  statusId: number
}

export interface LogReason {
  Id: number
  name: string
}

export const saveNoteVCF = ([saved]: [QueryResult], { cNoteId }: SavedNote): number => saved.insertedID ?? cNoteId

export const getNotesByTypeVCF = ([found]: [QueryResult]): ListedNote[] => found.records()

export const saveLogVCF = ([saved]: [QueryResult], { cOrderCallGroupLogId }: SavedLog): number =>
  saved.insertedID ?? cOrderCallGroupLogId

export const getLogStatusVCF = ([reasons]: [QueryResult]): LogReason[] => reasons.records()

/** Whether a customer's visit may be logged: one entry a day, which is closed once the office has it. */
export const visitCheck = { open: 0, editToday: 1, closed: 2 } as const
type VisitCheck = (typeof visitCheck)[keyof typeof visitCheck]

export function getLastLogVisitVCF([found]: [QueryResult]): VisitCheck {
  const [entry] = found.records<{ LogDate: string; SyncFlag: number }>()
  if (!entry) return visitCheck.open
  if (entry.SyncFlag === WAITING && formatDate(entry.LogDate) === formatDate(new Date())) return visitCheck.editToday
  return entry.SyncFlag === 0 ? visitCheck.closed : visitCheck.open
}
