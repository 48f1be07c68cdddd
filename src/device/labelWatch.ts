/** Looks through the camera, about a second of them: a few fail with every unsteady hand. */
const OUT_OF_SIGHT = 10

/**
 * Tells with each look through the camera which code counts now, if any: one that hasn't counted yet, or was out of
 * sight since.
 */
export function createLabelWatch() {
  /** Of the codes that have counted, the look that saw them last. */
  const lastSeen = new Map<string, number>()
  let look = 0
  return (codes: string[]): string | undefined => {
    look++
    for (const [code, last] of lastSeen) {
      if (codes.includes(code)) lastSeen.set(code, look)
      else if (look - last >= OUT_OF_SIGHT) lastSeen.delete(code)
    }
    const counted = codes.find((code) => !lastSeen.has(code))
    if (counted !== undefined) lastSeen.set(counted, look)
    return counted
  }
}

export type LabelWatch = ReturnType<typeof createLabelWatch>
