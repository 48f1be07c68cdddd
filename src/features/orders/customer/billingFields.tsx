/*
 * Draws the billing part of the open document's form. BillingFields creates one billing model and
 * passes it down to Card and CardField, so that input goes into the model's methods while the
 * display reads from the model and from the shared order store. Which controls appear depends on
 * the customer: terms can be picked only for a new one, while the address can also be typed for a
 * known one whose details are open for correction. Otherwise both stand there as plain facts.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { Button, Fact, Fields, FormGroup, SelectField, SwitchField } from '../../../ui'
import { openType, order } from '../document/document'
import { choiceLabel } from '../document/documentChoices'
import { marked } from './EntryField'
import { AddressFields } from './addressFields'
import { createBilling, type BillingModel } from './billing'
import { cardTypes, terms } from './billingChoices'
import { asLines, customerInHand, isEntryLocked, shownCustomer } from './customerEntry'

/** Only while it is typed does the card stand here in full. */
const CardField = ({ model }: { model: BillingModel }): JSX.Element => (
  <div class="field entryField">
    <label for="txtCCNumber">{marked(Lang.trans('CC Number'), model.needsCard())}</label>
    <input id="txtCCNumber" class="cardNumber" type="text" data-secret inputMode="numeric" autocomplete="off"
      placeholder={model.placeholder()} value={model.shownCard()} onFocus={model.startCard} onBlur={model.endCard}
      onInput={({ currentTarget }) => { currentTarget.value = model.typeCard(currentTarget.value) }} />
    <Show when={order.orderReq.refNumber && !order.bReadOnly}>
      <Button icon="delete" label={`${Lang.label('Clear')} ${Lang.trans('CC Number')}`} onPress={model.clearCard} />
    </Show>
  </div>
)

/**
 * The switch reads cDistributorId, the field that also holds what is picked in the document's own
 * select. It is therefore shown only where choiceLabel returns an empty text; with a select, a 1
 * would be the Id of a choice and not a yes.
 */
const Card = ({ model }: { model: BillingModel }): JSX.Element => (
  <>
    <SelectField id="checkIsAmex" label={Lang.trans('CC Type')} options={cardTypes} value={model.card.type}
      onChange={model.chooseCardType} />
    <CardField model={model} />
    <Show when={!choiceLabel(openType())}>
      <SwitchField id="chkSaveCCNumber" label={Lang.trans('Save CC Number')}
        checked={order.orderReq.cDistributorId === 1} onChange={model.keepOnFile} />
    </Show>
  </>
)

/** How the document is paid, and who gets the bill. */
export function BillingFields(): JSX.Element {
  // Solid runs a component's body once, so the model lasts as long as the form does, while the
  // conditions in the Show elements go on following the store.
  const model = createBilling()
  return (
    <Fields isLocked={order.bReadOnly}>
      <FormGroup title={Lang.trans('Billing Information')}>
        <Show when={order.newCustomer} fallback={
          <Fact id="txtAccountTerms" label={Lang.trans('Terms')} value={String(order.selectedAccount?.terms ?? '')} />
        }>
          <SelectField id="ddAccountTerms" label={marked(Lang.trans('Terms'), true)} options={terms()}
            value={order.newCustomer?.terms ?? ''} onChange={model.chooseTerms} />
        </Show>
        <Show when={model.takesCard()}><Card model={model} /></Show>
        <Show when={order.newCustomer}>
          <SwitchField id="chkBillShipSame" label={Lang.trans('Billing Contact same as Shipping')}
            checked={model.isSameAsShipping()} onChange={model.copyShipping} />
        </Show>
        <Show when={customerInHand()} fallback={
          <Fact id="txtBillTo" label={Lang.trans('Address')} value={asLines(shownCustomer().BillTo)} />
        }>
          <AddressFields isBilling values={model.billing()} disabled={isEntryLocked()} onEnter={model.enterBilling} />
        </Show>
      </FormGroup>
    </Fields>
  )
}
