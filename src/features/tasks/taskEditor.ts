/*
 * Runs the screen on which one task is written, answered, saved or deleted. The task, its last
 * stored copy and its lines live in the shared opened store; screen adds what the card needs
 * around them. openTask and newTask fill both and bring up the card through showOver. Saving goes
 * from saveTask to store, which writes, reads the task back and shows it, unless another one was
 * opened meanwhile. store, deleteTask and writeNote call followNumber first, as the office may
 * have given the task a new number.
 */
import { createStore } from 'solid-js/store'
import { contactType } from '../../database/accountCodes'
import { formatDate, writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { General } from '../../database/models'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { guardWork } from '../../shell/unsavedWork'
import { askYesNo, createRequests, inform, runAction, type CardRecord } from '../../ui'
import {
  addNote, change, draftNote, followNumber, inTurn, keepTask, opened, reopenTask, rules, setOpened, show, touch,
} from './openTask'
import type { NewTask, TaskOpening } from './screens'
import { dueOn, taskStatus, taskType, toUser, userId, type Task, type TaskLine, type TaskNote } from './task'
import { draftTask } from './taskDraft'
import { createTaskLines } from './taskLines'
import { taskProblem } from './taskRules'
import { createTaskSteps } from './taskSteps'
import { newTaskTitle, taskWords } from './taskWords'

export type TaskTab = 'task' | 'details' | 'notes'

/** Lintor's projects are worked on in a visit to the company itself. */
const PROJECT_VISIT = { cAccountId: 1003, cActivityGroupId: 1 }

const readTask = async (cTaskId: number): Promise<{ task: Task; lines: TaskLine[] } | undefined> => {
  const [task, lines] = await Promise.all([
    handleRequest('getTaskById', cTaskId),
    handleRequest('getTaskDetail', cTaskId),
  ])
  // Nobody could answer what only an audit's task shows.
  return task && { task, lines: task.cTaskTypeId === taskType.audit ? lines : [] }
}

/** Whoever completes a task signs it. */
const closing = (): Partial<Task> => ({
  closedBy: (!isBOJ && Number(GetSetting('cContactIdTask'))) || userId(),
  closedByName: GetSetting('SalesRepName'),
  closedDateTime: iZOR.now(),
})

/**
 * Compares the dates as they are shown, so a due date that is merely written differently leaves no
 * note. Id 0 means not stored yet; a negative id, given on the device, already takes the comparing
 * path.
 */
function notesOfSaving({ cTaskId, dueDateTime }: Task): string[] {
  if (!cTaskId) return ['Task Created']
  const [before, after] = [formatDate(opened.stored.dueDateTime), formatDate(dueDateTime)]
  return before === after ? [] : [`Due Date Changed from: ${before} to: ${after}`]
}

/** Writing a task, answering it and leading it to its end. */
export function createTaskEditor() {
  const [screen, setScreen] = createStore({
    tab: 'task' as TaskTab,
    title: '',
    notes: [] as TaskNote[],
    priorities: [] as General[],
    statuses: [] as General[],
    /** Whom a task can be given to besides its user. */
    people: [] as General[],
    /** Counts the openings: what ends late must not show its task in the place of another one. */
    opening: 0,
  })
  const { ask, save } = createRequests()

  const showCard = (): void => main().switchCards(ZORRovo.EditTask, screen.title)

  async function loadChoices(cTaskId = 0): Promise<void> {
    const [priorities, statuses, people] = await Promise.all([
      handleRequest('getTaskPriority', { cTaskId }),
      handleRequest('getTaskStatus', { cTaskId }),
      handleRequest('getSalesRep', { cContactTypeId: contactType.salesRep, exceptContactId: userId() }),
    ])
    setScreen({ priorities, statuses, people })
  }

  /** The user, the others, and whoever has the task without being one of them. */
  function assignees(): General[] {
    const { assignedTo, assignedToName } = opened.task
    const list = [{ Id: userId(), name: Lang.trans('Assign To Me') }, ...screen.people]
    // With nobody assigned, or someone already listed, the list is enough. Anyone else is
    // appended, or the present value would have no entry to stand for it.
    return !assignedTo || list.some(({ Id }) => Id === assignedTo)
      ? list
      : [...list, { Id: assignedTo, name: assignedToName }]
  }

  function showOver({ leadBack }: TaskOpening, title: string): void {
    // The higher number tells a save still under way that the screen has moved on. The notes of
    // the task before are emptied.
    setScreen({ tab: 'task', title, notes: [], opening: screen.opening + 1 })
    showCard()
    leadBack()
  }

  async function openTask(cTaskId: number, way: TaskOpening): Promise<void> {
    const [found] = await ask(() => Promise.all([readTask(cTaskId), loadChoices(cTaskId)]))
    if (!found) return inform(Lang.trans('no_rec_fnd'))
    const { task: stored, lines } = found
    // A task without an assignee is given to its user in the working copy alone; stored keeps what
    // was read, for comparing later.
    show({ task: { ...stored, ...(!stored.assignedTo && toUser()) }, stored, lines, visit: way.visit })
    showOver(way, stored.cTaskNo)
  }

  async function newTask(wanted: NewTask, way: TaskOpening): Promise<void> {
    const [task] = await ask(() => Promise.all([draftTask(wanted), loadChoices()]))
    show({ task, lines: wanted.lines ?? [], visit: way.visit })
    touch()
    showOver(way, newTaskTitle())
  }

  const record: CardRecord = {
    whose: () => opened.task.cAccountId,
    lend() {
      // Taken now, as opened and screen may hold another task by the time the returned function
      // runs. It takes stored and not the working copy, so unsaved edits don't come back.
      const [{ stored, lines, visit }, { tab, title }] = [opened, screen]
      return async () => {
        // The remembered copy is shown at once and the fresh one replaces it when read. If the
        // task is no longer found, the remembered one stays.
        show({ task: stored, lines, visit })
        setScreen({ tab, title, notes: [], opening: screen.opening + 1 })
        const { cTaskId } = stored
        const [now] = await ask(() => Promise.all([readTask(cTaskId), loadChoices(cTaskId)]))
        if (now) show({ ...now, visit })
        if (tab === 'notes') await readNotes()
      }
    },
  }

  async function resume(): Promise<void> {
    await reopenTask()
    await loadChoices(opened.task.cTaskId)
    const { visit, task } = opened
    const goBack = visit ? await (await load('Activity')).returnTo(visit) : (await load('Tasks')).returnTo()
    const leadBack = (): void => main().showBackButton(Lang.trans(visit ? 'Activity' : 'Tasks'), goBack)
    showOver({ leadBack }, task.cTaskId ? task.cTaskNo : newTaskTitle())
    // Nobody waits for the user.
    if (opened.newNote) runAction(writeNote)
  }

  const readNotes = async (): Promise<void> =>
    setScreen({ notes: await handleRequest('getTaskNotes', opened.task.cTaskId) })

  async function store(mine: number): Promise<void> {
    await followNumber()
    // True just for the step into complete, so storing a completed task again doesn't sign it
    // anew.
    const isCompleted =
      opened.task.cTaskStatusId === taskStatus.complete && opened.stored.cTaskStatusId !== taskStatus.complete
    // Later spreads win, so closing() overrides what the task carried. A new task has id 0, which
    // spreads to nothing, and gets no modification time.
    const task = {
      ...opened.task,
      ...(opened.task.cTaskId && { modifyDateTime: iZOR.now() }),
      ...(isCompleted && closing()),
    }
    const lines = opened.lines.map((line) => ({ ...line }))
    // The answer is the id under which the task was stored, and the task is read back by it.
    // notesOfSaving still sees the old due date, because opened.stored is replaced later.
    const stored = (await readTask(await handleRequest('saveTask', { task, lines, notes: notesOfSaving(task) })))!
    // If mine is 3 and another task has been opened since, opening is 4: the saving is done, but
    // its result must not cover that task.
    if (mine !== screen.opening) return
    show({ ...stored, visit: opened.visit })
    setScreen({ title: stored.task.cTaskNo })
  }

  /** False while something speaks against it; everything typed stays. */
  async function saveTask(): Promise<boolean> {
    const problem = taskProblem(opened.task)
    if (problem) {
      // What is asked for stands there.
      setScreen({ tab: 'task' })
      await inform(problem)
      return false
    }
    // Taken before the wait, otherwise store would compare the new opening with itself.
    const mine = screen.opening
    await save(() => inTurn(() => store(mine)))
    main().ui.navigationBar.setTitle(screen.title)
    if (screen.tab === 'notes') await readNotes()
    return true
  }

  /** Goes on once the task is stored or given up. */
  async function leave(next: () => void): Promise<unknown> {
    // next runs at once without changes, after a successful save on yes, and after dropping the
    // mark on no. A dismissed question or a refused save leaves the user where they are.
    if (!opened.isChanged) return next()
    const answer = await askYesNo('harmless', Lang.trans('Warning'), Lang.trans('Save Task Changes?'))
    if (!answer) return
    if (answer === 'yes' && !(await saveTask())) return false
    if (answer === 'no') setOpened({ isChanged: false })
    next()
  }

  const opens = guardWork({ screens: ['EditTask'], openedBy: 'EditTask', leave })

  /** With all that was changed. */
  const comesBack = (cTaskId: number, { leadBack }: TaskOpening): false | (() => void) =>
    opened.isChanged && cTaskId === opened.task.cTaskId && (() => {
      // Nothing is read and no opening is counted, so the edits, the tab and a running save stay
      // valid.
      showCard()
      leadBack()
    })

  async function deleteTask(): Promise<void> {
    // May turn the device's negative id into the office's positive one, which the check below
    // depends on.
    await followNumber()
    // The office has it by now: what is there is not deleted from here.
    if (rules().isAtOffice) return
    await save(
      () => inTurn(() => handleRequest('deleteTask', opened.task.cTaskId)),
      () => setOpened({ isChanged: false }),
      { message: Lang.trans('Deleting') },
    )
    main().ui.onUiBack()
  }

  const openProject = (): Promise<void> => openScreen('Activity', (visit) =>
    visit.initActivity(PROJECT_VISIT, () => main().showBackButton(Lang.trans('Project'), showCard)))

  /** As the lists show it: the office may write in another time zone. */
  const dueDay = (): string => writeDate(opened.task.dueDateTime, 'Y-m-d')
  // An emptied field stores an empty date, which taskProblem refuses for a new task.
  const setDue = (day: string): void => change({ dueDateTime: day && dueOn(day) })

  async function writeNote(): Promise<void> {
    const question = { title: taskWords().newNote, typed: opened.newNote, keep: draftNote }
    const note = await (await load('Notes')).askNote(question)
    if (note === null) return
    await save(async () => {
      // The number is followed before the note is added, and the draft is emptied after that, so a
      // failed request doesn't lose the text.
      await followNumber()
      await addNote(note)
      // Kept any longer, it would be offered for another note.
      draftNote('')
      await keepTask()
    })
    await readNotes()
  }

  async function chooseTab(tab: TaskTab): Promise<void> {
    setScreen({ tab })
    if (tab === 'notes') await readNotes()
  }

  const steps = createTaskSteps({
    choices: screen, assignees, saveTask, openProject, showDetails: () => setScreen({ tab: 'details' }),
  })
  // title is passed as a function because store changes it, from the new task's title to its
  // number.
  const lines = createTaskLines({ save, showCard, title: () => screen.title })

  return {
    screen, record, rules, assignees, openTask, newTask, resume, leave, chooseTab, saveTask, deleteTask, dueDay, setDue,
    writeNote, openers: { openTask: opens(openTask, { comesBack }), newTask: opens(newTask) }, ...steps, ...lines,
  }
}

export type TaskEditorModel = ReturnType<typeof createTaskEditor>
