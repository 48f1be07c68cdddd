import { createStore } from 'solid-js/store'
import type { General } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { createRequests } from '../../ui'
import type { TaskOpening } from './screens'
import { anyStatus, taskType } from './task'
import { audit, PAGE, type FoundTask, type TaskSearch } from './taskData'

/** Tasks that are searched: all of them, or a customer's. */
export function createTaskSearch(first: TaskSearch) {
  const usual = {
    audit: audit.all,
    searchField: 'all',
    criteria: '',
    page: 0,
    ...first,
  } satisfies TaskSearch as Required<TaskSearch>
  const [list, setList] = createStore({
    search: { ...usual },
    tasks: [] as FoundTask[],
    count: 0,
  })
  const { ask } = createRequests()

  async function run(changes: TaskSearch = {}): Promise<void> {
    const search = { ...list.search, page: 0, ...changes }
    setList('search', search)
    setList(await ask(() => handleRequest('searchTask', search)))
    // The last task of the last page may have been completed meanwhile.
    if (search.page >= pages()) await run({ page: pages() - 1 })
  }

  const pages = (): number => Math.max(1, Math.ceil(list.count / PAGE))
  async function turnPage(step: 1 | -1): Promise<void> {
    const page = list.search.page + step
    if (page >= 0 && page < pages()) await run({ page })
  }

  /** What was looked for among one customer's tasks would hide those of the next. */
  const begin = (search = usual): void => setList({ search: { ...search }, tasks: [], count: 0 })

  return { list, run, pages, turnPage, begin }
}

export type TaskSearchModel = ReturnType<typeof createTaskSearch>

export function createTaskList() {
  const tasks = createTaskSearch({ status: anyStatus.open })
  const [choices, setChoices] = createStore({ statuses: [] as General[] })
  let title = ''
  /** How many tasks there were when its user began another one. */
  let countBefore = Infinity

  async function activate(): Promise<void> {
    setChoices({
      statuses: [
        { Id: anyStatus.all, name: Lang.trans('-- All --') },
        { Id: anyStatus.open, name: Lang.trans('Open Only') },
        ...(await handleRequest('getTaskStatus', {})),
      ],
    })
    await Promise.all([tasks.run({ page: tasks.list.search.page }), handleRequest('getNewTasks')])
    // Tasks that the office doesn't know yet stand at the end: their user wants to see them there.
    if (tasks.list.count > countBefore) await tasks.run({ page: tasks.pages() - 1 })
    countBefore = Infinity
  }

  const goBack = (): void => main().switchCards(ZORRovo.Tasks, title)
  /** The list is read again each time it is shown, and so is the menu's badge. */
  function opening(): TaskOpening {
    title = main().getTitle()
    return { leadBack: () => main().showBackButton(title, goBack) }
  }

  return {
    ...tasks,
    choices,
    activate,
    open: ({ cTaskId }: FoundTask): Promise<void> => {
      const way = opening()
      return openScreen('EditTask', (editor) => editor.openTask(cTaskId, way))
    },
    add: (): Promise<void> => {
      const way = opening()
      countBefore = tasks.list.count
      return openScreen('EditTask', (editor) =>
        editor.newTask({ cTaskTypeId: taskType.toDo, name: Lang.trans('To-Do') }, way))
    },
    returnTo(name: string): () => void {
      title = name
      main().clearBackButton()
      return goBack
    },
  }
}
