import { sql, type Sql } from './sql'

/** Finding what people type: who writes "cafe" or "épicerie" means the "Café" and the "Épicerie", too. */

/** Small letters without their accents, and keyboards' apostrophe also where a phone has written the printers'. */
export const plain = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').replace(/[‘’]/g, "'").toLowerCase()

/** Apostrophes, plain letters, and those of Western, Central and Eastern Europe. */
const ranges = [[0x27, 0x27], [0x2018, 0x2019], [0x41, 0x5a], [0x61, 0x7a], [0xc0, 0x17f], [0x400, 0x45f]]

/** Each plain sign with all that are written for it: "e" with "EeÈÉ…". */
const spellings = new Map<string, string>()
for (const [first, last] of ranges) {
  for (let code = first; code <= last; code++) {
    const sign = String.fromCharCode(code)
    spellings.set(plain(sign), (spellings.get(plain(sign)) ?? '') + sign)
  }
}

/** In GLOB's own signs, of which a typed one stands for itself. */
function globOf(sign: string): string {
  if (sign === '%') return '*'
  if (sign === '_') return '?'
  return spellings.has(sign) || '*?['.includes(sign) ? `[${spellings.get(sign) ?? sign}]` : sign
}

/**
 * Like the database's own LIKE, which takes an "É" for another letter than an "é" or "e". That one is many times
 * faster, and enough where a text has no such letters, which its length in bytes tells.
 */
export function contains(column: Sql, text: string): Sql {
  const pattern = plain(`%${text}%`)
  return sql`(${column} LIKE ${pattern}
    OR (octet_length(${column}) > length(${column}) AND ${column} GLOB ${Array.from(pattern, globOf).join('')}))`
}
