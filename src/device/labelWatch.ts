/** A barcode in the camera's picture. */
export interface Label {
  code: string
  /** How far the middle of the picture lies from it; 0 if it lies on it. */
  fromMiddle: number
}

/** Looks through the camera, about a second of them: a few fail with every unsteady hand. */
const OUT_OF_SIGHT = 10
/** Each look may miss a label or two, and the one that is meant just as well as its neighbours. */
const ENOUGH = 3

const sees = (code: string) => (look: Label[]): boolean => look.some((label) => label.code === code)

/**
 * Tells with each look through the camera which code counts now, if any: the one that the user aims at, unless it has
 * counted and was never out of sight since.
 */
export function createLabelWatch() {
  const counted = new Set<string>()
  let looks: Label[][] = []
  return (labels: Label[]): string | undefined => {
    looks = [...looks, labels].slice(-OUT_OF_SIGHT)
    for (const code of counted) if (!looks.some(sees(code))) counted.delete(code)

    const [nearest] = labels.toSorted((a, b) => a.fromMiddle - b.fromMiddle)
    if (!nearest || counted.has(nearest.code)) return undefined
    // Nothing is nearer than what lies in the middle. Beside it, this look may just miss the one that is meant.
    if (nearest.fromMiddle > 0) {
      const sinceItCame = looks.slice(looks.findIndex(sees(nearest.code)))
      const isMissed = ({ code, fromMiddle }: Label): boolean =>
        fromMiddle < nearest.fromMiddle && !sees(code)(labels)
      if (sinceItCame.length < ENOUGH || sinceItCame.flat().some(isMissed)) return undefined
    }
    counted.add(nearest.code)
    return nearest.code
  }
}

export type LabelWatch = ReturnType<typeof createLabelWatch>
