/**
 * Marks what stands in a field, for the first key to replace it. Safari puts its cursor there when the finger lifts;
 * only another tap, or a key, is the user's own choice.
 */
export function markWhole(field: HTMLInputElement): void {
  const marking = new AbortController()
  const { signal } = marking
  const mark = (): void => field.setSelectionRange(0, field.value.length)
  const keep = (): void => { if (field.value && field.selectionStart === field.selectionEnd) mark() }
  mark()
  document.addEventListener('selectionchange', keep, { signal })
  for (const own of ['pointerdown', 'keydown', 'input', 'blur']) {
    field.addEventListener(own, () => marking.abort(), { signal })
  }
}
