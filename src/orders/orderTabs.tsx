/*
 * Draws the account, misc and totals tabs of the order screen. The fields read the shared order
 * store and write edits back through the document's setters as they are made, so the tabs keep no
 * copy of the header that could fall behind. The document's type, its read-only state, settings
 * and the environment decide which fields appear and which can be changed. Actions and select
 * choices come from the order model, and the totals arrive ready-made from the caller.
 */
import { createSignal, For, Show, type JSX } from 'solid-js'
import { formatDate, formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import { bGetSetting } from '../database/settings'
import { isNewAccountsEnabled } from '../device/features'
import { device, isBOJ, isQEL } from '../framework/environment'
import { isValidEmail, toProperCase } from '../framework/utilities'
import { load } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { shell } from '../shell/state'
import { Button, DateField, FormGroup, SearchField, SelectField, SwitchField, TextArea, TextField } from '../ui'
import { BillingFields } from './billingFields'
import { changeHeader, order, setNewCustomer, setSendsMail } from './document'
import { choiceLabel } from './documentChoices'
import { documentType, documentTypes, isInventoryType, isInvoiceLike, showsDiscount, showsPreviousBalance, showsPrices } from './documentTypes'
import type { OrderModel } from './orderModel'
import { discountName } from './orderTitle'
import { mustBeApproved } from './sending'
import type { NewCustomer, Totals } from './types'

/**
 * A function and not a constant, because Solid follows reads made while the JSX is evaluated. A
 * value fixed at load time would keep the tabs at the first document's type.
 */
const type = (): number => order.orderReq.OrderTypeId

/**
 * Just an empty string hides the row; the number 0 is shown. Callers that want zero hidden convert
 * it first: a totalQty of 0 appears as 0, while a totalQtyFree of 0 is passed as '' and
 * disappears.
 */
const Fact = (props: { label: string; value: string | number; isStrong?: boolean }): JSX.Element => (
  <Show when={props.value !== ''}>
    <div class="field detail" classList={{ strong: props.isStrong }}><span>{props.label}</span><b>{props.value}</b></div>
  </Show>
)

/**
 * The order here is the order on the form. The third entry marks fields whose text goes through
 * toProperCase at each input, so codes and the e-mail address stay as typed. Both address lines
 * share one phrase, and the form adds ' 2' to the second. The country isn't asked for; it keeps
 * the value set when the entry was started.
 */
const customerFields: [field: keyof NewCustomer & string, phrase: string, isName?: boolean][] = [
  ['name', 'Name', true], ['contact', 'Contact', true], ['phone', 'Phone'], ['fax', 'Fax'], ['email', 'e_Mail'], ['address', 'Address', true],
  ['address2', 'Address'], ['city', 'City', true], ['state', 'State'], ['zipCode', 'Zip_Code'],
]

/** A customer whom the office doesn't know yet, entered on the document. */
const NewCustomerForm = (props: { customer: NewCustomer }): JSX.Element => (
  <FormGroup title={Lang.trans('cust_info')}>
    <For each={customerFields}>
      {([field, phrase, isName]) => (
        <TextField id={`new-${field}`} label={Lang.trans(phrase) + (field === 'address2' ? ' 2' : '')} value={String(props.customer[field] ?? '')}
          disabled={order.bReadOnly}
          onInput={(text) => setNewCustomer({ ...props.customer, [field]: isName ? toProperCase(text) : text })} />
      )}
    </For>
  </FormGroup>
)

/**
 * The reference number wins where it is in use, even if account ids are hidden. With
 * HidecAccountId set, the result is '', which makes Fact leave the row out.
 */
const accountNumber = (): string | number =>
  iZOR.showRefNumber() ? String(order.selectedAccount?.refNumber ?? '') : bGetSetting('HidecAccountId') ? '' : order.orderReq.cAccountId

/**
 * Name, contact and address come from the document's header, so they show what was written on this
 * document; phone and terms come from the account record. Carriage returns in ShipTo are turned
 * into line feeds for display.
 */
function CustomerFacts(): JSX.Element {
  // Can be empty although the header names a customer: showStored calls showAccount just when the
  // account was found. Phone and terms then become '' and their rows vanish.
  const account = () => order.selectedAccount
  return (
    <FormGroup title={Lang.trans(documentTypes[type()].party === 'vendor' ? 'vendor_info' : 'cust_info')}>
      <Fact label={Lang.trans('AccountNo')} value={accountNumber()} />
      <Fact label={Lang.trans('Name')} value={order.orderReq.CompanyName} isStrong />
      <Fact label={Lang.trans('Contact')} value={order.orderReq.ContactName} />
      <Fact label={Lang.trans('Phone')} value={String(account()?.phone ?? '')} />
      <Fact label={Lang.trans('Address')} value={String(order.orderReq.ShipTo ?? '').replaceAll('\r', '\n')} />
      <Fact label={Lang.trans('Terms')} value={String(account()?.terms ?? '')} />
    </FormGroup>
  )
}

export function AccountTab({ model }: { model: OrderModel }): JSX.Element {
  const [typed, setTyped] = createSignal('')
  const party = (): string => Lang.trans(documentTypes[type()].party === 'vendor' ? 'Vendor' : 'Customers')
  // Runs with asked false while text is merely being entered, which just keeps the text, and with
  // asked true when the user wants the account.
  const enter = (text: string, asked: boolean): unknown => {
    setTyped(text)
    if (!asked) return
    // Cleared before the lookup, so the field is ready for another number; enterAccount works with
    // the text argument and doesn't need the signal.
    setTyped('')
    // The promise is returned so that the caller can wait for the lookup or see it fail.
    return model.enterAccount(text)
  }
  // An entered new customer takes precedence over the account facts, and the hint shows when there
  // is neither. The form gets its customer as an accessor: each input passes a new object to
  // setNewCustomer, and the fields update without the form being rebuilt, which would cost the
  // user the focus. The button for a new customer goes away once the document has an account
  // number.
  return (
    <div class="stack">
      <Show when={!order.bReadOnly}>
        <div class="accountEntry">
          <Button id="btnAcctSearch" look="confirm" icon="customer" onPress={model.chooseCustomer}>{party()}</Button>
          <SearchField id="txtOrdAcctId" label={Lang.trans('AccountNo')} value={typed()} type="tel" onSearch={enter} />
          <Show when={isNewAccountsEnabled() && !order.orderReq.cAccountId}>
            <Button id="btnOrdNewAccount" look="action" onPress={model.startNewCustomer}>{Lang.trans('New')}</Button>
          </Show>
        </div>
      </Show>
      <Show when={order.newCustomer} fallback={
        <Show when={order.orderReq.cAccountId} fallback={<p class="emptyList">{Lang.trans('ord_msg_8')}</p>}><CustomerFacts /></Show>
      }>
        {(customer) => <NewCustomerForm customer={customer()} />}
      </Show>
      <Show when={iZOR.isMorv() && documentTypes[type()].party === 'customer' && (order.newCustomer || order.orderReq.cAccountId)}>
        <BillingFields />
      </Show>
    </div>
  )
}

/**
 * Ten characters. Header dates may go on with a time, as a ShipDate taken from iZOR.now() can, and
 * the date fields get just the day part.
 */
const DAY = 'yyyy-mm-dd'.length

/**
 * A cleared date is ignored, so the header keeps its last day and can't lose it here. Locking the
 * order date leaves the ship date open to change. Inventory types and transfers show no ship date,
 * and users for whom isPLOV holds see neither field.
 */
function Dates(): JSX.Element {
  return (
    <Show when={!shell.isPLOV}>
      <DateField id="dpOrderDate" label={Lang.trans('Date1')} value={order.orderReq.OrderReqDate.slice(0, DAY)}
        disabled={order.bReadOnly || iZOR.lockOrderDate()} onInput={(OrderReqDate) => OrderReqDate && changeHeader({ OrderReqDate })} />
      <Show when={!isInventoryType(type()) && type() !== documentType.transfer}>
        <DateField id="dpShipDate" label={Lang.trans('Ship_Date')} value={order.orderReq.ShipDate.slice(0, DAY)} disabled={order.bReadOnly}
          onInput={(ShipDate) => ShipDate && changeHeader({ ShipDate })} />
      </Show>
    </Show>
  )
}

/**
 * The label doubles as the value that goes into cAccountMisc1, so rewording an entry changes what
 * is stored, and documents with the old wording no longer match an option. The empty first entry
 * stands for no method.
 */
const deliveries = ['', 'Delivery', 'Delivery/C.O.D.', 'PickUp', 'PickUp/C.O.D.'].map((value) => ({ value, label: value }))

function Mail(): JSX.Element {
  const choose = (sendsMail: boolean): void => {
    // Fills in the address just when the document has none, so one typed by the user survives
    // switching mail off and on again. A new customer's address comes before the selected
    // account's.
    if (sendsMail && !order.orderReq.email) changeHeader({ email: String((order.newCustomer ?? order.selectedAccount)?.email ?? '') })
    setSendsMail(sendsMail)
  }
  // An empty address isn't marked as wrong; the placeholder covers that case. The mark is a hint
  // and doesn't block the input.
  const isWrong = (): boolean => order.sendsMail && !!order.orderReq.email && !isValidEmail(order.orderReq.email)
  return (
    <>
      <SwitchField id="chkOrdEmail" label={Lang.trans('eMail_Order')} checked={order.sendsMail}
        disabled={order.bReadOnly || !bGetSetting('EnableEMail')} onChange={choose} />
      <Show when={order.sendsMail}>
        <TextField id="txtOrdEmail" label={Lang.trans('e_Mail')} placeholder={Lang.trans('ord_msg_7')} value={order.orderReq.email}
          disabled={order.bReadOnly} onInput={(email) => changeHeader({ email })} />
        <Show when={isWrong()}><p class="wrong">{Lang.trans('invalid_email')}</p></Show>
      </Show>
    </>
  )
}

/**
 * Counted in characters. Where isMorv holds, the notes field uses 40 instead.
 */
const LONGEST_MEMO = 245

/**
 * The customer's order number and the mail switch appear for customer documents alone, not for
 * vendor or house ones. The select writes to cDistributorId, whose label and choices depend on the
 * type; a type without a label has no select.
 */
export function MiscTab({ model }: { model: OrderModel }): JSX.Element {
  const hasCustomer = (): boolean => documentTypes[type()].party === 'customer'
  // Makes the number read-only on invoices, where startNew has already fetched it with
  // getNewInvoiceNumber. On other types it is a free reference of up to 20 characters.
  const isInvoice = (): boolean => type() === documentType.invoice
  // Read from the model each time, because initOrder shows the screen first and fills the choices
  // in later. Until then the list is empty. With choices 5 and 7 and a header value of 0, the
  // select offers 0, 5 and 7; once 5 is chosen, the blank entry is dropped.
  const choices = () => model.screen.choices.map(({ Id, name }) => ({ value: Id, label: name }))
  /** A document that names none yet doesn't look as if it did. */
  const options = () => (choices().some(({ value }) => value === order.orderReq.cDistributorId) ? choices() : [{ value: 0, label: '' }, ...choices()])
  return (
    <div class="stack">
      <FormGroup>
        <Dates />
        <Show when={iZOR.deliveryMethodSelect()}>
          <SelectField id="ddAccountMisc1" label="Delivery" options={deliveries} value={order.orderReq.cAccountMisc1 ?? ''} disabled={order.bReadOnly}
            onChange={(cAccountMisc1) => changeHeader({ cAccountMisc1 })} />
        </Show>
        <Show when={!iZOR.hideRefNumberField() && !iZOR.isMorv()}>
          <TextField id="txtordRefnum" label={Lang.trans(isInvoice() ? 'InvoiceNo' : 'RefNo')} value={order.orderReq.refNumber} maxLength={20}
            disabled={order.bReadOnly || isInvoice()} onInput={(refNumber) => changeHeader({ refNumber })} />
        </Show>
        <Show when={hasCustomer()}>
          <TextField id="txtCustPo" label={iZOR.getCustomerPOLabel(Lang.trans('Cust_PO'))} value={order.orderReq.CustomerPO}
            disabled={order.bReadOnly} onInput={(CustomerPO) => changeHeader({ CustomerPO })} />
          <Mail />
        </Show>
        <Show when={model.screen.fromWarehouse}><Fact label={Lang.trans('fromWarehouse')} value={model.screen.fromWarehouse} /></Show>
        <Show when={choiceLabel(type())}>
          {(label) => (
            <SelectField id="ddOrdDist" label={label()} options={options()} value={order.orderReq.cDistributorId} disabled={order.bReadOnly}
              onChange={(id) => changeHeader({ cDistributorId: Number(id) })} />
          )}
        </Show>
      </FormGroup>
      <FormGroup title={Lang.trans('Notes')}>
        <TextArea id="txtMemo" label={Lang.trans('Notes')} value={order.orderReq.Memo} disabled={order.bReadOnly}
          maxLength={iZOR.isMorv() ? 40 : LONGEST_MEMO} onInput={(Memo) => changeHeader({ Memo })} />
      </FormGroup>
    </div>
  )
}

/**
 * Zero becomes '', so Fact leaves the row out. A negative amount is still shown.
 */
const ifAny = (amount: number): string => (amount ? formatMoney(amount) : '')

/**
 * Total and balance stay visible at zero, as do the discount, tax and previous balance on
 * documents that have them. The document discount, credit and payment appear just when there is an
 * amount, through ifAny.
 */
function Money(props: { totals: Totals }): JSX.Element {
  // Tax stays hidden where isMorv holds, even if the first tax is enabled.
  const isTaxed = (): boolean => !iZOR.isMorv() && iZOR.enableTax1()
  return (
    <FormGroup>
      <Fact label={Lang.trans('Total')} value={formatMoney(props.totals.subTotal)} />
      <Show when={showsDiscount(type())}><Fact label={Lang.trans('Discount')} value={formatMoney(props.totals.totalDiscount)} /></Show>
      <Fact label={discountName()} value={ifAny(props.totals.discountAmount)} />
      <Fact label={Lang.trans('Credit')} value={ifAny(props.totals.totalCredit)} />
      <Show when={isTaxed()}><Fact label={iZOR.tax1Name()} value={formatMoney(props.totals.taxAmount)} /></Show>
      <Show when={showsPreviousBalance(type())}><Fact label="Prev-Balance" value={formatMoney(props.totals.prevBalance)} /></Show>
      <Fact label={Lang.trans('Payment')} value={ifAny(props.totals.totalPayment)} />
      <Fact label={Lang.trans('Balance')} value={formatMoney(props.totals.balance)} isStrong />
    </FormGroup>
  )
}

/**
 * Shown once the document has an OrderId above 0. A document that is merely stored here has an
 * OrderReqId but no such number, so it shows no history.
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

function TotalButtons({ model }: { model: OrderModel }): JSX.Element {
  // Documents without prices need no signature, apart from the two types named here. A read-only
  // document can't be signed again.
  const signs = (): boolean =>
    !order.bReadOnly && (showsPrices(type()) || type() === documentType.transferFree || type() === documentType.suggestedOrder)
  // Written as a negated comparison so that a missing OrderId counts as not sent; undefined <= 0
  // would be false. Where isQEL or isBOJ holds, just inventory types get the button.
  const sends = (): boolean => !(order.orderReq.OrderId > 0) && !((isQEL || isBOJ) && !isInventoryType(type()))
  // Turns the save button off when there is nothing left to do. A stored, unchanged document that
  // still has to be approved keeps it on, since pressing it is more than storing: with OrderReqId
  // 12, no changes and approval pending, this is false.
  const isStored = (): boolean => order.orderReq.OrderReqId > 0 && !order.isChanged && !mustBeApproved()
  // The open invoices need a customer document with an account and room for the button, so phones
  // leave it out; the statement screen is loaded when the button is pressed. The save button calls
  // btnSave, which comes with the sending functions, and not the model's plain save.
  return (
    <div class="totalButtons">
      <Show when={signs()}><Button id="btnSign" look="action" onPress={model.sign}>{Lang.trans(device.isPhone ? 'Sign' : 'Signature')}</Button></Show>
      <Show when={!device.isPhone && bGetSetting('SyncOpenInvoices') && order.orderReq.cAccountId && documentTypes[type()].party === 'customer'}>
        <Button look="action" onPress={async () => (await load('Statement')).OpenStatement(order.orderReq.cAccountId, true)}>
          {Lang.trans('Open_Inv')}
        </Button>
      </Show>
      <Show when={sends()}><Button id="btnSend" look="action" onPress={model.sendOrder}>{model.sendText()}</Button></Show>
      <Show when={!order.bReadOnly}>
        <Button id="btnSave" look="confirm" disabled={isStored()} onPress={model.btnSave}>
          {isInvoiceLike(type()) && isQEL ? 'Approve' : Lang.trans('Save')}
        </Button>
      </Show>
    </div>
  )
}

/**
 * Calculates nothing itself. The totals are read through props at the place of use, so the figures
 * follow when the caller passes new ones. Quantities and line count show for every type, but the
 * amounts just for types with prices.
 */
export function TotalTab(props: { model: OrderModel; totals: Totals }): JSX.Element {
  return (
    <div class="stack">
      <FormGroup>
        <Fact label={Lang.trans('Total_Qty')} value={props.totals.totalQty} />
        <Fact label={Lang.trans('Total_Units')} value={props.totals.totalUnitsQty || ''} />
        <Fact label={Lang.trans('Total_Cred')} value={props.totals.totalQtyCred || ''} />
        <Fact label={Lang.trans('Total_Free')} value={props.totals.totalQtyFree || ''} />
        <Fact label="Total Lines" value={props.totals.totalLineItems} />
      </FormGroup>
      <Show when={showsPrices(type())}><Money totals={props.totals} /></Show>
      <TotalButtons model={props.model} />
      <History />
    </div>
  )
}

