import { createStore } from 'solid-js/store'
import { renderOver } from '../ui'
import { SyncLogSheet } from './SyncLog'
import { placeOfNext, type LogLine } from './syncRun'

export interface RunLog {
  /** Opens an empty log, and gives what writes into it. */
  begin(): (line: LogLine) => void
}

/** The log of a small run, over whatever screen has started it. Closing it doesn't end the run. */
export function frmRunLog(): RunLog {
  const [log, setLog] = createStore({ isOpen: false, lines: [] as LogLine[] })
  renderOver(() => (
    <SyncLogSheet id="runLog" lines={log.lines} open={log.isOpen} onClose={() => setLog({ isOpen: false })} />
  ))
  return {
    begin() {
      setLog({ isOpen: true, lines: [] })
      return (line) => setLog('lines', placeOfNext(log.lines), line)
    },
  }
}
