import { Show, type JSX } from 'solid-js'
import { createStore } from 'solid-js/store'
import { SyncLogSheet } from '../../sync/SyncLog'
import { placeOfNext, type LogLine } from '../../sync/syncRun'
import { Icon, List, ListRow, Page, type Card } from '../../ui'
import './tools.css'
import { toolsFor, type Tool } from './toolsModel'

function ToolsView(): JSX.Element {
  const [log, setLog] = createStore({ isOpen: false, lines: [] as LogLine[] })
  function writeLine(line: LogLine): void {
    setLog('lines', placeOfNext(log.lines), line)
    setLog({ isOpen: true })
  }
  const run = (tool: Tool): unknown => {
    setLog({ lines: [] })
    return tool.run()
  }
  return (
    <Page>
      <List id="ToolsList" each={toolsFor(writeLine)}>
        {(tool) => (
          <ListRow onPress={() => run(tool)}>
            <div class="tool" classList={{ final: tool.isFinal }}>
              <Icon name={tool.icon} />
              <div>
                <b>{tool.label}</b>
                <Show when={tool.explanation}><small>{tool.explanation}</small></Show>
              </div>
            </div>
          </ListRow>
        )}
      </List>
      <SyncLogSheet id="toolsLog" lines={log.lines} open={log.isOpen} onClose={() => setLog({ isOpen: false })} />
    </Page>
  )
}

export const frmTools = (): Card => ({ id: 'Tools', view: () => <ToolsView /> })
