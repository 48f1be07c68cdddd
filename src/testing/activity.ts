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

/** A question that nobody has answered, now or before, and that hangs on no other. */
export const unanswered = {
  parentId: 0, parentResult: null, cOperatorId: null, resultValue: -1, miscValue2: '', resultValueDisplay: '',
  resultValueH1: null, miscValue2H1: '', resultValueDisplayH1: '',
}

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
