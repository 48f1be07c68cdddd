/*
 * Checks the sums of placeFor by themselves, then DragHandle with a real pointer and real keys on
 * a list whose order is kept in a signal.
 */
import { createSignal, For } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { DragHandle } from './dragHandle'
import { placeFor } from './dragRow'
import './styles/index.css'

let dispose = (): void => {}
afterEach(() => {
  dispose()
  document.body.replaceChildren()
})

it('gives a row the place of those whose middle it has reached', () => {
  const middles = [10, 30, 60, 90]
  // Row 0 moved by 25 has its middle at 35, past 30 but not 60, and takes place 1. Row 3 moved by
  // -35 stands at 55, and the first middle not above it is 60, place 2.
  const places = [[0, 15], [0, 25], [0, 80], [3, -20], [3, -35], [3, -80], [2, 0]].map(([from, moved]) => placeFor(middles, from, moved))
  expect(places).toEqual([0, 1, 3, 3, 2, 0, 2])
})

it('moves a row by its handle, dragged or with the arrow keys', async () => {
  const [rows, setRows] = createSignal(['One', 'Two', 'Three', 'Four'])
  // `to` counts in the list without the row, so it is taken out first.
  const drop = (name: string, to: number) => setRows((all) => all.filter((other) => other !== name).toSpliced(to, 0, name))
  dispose = render(() => (
    <div class="body">
      <ul class="list">
        <For each={rows()}>
          {(name) => <li><button class="listRow">{name}</button><DragHandle onMove={(to) => drop(name, to)} /></li>}
        </For>
      </ul>
    </div>
  ), document.body)
  const handles = page.getByRole('button', { name: 'MoveSwap' })
  await userEvent.dragAndDrop(handles.nth(3), handles.nth(1))
  expect(rows()).toEqual(['One', 'Four', 'Two', 'Three'])
  handles.nth(1).element().focus()
  // "Four" goes from place 1 to 2 and 3; the third press finds no row below and does nothing; the
  // last goes back to 2. This works only if the focus follows the row.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp}')
  expect(rows()).toEqual(['One', 'Two', 'Four', 'Three'])
})
