export interface Turns {
  inTurn: <T>(task: () => Promise<T>) => Promise<T>
  /** What still runs, however it ends; nothing while all is at rest. */
  untilAtRest: () => Promise<unknown> | undefined
}

/** Tasks that must not meet run one after the other. */
export function createTurns(): Turns {
  let last: Promise<unknown> = Promise.resolve()
  let tasks = 0
  return {
    inTurn(task) {
      tasks++
      const turn = last.then(task).finally(() => void tasks--)
      // Whoever asked for the task learns of its failure; the next one runs all the same.
      last = turn.catch(() => undefined)
      return turn
    },
    untilAtRest: () => (tasks ? last : undefined),
  }
}
