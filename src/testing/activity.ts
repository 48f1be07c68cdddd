import { activityType } from '../database/activityCodes'
import type { Question } from '../features/activities/lines'
import { closedEditor, setOpened, type ActivityResult } from '../features/activities/openActivity'

/** A store check that nobody has begun yet. */
export const storeCheck = (more: Partial<ActivityResult>): ActivityResult => ({
  cActivityResultId: 0,
  cAccountId: 0,
  cActivityId: 0,
  cActivityGroupId: 1,
  cActivityTypeId: activityType.survey,
  cActivityStatusId: 1,
  cActivityCycleId: 0,
  cAccountStartEndTimeId: 0,
  name: 'Store Check',
  cImpActivityResultId: 0,
  miscId: 0,
  startDateTime: '',
  endDateTime: '',
  modifyDateTime: '',
  insertDateTime: '',
  SyncFlag: 1,
  ...more,
})

/** As the list of a visit opens it, with its questions. */
export const openSurvey = (cAccountStartEndTimeId: number, activity: ActivityResult, lines: Question[]): void =>
  setOpened({
    activity,
    cAccountStartEndTimeId,
    isReadOnly: false,
    lines,
    signature: undefined,
    isChanged: false,
    editor: { ...closedEditor },
  })
