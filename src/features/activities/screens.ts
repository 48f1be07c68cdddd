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

export interface ActivityDetail {
  /**
   * Opens an activity over the list that it was tapped in. `leadBack` adds that list's way back, whose guard sees to what isn't
   * saved; the list then reads anew. A note stays over the list: the promise resolves once it is read and stored.
   */
  openActivity(activity: ActivityResult, isReadOnly: boolean, leadBack: (mayLeave: () => boolean) => void): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members { ActivityDetail: ActivityDetail }
}
