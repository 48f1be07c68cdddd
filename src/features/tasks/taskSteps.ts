/*
 * Turns what the user does in the task editor into changes of the open task, notes and saves. All
 * steps share the state in opened: change() alters the task being edited, while opened.stored
 * serves as the earlier state to compare with. Starting and ending a task save it as well; other
 * picks add at most a note and leave the saving to the editor.
 */
import type { General } from '../../database/models'
import { GetSetting } from '../../database/settings'
import { isLintorPM } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { inform } from '../../ui'
import { addNote, change, opened, rules, setOpened } from './openTask'
import { taskStatus, userId } from './task'
import { isAllAnswered } from './taskRules'

interface Editor {
  choices: { priorities: General[]; statuses: General[] }
  assignees: () => General[]
  saveTask: () => Promise<boolean>
  showDetails: () => void
  openProject: () => Promise<void>
}

/**
 * An id that is not in the list gives an empty name, so a note can still be put together.
 */
const nameIn = (list: General[], id: number): string => list.find(({ Id }) => Id === id)?.name ?? ''

/**
 * How a task gets on: its status, how urgent it is and who has it. The office reads of each step in the task's notes.
 */
export function createTaskSteps({ choices, assignees, saveTask, showDetails, openProject }: Editor) {
  async function isComplete(): Promise<boolean> {
    if (isAllAnswered(opened.lines)) return true
    // Takes back the status that pickStatus has already set, so that the form doesn't go on
    // showing a completion that was refused.
    setOpened('task', { cTaskStatusId: opened.stored.cTaskStatusId })
    await inform(Lang.trans('Please update Task Details before completing!.'))
    showDetails()
    return false
  }

  async function moveOn(cTaskStatusId: number, ...notes: string[]): Promise<void> {
    change({ cTaskStatusId })
    // Waits for one note before adding the next, which keeps them in the order given, and saves
    // only after the last.
    for (const note of notes) await addNote(note)
    await saveTask()
  }

  const start = (...notes: string[]): Promise<void> =>
    isLintorPM ? openProject() : moveOn(taskStatus.started, 'Starting Task', ...notes)
  async function end(...notes: string[]): Promise<void> {
    if (await isComplete()) await moveOn(taskStatus.complete, ...notes, 'Ending Task')
  }

  /** Each pick is written down at once, whether or not the change is saved then. */
  async function pickStatus(cTaskStatusId: number): Promise<void> {
    const { stored } = opened
    const [before, after] = [stored.cTaskStatusId, cTaskStatusId].map((id) => nameIn(choices.statuses, id))
    const note = `Changed Status from ${before} to ${after}`
    // Comes before the comparison, so that going back to the stored status also undoes an earlier
    // pick in the form, though it needs no note.
    change({ cTaskStatusId })
    if (cTaskStatusId === stored.cTaskStatusId) return
    if (cTaskStatusId === taskStatus.complete) return end(note)
    // Only the step from new to started counts as a start. Reopening a completed task as started
    // just adds the note and does not save.
    const isStart = cTaskStatusId === taskStatus.started && stored.cTaskStatusId === taskStatus.new
    if (isStart) return moveOn(cTaskStatusId, 'Starting Task', note)
    await addNote(note)
  }

  async function pickPriority(cTaskPriorityId: number): Promise<void> {
    const { stored } = opened
    change({ cTaskPriorityId })
    // The form already has the new priority here; what is skipped is the note.
    if (!rules().isAtOffice || cTaskPriorityId === stored.cTaskPriorityId) return
    const [before, after] = [stored.cTaskPriorityId, cTaskPriorityId].map((id) => nameIn(choices.priorities, id))
    await addNote(`Changed Priority from ${before} to ${after}`)
  }

  async function assign(assignedTo: number): Promise<void> {
    // The user's own name comes from the settings, anyone else's from the list of assignees.
    const assignedToName = assignedTo === userId() ? GetSetting('SalesRepName') : nameIn(assignees(), assignedTo)
    change({ assignedTo, assignedToName })
    const isOther = rules().isAtOffice && assignedTo !== opened.stored.assignedTo
    if (isOther) await addNote(`Task re-Assigned to ${assignedToName}`)
  }

  // The wrappers drop any argument, so an event passed on by a button can't end up among the
  // notes.
  return { start: () => start(), end: () => end(), pickStatus, pickPriority, assign }
}
