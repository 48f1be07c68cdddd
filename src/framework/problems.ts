import { logError } from './nativeMessages'

type Handler = (problem: unknown) => void
let handler: Handler = logError

/** What went wrong while nobody waited for it, such as a setting that couldn't be written. */
export const reportProblem: Handler = (problem) => handler(problem)

/** The shell tells the user. */
export const onProblem = (tell: Handler): void => {
  handler = tell
}
