/*
 * Draws the search controls, the rows and the pager of a task list, all three around one
 * TaskSearchModel that the caller passes in. The controls hand `run` just the criteria that
 * change, and what they show is read back from the model's list. Opening a task is left to the
 * caller.
 */
import type { JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { ColumnList, ListRow, Pager, SearchField, SelectBox } from '../../ui'
import { taskColumns } from './taskColumns'
import { audit, type FoundTask } from './taskData'
import type { TaskSearchModel } from './taskList'

/**
 * A function, so that the labels are looked up when the bar is drawn and not when the module
 * loads.
 */
const whose = () => [
  { value: audit.all, label: Lang.trans('All') },
  { value: audit.assigned, label: Lang.trans('Assign to me') },
  { value: audit.created, label: Lang.trans('Created by me') },
]
const fields = () => [
  { value: 'all', label: Lang.trans('All') },
  { value: 'name', label: Lang.trans('Name') },
  { value: 'note', label: Lang.trans('Note') },
]

/** What is typed without a field is looked for in the names. */
export function TaskSearchBar(props: { model: TaskSearchModel }): JSX.Element {
  const { list, run } = props.model
  const search = (criteria: string): Promise<void> =>
    run({ criteria, searchField: list.search.searchField === 'all' ? 'name' : list.search.searchField })
  // Choosing another field empties the criteria, so text typed for one field isn't looked for in
  // the next.
  return (
    <>
      <SelectBox
        id="taskAudit"
        label={Lang.trans('Assign to')}
        options={whose()}
        value={list.search.audit}
        onChange={(value) => run({ audit: Number(value) })}
      />
      <SelectBox
        id="taskField"
        label={Lang.trans('Search')}
        options={fields()}
        value={list.search.searchField}
        onChange={(searchField) => run({ searchField, criteria: '' })}
      />
      <SearchField id="txtTskFilterBy" label={Lang.trans('Search')} value={list.search.criteria} onSearch={search} />
    </>
  )
}

export const TaskRows = (props: { model: TaskSearchModel; onOpen: (task: FoundTask) => unknown }): JSX.Element => (
  <ColumnList id="TaskList" each={props.model.list.tasks} columns={taskColumns} empty={Lang.trans('no_rec_fnd')}>
    {(cells, task) => <ListRow onPress={() => props.onOpen(task)}>{cells}</ListRow>}
  </ColumnList>
)

/**
 * Pages count from 0: page 0 of 3 reads "1 / 3". With no pages at all, page 0 is both first and
 * last.
 */
export const TaskPager = (props: { model: TaskSearchModel }): JSX.Element => (
  <Pager
    title={`${props.model.list.search.page + 1} / ${props.model.pages()}`}
    isFirst={props.model.list.search.page === 0}
    isLast={props.model.list.search.page + 1 >= props.model.pages()}
    onTurn={props.model.turnPage}
  />
)
