import { fillRecord } from '../../database/models'
import { by, RecordStore } from '../../database/recordStore'
import type { SqlValue } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'

const activity = {
  cActivityId: 0, cActivityGroupId: 0, cActivityTypeId: 0, name: '', active: 1,
  /** 0 without a result. Time entries and tasks have their own number here. */
  cActivityResultId: 0,
  cActivityStatusId: 0, cActivityCycleId: 0,
  /** The visit in which the result was recorded. */
  cAccountStartEndTimeId: 0,
  cAccountId: 0,
  /** The office's number of the result. */
  cImpActivityResultId: 0,
  /** The rack, contract number or earlier result that the activity is about; what it is follows from the type. */
  miscId: 0,
  intVal: 0, intVal2: 0, varVal: '', varVal2: '', memo: '',
  startDateTime: '', endDateTime: '', modifyDateTime: '', insertDateTime: '',
  /** It must be done before the visit may end. */
  required: 0,
  sortId: 0, SyncFlag: 1,
}

/** A row of a visit's list. Once recorded, the same record is the activity's result. */
export type Activity = typeof activity
export const makeActivity = (values: Partial<Record<keyof Activity, SqlValue>>): Activity =>
  fillRecord(activity, values)

const stores = {
  /** What is to be done in the visit on show. */
  ActivityStore: new RecordStore<Activity>(by('sortId')),
  /** Each product scan and each rack by itself; the list shows one row for all of a kind. */
  ActivityScanStore: new RecordStore<Activity>(),
}
type Stores = typeof stores
declare module '../../framework/zorRovo' {
  interface Members extends Stores {}
}
Object.assign(ZORRovo, stores)

