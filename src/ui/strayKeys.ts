/** Earlier nobody has read a question: the key was meant for what was there before, or pressed twice. */
const READING = 400

/**
 * Listens to the keys of a message that has just come up, and keeps those from answering that nobody has pressed for
 * it. Where text is typed, a blank is one.
 */
export function ignoreStrayKeys(isTyped: boolean): (event: KeyboardEvent) => void {
  const shown = performance.now()
  return (event) => {
    const { repeat, timeStamp, key } = event
    const isAnswer = key === 'Enter' || (key === ' ' && !isTyped)
    if (!isAnswer || (!repeat && timeStamp - shown >= READING)) return
    event.preventDefault()
    event.stopPropagation()
  }
}
