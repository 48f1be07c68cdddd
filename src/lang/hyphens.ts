/** Shorter words have room on any line. */
const LONG = 10
const VOWELS = 'aeiouyáéíóúàâèêëîïôûùüœаеёиоуыэюя'
/** What begins a syllable together, in the languages of the phrase books. */
const ONSET = `(?:[cpt]h[lr]?|gn|ll|rr|qu|[bcdfgkptvбвгдкпт][lrлр]|[^${VOWELS}йьъ])[ьъ]?`
const SYLLABLE = new RegExp(`[^${VOWELS}]*[${VOWELS}]+(?:[^${VOWELS}]*$|[^${VOWELS}]*?(?=${ONSET}[${VOWELS}]))`, 'giu')

/** Two letters are too few for a line of their own. */
const breakUp = (word: string): string =>
  word.replace(SYLLABLE, '$&\u00AD').replace(/\u00AD$/, '').replace(/^(..?)\u00AD/, '$1').replace(/\u00AD(..?)$/, '$1')

/**
 * Soft hyphens, for where a long word may be wider than its place. Browsers know where to break words of some languages
 * only.
 */
export const hyphenate = (text: string): string =>
  text.replace(/\p{L}+/gu, (word) => (word.length < LONG ? word : breakUp(word)))
