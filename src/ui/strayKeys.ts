/** Earlier nobody has read a question: the key was meant for what was there before, or pressed twice. */
const READING = 400
/** A scanner types, and ends its code with Enter: sooner behind a sign than anybody who answers. */
const PAUSE = 150

/** Tells of each key whether it is part of a code that a scanner types. */
function hearScans(): (event: KeyboardEvent) => boolean {
  let lastSign = -Infinity
  return ({ timeStamp, key }) => {
    const isOfScan = timeStamp - lastSign < PAUSE
    if (key.length === 1 || key === 'Enter') lastSign = timeStamp
    return isOfScan
  }
}

const isAnswer = ({ key }: KeyboardEvent): boolean => key === 'Enter' || key === ' '

/**
 * Listens to the keys of a message that has just come up, and keeps those from answering that nobody has pressed for
 * it. Where text is typed, Enter may follow at once.
 */
export function ignoreStrayKeys(isTyped: boolean): (event: KeyboardEvent) => void {
  const shown = performance.now()
  const isOfScan = hearScans()
  return (event) => {
    const { repeat, timeStamp, key } = event
    const isStray = (isOfScan(event) && !isTyped) || repeat || timeStamp - shown < READING
    if (!isAnswer(event) || !isStray || (isTyped && key === ' ')) return
    event.preventDefault()
    event.stopPropagation()
  }
}

/** Whoever scans while a list is open has chosen nothing. */
export function ignoreScans(): (event: KeyboardEvent) => void {
  const isOfScan = hearScans()
  return (event) => { if (isOfScan(event) && isAnswer(event)) event.preventDefault() }
}
