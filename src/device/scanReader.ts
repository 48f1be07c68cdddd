/** No word and no amount: some keyboards type these at once, for an abbreviation. */
const CODE = /^(?=.*\d)(?!\d+[.,]\d+$)/
/** Fewer characters are a quantity or, on a screen that wants no codes, whatever number was filled in at once. */
const shortest = { wanted: 4, unwanted: 6 }
/** After a longer pause between two keys something new begins. In milliseconds, as all here. */
export const PAUSE = 150
/** What the slowest scanner needs for a key: nobody but a scanner types where there is no field. */
export const LONGEST_PAUSE = 1000

/**
 * On average a scanner is faster; Bluetooth delivers its keys in lumps. A short number is typed the quickest, and
 * nobody keeps up 50 for a whole barcode. Nor does anybody count in tens of millions: a slow scanner's would else be a
 * quantity.
 */
function fastestTyping({ length }: string, isCounted: boolean): number {
  if (length < 6) return 15
  if (length < 8) return 35
  return isCounted ? 110 : 50
}

/** Tells the codes of a scanner, which types like a keyboard, from what people type: by their speed. */
export function createScanReader() {
  let text = ''
  let first = 0
  let last = 0
  return {
    /** Whether a key belongs to those before it. */
    goesOn: (time: number, pause = PAUSE): boolean => text !== '' && time - last <= pause,
    add(key: string, time: number): void {
      if (!text) first = time
      text += key
      last = time
    },
    /** `isCounted` where codes come between quantities and prices, and into their fields. */
    isTooFastForPeople(codesAre: keyof typeof shortest, isCounted = false): boolean {
      if (text.length < shortest[codesAre] || !CODE.test(text)) return false
      return last - first <= fastestTyping(text, isCounted) * (text.length - 1)
    },
    /** What was typed; the next key begins anew. */
    finish(): string {
      const typed = text
      text = ''
      return typed
    },
  }
}
