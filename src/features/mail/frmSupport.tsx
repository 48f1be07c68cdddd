/*
 * Lists the support tools in a light sheet that a signal of its own opens and closes. A pressed
 * row passes its tool to writeToSupport, which leads on to the mail form.
 */
import { createSignal } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, Icon, List, ListRow, renderOver, Sheet } from '../../ui'
import '../tools/tools.css'
import type { SupportTools } from './screens'
import { supportTools, writeToSupport } from './support'

/** Builds the list, over whatever screen is there. */
export function frmSupport(): SupportTools {
  const [isOpen, setOpen] = createSignal(false)
  const close = (): void => void setOpen(false)
  // A row closes the list before writing begins, so neither the question about desk hours nor the
  // mail form meets an open list.
  renderOver(() => (
    <Sheet id="Support" title={Lang.trans('Support Tools')} light open={isOpen()} onClose={close}>
      <List each={supportTools()}>
        {(tool) => (
          <ListRow onPress={() => { close(); return writeToSupport(tool) }}>
            <div class="tool">
              <Icon name={tool.icon} />
              <div><b>{tool.label}</b><small>{tool.explanation}</small></div>
            </div>
          </ListRow>
        )}
      </List>
      <footer class="sheetButtons"><Button look="action" onPress={close}>{Lang.trans('Cancel')}</Button></footer>
    </Sheet>
  ))
  return { show: () => void setOpen(true) }
}
