import { isLintorPM } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { DAY, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { taskStatus, taskType, type Task, type TaskLine } from './task'

/** What a task shows and allows, by its state alone. */
export function rulesFor({
  cTaskId,
  cTaskStatusId: status,
  cTaskTypeId,
  cAccountId,
}: Pick<Task, 'cTaskId' | 'cTaskStatusId' | 'cTaskTypeId' | 'cAccountId'>) {
  const isNew = cTaskId === 0
  const isAtOffice = cTaskId > 0
  const isReadOnly = status === taskStatus.complete || status === taskStatus.closed
  return {
    isReadOnly,
    isAtOffice,
    showsDetails: cTaskTypeId === taskType.audit,
    showsNotes: !isNew,
    showsCreation: !isNew,
    showsCustomer: cAccountId > 0 && cTaskTypeId !== taskType.toDo,
    showsPhotos: !isNew && !isReadOnly,
    canDelete: !isAtOffice,
    canDescribe: !isAtOffice,
    canChangeStatus: isAtOffice && status !== taskStatus.complete,
    /** The visit of a project has no other way in. */
    canStart: isAtOffice && (isLintorPM ? !isReadOnly : status === taskStatus.new),
    canEnd: isAtOffice && status === taskStatus.started,
  }
}

const [LONGEST_SUMMARY, LONGEST_DESCRIPTION] = [128, 2048]
const YEAR = 365

/** Why a task can't be stored, if anything speaks against it. */
export function taskProblem({ cTaskId, name, note, assignedTo, dueDateTime }: Task): string | undefined {
  const summary = name.trim()
  if (!summary) return Lang.trans('Please enter task summary!')
  if (summary.length > LONGEST_SUMMARY) return Lang.trans('Summary name exeeded # of characters!')
  if (!assignedTo) return Lang.trans('Please assign task!')
  const days = (Date.parse(localDay(setISO8601(dueDateTime))) - Date.parse(localDay())) / DAY
  if (!cTaskId && !(days >= 0 && days < YEAR)) return Lang.trans('Please enter a valid due date!')
  if (note.trim().length > LONGEST_DESCRIPTION) {
    return Lang.trans('The maximum length for description field is 2048 chars.')
  }
}

export const isAllAnswered = (lines: TaskLine[]): boolean => lines.every(({ cTaskAnswerId }) => cTaskAnswerId)

/** What a line offers: questions of the office are answered; its own texts change until they are there. */
export const lineRules = ({ cTaskDetailId, cActivityDetailId }: TaskLine, isReadOnly: boolean) => ({
  canAnswer: cTaskDetailId > 0 && !isReadOnly,
  canChange: cTaskDetailId < 1 && !isReadOnly,
  canAddPhotos: (cTaskDetailId !== 0 || cActivityDetailId > 0) && !isReadOnly,
})

/** Nobody knows how far a project is that has no estimate. */
export const percentComplete = ({ actualWorkTime, estimatedWorkTime }: Task): string =>
  estimatedWorkTime ? `${Math.round((actualWorkTime / estimatedWorkTime) * 100)}%` : ''
