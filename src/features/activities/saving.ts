import { unwrap } from 'solid-js/store'
import { activityStatus, isAudit, resultFlag } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { Lang } from '../../lang/lang'
import { keepWork } from '../../shell/keptWork'
import { warning } from '../../ui/failures'
import { kindOf } from './answerKinds'
import type { ContractNumber, ContractOf } from './contracts/contractData'
import { DRAWN } from './lines'
import {
  enter,
  isAdHoc,
  isSigned,
  opened,
  photosOf,
  resultToSave,
  revision,
  setOpened,
  type Recorded,
} from './openActivity'

const isUnsaved = (): boolean => opened.isChanged && !opened.isReadOnly

const { inTurn, reopen } = keepWork<Recorded>({
  owner: 'ActivityDetail',
  isUnsaved,
  onScreen: () => unwrap(opened),
  show: (kept) => setOpened(kept),
  revision: () => revision.current,
})
export { isUnsaved }

/** Photos are stored as they are taken, whatever became of the page since. */
async function countPhotos(): Promise<void> {
  for (const question of opened.lines.filter((line) => kindOf(line).control === 'photos')) {
    const { length } = await handleRequest('getPhotos', photosOf(question))
    if (length !== Math.max(question.resultValue, 0)) enter(question, length)
  }
}

/** Goes on with what wasn't saved; whoever took a photo just before sees that it is there. */
export async function reopenActivity(): Promise<void> {
  await reopen()
  await countPhotos()
}

/** The office may have taken the result while it was open here. Answers that are stored keep their rows. */
async function readStored(): Promise<void> {
  const { cActivityResultId, cActivityId } = opened.activity
  if (cActivityResultId <= 0) return
  const SyncFlag = await handleRequest('getResultState', cActivityResultId)
  if (SyncFlag !== resultFlag.waiting && !isAudit(opened.activity)) {
    throw warning(Lang.trans('gen_msg_117'))
  }
  const wanted = { family: 'survey', cActivityId, cAccountId: 0, cActivityResultId } as const
  const lines = await handleRequest('getActivityResultDetailById', wanted)
  for (const { cActivityDetailId, cActivityResultDetailId, resultValue } of lines) {
    setOpened(
      'lines',
      (line) => line.cActivityDetailId === cActivityDetailId,
      (line) => ({
        cActivityResultDetailId,
        // The last save has given a signature its own number, if there was one.
        resultValue: line.resultValue === DRAWN && resultValue > 0 ? resultValue : line.resultValue,
      }),
    )
  }
}

async function store(more: { SyncFlag?: number } = {}): Promise<void> {
  await readStored()
  await countPhotos()
  const saved = revision.current
  const activity = { ...resultToSave(opened, iZOR.now()), ...more }
  const { signature } = opened
  await handleRequest('saveActivityDetail', {
    activity,
    lines: opened.lines.map((line) => ({ ...unwrap(line) })),
    signature,
  })
  // From here on the result is stored, and another save must find it.
  setOpened({ activity })
  if (revision.current === saved) setOpened({ isChanged: false, signature: undefined })
}

/** Stores the open activity; it counts as saved once everything is committed. */
export const saveActivity = (): Promise<void> => inTurn(() => store())

interface Signed {
  contract: ContractOf
  number: ContractNumber
  nameFile: string
}

/** Answers, number and file of a contract; from here on it stays as it was signed. */
export const saveSignedContract = (signed: Signed): Promise<void> =>
  inTurn(async () => {
    if (isSigned(opened.activity)) {
      throw warning(Lang.trans('Contract already signed, changes will not be saved!'))
    }
    await readStored()
    await countPhotos()
    const activity = { ...resultToSave(opened, iZOR.now()), cActivityStatusId: activityStatus.complete }
    const lines = opened.lines.map((line) => ({ ...unwrap(line) }))
    const miscId = await handleRequest('saveContract', { ...signed, activity, lines, signature: opened.signature })
    setOpened({ activity: { ...activity, miscId }, isChanged: false, signature: undefined, signing: undefined })
  })

/** What the user recorded goes; of an ad hoc survey also the earlier result that it took up. */
export const deleteActivity = (): Promise<void> =>
  inTurn(async () => {
    const { activity } = opened
    if (isAdHoc()) {
      if (activity.cActivityResultId) await store({ SyncFlag: resultFlag.removed })
      if (activity.miscId) await handleRequest('deleteActivityHistoryById', activity.miscId)
    } else {
      await readStored()
      await handleRequest('deleteActivityDetail', { activity: { ...unwrap(activity) } })
    }
    setOpened({ isChanged: false })
  })
