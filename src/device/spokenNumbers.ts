/** One sound of a spoken quantity and when it starts, in milliseconds after the first. */
interface Spoken {
  name: string
  after: number
}

const FAR_AWAY = 10_000_000
const NEXT_WORD = 1000
const number = (value: number): string => `numbers/${value}`

/** The words of a quantity: 245 is "two hundred", "forty-five". */
function wordsOf(value: number): string[] {
  if (value <= 100) return [number(value)]
  const thousands = Math.floor(value / 1000)
  const hundreds = Math.floor(value / 100) % 10
  const rest = value % 100
  const words = thousands > 10 ? [number(thousands), 'numbers/thousand'] : thousands ? [number(thousands * 1000)] : []
  if (hundreds) words.push(number(hundreds * 100))
  if (rest) words.push(number(rest))
  return words
}

/**
 * What a picker hears after each scan: the quantity so far, a beep once the ordered quantity is reached,
 * and by how much it is exceeded.
 */
export function spokenQuantity(value: number, target = 0): Spoken[] {
  const wanted = target || FAR_AWAY
  if (value < wanted) return wordsOf(value).map((name, index) => ({ name, after: index * NEXT_WORD }))
  if (value === wanted) return [{ name: number(value), after: 0 }, { name: 'scan', after: 500 }]
  const pause = 500 + 200 * (String(value).length - 1)
  return [{ name: number(value - wanted), after: 0 }, { name: 'numbers/OVER', after: pause }]
}
