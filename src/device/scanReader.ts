/** No word and no amount: some keyboards type these at once, for an abbreviation. Nor is any code shorter. */
const CODE = /^(?=.*\d)(?!\d+[.,]\d+$).{6,}$/
/** After a longer pause between two keys something new begins. In milliseconds, as all here. */
export const PAUSE = 150
/** On average a scanner is faster; Bluetooth delivers its keys in lumps. Nobody types like this. */
const FASTEST_TYPING = 35

/** Tells the codes of a scanner, which types like a keyboard, from what people type: by their speed. */
export function createScanReader() {
  let text = ''
  let first = 0
  let last = 0
  return {
    /** Whether a key belongs to those before it. */
    goesOn: (time: number): boolean => text !== '' && time - last <= PAUSE,
    add(key: string, time: number): void {
      if (!text) first = time
      text += key
      last = time
    },
    /** The code that ended here, or undefined when a person typed. */
    finish(): string | undefined {
      const typed = text
      text = ''
      return CODE.test(typed) && last - first <= FASTEST_TYPING * (typed.length - 1) ? typed : undefined
    },
  }
}
