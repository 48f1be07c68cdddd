import { reportProblem } from '../framework/problems'

/** How every event handler runs: whatever fails behind it reaches the user. */
export function runAction(action: () => unknown): void {
  try {
    Promise.resolve(action()).catch(reportProblem)
  } catch (failure) {
    reportProblem(failure)
  }
}
