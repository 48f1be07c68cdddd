import { For, onMount, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Sheet } from '../ui'
import './setUp.css'
import type { LogLine } from './syncRun'

/** Keeps the newest line in sight. */
const follow = (line: HTMLElement): void => queueMicrotask(() => line.scrollIntoView({ block: 'nearest' }))

export function SyncLog(props: { lines: LogLine[] }): JSX.Element {
  let log!: HTMLDivElement
  // Whoever opens the log after a failure looks for it.
  onMount(() => queueMicrotask(() => log.querySelector('.error')?.scrollIntoView({ block: 'center' })))
  return (
    <div class="syncLog" role="log" ref={log}>
      <For each={props.lines}>{(line) => <p ref={follow} class={line.kind}>{line.text}</p>}</For>
    </div>
  )
}

/** What a run does, over whatever screen is there. */
export const SyncLogSheet = (props: {
  id: string
  lines: LogLine[]
  open: boolean
  onClose: () => void
}): JSX.Element => (
  <Sheet id={props.id} title={Lang.trans('Sync_Log')} full open={props.open} closeLabel={Lang.trans('Exit')}
    onClose={props.onClose}>
    <SyncLog lines={props.lines} />
  </Sheet>
)
