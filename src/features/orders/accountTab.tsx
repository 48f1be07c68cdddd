/*
 * Draws the account tab of an order: a bar that chooses whom the document is for, and below it
 * either address fields that can be changed or plain facts. What is shown is read from the shared
 * `order` and the customer in hand, so the tab follows a choice once it is stored there. What the
 * user does goes to the `OrderModel` or to the functions of customer entry; the tab changes no
 * order itself. Closing the tab ends an edit.
 */
import { onCleanup, Show, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { isNewAccountsEnabled } from '../../device/features'
import { isBOJ, isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Button, Fact, FormGroup, runAction, typesNumber } from '../../ui'
import { isFor, order } from './document/document'
import type { OrderModel } from './orderModel'
import { isAccountFixed } from './accountModel'
import './accountTab.css'
import { AddressFields } from './customer/addressFields'
import { BillingFields } from './customer/billingFields'
import {
  asLines, customerInHand, editCustomer, endEdit, enterCustomer, isEntryLocked, shownCustomer,
} from './customer/customerEntry'

/** Companies that bill by card enter who gets the bill, too. */
const hasBilling = (): boolean => iZOR.isMorv() && isFor('customer')

/**
 * With billing, a second group follows for the bill, so this one is named after the shipping.
 * Under `isYUT` customers get the vendor's title, too.
 */
const groupTitle = (): string =>
  (hasBilling()
    ? Lang.trans('Shipping Information')
    : Lang.trans(isFor('vendor') || isYUT ? 'vendor_info' : 'cust_info'))

/** An account's number, or where the company has its own ones, its reference number. */
function AccountNumber({ model }: { model: OrderModel }): JSX.Element {
  // A function, so that the input and the Add button follow the model, which holds the typed text.
  const typed = (): string => model.screen.accountNumber
  let field!: HTMLInputElement
  // A reference number may contain letters, so it gets neither the key pad nor the digit filter.
  const takesText = iZOR.showRefNumber()
  const usesKeyPad = bGetSetting('ShowAccountNumberKeyPad') && !takesText
  const type = (): void => {
    // "12-3a" becomes "123". The field is corrected here as well: a text equal to the last one
    // gives Solid nothing to redraw, and the letter would stay visible.
    const text = takesText ? field.value : field.value.replace(/\D/g, '')
    if (text !== field.value) field.value = text
    model.typeAccount(text)
  }
  const enter = (): unknown => {
    // Taken before the next line clears it; afterwards `typed()` would be empty and nothing would
    // be looked up.
    const text = typed()
    model.typeAccount('')
    return model.enterAccount(text)
  }
  // Solid calls this when it creates the input, before any event, so `type` and `enterByTap` can
  // count on `field`.
  const takeNumber = (input: HTMLInputElement): void => {
    field = input
    if (!takesText) typesNumber({ hasKeypad: () => usesKeyPad, keyboard: 'tel', entered: enter })(input)
  }
  /** The button goes with the number; a wrong one is typed anew. */
  const enterByTap = (): unknown => {
    field.focus()
    return enter()
  }
  return (
    <div class="box searchField accountNumber">
      <input ref={takeNumber} id="txtOrdAcctId" type="search" enterkeyhint="go" autocomplete="off"
        aria-label={Lang.trans('AccountNo')} placeholder={Lang.trans('AccountNo')} disabled={isAccountFixed()}
        value={typed()} onInput={type}
        onKeyDown={({ key }) => { if (key === 'Enter') runAction(enter) }} />
      {/* The number keyboards of phones have no Enter. */}
      <Show when={typed()}>
        <Button id="btnAccAdd" icon="forward" label={Lang.trans('Add')} onPress={enterByTap} />
      </Show>
    </div>
  )
}

/** Corrects the customer on the document; red until that is ended. */
const EditButton = (): JSX.Element => (
  <Button id="btnOrdEditCustomer" icon="compose" look={order.accountEdit?.isOpen ? 'danger' : 'plain'}
    onPress={editCustomer}>
    {Lang.trans(order.accountEdit?.isOpen ? 'Done' : 'Edit')}
  </Button>
)

function AccountBar({ model }: { model: OrderModel }): JSX.Element {
  // Offered just until the document has an account; 0 counts as none.
  const startsNew = (): boolean => isNewAccountsEnabled() && isFor('customer') && !order.orderReq.cAccountId
  const mayEdit = (): boolean => isNewAccountsEnabled() && hasBilling() && !!order.selectedAccount && !order.newCustomer
  const startNew = (): void => {
    // Not awaited: the focus is asked for as soon as the call has begun, and `?.` lets it pass if
    // there is no name field by then.
    model.startNewCustomer()
    document.getElementById('spnactName')?.focus()
  }
  return (
    <div class="accountEntry">
      <Button id="btnAcctSearch" look="confirm" icon="customer" disabled={isAccountFixed()}
        onPress={model.chooseCustomer}>
        {Lang.trans(isFor('vendor') ? 'Vendor' : 'Customers')}
      </Button>
      <AccountNumber model={model} />
      <Show when={startsNew()}>
        <Button id="btnOrdNewAccount" look="action" onPress={startNew}>{Lang.trans('New')}</Button>
      </Show>
      <Show when={mayEdit()}><EditButton /></Show>
    </div>
  )
}

function CustomerFacts(): JSX.Element {
  // Without an account, or without a value, the fact is an empty text instead of "undefined"; a 0
  // stays "0".
  const of = (field: 'refNumber' | 'customerId' | 'phone' | 'terms'): string =>
    String(order.selectedAccount?.[field] ?? '')
  // With reference numbers both numbers may show, and the account's own one changes its label to
  // tell them apart. With reason codes the reference takes the place of the number.
  const hasReference = iZOR.showRefNumber() || iZOR.showReasonCodes()
  const hidesNumber = bGetSetting('HidecAccountId') || iZOR.showReasonCodes()
  return (
    <>
      <Show when={hasReference}><Fact id="spnactRefNo" label={Lang.trans('AccountNo')} value={of('refNumber')} /></Show>
      <Show when={!hidesNumber}>
        <Fact id="spAcctnumber" label={Lang.trans(iZOR.showRefNumber() ? 'ZORAccountNo' : 'AccountNo')}
          value={isBOJ ? of('customerId') : order.orderReq.cAccountId} />
      </Show>
      <Fact id="spnactName" label={Lang.trans('Name')} value={shownCustomer().name} isStrong />
      <Fact id="txtContact" label={Lang.trans('Contact')} value={shownCustomer().contact} />
      <Fact id="txtPhone" label={Lang.trans('Phone')} value={of('phone')} />
      <Fact id="txtShipTo" label={Lang.trans('Address')} value={asLines(shownCustomer().ShipTo)} />
      <Show when={!hasBilling()}><Fact id="txtAccountTerms" label={Lang.trans('Terms')} value={of('terms')} /></Show>
    </>
  )
}

/**
 * Without an account a customer's document shows a hint, a vendor's nothing. With one, the fields
 * appear if `customerInHand` gives a customer, otherwise the facts.
 */
export function AccountTab({ model }: { model: OrderModel }): JSX.Element {
  onCleanup(endEdit)
  return (
    <div class="stack">
      <Show when={!order.bReadOnly}><AccountBar model={model} /></Show>
      <Show when={order.orderReq.cAccountId}
        fallback={!isFor('vendor') && <p class="emptyList">{Lang.trans('ord_msg_8')}</p>}>
        <FormGroup title={groupTitle()}>
          <Show when={customerInHand()} fallback={<CustomerFacts />}>
            {(customer) => <AddressFields values={customer()} disabled={isEntryLocked()} onEnter={enterCustomer} />}
          </Show>
        </FormGroup>
        <Show when={hasBilling()}><BillingFields /></Show>
      </Show>
    </div>
  )
}
