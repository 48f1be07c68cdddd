import { createStore } from 'solid-js/store'
import { formatDate, writeDate } from '../../database/formats'
import { iZOR, stampOf } from '../../database/iZOR'
import type { General } from '../../database/models'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ, isLintorPM } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { createRequests, displayMsg, inform, listgeneralOptions, runAction } from '../../ui'
import type { PhotoOwner } from '../files/screens'
import { contactType } from '../customers/searchCodes'
import { change, changeLine, followNumber, inTurn, opened, reopenTask, setOpened, show, touch } from './openTask'
import type { NewTask, TaskEditor, TaskOpening } from './screens'
import { makeTask, taskStatus, taskType, type Task, type TaskLine, type TaskNote } from './task'
import { isAllAnswered, rulesFor, taskProblem } from './taskRules'
import { newTaskTitle, taskWords } from './taskWords'

export type TaskTab = 'task' | 'details' | 'notes'

const EIGHT_WEEKS = 56
const nameIn = (list: General[], id: number): string => list.find(({ Id }) => Id === id)?.name ?? ''
const userId = (): number => Number(GetSetting('cContactId'))

/** Lintor's projects are worked on in a visit to the company itself. */
const PROJECT_VISIT = { cAccountId: 1003, cActivityGroupId: 1 }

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
  })
  const { ask, save } = createRequests()
  const rules = () => rulesFor(opened.stored)
  /** Counts the openings: what ends late must not show its task in the place of another one. */
  let opening = 0

  const showCard = (): void => main().switchCards(ZORRovo.EditTask, screen.title)

  async function loadChoices(): Promise<void> {
    const [priorities, statuses, people] = await Promise.all([
      handleRequest('getTaskPriority'),
      handleRequest('getTaskStatus'),
      handleRequest('getSalesRep', { cContactTypeId: contactType.salesRep, exceptContactId: userId() }),
    ])
    setScreen({ priorities, statuses, people })
  }

  /** The user, the others, and whoever has the task without being one of them. */
  function assignees(): General[] {
    const { assignedTo, assignedToName } = opened.task
    const list = [{ Id: userId(), name: 'Assign To Me' }, ...screen.people]
    return !assignedTo || list.some(({ Id }) => Id === assignedTo)
      ? list
      : [...list, { Id: assignedTo, name: assignedToName }]
  }

  function showOver({ leadBack }: TaskOpening, title: string): void {
    opening++
    setScreen({ tab: 'task', title, notes: [] })
    showCard()
    leadBack()
  }

  const readTask = async (cTaskId: number): Promise<{ task: Task; lines: TaskLine[] } | undefined> => {
    const [task, lines] = await Promise.all([
      handleRequest('getTaskById', cTaskId),
      handleRequest('getTaskDetail', cTaskId),
    ])
    // Nobody could answer what only an audit's task shows.
    return task && { task, lines: task.cTaskTypeId === taskType.audit ? lines : [] }
  }

  const openTask: TaskEditor['openTask'] = async (cTaskId, way) => {
    const [found] = await ask(() => Promise.all([readTask(cTaskId), loadChoices()]))
    if (!found) return inform(Lang.trans('no_rec_fnd'))
    show({ ...found, visit: way.visit })
    showOver(way, found.task.cTaskNo)
  }

  async function draft({ cTaskTypeId, name, customer }: NewTask): Promise<Task> {
    const rep = customer && isBOJ ? await handleRequest('getAccountRep', customer.cAccountId) : undefined
    const due = customer?.lastVisit ? setISO8601(customer.lastVisit) : new Date()
    due.setDate(due.getDate() + EIGHT_WEEKS)
    const now = iZOR.now()
    return makeTask({
      cTaskTypeId,
      name,
      cTaskNo: `${GetSetting('TaskPrefix')}-${Lang.trans('New')}`,
      createdBy: userId(),
      createdByName: GetSetting('SalesRepName'),
      assignedTo: rep?.Id ?? userId(),
      assignedToName: rep?.name ?? GetSetting('SalesRepName'),
      taskDateTime: now,
      insertDateTime: now,
      dueDateTime: stampOf(due),
      cAccountId: customer?.cAccountId ?? 0,
      accountName: customer?.name ?? '',
      lastVisit: customer?.lastVisit ?? '',
    })
  }

  const newTask: TaskEditor['newTask'] = async (wanted, way) => {
    const [task] = await ask(() => Promise.all([draft(wanted), loadChoices()]))
    show({ task, lines: wanted.lines ?? [], visit: way.visit })
    touch()
    showOver(way, newTaskTitle())
  }

  async function resume(): Promise<void> {
    await Promise.all([reopenTask(), loadChoices()])
    const { visit, task } = opened
    const goBack = visit ? await (await load('Activity')).returnTo(visit) : (await load('Tasks')).returnTo()
    showOver({ leadBack: () => main().showBackButton('', goBack) }, task.cTaskId ? task.cTaskNo : newTaskTitle())
  }

  const addNote = (note: string): Promise<void> => handleRequest('saveTaskNote', { cTaskId: opened.task.cTaskId, note })
  const readNotes = async (): Promise<void> =>
    setScreen({ notes: await handleRequest('getTaskNotes', opened.task.cTaskId) })

  /** Whoever completes a task signs it. */
  const closing = (): Partial<Task> => ({
    closedBy: (!isBOJ && Number(GetSetting('cContactIdTask'))) || userId(),
    closedByName: GetSetting('SalesRepName'),
    closedDateTime: iZOR.now(),
  })

  function notesOfSaving({ cTaskId, dueDateTime }: Task): string[] {
    if (!cTaskId) return ['Task Created']
    const [before, after] = [formatDate(opened.stored.dueDateTime), formatDate(dueDateTime)]
    return before === after ? [] : [`Due Date Changed from: ${before} to: ${after}`]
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
    const mine = opening
    await save(() =>
      inTurn(async () => {
        await followNumber()
        const isCompleted =
          opened.task.cTaskStatusId === taskStatus.complete && opened.stored.cTaskStatusId !== taskStatus.complete
        const task = {
          ...opened.task,
          ...(opened.task.cTaskId && { modifyDateTime: iZOR.now() }),
          ...(isCompleted && closing()),
        }
        const cTaskId = await handleRequest('saveTask', {
          task,
          lines: opened.lines.map((line) => ({ ...line })),
          notes: notesOfSaving(task),
        })
        const stored = (await readTask(cTaskId))!
        if (mine !== opening) return
        show({ ...stored, visit: opened.visit })
        setScreen({ title: stored.task.cTaskNo })
      }),
    )
    main().ui.navigationBar.setTitle(screen.title)
    if (screen.tab === 'notes') await readNotes()
    return true
  }

  /** Goes on once the task is stored or given up. */
  function leave(next: () => void): void {
    if (!opened.isChanged) return next()
    const saveAndLeave = async (): Promise<void> => {
      if (await saveTask()) next()
    }
    displayMsg(
      Lang.trans('Warning'),
      'Save Task Changes?',
      (answer) => {
        if (answer === 'yes') return runAction(saveAndLeave)
        if (answer !== 'no') return
        setOpened({ isChanged: false })
        next()
      },
      true,
    )
  }

  async function deleteTask(): Promise<void> {
    await followNumber()
    // The office has it by now: what is there is not deleted from here.
    if (rules().isAtOffice) return
    await save(
      () => inTurn(() => handleRequest('deleteTask', opened.task.cTaskId)),
      () => setOpened({ isChanged: false }),
      { message: 'Deleting' },
    )
    main().ui.onUiBack()
  }

  async function isComplete(): Promise<boolean> {
    if (isAllAnswered(opened.lines)) return true
    setOpened('task', { cTaskStatusId: opened.stored.cTaskStatusId })
    await inform('Please update Task Details before completing!.')
    setScreen({ tab: 'details' })
    return false
  }

  async function moveOn(cTaskStatusId: number, ...notes: string[]): Promise<void> {
    change({ cTaskStatusId })
    for (const note of notes) await addNote(note)
    await saveTask()
  }

  async function openProject(): Promise<void> {
    const { title } = screen
    await openScreen('Activity', (visit) =>
      visit.initActivity(PROJECT_VISIT, () =>
        main().showBackButton('Project', () => {
          setScreen({ title })
          showCard()
        }),
      ),
    )
  }

  const start = (...notes: string[]): Promise<void> =>
    isLintorPM ? openProject() : moveOn(taskStatus.started, 'Starting Task', ...notes)
  async function end(...notes: string[]): Promise<void> {
    if (await isComplete()) await moveOn(taskStatus.complete, ...notes, 'Ending Task')
  }

  /** Each pick is written down at once, whether or not the change is saved then. */
  async function pickStatus(cTaskStatusId: number): Promise<void> {
    const { stored } = opened
    const [before, after] = [stored.cTaskStatusId, cTaskStatusId].map((id) => nameIn(screen.statuses, id))
    const note = `Changed Status from ${before} to ${after}`
    change({ cTaskStatusId })
    if (cTaskStatusId === stored.cTaskStatusId) return
    if (cTaskStatusId === taskStatus.complete) return end(note)
    if (cTaskStatusId === taskStatus.started && stored.cTaskStatusId === taskStatus.new)
      return moveOn(cTaskStatusId, 'Starting Task', note)
    await addNote(note)
  }

  async function pickPriority(cTaskPriorityId: number): Promise<void> {
    const { stored } = opened
    change({ cTaskPriorityId })
    if (!rules().isAtOffice || cTaskPriorityId === stored.cTaskPriorityId) return
    const [before, after] = [stored.cTaskPriorityId, cTaskPriorityId].map((id) => nameIn(screen.priorities, id))
    await addNote(`Changed Priority from ${before} to ${after}`)
  }

  async function assign(assignedTo: number): Promise<void> {
    const assignedToName = assignedTo === userId() ? GetSetting('SalesRepName') : nameIn(assignees(), assignedTo)
    change({ assignedTo, assignedToName })
    if (rules().isAtOffice && assignedTo !== opened.stored.assignedTo)
      await addNote(`Task re-Assigned to ${assignedToName}`)
  }

  /** As the lists show it: the office may write in another time zone. */
  const dueDay = (): string => writeDate(opened.task.dueDateTime, 'Y-m-d')
  /** A day lasts until its end. */
  const setDue = (day: string): void => change({ dueDateTime: day && stampOf(new Date(`${day}T23:59:59`)) })

  async function writeNote(): Promise<void> {
    const note = await (await load('Notes')).askNote(taskWords().newNote)
    if (note === null) return
    await save(async () => {
      await followNumber()
      await addNote(note)
    })
    await readNotes()
  }

  async function chooseTab(tab: TaskTab): Promise<void> {
    setScreen({ tab })
    if (tab === 'notes') await readNotes()
  }

  async function answer(index: number): Promise<void> {
    const line = opened.lines[index]
    const options = await handleRequest('getTaskQuestionAnswers', line.cTaskQuestionId)
    const choice = await listgeneralOptions({
      title: line.name,
      options,
      value: [line.cTaskAnswerId],
      hasClear: line.cTaskAnswerId > 0,
    })
    if (!choice || choice === 'new') return
    const [{ Id, name, code }] = choice === 'clear' ? [{ Id: 0, name: '', code: '' }] : choice
    changeLine(index, {
      cTaskAnswerId: Id,
      answerName: name,
      answerCode: String(code ?? ''),
      answerBy: userId(),
      answerDateTime: iZOR.now(),
    })
  }

  async function writeLineNote(index: number): Promise<void> {
    const { name, note: before } = opened.lines[index]
    const note = await (await load('Notes')).askNote(name, before)
    if (note !== null) changeLine(index, { note })
  }

  async function removeLine(index: number): Promise<void> {
    await followNumber()
    const { cTaskDetailId } = opened.lines[index]
    if (cTaskDetailId > 0) return
    if (cTaskDetailId) await save(() => handleRequest('deleteTaskDetail', cTaskDetailId))
    setOpened({ lines: opened.lines.toSpliced(index, 1) })
    touch()
  }

  const showPhotos = (owner: Pick<PhotoOwner, 'kind' | 'Id' | 'answer'>, title: string): Promise<number> =>
    new Promise((resolve) => {
      runAction(() =>
        openScreen('Camera', async (camera) =>
          resolve(
            await camera.showPhotos(
              { ...owner, cAccountId: opened.task.cAccountId },
              () => main().showBackButton(taskWords().task, showCard),
              { title, isReadOnly: rules().isReadOnly },
            ),
          ),
        ),
      )
    })

  async function showTaskPhotos(): Promise<void> {
    await followNumber()
    await showPhotos({ kind: 'task', Id: opened.task.cTaskId }, screen.title)
  }

  async function showLinePhotos(index: number): Promise<void> {
    await followNumber()
    const { cTaskDetailId, cActivityDetailId, resultValue, name } = opened.lines[index]
    const hasPhotos = await showPhotos(
      cTaskDetailId
        ? { kind: 'taskDetail', Id: cTaskDetailId }
        : { kind: 'taskDetailTemp', Id: cActivityDetailId, answer: resultValue },
      name,
    )
    if (!rules().isReadOnly) setOpened('lines', index, { hasPhotos })
  }

  return {
    screen,
    rules,
    assignees,
    openTask,
    newTask,
    resume,
    leave,
    chooseTab,
    saveTask,
    deleteTask,
    start: () => start(),
    end: () => end(),
    pickStatus,
    pickPriority,
    assign,
    dueDay,
    setDue,
    writeNote,
    answer,
    writeLineNote,
    removeLine,
    showTaskPhotos,
    showLinePhotos,
  }
}

export type TaskEditorModel = ReturnType<typeof createTaskEditor>
