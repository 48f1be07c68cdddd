import { writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { makeRecord, type General, type TimeSheet } from '../../database/models'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type SqlValue } from '../../framework/sql'
import { get_time_difference, setISO8601 } from '../../framework/utilities'
import { localDay } from '../../framework/values'

/** The working day itself, from clock-in to clock-out; every other type is what was done in it. */
const SHIFT = 1

/** What kinds of time are offered for, by `cEmployeeTimeTypeGroupId`. */
export const timeGroup = { clock: 1, visit: 2, manual: 3 } as const

/** 8:05:09 am */
export const clockTime = (stamp: Date | string): string => writeDate(stamp, 'g:i:s a')

/** 1:5:9 for an hour, five minutes and nine seconds; whole days don't show. */
export function elapsedTime(from: string, to: string): string {
  const { hours, minutes, seconds } = get_time_difference(setISO8601(from), setISO8601(to))
  return [hours, minutes, seconds].join(':')
}

type TimeEntry = Partial<
  Pick<TimeSheet, 'cEmployeeTimeId' | 'cEmployeeTimeTypeId' | 'cAccountId' | 'CheckInDate' | 'CheckOutDate'>
>

/** Begins an entry, or ends the one that has a number. */
async function saveEmployeeTimeBCF(entry: TimeEntry): Promise<QueryResult> {
  const { cEmployeeTimeId: key = 0, cEmployeeTimeTypeId, cAccountId = 0, CheckInDate, CheckOutDate } = entry
  if (key > 0)
    return database.setData(sql`UPDATE cEmployeeTime SET CheckOutDate = ${CheckOutDate} WHERE cEmployeeTimeId = ${key}`)
  return database.setData(sql`INSERT INTO cEmployeeTime
    (cEmployeeTimeTypeId, cAccountId, CheckInDate, CheckOutDate, SyncFlag)
    VALUES (${cEmployeeTimeTypeId}, ${cAccountId}, ${CheckInDate}, ${CheckOutDate || null}, 1)`)
}

const saveEmployeeTimeVCF = ([saved]: [QueryResult], { cEmployeeTimeId }: TimeEntry): number =>
  cEmployeeTimeId || Number(saved.insertedID)

async function getEmployeeTimeTypeBCF({ group }: { group: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cEmployeeTimeTypeId AS Id, name FROM cEmployeeTimeType
    WHERE active = 1 AND cEmployeeTimeTypeGroupId = ${group} AND cEmployeeTimeTypeId <> ${SHIFT}`)
}

const getEmployeeTimeTypeVCF = ([found]: [QueryResult], { group }: { group: number }): General[] =>
  [...(group === timeGroup.clock ? [{ Id: 0, name: '-- SELECT --' }] : []), ...found.records<General>()]

/** Today's entries, the earliest first. */
async function getEmployeeTimeBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cEmployeeTimeId, entry.cEmployeeTimeTypeId, type.name AS cEmployeeTimeType,
      cAccountId, CheckInDate, CheckOutDate, SyncFlag
    FROM cEmployeeTime entry JOIN cEmployeeTimeType type ON type.cEmployeeTimeTypeId = entry.cEmployeeTimeTypeId
    WHERE CheckInDate >= ${localDay()} ORDER BY CheckInDate`)
}

/** Whoever is found clocked in is so from now on; only a clock-out ends that. */
function getEmployeeTimeVCF([found]: [QueryResult]): TimeSheet[] {
  const entries = found.records<Record<string, SqlValue>>().map((row) => makeRecord('TimeSheet', row))
  const isOnShift = entries.some(
    ({ cEmployeeTimeTypeId, CheckOutDate }) => cEmployeeTimeTypeId === SHIFT && !CheckOutDate,
  )
  iZOR.IsClockedIn(isOnShift || iZOR.IsClockedIn())
  return entries.map((entry) => ({
    ...entry,
    CheckInDate: clockTime(entry.CheckInDate),
    CheckOutDate: entry.CheckOutDate && clockTime(entry.CheckOutDate),
    total: entry.CheckOutDate && elapsedTime(entry.CheckInDate, entry.CheckOutDate),
  }))
}

const timeCommands = {
  saveEmployeeTime: command([saveEmployeeTimeBCF], saveEmployeeTimeVCF),
  getEmployeeTimeType: command([getEmployeeTimeTypeBCF], getEmployeeTimeTypeVCF),
  getEmployeeTime: command([getEmployeeTimeBCF], getEmployeeTimeVCF),
}
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof timeCommands> {}
}
registerCommands(timeCommands)
