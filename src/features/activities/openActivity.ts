import { createStore } from 'solid-js/store'
import { activityStatus, activityType, isAudit } from '../../database/activityCodes'
import { storedPath } from '../../device/storedFiles'
import { isBOJ } from '../../framework/environment'
import { GetRamdomNumber } from '../../framework/values'
import type { PhotoOwner } from '../files/screens'
import { kindOf, OUT_OF_RANGE, type Answer, type Entries } from './answerKinds'
import type { Signing } from './contracts/signing'
import { dependentsOf } from './dependencies'
import type { Question } from './lines'

/**
 * What a visit records is one record with its lines. A new type of activity is a code of its own, a family of
 * `lineQueries.ts` and a screen; how a question is answered is a row of `answerKinds.ts`. A photo is stored, file and
 * record, the moment it is taken: what its editor then says changes or deletes both. An ad hoc survey has a result for
 * each thing that was found (`adHocData.ts`).
 */

/** What the database keeps of an activity that was worked on. */
export interface ActivityResult {
  /** 0 without a result; below 0 for an earlier result whose answers are taken up again. */
  cActivityResultId: number
  cAccountId: number
  cActivityId: number
  cActivityGroupId: number
  cActivityTypeId: number
  cActivityStatusId: number
  cActivityCycleId: number
  /** The visit. */
  cAccountStartEndTimeId: number
  name: string
  cImpActivityResultId: number
  miscId: number
  startDateTime: string
  endDateTime: string
  modifyDateTime: string
  insertDateTime: string
  SyncFlag: number
}

/** What a row of the list says besides; what it is follows from the type. */
interface RowValues {
  intVal: number
  intVal2: number
  varVal: string
  varVal2: string
  memo: string
}

/** An activity as the list of a visit opens it. */
export interface OpenActivity {
  activity: ActivityResult & Partial<RowValues>
  /** What stands above it, where that isn't the activity's own name. */
  title?: string
  /** The open visit. */
  cAccountStartEndTimeId: number
  isReadOnly: boolean
}

/** The same result, or the new one that isn't stored yet. */
export const isSameResult = (one: ActivityResult, other?: ActivityResult): boolean =>
  one.cActivityId === other?.cActivityId && one.cActivityResultId === other.cActivityResultId &&
  one.cAccountId === other.cAccountId

/** All that the screen knows of the open activity. */
export interface Recorded extends OpenActivity {
  lines: Question[]
  /** What was signed since the last save, empty for a signature that was taken back; undefined for neither. */
  signature?: string
  isChanged: boolean
  /** What was signed and entered on a contract that isn't stored yet. */
  signing?: Signing
  /** The question that is being answered, by its `cActivityDetailId`, and what is typed there and not yet stored. */
  editor: { isOpen: boolean; question: number; entry: string }
}

export const closedEditor: Recorded['editor'] = { isOpen: false, question: 0, entry: '' }

export const [opened, setOpened] = createStore<Recorded>({
  activity: {} as ActivityResult,
  cAccountStartEndTimeId: 0,
  isReadOnly: true,
  lines: [],
  isChanged: false,
  editor: { ...closedEditor },
})
/** Counts the user's changes: it tells whether somebody has gone on since. */
export const revision = { current: 0 }

export const isAdHoc = (): boolean => opened.activity.cActivityTypeId === activityType.adHoc

/** The first question of a contract is its form. */
export const isForm = (question: Question): boolean =>
  isContract(opened.activity) && question.lineNumber === 1 && kindOf(question).control === 'document'

/** Which document belongs to an amendment: the contract that it amends, as it was signed. */
const SIGNED_CONTRACT = -1
/** What a question shows, by its path. A signed contract shows the customer's own copy. */
export function documentOf(question: Question): string {
  const { activity } = opened
  if (isForm(question) && isSigned(activity)) return storedPath('document', activity.varVal)
  const isAmendment = question.cItemId === SIGNED_CONTRACT
  return storedPath(
    'document',
    isAmendment ? activity.varVal2 : `${question.cItemId}${kindOf(question).file ?? '.pdf'}`,
  )
}

/** Each question has photos of its own. */
export const photosOf = ({ cActivityDetailId }: Question): PhotoOwner => ({
  kind: 'activity',
  cAccountId: opened.activity.cAccountId,
  Id: opened.cAccountStartEndTimeId,
  refNumber: cActivityDetailId,
})

export function touch(): void {
  revision.current++
  setOpened({ isChanged: true })
}

const change = (question: Question, answer: Answer): void =>
  setOpened('lines', ({ cActivityDetailId }) => cActivityDetailId === question.cActivityDetailId, answer)

/** Says of the questions below whether they still apply. True when that has changed. */
export function settleBelow(question: Question): boolean {
  const changes = dependentsOf(question, opened.lines)
  for (const [below, answer] of changes) change(below, answer)
  return changes.length > 0
}

/** What is known without the user. Whoever leaves the activity right then has recorded nothing. */
export function know(question: Question, answer: Answer): void {
  change(question, answer)
  settleBelow({ ...question, ...answer })
}

/**
 * Stores what the user has entered, and what follows from it for other questions. False where the answer can't be
 * taken.
 */
export function enter(question: Question, entry: Entries[keyof Entries]): boolean {
  const answer = kindOf(question).store(entry, question)
  if (answer === OUT_OF_RANGE) return false
  know(question, answer)
  touch()
  return true
}

export const isContract = ({ cActivityTypeId }: ActivityResult): boolean => cActivityTypeId === activityType.contract
/** A contract has the key of its number from then on; below 0 until the office knows it. */
export const isSigned = ({ miscId }: ActivityResult): boolean => miscId !== 0

/** How far the answers have come. */
export function statusOf({ cActivityTypeId }: ActivityResult, lines: readonly Question[]): number {
  const isAlwaysComplete = isBOJ || cActivityTypeId === activityType.note || cActivityTypeId === activityType.adHoc
  const done = lines.filter((line) => kindOf(line).isDone(line)).length
  if (isAlwaysComplete || (done && done === lines.length)) return activityStatus.complete
  return done ? activityStatus.incomplete : activityStatus.pending
}

/** Answers alone make no contract. */
export const statusToSave = (activity: ActivityResult, lines: readonly Question[]): number =>
  isContract(activity) && !isSigned(activity) && !isBOJ ? activityStatus.incomplete : statusOf(activity, lines)

/** The result as the next save writes it: with its number and its times. */
export function stamped(activity: ActivityResult, now: string): ActivityResult {
  const isNew = activity.cActivityResultId <= 0
  return {
    ...activity,
    cActivityResultId: isNew ? GetRamdomNumber() : activity.cActivityResultId,
    ...(isNew ? { insertDateTime: now } : { modifyDateTime: now }),
    startDateTime: activity.startDateTime || now,
    endDateTime: now,
  }
}

/** With how far it has come. An audit belongs to the auditor's tasks, not to the store's results. */
export const withStatus = (activity: ActivityResult, cActivityStatusId: number): ActivityResult => ({
  ...activity,
  ...(isAudit(activity) ? { SyncFlag: 0 } : { cActivityStatusId }),
})

export const resultToSave = ({ activity, cAccountStartEndTimeId, lines }: Recorded, now: string): ActivityResult =>
  stamped({ ...withStatus(activity, statusToSave(activity, lines)), cAccountStartEndTimeId }, now)
