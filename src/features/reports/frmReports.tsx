/*
 * Builds the card that lists the reports this user may open, and starts the chosen one. Each entry
 * carries its own condition and its own way to open; the view filters by the first and calls the
 * second with the translated name. Most entries bring up another screen with a way back to this
 * card. The items on sale stay here instead: their rows go into a signal, which opens a sheet over
 * the list.
 */
import { createSignal, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { device, isBOJ, isMerchandising, isZOR } from '../../framework/environment'
import { load } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { createRequests, Icon, List, ListRow, Page, Sheet, type Card, type IconName } from '../../ui'
import './reports.css'
import type { SalesKind } from './salesReport'

type ItemsOnSale = Awaited<ReturnType<typeof askItemsOnSale>>
const askItemsOnSale = () => handleRequest('getItemsOnSale')

interface Report {
  name: Phrase
  about: Phrase
  icon: IconName
  /** Without it everybody has the report. */
  isOffered?: () => boolean
  /**
   * Gets the translated name, which some screens take as their title. The list ignores what comes
   * back.
   */
  open: (name: string) => unknown
}

/**
 * Undefined keeps the sheet closed, while an empty list opens it with the text that nothing was
 * found. The two must stay distinct.
 */
function OnSale(props: { found: ItemsOnSale | undefined; onClose: () => void }): JSX.Element {
  return (
    <Sheet id="ItemsOnSale" title={Lang.trans('Special')} full open={!!props.found} closeLabel={Lang.trans('Cancel')}
      onClose={props.onClose}>
      <p class="onSaleHead">[{Lang.trans('Code')}] {Lang.trans('Product')}</p>
      <List each={props.found ?? []} empty={Lang.trans('No Specials Found!')}>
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

  // The card is declared further down. That works because it is read only when the button is
  // pressed, after frmReports has returned.
  const leadBack = (): void =>
    main().showBackButton(Lang.trans('mainReports'), () => main().switchCards(card, Lang.trans('mainReports')))
  const showInventoryControl = (): Promise<void> => openScreen('InventoryControl', (report) => {
    main().switchCards(report, Lang.trans('Inventory Control'))
    leadBack()
  })
  // The sales screen switches the cards itself, so only the way back is added here, after the
  // switch.
  const showSales = (kind: SalesKind, name: string): Promise<void> => openScreen('Sales', ({ showSalesReport }) => {
    showSalesReport(kind, name)
    leadBack()
  })

  /** In the order of their names. */
  const reports: Report[] = [
    {
      name: 'Call Sync History', about: 'Review Call Sync History', icon: 'sync',
      isOffered: isMerchandising,
      open: (name) => openScreen('CallSync', (report) => report.showCallSync(name, leadBack)),
    },
    {
      name: 'Inventory Control', about: 'Inventory Control/Summary', icon: 'inventory',
      // Needs the setting and the right edition. Being a function, it is evaluated when the list
      // is drawn, not when the entry is made.
      isOffered: () => iZOR.keepInventory() && !isBOJ, open: showInventoryControl,
    },
    {
      name: 'Products on Sale', about: 'Products currently on Sale.', icon: 'product',
      // The signal is set after the reply has arrived, so the sheet opens with its rows in place.
      isOffered: () => isZOR, open: async () => setOnSale(await ask(askItemsOnSale)),
    },
    {
      name: 'Sales Summary', about: 'Todays Orders Summary / Pending', icon: 'reports',
      isOffered: () => !isBOJ, open: (name) => showSales('summary', name),
    },
    {
      name: 'Sales by Customer - Invoices', about: 'Sales Summary by Customer/Invoices', icon: 'reports',
      isOffered: () => iZOR.createInvoices() && !isBOJ, open: (name) => showSales('customerInvoiceDetail', name),
    },
    {
      name: 'Sales by Customer - Orders', about: 'Sales Summary by Customer/Orders', icon: 'reports',
      isOffered: () => isZOR, open: (name) => showSales('customerOrderDetail', name),
    },
    {
      name: 'Saved Reports', about: 'Locally saved reports', icon: 'filemgr',
      isOffered: () => device.platform === 'ios',
      open: async () => (await load('FileManager')).isVideo({ reports: true }),
    },
    {
      name: 'eNorva Reports', about: 'enorva_about', icon: 'search',
      open: () => openScreen('Kelbrants', (reports) => reports.showServerReports(leadBack)),
    },
  ]

  const card: Card = {
    id: 'Reports',
    // An entry without a condition passes by the default. An order taker on an Android tablet
    // without further settings gets four of the eight.
    view: () => (
      <Page>
        <List each={reports.filter(({ isOffered = () => true }) => isOffered())}>
          {({ name, about, icon, open }) => (
            <ListRow onPress={() => open(Lang.trans(name))}>
              <div class="reportEntry">
                <Icon name={icon} />
                <div><b>{Lang.trans(name)}</b><small>{Lang.trans(about)}</small></div>
              </div>
            </ListRow>
          )}
        </List>
        <OnSale found={onSale()} onClose={() => setOnSale()} />
      </Page>
    ),
  }
  return card
}
