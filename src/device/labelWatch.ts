/** A barcode in the camera's picture. */
export interface Label {
  code: string
  /** How far the middle of the picture lies from it; 0 if it lies on it. */
  fromMiddle: number
}

/** Looks through the camera, about a second of them: a few fail with every unsteady hand. */
const OUT_OF_SIGHT = 10
/** Any look may miss the label that is meant and see its neighbours, but hardly as many as these in a row. */
const LATELY = 6
/** What comes into the picture first may be a neighbour. */
const ENOUGH = 3

/**
 * Tells with each look through the camera which code counts now, if any: the user aims at the one that was nearest to
 * the middle lately. It counts once, until it was out of sight.
 */
export function createLabelWatch() {
  const counted = new Set<string>()
  let looks: Label[][] = []
  return (labels: Label[]): string | undefined => {
    // The newest first: of two that have lain in the middle, the user has moved on to that one.
    looks = [labels, ...looks].slice(0, OUT_OF_SIGHT)
    const timesSeen = (code: string): number => looks.filter((look) => look.some((label) => label.code === code)).length
    for (const code of counted) if (!timesSeen(code)) counted.delete(code)

    const [nearest] = looks.slice(0, LATELY).flat().toSorted((a, b) => a.fromMiddle - b.fromMiddle)
    if (!nearest || counted.has(nearest.code) || !labels.some(({ code }) => code === nearest.code)) return undefined
    // Nothing is nearer than what lies in the middle.
    if (nearest.fromMiddle > 0 && timesSeen(nearest.code) < ENOUGH) return undefined
    counted.add(nearest.code)
    return nearest.code
  }
}

export type LabelWatch = ReturnType<typeof createLabelWatch>
