/**
 * Tile widths and heights as the layouts were drawn. Only their proportions count: text may be larger, and screens
 * smaller.
 */
const sizes: Record<string, [width: number, height: number]> = {
  laminate2x3: [492, 218],
  laminate2x3p: [768, 250],
  laminate3x2: [330, 334],
  laminate3x3: [330, 218],
  laminate3x3p: [370, 222],
  laminate3x4: [330, 160],
  laminate3x5: [330, 124],
  laminate3x8: [330, 160],
  laminate4x3: [248, 218],
  laminate4x3p: [246, 224],
  laminate4x8: [248, 218],
  laminate7x3: [140, 218],
  laminate7x5: [140, 122],
}
const USUAL: [width: number, height: number] = [330, 218]

/** Below this no text fits beside its neighbour's. In the size of the user's text. */
const NARROWEST = 10

interface TileLayout {
  across: number
  /** Width by height. */
  proportion: number
}

/**
 * How many tiles stand side by side, and how high they are; one fewer on a device that is held upright. `width` counts
 * in rem.
 */
export function tileLayout(layout: string, width: number, isUpright: boolean): TileLayout {
  const usual = Number(/laminate(\d)x/.exec(layout)?.[1] ?? 1)
  const fitting = Math.max(Math.floor(width / NARROWEST), 1)
  const [tileWidth, height] = (isUpright && sizes[`${layout}p`]) || sizes[layout] || USUAL
  return { across: Math.min(Math.max(usual - Number(isUpright), 1), fitting), proportion: tileWidth / height }
}
