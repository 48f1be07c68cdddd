/*
 * Draws the last look at the open document: its quantities and money, and the buttons that sign,
 * pay, print, send and save it. The totals come in from the caller and become labelled rows,
 * through quantityRows here and moneyRows elsewhere. Which rows and buttons are there follows from
 * the document's type, the settings and the shared order store. Nothing is changed here: a press
 * goes to the OrderModel, or to the Statement screen for the open invoices.
 */
import { For, Show, type JSX } from 'solid-js'
import { config } from '../../config'
import { formatDate, formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting } from '../../database/settings'
import { isAndroidLocal } from '../../device/features'
import { device, isBOJ, isQEL } from '../../framework/environment'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { Badge, Button, Fact, FormGroup } from '../../ui'
import { documentType, isInventoryType, isInvoiceLike } from '../documents/documentTypes'
import { moneyRows } from '../documents/moneyRows'
import type { Totals } from '../documents/types'
import { customerName, hasPrices, isFor, openType, order, typeIs } from './document/document'
import { mustBeApproved } from './saving/sending'
import type { OrderModel } from './orderModel'

/** What the tab says: a label and its value, and when it says it. */
type Row = [label: string, value: string | number, isShown?: boolean]

/**
 * A row without the flag is shown, since only undefined takes the default; false drops it. The
 * props stay whole because taking them apart in the parameter list would read the rows once and
 * miss later totals.
 */
const Rows = (props: { rows: Row[] }): JSX.Element => (
  <For each={props.rows.filter(([, , isShown = true]) => isShown)}>
    {([label, value]) => <Fact label={label} value={value} />}
  </For>
)

/** Free goods that are moved and goods that are received have a quantity and nothing else. */
const isOnlyCounted = (): boolean => typeIs(documentType.transferFree, documentType.receive)

/**
 * Makes all rows each time and marks those that don't apply, so their order stays the same
 * whichever are shown.
 */
function quantityRows({
  totalQty, totalUnitsQty, totalQtyCred, totalQtyFree, totalGrossWeight, totalLineItems,
}: Totals): Row[] {
  // Credit, free goods and weight need both: no isMorv() and a document that isn't only counted.
  // With isMorv() the units take the place of the total quantity, and show even at 0.
  const isFull = !iZOR.isMorv() && !isOnlyCounted()
  // The weight is rounded to two places and then loses its trailing zeros: 12.504 becomes 12.50
  // and reads "12.5 lbs".
  return [
    [Lang.trans('Total_Qty'), totalQty, !iZOR.isMorv()],
    [Lang.trans('Total_Units'), totalUnitsQty, totalUnitsQty > 0 || iZOR.isMorv()],
    [Lang.trans('Total_Cred'), totalQtyCred, isFull && totalQtyCred > 0],
    [Lang.trans('Total_Free'), totalQtyFree, isFull && totalQtyFree > 0],
    [Lang.trans('Gross_Weight'), `${Number(totalGrossWeight.toFixed(2))} lbs`, isFull && iZOR.showGrossWeight()],
    [Lang.trans('Total Lines'), totalLineItems, iZOR.isMorv() || !isOnlyCounted()],
  ]
}

/**
 * Only for a document that has an OrderId. The dates may be missing, and go to formatDate as an
 * empty text then rather than as the word "null" or "undefined".
 */
const History = (): JSX.Element => (
  <Show when={order.orderReq.OrderId > 0}>
    <FormGroup>
      <Fact label={Lang.trans('ordReqNo')} value={order.orderReq.OrderReqId} />
      <Fact label={Lang.trans('zor_cen_ordno')} value={order.orderReq.OrderId} />
      <Fact label={Lang.trans('Created')} value={formatDate(String(order.orderReq.insertDateTime ?? ''), true)} />
      <Fact label={Lang.trans('Sent')} value={formatDate(String(order.orderReq.modifyDateTime ?? ''), true)} />
    </FormGroup>
  </Show>
)

/** Some customers get their invoices in a form of their own. */
const ownForm = (): number | undefined =>
  iZOR.printTemplateInvoiceForm() && Number(order.selectedAccount?.cInvoiceTemplateId) > 1
    ? config.printing.templateForm
    : undefined

/** Where "Save" itself approves, there is more to do; a scanned product that waits for its Enter is saved as well. */
const isStored = ({ entry }: OrderModel): boolean => order.orderReq.OrderReqId > 0 && !order.isChanged
  && !(isInvoiceLike(openType()) && mustBeApproved()) && !entry.hasScanned()

/** With a mark once there is nothing more to save. */
export const SaveButton = ({ model }: { model: OrderModel }): JSX.Element => (
  <Show when={!order.bReadOnly}>
    <Button id="btnSave" look="confirm" isDone={isStored(model)} disabled={isStored(model)}
      onPress={model.btnSave}>
      {isInvoiceLike(openType()) && isQEL ? Lang.trans('Approve') : Lang.trans('Save')}
    </Button>
  </Show>
)

/**
 * The conditions are functions, not values, so that they are asked again inside the JSX when the
 * store changes. A plain constant would keep the answer from when the tab was first drawn.
 */
function TotalButtons({ model }: { model: OrderModel }): JSX.Element {
  const isSigned = (): boolean => !!order.orderReq.sign
  // A read-only document keeps the button only if it has a signature to show. Either way it must
  // have prices or be one of the two types named here.
  const signs = (): boolean => (!order.bReadOnly || isSigned())
    && (hasPrices() || typeIs(documentType.transferFree, documentType.suggestedOrder))
  // An OrderId above 0 rules out sending. With isQEL or isBOJ only inventory types have the button
  // at all, so an unsent document of another type gets none there.
  const sends = (): boolean => !(order.orderReq.OrderId > 0) && !((isQEL || isBOJ) && !isInventoryType(openType()))
  // Needs a document that can still be changed, the setting, and a type that is for a customer.
  const pays = (): boolean => !order.bReadOnly && bGetSetting('AcceptPayments') && !isQEL && isFor('customer')
  /** Nobody has billed a new customer yet. */
  const hasInvoices = (): boolean =>
    iZOR.syncOpenInvoices() && isFor('customer') && !!order.selectedAccount && !order.newCustomer
  // The send button takes the confirming look only when the document is read-only or has nothing
  // left to save; before that, it leaves this look to the save button. On a phone the open
  // invoices are left out and the labels are shorter. The Statement screen is loaded only when its
  // button is pressed.
  return (
    <div class="totalButtons">
      <Show when={signs()}>
        <Button id="btnSign" look="action" isDone={isSigned()} onPress={model.sign}>
          {Lang.trans(device.isPhone && !order.bReadOnly ? 'Sign' : 'Signature')}
        </Button>
      </Show>
      <Show when={!device.isPhone && hasInvoices()}>
        <Button look="action"
          onPress={async () => (await load('Statement')).OpenStatement(order.orderReq.cAccountId, true)}>
          {Lang.trans('Open_Inv')}
        </Button>
      </Show>
      <Show when={pays()}>
        <Button id="btnPayment" look="action" onPress={model.takePayment}>
          {Lang.trans(device.isPhone ? 'Pay' : 'Payment')}
        </Button>
      </Show>
      <Show when={GetSetting('PinterIpAddress')}>
        <Button id="btnPrint" look="action" onPress={() => model.printOrder(ownForm())}>
          {Lang.trans(isAndroidLocal() ? 'Print' : 'Preview')}
        </Button>
      </Show>
      <Show when={sends()}>
        <Button id="btnSend" look={order.bReadOnly || isStored(model) ? 'confirm' : 'action'} onPress={model.sendOrder}>
          {model.sendText()}
        </Button>
      </Show>
      <SaveButton model={model} />
    </div>
  )
}

/**
 * The totals are read through props within the JSX, so both blocks are worked out again when the
 * caller hands in new ones.
 */
export function TotalTab(props: { model: OrderModel; totals: Totals }): JSX.Element {
  // The status element stays in place while it is empty, because screen readers announce what
  // appears in a live region that is already there. The money block is left out for goods that are
  // only counted, even if the document has prices.
  return (
    <div class="stack">
      <div class="documentState">
        <b>{customerName()}</b>
        <span role="status">
          <Show when={order.orderReq.OrderId > 0}><Badge tone="green">✓ {Lang.trans('Sent')}</Badge></Show>
        </span>
      </div>
      <div class="totals">
        <FormGroup><Rows rows={quantityRows(props.totals)} /></FormGroup>
        <Show when={hasPrices() && !isOnlyCounted()}>
          <FormGroup>
            <For each={moneyRows(props.totals, openType())}>
              {({ label, amount, isSum }) => <Fact label={label} value={formatMoney(amount)} isStrong={isSum} />}
            </For>
          </FormGroup>
        </Show>
      </div>
      <TotalButtons model={props.model} />
      <History />
    </div>
  )
}
