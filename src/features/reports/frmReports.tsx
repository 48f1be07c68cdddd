import { createSignal, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { device, isBOJ, isZOR } from '../../framework/environment'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { openScreen } from '../../shell/openScreen'
import { createRequests, Icon, List, ListRow, Page, Sheet, type Card, type IconName } from '../../ui'
import './reports.css'

type ItemsOnSale = Awaited<ReturnType<typeof askItemsOnSale>>
const askItemsOnSale = () => handleRequest('getItemsOnSale')

interface Report {
  name: string
  about: string
  icon: IconName
  isOffered: () => boolean
  open: () => unknown
}

function OnSale(props: { found: ItemsOnSale | undefined; onClose: () => void }): JSX.Element {
  return (
    <Sheet id="ItemsOnSale" title={Lang.trans('Special')} full open={!!props.found} closeLabel={Lang.trans('Cancel')} onClose={props.onClose}>
      <List each={props.found ?? []} empty="No Specials Found!">
        {({ special, items }) => (
          <div class="onSale">
            <b>{special}</b>
            {items.map(({ code, name }) => <small>[{code}] {name}</small>)}
          </div>
        )}
      </List>
    </Sheet>
  )
}

export function frmReports(): Card {
  const { ask } = createRequests()
  const [onSale, setOnSale] = createSignal<ItemsOnSale>()
  const main = () => ZORRovo.Main!

  const showInventoryControl = (): Promise<void> => openScreen('InventoryControl', (report) => {
    main().switchCards(report, 'Inventory Control')
    main().showBackButton(Lang.trans('mainReports'), () => main().switchCards(card, Lang.trans('mainReports')))
  })

  /** In the order of their names. */
  const reports: Report[] = [
    {
      name: 'Inventory Control', about: 'Inventory Control/Summary', icon: 'inventory',
      isOffered: () => iZOR.keepInventory() && !isBOJ, open: showInventoryControl,
    },
    {
      name: 'Products on Sale', about: 'Products currently on Sale.', icon: 'product',
      isOffered: () => isZOR, open: async () => setOnSale(await ask(askItemsOnSale)),
    },
    {
      name: 'Saved Reports', about: 'Locally saved reports', icon: 'filemgr',
      isOffered: () => device.platform === 'ios', open: async () => (await load('FileManager')).isVideo({ reports: true }),
    },
  ]

  const card: Card = {
    id: 'Reports',
    view: () => (
      <Page>
        <List each={reports.filter(({ isOffered }) => isOffered())} empty={Lang.trans('no_rec_fnd')}>
          {({ name, about, icon, open }) => (
            <ListRow onPress={open}>
              <div class="reportEntry"><Icon name={icon} /><div><b>{name}</b><small>{about}</small></div></div>
            </ListRow>
          )}
        </List>
        <OnSale found={onSale()} onClose={() => setOnSale()} />
      </Page>
    ),
  }
  return card
}
