/*
 * Builds the SELECTs for rows of a visit's list that stem from no activity: time entries, tasks
 * that audits led to, and open tasks. Each builder gets the account and `row` from `rowsFor`, and
 * hands `row` its own columns with a FROM clause. `row` lays those columns over the standard ones,
 * many of which name the tables `activity`, `result` or `cycle`. None of these is joined here, so
 * each such column has to be replaced.
 */
import { activityStatus } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { sql, type Sql } from '../../framework/sql'
import { addDays, fill, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { taskStatus } from '../tasks/task'
import { withoutResult, type Columns, type Rows } from './rowColumns'
import { rowType, timeStatus } from './rowTypes'

/**
 * Type, name, status, SyncFlag and sortId are still missing here, so each source must give its
 * own.
 */
const withoutActivity: Columns = { ...withoutResult, cActivityId: '0', cActivityCycleId: '0', required: '0' }

/** What was logged at the customer today, and whatever still runs. */
export const timeEntries = ({ account, row }: Rows): Sql =>
  row(
    {
      ...withoutActivity,
      cActivityTypeId: String(rowType.time),
      name: 'type.name',
      cActivityResultId: 'entry.cEmployeeTimeId',
      cActivityStatusId: `iif(entry.CheckOutDate IS NULL, ${timeStatus.running}, ${activityStatus.complete})`,
      cActivityCycleId: 'entry.cEmployeeTimeTypeId',
      modifyDateTime: 'entry.CheckOutDate',
      insertDateTime: 'entry.CheckInDate',
      SyncFlag: 'entry.SyncFlag',
      sortId: `${rowType.time} + entry.cEmployeeTimeId`,
    },
    sql`FROM cEmployeeTime entry JOIN cEmployeeTimeType type ON type.cEmployeeTimeTypeId = entry.cEmployeeTimeTypeId
    WHERE entry.cAccountId = ${account} AND (entry.CheckOutDate IS NULL
      OR (entry.CheckInDate >= ${localDay()} AND entry.CheckInDate < ${localDay(addDays(1))}))`,
)

/**
 * Name and status are left to the two task sources.
 */
const taskColumns: Columns = {
  ...withoutActivity,
  cActivityTypeId: String(rowType.task),
  SyncFlag: '0',
  sortId: String(rowType.task),
}
/**
 * SQL appends the number: cTaskNo 12 gives "Task #12" before translation. A NULL number makes the
 * whole name NULL, which the coalesce in `auditTask` relies on.
 */
const taskName = (): Sql =>
  sql`${fill(Lang.trans('{} #{}'), Lang.trans(iZOR.isTaskAgenda() ? 'Agenda' : 'Task'), '')} || task.cTaskNo`

/** The tasks that the customer's audits have led to, and the way to one. */
export const auditTask = ({ account, row }: Rows): Sql =>
  row(
    {
      ...taskColumns,
      name: sql`coalesce(${taskName()}, ${Lang.trans('Generate Audit Task')})`,
      cActivityResultId: 'task.cTaskId',
      cActivityStatusId: `iif(task.cTaskId = 0, ${activityStatus.pending}, ${activityStatus.complete})`,
    },
    sql`FROM (SELECT cTaskId, cTaskNo FROM cTask WHERE cAccountId = ${account} AND cTaskId < 0
      UNION ALL SELECT 0, NULL) task`,
  )

/**
 * `required` is 1, yet the task kind in `rowKinds` has no `holdsEnd`, so an open task doesn't hold
 * END back.
 */
export const openTasks = ({ account, row }: Rows): Sql =>
  row(
    {
      ...taskColumns,
      name: taskName(),
      cActivityResultId: 'task.cTaskId',
      cActivityStatusId: String(activityStatus.pending),
      required: '1',
    },
    sql`FROM cTask task WHERE task.cAccountId = ${account} AND task.cTaskStatusId = ${taskStatus.new}`,
  )
