import { createStore } from 'solid-js/store'
import { toggled } from '../../framework/values'

/** A list of the office's documents, some of which are chosen, in the order of the taps. */
export function createSelection<Document extends { id: number }>() {
  const nothing = () => ({ rows: [] as Document[], chosen: [] as number[], isLoaded: false })
  const [list, setList] = createStore(nothing())
  return {
    list,
    load: (rows: Document[]): void => setList({ rows, chosen: [], isLoaded: true }),
    forget: (): void => setList(nothing()),
    clear: (): void => setList({ chosen: [] }),
    toggle: (id: number): void => setList('chosen', (chosen) => toggled(chosen, id)),
    chosen: (): Document[] => list.chosen.map((id) => list.rows.find((row) => row.id === id)!),
  }
}
