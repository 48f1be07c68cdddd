import { unwrap } from 'solid-js/store'
import { activityStatus, resultFlag } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { isValidEmail } from '../../../framework/utilities'
import { load } from '../../../framework/zorRovo'
import { Lang, type Phrase } from '../../../lang/lang'
import { keepWork } from '../../../shell/keptWork'
import type { Recap } from '../../../sync/emailFiles'
import { Refusal, warning } from '../../../ui/failures'
import { stamped, type ActivityResult } from '../openActivity'
import { commitment, committedLines, revision, setCommitment, type OpenCommitment } from './openCommitment'
import { recapOf } from './recap'

const refusal = (phrase: Phrase): Refusal => warning(Lang.trans(phrase))

/** The visit has ended without it. */
export const isMissed = (): boolean => commitment.isReadOnly && !commitment.activity.cActivityResultId

export const isUnsaved = (): boolean => commitment.isChanged && !isMissed()

/** Nothing of it changes any more, but others may still get its recap. */
export const isSent = (): boolean => commitment.activity.SyncFlag === resultFlag.sent

const { inTurn, reopen } = keepWork<OpenCommitment>({
  owner: 'CommitmentSurvey',
  isUnsaved,
  onScreen: () => unwrap(commitment),
  show: (kept) => setCommitment(kept),
  revision: () => revision.current,
})
export { reopen as reopenCommitment }

/** Before anybody is asked to sign what can't be stored. */
export async function checkCommitment(): Promise<void> {
  if (!committedLines().some(({ resultValue }) => resultValue > 0)) throw refusal('gen_msg_84')
  const { cActivityResultId } = commitment.activity
  if (cActivityResultId && (await handleRequest('getResultState', cActivityResultId)) === resultFlag.sent) {
    throw refusal('gen_msg_85')
  }
}

/** Addresses as they can be mailed to; nothing for what can't be one. */
export function recipients(): string {
  // Keyboards put a blank behind an address that they complete.
  const typed = commitment.notes.recipients.replace(/\s/g, '')
  return isValidEmail(typed) ? typed : ''
}

/** The recap of what is on the screen. */
export const recapToMail = async ({ cActivityResultId }: ActivityResult): Promise<Recap> => ({
  cActivityResultId,
  recipients: recipients(),
  page: (await load('Print')).printCommSrv(recapOf(unwrap(commitment))),
})

/** Stores the commitment with its signature and the recap of just this; it counts as saved once all is committed. */
export const saveCommitment = (): Promise<void> =>
  inTurn(async () => {
    const saved = revision.current
    const { activity: opened, cAccountStartEndTimeId, notes, signature } = unwrap(commitment)
    const state = { cAccountStartEndTimeId, cActivityStatusId: activityStatus.complete, miscId: 0 }
    const activity = stamped({ ...opened, ...state }, iZOR.now())
    const recap = await recapToMail(activity)
    const isStored = await handleRequest('saveCommitment', {
      activity,
      lines: committedLines().map((line) => ({ ...unwrap(line) })),
      notes: { ...notes, recipients: recap.recipients },
      signature,
      isChanged: commitment.isChanged,
      recap,
    })
    if (!isStored) throw refusal('gen_msg_85')
    // From here on the result is stored, and another save must find it.
    setCommitment({ activity })
    if (revision.current === saved) setCommitment({ isChanged: false, sendsMail: true })
  })

/** Who was entered for a commitment that the office has gets its recap with the next synchronisation. */
export const saveRecipients = (): Promise<void> =>
  inTurn(async () => {
    const saved = revision.current
    const recap = await recapToMail(commitment.activity)
    const stored = await handleRequest('getCommitmentNotes', recap.cActivityResultId)
    if (stored?.recipients !== recap.recipients) await handleRequest('saveRecipients', recap)
    if (revision.current === saved) setCommitment({ isChanged: false })
  })

export const deleteCommitment = (): Promise<void> =>
  inTurn(async () => {
    const { activity } = commitment
    if (activity.cActivityResultId) {
      const state = await handleRequest('getResultState', activity.cActivityResultId)
      if (state === resultFlag.sent) throw refusal('gen_msg_85')
      await handleRequest('deleteActivityDetail', { activity: { ...activity } })
    }
    setCommitment({ isChanged: false })
  })
