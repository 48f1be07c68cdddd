import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { listgeneralOptions, runAction, type createRequests } from '../../ui'
import type { PhotoOwner } from '../files/screens'
import { changeLine, followNumber, opened, rules, setOpened, touch } from './openTask'
import { userId } from './task'
import { taskWords } from './taskWords'

interface Editor {
  save: ReturnType<typeof createRequests>['save']
  showCard: () => void
  title: () => string
}

/** What a task's lines ask and say, and the photos of task and lines. */
export function createTaskLines({ save, showCard, title }: Editor) {
  async function answer(index: number): Promise<void> {
    const line = opened.lines[index]
    const options = await handleRequest('getTaskQuestionAnswers', line.cTaskQuestionId)
    const choice = await listgeneralOptions({
      title: line.name, options, value: [line.cTaskAnswerId], hasClear: line.cTaskAnswerId > 0,
    })
    if (!choice || choice === 'new') return
    const [{ Id, name, code }] = choice === 'clear' ? [{ Id: 0, name: '', code: '' }] : choice
    changeLine(index, {
      cTaskAnswerId: Id, answerName: name, answerCode: String(code ?? ''), answerBy: userId(),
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

  const showPhotos = (owner: Pick<PhotoOwner, 'kind' | 'Id' | 'answer'>, name: string): Promise<number> =>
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

  return { answer, writeLineNote, removeLine, showTaskPhotos, showLinePhotos }
}
