import type { JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { Lang } from '../../lang/lang'
import { openScreen } from '../../shell/openScreen'
import { Button } from '../../ui'
import { TaskPager, TaskRows, TaskSearchBar } from '../tasks/TaskSearchBar'
import { taskType } from '../tasks/task'
import { createTaskSearch } from '../tasks/taskList'
import type { VisitModel } from './visitModel'

/** What was agreed with the customer, and what this visit adds. */
export function createVisitTasks(model: VisitModel) {
  const search = createTaskSearch({})
  const add = (): Promise<void> =>
    openScreen('EditTask', (editor) =>
      editor.newTask(
        {
          cTaskTypeId: taskType.general,
          name: iZOR.isTaskAgenda() ? Lang.trans('Vendor Name') : Lang.trans('General Task'),
          customer: model.state.customer,
        },
        model.taskOpening(),
      ),
    )
  return {
    begin: (): void => search.begin(),
    lend() {
      const lent = { ...search.list.search }
      return (): void => search.begin(lent)
    },
    read: (): Promise<void> => search.run({ cAccountId: model.state.customer!.cAccountId }),
    top: (): JSX.Element => (
      <div class="visitTaskSearch">
        <TaskSearchBar model={search} />
      </div>
    ),
    view: (): JSX.Element => (
      <TaskRows
        model={search}
        onOpen={({ cTaskId }) => openScreen('EditTask', (editor) => editor.openTask(cTaskId, model.taskOpening()))}
      />
    ),
    bar: (): JSX.Element => (
      <>
        <TaskPager model={search} />
        <Button look="action" onPress={add}>
          {Lang.trans('Add')}
        </Button>
      </>
    ),
  }
}
