/*
 * Builds the order screen: tabs over one shared model, with a running total under the line list.
 * `frmOrder` creates the model and hands it to the menu, the scanner and the view, while
 * `OrderView` draws whichever tab the model names. The scanner has to follow both the tab and the
 * visibility of the screen, so an effect handles tab changes and `onShow` and `onHide` handle the
 * rest.
 */
import { createEffect, createMemo, Match, on, Show, Switch, type JSX } from 'solid-js'
import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import { scanner } from '../device/scanner'
import { ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { keyPad, Page, Segmented } from '../ui'
import { order, totalsOf } from './document'
import { documentTypes, showsPrices } from './documentTypes'
import { ItemEntryBar } from './itemEntryView'
import { LineList } from './lineList'
import { createOrderMenu } from './orderMenu'
import { createOrder, type OrderModel, type OrderTab } from './orderModel'
import './orders.css'
import { AccountTab, MiscTab, TotalTab } from './orderTabs'
import { orderTitle } from './orderTitle'
import type { OrderScreen } from './screens'
import type { Totals } from './types'

/** What the document comes to, always in view while lines are added. */
const TotalBar = (props: { totals: Totals }): JSX.Element => (
  <div class="totalBar">
    <Show when={documentTypes[order.orderReq.OrderTypeId].party !== 'house'}><span class="customerName">{order.orderReq.CompanyName}</span></Show>
    <span><small>{Lang.trans('Total_Qty')}</small>{props.totals.totalQty}</span>
    <Show when={showsPrices(order.orderReq.OrderTypeId)}>
      <Show when={iZOR.enableTax1()}><span><small>{iZOR.tax1Name()}</small>{formatMoney(props.totals.taxAmount)}</span></Show>
      <strong><small>{Lang.trans('Total')}</small>{formatMoney(props.totals.totalAmount)}</strong>
    </Show>
  </div>
)

/**
 * Taking `model` out of the props once is enough, since `frmOrder` passes the same one for as long
 * as the screen exists.
 */
function OrderView({ model }: { model: OrderModel }): JSX.Element {
  const { screen } = model
  // Worked out once for both the total bar and the total tab, and again when something that
  // `totalsOf` reads changes.
  const totals = createMemo(totalsOf)
  const thirdTab = (): string => (documentTypes[order.orderReq.OrderTypeId].thirdTab === 'Type' ? 'Type' : Lang.trans('Misc'))
  // A function, so that the account tab can come and go with the document. The third tab changes
  // its label but keeps the value `misc`, which the `Match` below relies on.
  const tabs = (): { value: OrderTab; label: string }[] => [
    ...(model.hasAccountTab() ? [{ value: 'account' as const, label: Lang.trans('Account') }] : []),
    { value: 'items', label: Lang.trans('Items') }, { value: 'misc', label: thirdTab() }, { value: 'total', label: Lang.trans('Total') },
  ]
  createEffect(() => {
    // Read before the check, so that the effect follows the document head even while another card
    // is on show. The check keeps it from overwriting that card's title.
    const title = orderTitle(order.orderReq)
    if (ZORRovo.Main?.ui.currentCard === ZORRovo.Order) ZORRovo.Main?.ui.navigationBar.setTitle(title)
  })
  // Deferred, so the first tab does not trigger it; `onShow` shows the scanner for that one.
  createEffect(on(() => screen.tab, (tab) => {
    keyPad.hide()
    if (tab === 'items') scanner?.show()
    else scanner?.hide()
  }, { defer: true }))
  // `Switch` keeps just the matching tab alive. What a tab must remember after the user leaves it
  // belongs in the model.
  return (
    <Page bottom={
      <Segmented id="orderTabs" label={Lang.trans('Items')} options={tabs()} value={screen.tab} onChange={(tab) => model.showTab(tab as OrderTab)} />
    }>
      <Switch>
        <Match when={screen.tab === 'account'}><AccountTab model={model} /></Match>
        <Match when={screen.tab === 'items'}>
          <div class="orderItems">
            <ItemEntryBar model={model} />
            <LineList model={model.entry} />
            <TotalBar totals={totals()} />
          </div>
        </Match>
        <Match when={screen.tab === 'misc'}><MiscTab model={model} /></Match>
        <Match when={screen.tab === 'total'}><TotalTab model={model} totals={totals()} /></Match>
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
    onShow: () => {
      ZORRovo.Main!.showThirdButton(Lang.trans('Menu'), showOrderMenu)
      scanner?.isOn(undefined, model.entry.scanned)
      // Coming back to the screen does not change the tab, so the effect in `OrderView` would not
      // bring the scanner back.
      if (model.screen.tab === 'items') scanner?.show()
    },
    // Hides both whatever the tab is. The tab itself is kept, and `onShow` decides by it again.
    onHide: () => {
      keyPad.hide()
      scanner?.hide()
    },
    initOrder: model.initOrder,
    isNewOrder: model.isNewOrder,
    showSearchProducts: model.showSearchProducts,
    mayLeave: model.mayLeave,
  }
}
