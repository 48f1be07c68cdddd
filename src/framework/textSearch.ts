import { sql, type Sql } from './sql'

/** Finding what people type: who writes "cafe" or "épicerie" means the "Café" and the "Épicerie", too. */

/**
 * One sign for what is written in two ways: keyboards' apostrophe also where a phone has written the printers', the
 * Greek s also at the end of a word, and letters whose stroke or missing dot is no accent.
 */
const alike: Record<string, string> = { '‘': "'", '’': "'", ς: 'σ', đ: 'd', ł: 'l', ı: 'i' }

/** Small letters without their accents. */
export const plain = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replace(/[‘’ςđłı]/g, (sign) => alike[sign])

/** Apostrophes, and the letters of Europe and Vietnam: the more there are, the longer a search takes. */
const ranges = [
  [0x27, 0x27], [0x41, 0x5a], [0x61, 0x7a], [0xc0, 0x24f], [0x386, 0x386], [0x388, 0x3ff], [0x400, 0x52f],
  [0x1ea0, 0x1ef9], [0x2018, 0x2019],
]

const DASH = 0x2d

/** Each plain sign with all that are written for it, from one code to another: "e" with "E", "e", "È" to "Ë" … */
const spellings = new Map<string, [first: number, last: number][]>()
for (const [first, last] of ranges) {
  for (let code = first; code <= last; code++) {
    const sign = plain(String.fromCharCode(code))
    const runs = spellings.get(sign) ?? []
    if (runs.at(-1)?.[1] === code - 1) runs.at(-1)![1] = code
    else spellings.set(sign, [...runs, [code, code]])
  }
}

/** In GLOB's own signs, of which a typed one stands for itself. */
function globOf(sign: string): string {
  if (sign === '%') return '*'
  if (sign === '_') return '?'
  if ('*?['.includes(sign)) return `[${sign}]`
  const runs = spellings.get(sign)?.map(([first, last]) =>
    String.fromCharCode(...(first === last ? [first] : [first, DASH, last])))
  return runs ? `[${runs.join('')}]` : sign
}

/**
 * Like the database's own LIKE, which takes an "É" for another letter than an "é" or "e". That one is many times
 * faster, and enough where a text has no such letters, which its length in bytes tells.
 */
export function contains(column: Sql, text: string): Sql {
  const typed = `%${text}%`
  const pattern = plain(typed)
  return sql`(${column} LIKE ${pattern} OR (octet_length(${column}) > length(${column})
    AND (${column} LIKE ${typed} OR ${column} GLOB ${Array.from(pattern, globOf).join('')})))`
}
