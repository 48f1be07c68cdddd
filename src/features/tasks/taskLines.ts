/*
 * Handles what a user does to one line of the open task: answering its question, noting, removing
 * it and showing its photos. Changes go into the shared opened store, while the editor lends its
 * save, its card and its title. removeLine and the photo functions call followNumber before they
 * read an id, so that a number given by the office meanwhile is used.
 */
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { listgeneralOptions, runAction, type createRequests } from '../../ui'
import type { PhotoOwner } from '../files/screens'
import { changeLine, followNumber, opened, rules, setOpened, touch } from './openTask'
import { userId, type TaskLine } from './task'
import { taskWords } from './taskWords'

interface Editor {
  save: ReturnType<typeof createRequests>['save']
  showCard: () => void
  title: () => string
}

/** What a task's lines ask and say, and the photos of task and lines. */
export function createTaskLines({ save, showCard, title }: Editor) {
  async function answer(line: TaskLine): Promise<void> {
    const options = await handleRequest('getTaskQuestionAnswers', line.cTaskQuestionId)
    const choice = await listgeneralOptions({
      title: line.name, options, value: [line.cTaskAnswerId], hasClear: line.cTaskAnswerId > 0,
    })
    if (!choice || choice === 'new') return
    // Clearing is stored as an answer with Id 0, which isAllAnswered counts as none; who cleared
    // it and when is still written.
    const [{ Id, name, code }] = choice === 'clear' ? [{ Id: 0, name: '', code: '' }] : choice
    changeLine(line, {
      cTaskAnswerId: Id, answerName: name, answerCode: String(code ?? ''), answerBy: userId(),
      answerDateTime: iZOR.now(),
    })
  }

  async function writeLineNote(line: TaskLine): Promise<void> {
    // Through keep the line can change before askNote ends, so the mark is remembered here and put
    // back if the note is given up.
    const { isChanged } = opened
    const keep = (note: string): void => changeLine(line, { note })
    const note = await (await load('Notes')).askNote({ title: line.name, text: line.note, keep })
    if (note === null) setOpened({ isChanged })
  }

  async function removeLine(line: TaskLine): Promise<void> {
    await followNumber()
    const { cTaskDetailId } = line
    // A positive id belongs to the office and stays. A negative one has a row on the device to
    // delete, and 0 has none, so that line just leaves the list.
    if (cTaskDetailId > 0) return
    if (cTaskDetailId) await save(() => handleRequest('deleteTaskDetail', cTaskDetailId))
    setOpened({ lines: opened.lines.filter((other) => other !== line) })
    touch()
  }

  const showPhotos = (owner: Omit<PhotoOwner, 'cAccountId'>, name: string): Promise<number> =>
    new Promise((resolve) => runAction(() => openScreen('Camera', async (camera) => {
      const leadBack = (): void => main().showBackButton(taskWords().task, showCard)
      const isReadOnly = rules().isReadOnly
      const photos = { ...owner, cAccountId: opened.task.cAccountId }
      resolve(await camera.showPhotos(photos, leadBack, { title: name, isReadOnly }))
    })))

  async function showTaskPhotos(): Promise<void> {
    await followNumber()
    await showPhotos({ kind: 'task', Id: opened.task.cTaskId }, title())
  }

  async function showLinePhotos(line: TaskLine): Promise<void> {
    await followNumber()
    // A line without an id has its photos looked up by the visit, the activity detail and the
    // answer instead.
    const { cTaskDetailId, cAccountStartEndTimeId: visit, cActivityDetailId, resultValue, name } = line
    const hasPhotos = await showPhotos(
      cTaskDetailId
        ? { kind: 'taskDetail', Id: cTaskDetailId }
        : { kind: 'taskDetailTemp', visit, Id: cActivityDetailId, answer: resultValue },
      name,
    )
    // Looked up after the photos were shown, as the line may have moved or gone; -1 then writes
    // nothing.
    const place = opened.lines.indexOf(line)
    if (place >= 0 && !rules().isReadOnly) setOpened('lines', place, { hasPhotos })
  }

  return { answer, writeLineNote, removeLine, showTaskPhotos, showLinePhotos }
}
