import { createSignal, onCleanup } from 'solid-js'

/** Whether the window fulfils a condition of a style sheet, followed for as long as the component lives. */
export function createMediaQuery(condition: string): () => boolean {
  const query = matchMedia(condition)
  const [matches, setMatches] = createSignal(query.matches)
  const follow = (): void => void setMatches(query.matches)
  query.addEventListener('change', follow)
  onCleanup(() => query.removeEventListener('change', follow))
  return matches
}
