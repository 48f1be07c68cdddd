import { createStore, produce, unwrap } from 'solid-js/store'
import type { VisitOfKind } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { keepWork } from '../../shell/keptWork'
import { makeTask, type Task, type TaskLine } from './task'
import { rulesFor } from './taskRules'

/** The task in the editor. */
const nothing = () => ({
  /** As its user wants it. */
  task: makeTask({}),
  /** As it is stored; what it shows and allows follows from that. */
  stored: makeTask({}),
  lines: [] as TaskLine[],
  isChanged: false,
  visit: undefined as VisitOfKind | undefined,
  /** A note that is being written, and isn't stored yet. */
  newNote: '',
})
type OpenTask = ReturnType<typeof nothing>

export const [opened, setOpened] = createStore(nothing())
export const rules = () => rulesFor(opened.stored)

let revision = 0

export function change(values: Partial<Task>): void {
  setOpened('task', values)
  touch()
}

/** Changes a line of the open task; one that has gone meanwhile, with its task for one, is left as it was. */
export function changeLine(line: TaskLine, values: Partial<TaskLine>): void {
  const place = opened.lines.indexOf(line)
  if (place < 0) return
  setOpened('lines', place, { ...values, isChanged: true })
  touch()
}

export function touch(): void {
  setOpened({ isChanged: true })
  revision++
}

export function draftNote(newNote: string): void {
  setOpened({ newNote })
  revision++
}

export const addNote = (note: string): Promise<void> =>
  handleRequest('saveTaskNote', { cTaskId: opened.task.cTaskId, note })

/** `stored` is what the database holds; without it the task is there as it was stored. */
export function show({ task, stored = task, ...more }: Partial<OpenTask> & { task: Task }): void {
  setOpened({ ...nothing(), ...more, task: { ...task }, stored: { ...stored } })
  revision++
}

const byMaking = (one: TaskLine, other: TaskLine): number =>
  Math.abs(one.cTaskDetailId) - Math.abs(other.cTaskDetailId)

/**
 * Gives each line its new number. It stays the same record, in its place and with its changes. Of two that read alike
 * the older stays the older.
 */
function renumber(lines: TaskLine[], stored: TaskLine[]): TaskLine[] {
  const left = stored.toSorted(byMaking)
  const known = lines.toSorted(byMaking).filter((line) => {
    const at = left.findIndex(({ name, questionName }) => name === line.name && questionName === line.questionName)
    if (at < 0) return false
    const [now] = left.splice(at, 1)
    Object.assign(line, now, line.isChanged && { note: line.note, isChanged: true })
    return true
  })
  return [...lines.filter((line) => known.includes(line)), ...left]
}

/**
 * Follows the numbers that a synchronisation may have given the task and its lines. Changes stay. To be called before
 * anything is stored under the old ones.
 */
export async function followNumber(): Promise<void> {
  const { task } = opened
  if (task.cTaskId >= 0) return
  const number = await handleRequest('getTaskNumber', { ...task })
  if (!number || number.cTaskId === task.cTaskId) return
  const lines = await handleRequest('getTaskDetail', number.cTaskId)
  setOpened('task', number)
  setOpened('stored', number)
  setOpened(produce((task) => { task.lines = renumber(task.lines, lines) }))
  revision++
}

/** A task is written at the customer's: the page may go before it is stored. */
export const { inTurn, keep: keepTask, reopen: reopenTask } = keepWork<OpenTask>({
  owner: 'EditTask',
  isUnsaved: () => opened.isChanged || opened.newNote !== '',
  onScreen: () => unwrap(opened),
  async show(copy) {
    show(copy)
    await followNumber()
  },
  revision: () => revision,
})
