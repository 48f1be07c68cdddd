/*
 * Describes how a found task reads in a table: the heading, cell, width and order of the columns.
 * Headings are translated at each call of taskColumns, and isLintorPM decides which columns are
 * shown. The first cell is put together from the priority's flag, the number, the summary and the
 * customer.
 */
import type { JSX } from 'solid-js'
import { formatDate } from '../../database/formats'
import { isLintorPM } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Icon, type Column } from '../../ui'
import { taskPriority } from './task'
import type { FoundTask } from './taskData'
import { percentComplete } from './taskRules'
import { taskWords } from './taskWords'
import './tasks.css'

/**
 * A priority without an entry here, 4 for one, makes Flag return undefined, which draws nothing.
 */
const flags: Record<number, string> = {
  [taskPriority.high]: 'high',
  [taskPriority.normal]: 'normal',
  [taskPriority.low]: 'low',
}

const Flag = (props: { priority: number }): JSX.Element =>
  flags[props.priority] && (
    <span class={`priority ${flags[props.priority]}`}>
      <Icon name="flag" size={16} />
    </span>
  )

/**
 * Number T-12 with the name Shelf reads "[T-12] Shelf". The customer follows only where
 * accountName isn't empty.
 */
const name = ({ cTaskPriorityId, cTaskNo, name: summary, cAccountId, accountName }: FoundTask): JSX.Element => (
  <>
    <Flag priority={cTaskPriorityId} />[{cTaskNo}] {summary}
    {accountName && (
      <small class="taskAccount">
        {cAccountId} - {accountName}
      </small>
    )}
  </>
)

/** Tasks in a list, here and in a visit. */
export const taskColumns = (): Column<FoundTask>[] => [
  { heading: `[#] ${taskWords().item}`, cell: name, width: '5fr', phone: 1, isStrong: true },
  { heading: Lang.trans('Status'), cell: ({ statusName }) => statusName, width: '7rem', phone: 2 },
  {
    heading: Lang.trans('Assign to'), cell: ({ assignedToName }) => assignedToName, width: '2fr', phone: 2,
    isShown: !isLintorPM,
  },
  {
    heading: taskWords().created,
    // Takes turns with the assignee's column above: isLintorPM shows one and hides the other.
    cell: ({ taskDateTime }) => formatDate(taskDateTime),
    width: '6.5rem',
    phone: 2,
    isShown: isLintorPM,
  },
  {
    heading: isLintorPM ? Lang.trans('Comp. Date') : Lang.trans('Due'),
    cell: ({ dueDateTime }) => formatDate(dueDateTime),
    width: '6.5rem',
    phone: 2,
    isAtEnd: true,
  },
  {
    heading: Lang.trans('% Comp.'), cell: percentComplete, width: '5rem', phone: 2, isAtEnd: true, isShown: isLintorPM,
  },
]
