/** What the database keeps of an activity that was worked on. */
export interface ActivityResult {
  /** 0 without a result; below 0 for an earlier result whose answers are taken up again. */
  cActivityResultId: number
  cAccountId: number
  cActivityId: number
  cActivityGroupId: number
  cActivityTypeId: number
  cActivityStatusId: number
  cActivityCycleId: number
  /** The visit. */
  cAccountStartEndTimeId: number
  name: string
  cImpActivityResultId: number
  miscId: number
  startDateTime: string
  endDateTime: string
  modifyDateTime: string
  insertDateTime: string
  SyncFlag: number
}

/** An activity as the list of a visit opens it. */
export interface OpenActivity {
  activity: ActivityResult
  /** The open visit. */
  cAccountStartEndTimeId: number
  isReadOnly: boolean
}
