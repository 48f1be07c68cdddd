import type { JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { runAction } from './action'
import { dragRow } from './dragRow'
import { Icon } from './icons'

const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 }

/**
 * Stands in a list's row and moves it: dragged, or with the arrow keys. `onMove` learns where the row's record is to
 * stand.
 */
export function DragHandle(props: { onMove: (to: number) => unknown }): JSX.Element {
  const move = (to: number): void => runAction(() => props.onMove(to))
  function step(event: KeyboardEvent & { currentTarget: HTMLElement }): void {
    const row = event.currentTarget.closest('li')!
    const { children } = row.parentElement!
    const from = [...children].indexOf(row)
    const to = from + steps[event.key]
    if (!children[to]) return
    event.preventDefault()
    move(to)
    // The row has left the page for its new place, and the focus with it.
    children[to].querySelector<HTMLElement>('.dragHandle')?.focus()
  }
  return (
    <button type="button" class="dragHandle" aria-label={Lang.trans('MoveSwap')}
      onPointerDown={(event) => dragRow(event, move)} onKeyDown={step}>
      <Icon name="grip" />
    </button>
  )
}
