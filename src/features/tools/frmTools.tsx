/*
 * Shows the tools on offer as a list in which pressing a row runs its tool. What is offered, and
 * what each tool does, comes from the tools model.
 */
import { Show, type JSX } from 'solid-js'
import { hyphenate } from '../../lang/hyphens'
import { Icon, List, ListRow, Page, type Card } from '../../ui'
import './tools.css'
import { offeredTools } from './toolsModel'

const ToolsView = (): JSX.Element => (
  <Page>
    <List id="ToolsList" each={offeredTools()}>
      {(tool) => (
        <ListRow onPress={tool.run}>
          <div class="tool" classList={{ final: tool.isFinal }}>
            <Icon name={tool.icon} />
            <div>
              <b>{hyphenate(tool.label)}</b>
              <Show when={tool.explanation}><small>{tool.explanation}</small></Show>
            </div>
          </div>
        </ListRow>
      )}
    </List>
  </Page>
)

/**
 * The view is a function, so nothing is built until the card is drawn.
 */
export const frmTools = (): Card => ({ id: 'Tools', view: () => <ToolsView /> })
