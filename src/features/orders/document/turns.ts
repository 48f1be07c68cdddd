import { createTurns } from '../../../framework/turns'

/**
 * What changes the open document as a whole runs one after the other: a document that is opened while another is being
 * saved must not get that one's number.
 */
export const { inTurn, untilAtRest } = createTurns()

const following = new Set<Promise<unknown>>()

/** Counts what has followed: whoever copied the document before has the old prices. */
export const followUps = { done: 0 }

/** For what the app works out after a change, such as the price of another quantity: whoever saves waits for it. */
export const followed = <Change extends unknown[]>(follow: (...change: Change) => Promise<void>) =>
  async (...change: Change): Promise<void> => {
    const work = follow(...change)
    following.add(work)
    try {
      await work
    } finally {
      following.delete(work)
      followUps.done++
    }
  }

export async function untilFollowed(): Promise<void> {
  while (following.size) await Promise.allSettled(following)
}
