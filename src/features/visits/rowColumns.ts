import { activityStatus } from '../../database/activityCodes'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import type { Activity } from './activity'

/** What a row of a visit's list holds where its source says nothing else. */
const standard = {
  cActivityId: 'activity.cActivityId', cActivityTypeId: 'activity.cActivityTypeId', name: 'activity.name', active: '1',
  cActivityResultId: 'coalesce(result.cActivityResultId, 0)',
  cActivityStatusId: `coalesce(result.cActivityStatusId, ${activityStatus.pending})`,
  endDateTime: 'result.endDateTime', cActivityCycleId: 'cycle.cActivityCycleId',
  cAccountStartEndTimeId: 'coalesce(result.cAccountStartEndTimeId, 0)',
  cImpActivityResultId: 'result.cImpActivityResultId',
  miscId: 'coalesce(result.miscId, 0)',
  startDateTime: 'result.startDateTime',
  modifyDateTime: 'result.modifyDateTime',
  insertDateTime: 'result.insertDateTime',
  SyncFlag: 'result.SyncFlag',
  intVal: '0',
  intVal2: '0',
  varVal: "''",
  varVal2: "''",
  memo: "''",
  required: 'activity.required',
  sortId: 'activity.sortId',
} satisfies Partial<Record<keyof Activity, string>>

export type Columns = { [Name in keyof typeof standard]?: string | Sql }

export const withoutResult: Columns = {
  cActivityResultId: '0',
  endDateTime: "''",
  cAccountStartEndTimeId: '0',
  cImpActivityResultId: '0',
  miscId: '0',
  startDateTime: "''",
  modifyDateTime: "''",
  insertDateTime: "''",
}

export const all = (...conditions: Sql[]): Sql => joinSql(conditions, ' AND ')

/** The pieces that the sources of a customer's list are made of. */
export function rowsFor(account: number) {
  const resultWhere = (...conditions: Sql[]): Sql => sql`LEFT JOIN cActivityResult result
    ON result.cActivityId = activity.cActivityId AND result.cAccountId = ${account} AND ${all(...conditions)}`
  return {
    account,
    row(columns: Columns, source: Sql): Sql {
      const values = Object.entries({ ...standard, ...columns }).map(
        ([name, value]) => sql`${typeof value === 'string' ? raw(value) : value} AS ${raw(name)}`,
      )
      return sql`SELECT ${account} AS cAccountId, ${joinSql(values)} ${source}`
    },
    activities: (condition: Sql, joined = raw('')): Sql =>
      sql`FROM cActivity activity ${joined} WHERE activity.active = 1 AND ${condition}`,
    /** The activity's results that fulfil the conditions; a row for each, or one for none. */
    result: (...conditions: Sql[]): Sql =>
      resultWhere(raw(`coalesce(result.cActivityStatusId, 0) <> ${activityStatus.audit}`), ...conditions),
    /** What an auditor says of an activity isn't its result, which still has to reach the office. */
    audit: (...conditions: Sql[]): Sql =>
      resultWhere(raw(`result.cActivityStatusId = ${activityStatus.audit}`), ...conditions),
    isAssigned: sql`EXISTS (SELECT 1 FROM cActivityAccount assigned
      WHERE assigned.cActivityId = activity.cActivityId AND assigned.cAccountId = ${account} AND assigned.active = 1)`,
  }
}
export type Rows = ReturnType<typeof rowsFor>
