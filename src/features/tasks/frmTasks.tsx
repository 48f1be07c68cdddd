/*
 * Builds the card that lists tasks. One model from createTaskList serves the search bar, the
 * status filter, the pager and the rows, so they work on the same search. The card keeps no state
 * itself: showing it and finding the way back are handed to that model.
 */
import { Show } from 'solid-js'
import { isBOJ } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Button, optionsOf, Page, SelectBox } from '../../ui'
import { TaskPager, TaskRows, TaskSearchBar } from './TaskSearchBar'
import type { TaskList } from './screens'
import { createTaskList } from './taskList'

export function frmTasks(): TaskList {
  const model = createTaskList()
  // A function, so that the choices are read when the view draws them and not once while the card
  // is built.
  const statuses = () => optionsOf(model.choices.statuses)
  return {
    id: 'Tasks',
    view: () => (
      <Page
        top={
          <>
            <TaskSearchBar model={model} />
            <Show when={isBOJ}>
              <Button look="action" onPress={model.add}>
                {Lang.trans('New')}
              </Button>
            </Show>
          </>
        }
        bottom={
          <>
            <SelectBox
              id="taskStatusFilter"
              label={Lang.trans('Status')}
              options={statuses()}
              value={model.list.search.status}
              onChange={(status) => model.run({ status: Number(status) })}
            />
            <TaskPager model={model} />
          </>
        }>
        <TaskRows model={model} onOpen={model.open} />
      </Page>
    ),
    onShow: model.activate,
    returnTo: () => model.returnTo(Lang.trans('Tasks')),
  }
}
