import { createEffect, createMemo, Match, Show, Switch, useContext, type JSX } from 'solid-js'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { Page, Segmented, warn } from '../../ui'
import { CardOnShow } from '../../ui/cardOnShow'
import { orderTitle } from '../documents/documentTitle'
import { isInvoiceLike, thirdTabName } from '../documents/documentTypes'
import { AccountTab } from './accountTab'
import { endEdit } from './customer/customerEntry'
import { newCustomerProblem } from './saving/checks'
import { openType, order } from './document/document'
import { totalsOf } from './document/sums'
import { TotalBar } from './lines/TotalBar'
import { ItemEntryBar } from './lines/itemEntryView'
import { LineList } from './lines/lineList'
import { lines } from './document/lines'
import { MiscTab } from './miscTab'
import { createOrderMenu } from './orderMenu'
import { createOrder, type OrderModel, type OrderTab } from './orderModel'
import './orders.css'
import type { OrderScreen } from './screens'
import { SaveButton, TotalTab } from './totalTab'

/** What a tab still lacks as its user goes on, while the customer is there to be asked. */
function missingOn(tab: OrderTab): string | undefined {
  if (tab === 'account') return newCustomerProblem()?.message
  return tab === 'misc' && order.sendsMail && !order.orderReq.email ? Lang.trans('invalid_email') : undefined
}

async function chooseTab(model: OrderModel, tab: OrderTab): Promise<void> {
  const missing = missingOn(model.screen.tab)
  model.showTab(tab)
  if (missing !== undefined) await warn(missing)
  await model.entry.addScanned()
}

function OrderView({ model }: { model: OrderModel }): JSX.Element {
  const { screen } = model
  const totals = createMemo(() => totalsOf())
  const isOnShow = useContext(CardOnShow)
  /**
   * Behind another card nobody sees which tab was chosen: it is built on the way back. Usual lines are mostly edited on
   * such a card as soon as they are loaded, and would be laid out twice.
   */
  const isEarly = (): boolean => !isOnShow() || (screen.isFilling && screen.tab === 'items')
  const tab = createMemo((last: OrderTab) => (isEarly() ? last : screen.tab), screen.tab)
  const tabs = (): { value: OrderTab; label: string }[] => [
    ...(model.hasAccountTab() ? [{ value: 'account' as const, label: Lang.trans('Account') }] : []),
    { value: 'items', label: Lang.trans('Items') }, { value: 'misc', label: thirdTabName(openType()) },
    { value: 'total', label: Lang.trans('Total') },
  ]
  createEffect(() => {
    const title = orderTitle(order.orderReq)
    if (ZORRovo.Main?.ui.currentCard === ZORRovo.Order) ZORRovo.Main?.ui.navigationBar.setTitle(title)
  })
  return (
    <Page bottom={
      <Segmented id="orderTabs" label={Lang.trans('Items')} options={tabs()} value={tab()}
        onChange={(tab) => chooseTab(model, tab as OrderTab)} />
    }>
      <Switch>
        <Match when={tab() === 'account'}><AccountTab model={model} /></Match>
        <Match when={tab() === 'items'}>
          <div class="orderItems">
            <ItemEntryBar model={model} />
            <LineList model={model.entry} />
            <TotalBar totals={totals()}>
              {/* Nobody approves an invoice without a look at its totals. */}
              <Show when={!isInvoiceLike(openType()) && lines.count}><SaveButton model={model} /></Show>
            </TotalBar>
          </div>
        </Match>
        <Match when={tab() === 'misc'}><MiscTab model={model} /></Match>
        <Match when={tab() === 'total'}><TotalTab model={model} totals={totals()} /></Match>
      </Switch>
    </Page>
  )
}

export function frmOrder(): OrderScreen {
  const model = createOrder()
  const { showOrderMenu } = createOrderMenu(model)
  return {
    id: 'Order',
    view: () => <OrderView model={model} />,
    // What is saved may get another number, and is the same document.
    of: () => model.screen.opening,
    onShow: () => main().showThirdButton(Lang.trans('Menu'), showOrderMenu),
    onHide: endEdit,
    record: model.record,
    // While lines can be added, whatever is scanned becomes one.
    scans: () => (model.screen.tab === 'items' && !order.bReadOnly ? model.entry.scanned : 'refused'),
    ...model.openers,
    resume: model.resume,
    showSearchProducts: model.showSearchProducts,
  }
}
