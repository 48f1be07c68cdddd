/*
 * Reads the lines of a scan and stores or deletes the open one, whose state is shared through
 * `scan` and `revision`. Saving and deleting both go through `inTurn`, and both end by clearing
 * `isChanged`, saving only if nothing was changed meanwhile. That flag is what `isUnsaved` reports
 * for a scan that may be edited.
 */
import { isAudit, resultFlag } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { Lang } from '../../../lang/lang'
import { keepWork } from '../../../shell/keptWork'
import { Refusal, warning } from '../../../ui/failures'
import {
  keptScan,
  missingQuantity,
  resultsToSave,
  revision,
  scan,
  setScan,
  showKept,
  type KeptScan,
  type ScanOpening,
} from './openScan'
import type { ScanLine } from './scanLine'

const tooLate = (): Refusal => warning(Lang.trans('gen_msg_117'))

export const isUnsaved = (): boolean => scan.isChanged && !scan.isReadOnly

export const readLines = ({ results, chain }: ScanOpening): Promise<ScanLine[]> =>
  handleRequest('getScanLines', results.map(({ cActivityId, cActivityTypeId, cAccountId, cActivityResultId, miscId }) =>
    ({ cActivityId, cActivityTypeId, cAccountId, cActivityResultId, miscId, chain })))

const { inTurn, reopen } = keepWork<KeptScan>({
  owner: 'ActivityScanDetail',
  isUnsaved,
  onScreen: keptScan,
  show: async (kept) => showKept(kept, await readLines(kept.opening)),
  revision: () => revision.current,
})
export { reopen as reopenScan }

/** Stores all results of the scan; it counts as saved once everything is committed. */
export const saveScan = (): Promise<void> =>
  inTurn(async () => {
    // Read before the request starts, so that a change made while it runs shows up in the
    // comparison at the end.
    const saved = revision.current
    const results = resultsToSave(iZOR.now())
    // Checks the lines of all results together, so one missing quantity stops the save before
    // anything is written.
    const problem = missingQuantity(results.flatMap(({ lines }) => lines), true)
    if (problem) throw warning(problem)
    if (!(await handleRequest('saveScans', results))) throw tooLate()
    // From here on the results are stored, and another save must find them.
    const stored = new Map(results.map(({ activity }) => [activity.cActivityId, activity]))
    // Matched by `cActivityId`; a result that has no stored counterpart keeps its present object.
    setScan({ results: scan.results.map((result) => stored.get(result.cActivityId) ?? result) })
    if (revision.current === saved) setScan({ isChanged: false })
  })

export const deleteScan = (): Promise<void> =>
  inTurn(async () => {
    const states = await Promise.all(
      scan.results
        .filter((result) => !isAudit(result))
        .map(({ cActivityResultId }) => handleRequest('getResultState', cActivityResultId)),
    )
    // One sent result refuses the whole deletion, which is why all states are known before the
    // first result goes.
    if (states.includes(resultFlag.sent)) throw tooLate()
    for (const activity of scan.results) await handleRequest('deleteActivityDetail', { activity: { ...activity } })
    setScan({ isChanged: false })
  })
