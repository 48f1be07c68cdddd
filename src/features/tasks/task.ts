import { stampOf } from '../../database/iZOR'
import { fillRecord } from '../../database/models'
import { GetSetting } from '../../database/settings'
import type { SqlValue } from '../../framework/sql'

export const taskStatus = { new: 1, started: 2, complete: 3, closed: 5 } as const
/** Choices of the list's filter that are no statuses. */
export const anyStatus = { open: -1, all: -2 } as const
export const taskType = { general: 1, toDo: 2, audit: 3 } as const
export const taskPriority = { high: 1, normal: 2, low: 3 } as const

/** Tasks name people by their contact's number. */
export const userId = (): number => Number(GetSetting('cContactId'))
/** Whom a task is for that nobody else was given. */
export const toUser = () => ({ assignedTo: userId(), assignedToName: GetSetting('SalesRepName') })

const task = {
  /** 0 before it is stored, below 0 until the office has it. */
  cTaskId: 0,
  cTaskPriorityId: taskPriority.normal as number,
  cTaskStatusId: taskStatus.new as number,
  cTaskTypeId: taskType.general as number,
  cTaskCategoryId: 1,
  cTaskNo: '',
  name: '',
  createdBy: 0,
  assignedTo: 0,
  managerId: 0,
  closedBy: 0,
  taskDateTime: '',
  dueDateTime: '',
  closedDateTime: '',
  note: '',
  active: 1,
  modifyDateTime: '',
  insertDateTime: '',
  createdByName: '',
  assignedToName: '',
  managerName: '',
  closedByName: '',
  cAccountId: 0,
  accountName: '',
  lastVisit: '',
  /** Only the office writes these, for projects. */
  miscText1: '',
  estimatedWorkTime: 0,
  actualWorkTime: 0,
}
export type Task = typeof task
export const makeTask = (values: Partial<Record<keyof Task, SqlValue>>): Task => fillRecord(task, values)

/** At noon it is the same day for colleagues some time zones away. */
export const dueOn = (day: string): string => stampOf(new Date(`${day}T12:00`))

const line = {
  /** 0 before it is stored, below 0 until the office has it. */
  cTaskDetailId: 0,
  /** The audit's question. The task has a copy of its own, which is what it is answered by. */
  refId: 0,
  cTaskQuestionId: 0,
  cTaskAnswerId: 0,
  name: '',
  note: '',
  questionName: '',
  questionCode: '',
  answerName: '',
  answerCode: '',
  answerBy: 0,
  answerDateTime: '',
  hasPhotos: 0,
  /** The visit, its question, and the option chosen there: notes and photos wait under them. */
  cAccountStartEndTimeId: 0,
  cActivityDetailId: 0,
  resultValue: 0,
  isChanged: false,
}
/** A question of an audit's task. */
export type TaskLine = typeof line
export const makeLine = (values: Partial<TaskLine>): TaskLine => ({ ...line, ...values })

export interface TaskNote {
  cTaskNoteId: number
  noteDate: string
  note: string
  createdByName: string
}
