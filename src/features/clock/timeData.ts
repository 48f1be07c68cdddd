import { formatDate, formatTime } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { makeRecord, type General, type TimeSheet } from '../../database/models'
import { insert } from '../../database/rows'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { sql, type SqlValue } from '../../framework/sql'
import { get_time_difference, setISO8601 } from '../../framework/utilities'
import { localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { forgetKept } from '../../shell/keptWork'

/** The working day itself, from clock-in to clock-out; every other type is what was done in it. */
export const SHIFT = 1
export const isShift = ({ cEmployeeTimeTypeId }: TimeSheet): boolean => cEmployeeTimeTypeId === SHIFT

/** What kinds of time are offered for, by `cEmployeeTimeTypeGroupId`. */
export const timeGroup = { clock: 1, visit: 2, manual: 3 } as const

/** 1:5:9 for an hour, five minutes and nine seconds. A forgotten clock-out is seen by its hours. */
export function elapsedTime(from: string, to: string): string {
  const { days, hours, minutes, seconds } = get_time_difference(setISO8601(from), setISO8601(to))
  return [24 * Math.max(days, 0) + hours, minutes, seconds].join(':')
}

type TimeEntry = Partial<
  Pick<TimeSheet, 'cEmployeeTimeId' | 'cEmployeeTimeTypeId' | 'cAccountId' | 'CheckInDate' | 'CheckOutDate'>
>

/** Begins an entry, or ends the one that has a number. What has ended keeps its end: the office may have it by now. */
async function saveEmployeeTimeBCF(entry: TimeEntry): Promise<QueryResult> {
  const { cEmployeeTimeId: key = 0, cEmployeeTimeTypeId, cAccountId = 0, CheckInDate, CheckOutDate } = entry
  if (key > 0)
    return database.setData(sql`UPDATE cEmployeeTime SET CheckOutDate = ${CheckOutDate}
      WHERE cEmployeeTimeId = ${key} AND CheckOutDate IS NULL`)
  const begun = insert('cEmployeeTime', {
    cEmployeeTimeId: null, cEmployeeTimeTypeId, cAccountId, CheckInDate, CheckOutDate: CheckOutDate || null,
    SyncFlag: 1,
  })
  // Only what is written down after the fact has its end from the start.
  const kept = CheckOutDate ? [forgetKept('TimesheetLog')] : []
  return new DBScript().addStatements([...kept, begun]).executeSetDataScript()
}

const saveEmployeeTimeVCF = ([saved]: [QueryResult], { cEmployeeTimeId }: TimeEntry): number =>
  cEmployeeTimeId || Number(saved.insertedID)

async function getEmployeeTimeTypeBCF({ group }: { group: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cEmployeeTimeTypeId AS Id, name FROM cEmployeeTimeType
    WHERE active = 1 AND cEmployeeTimeTypeGroupId = ${group} AND cEmployeeTimeTypeId <> ${SHIFT}`)
}

const getEmployeeTimeTypeVCF = ([found]: [QueryResult], { group }: { group: number }): General[] => [
  ...(group === timeGroup.clock ? [{ Id: 0, name: Lang.trans('SELECTTXT') }] : []),
  ...found.records<General>(),
]

/** The day's end ends whatever is still timed, all of it or nothing. */
async function clockOutBCF({ CheckOutDate }: { CheckOutDate: string }): Promise<QueryResult> {
  return database.setData(sql`UPDATE cEmployeeTime SET CheckOutDate = ${CheckOutDate} WHERE CheckOutDate IS NULL`)
}

/** Today's entries and whatever is still open: a night's work begins on one day and ends on the next. */
async function getEmployeeTimeBCF(): Promise<QueryResult> {
  return database.getData(sql`
    SELECT cEmployeeTimeId, entry.cEmployeeTimeTypeId, type.name AS cEmployeeTimeType, cAccountId, CheckInDate,
      CheckOutDate, SyncFlag
    FROM cEmployeeTime entry LEFT JOIN cEmployeeTimeType type ON type.cEmployeeTimeTypeId = entry.cEmployeeTimeTypeId
    WHERE CheckInDate >= ${localDay()} OR CheckOutDate IS NULL OR CheckOutDate >= ${localDay()}
    ORDER BY datetime(CheckInDate)`)
}

/** The day stands beside the time of another day, or nobody would see a clock-out that was forgotten. */
function listedTime(stamp: string): string {
  if (!stamp) return ''
  return stamp.startsWith(localDay()) ? formatTime(stamp) : `${formatDate(stamp)} ${formatTime(stamp)}`
}

function getEmployeeTimeVCF([found]: [QueryResult]): TimeSheet[] {
  const entries = found.records<Record<string, SqlValue>>().map((row) => makeRecord('TimeSheet', row))
  iZOR.IsClockedIn(entries.some((entry) => isShift(entry) && !entry.CheckOutDate))
  return entries.map((entry) => ({
    ...entry,
    cEmployeeTimeType: entry.cEmployeeTimeType || Lang.trans('mainTimeSheet'),
    CheckInDate: listedTime(entry.CheckInDate),
    CheckOutDate: listedTime(entry.CheckOutDate),
    total: entry.CheckOutDate && elapsedTime(entry.CheckInDate, entry.CheckOutDate),
  }))
}

const timeCommands = registerCommands({
  saveEmployeeTime: command([saveEmployeeTimeBCF], saveEmployeeTimeVCF),
  clockOut: command([clockOutBCF], doneVCF),
  getEmployeeTimeType: command([getEmployeeTimeTypeBCF], getEmployeeTimeTypeVCF),
  getEmployeeTime: command([getEmployeeTimeBCF], getEmployeeTimeVCF),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof timeCommands> {}
}
