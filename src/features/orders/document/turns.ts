import { createTurns } from '../../../framework/turns'

/**
 * What changes the open document as a whole runs one after the other: a document that is opened while another is being
 * saved must not get that one's number.
 */
export const { inTurn, untilAtRest } = createTurns()

const following = new Set<Promise<unknown>>()

/** For what the app works out after a change, such as the price of another quantity: whoever saves waits for it. */
export const followed = <Change extends unknown[]>(follow: (...change: Change) => Promise<void>) =>
  async (...change: Change): Promise<void> => {
    const work = follow(...change)
    following.add(work)
    try {
      await work
    } finally {
      following.delete(work)
    }
  }

/** Nothing can change between what has followed and the task. */
export async function onceFollowed<Result>(task: () => Promise<Result>): Promise<Result> {
  while (following.size) await Promise.allSettled(following)
  return task()
}

export const untilFollowed = (): Promise<void> => onceFollowed(async () => {})
