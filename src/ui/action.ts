import { reportProblem } from '../framework/problems'

/** How every event handler runs: whatever fails behind it reaches the user. */
export function runAction(action: () => unknown): void {
  try {
    Promise.resolve(action()).catch(reportProblem)
  } catch (failure) {
    reportProblem(failure)
  }
}

/** The controls whose press is still at work. */
let atWork = new Set<object>()

/**
 * Also for presses whose work goes no further, since its answer came too late or the user has gone elsewhere: their
 * controls can be pressed anew.
 */
export const forgetPresses = (): void => void (atWork = new Set())

/** Runs what a press begins, but not again while that is at work: it might store the same twice. */
export function runPress(control: object, action: () => unknown): void {
  const presses = atWork
  if (presses.has(control)) return
  presses.add(control)
  runAction(async () => {
    try {
      await action()
    } finally {
      presses.delete(control)
    }
  })
}
