let last: Promise<unknown> = Promise.resolve()
let tasks = 0

/**
 * What changes the open document as a whole runs one after the other: a document that is opened while another is being saved
 * must not get that one's number.
 */
export function inTurn<T>(task: () => Promise<T>): Promise<T> {
  tasks++
  const turn = last.then(task).finally(() => void tasks--)
  // Whoever asked for the task learns of its failure; the next one runs all the same.
  last = turn.catch(() => undefined)
  return turn
}

/** What still runs, however it ends; nothing while the document is at rest. */
export const untilAtRest = (): Promise<unknown> | undefined => (tasks ? last : undefined)
