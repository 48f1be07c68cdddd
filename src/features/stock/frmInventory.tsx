/*
 * Lists the actions of the inventory menu, each a row that runs its own `press`, and opens the
 * synchronisation log while the model's `showsLog` is set.
 */
import type { JSX } from 'solid-js'
import { hyphenate } from '../../lang/hyphens'
import { SyncLogSheet } from '../../sync/SyncLog'
import { Icon, List, ListRow, Page, type Card } from '../../ui'
import { createInventoryMenu, type InventoryMenu } from './inventoryMenu'
import './stock.css'

function InventoryView({ model }: { model: InventoryMenu }): JSX.Element {
  // Take out no more than `inventory` itself: `log` and `showsLog` have to be read in the markup
  // for Solid to follow them.
  const { inventory } = model
  return (
    <Page>
      <List id="inventoryList" each={model.actions()}>
        {({ icon, name, code, press }) => (
          <ListRow onPress={press}>
            <span class="inventoryAction">
              <Icon name={icon} /><b>{hyphenate(name)}</b><small>{hyphenate(code)}</small>
            </span>
          </ListRow>
        )}
      </List>
      <SyncLogSheet id="inventoryLog" lines={inventory.log} open={inventory.showsLog} onClose={model.closeLog} />
    </Page>
  )
}

export function frmInventory(): Card {
  const model = createInventoryMenu()
  return { id: 'Inventory', view: () => <InventoryView model={model} /> }
}
