/*
 * Shows how the open document is paid and who gets the bill. `BillingFields` creates one model and
 * hands it down; the fields read from it and from the shared `order`, and write back through the
 * model's methods. A read-only document disables every input. The card field empties on focus and
 * is masked again on blur. It also writes the laid-out text into the input itself: a letter typed
 * after "1234-" leaves the stored text as it was, so Solid would see no change and the letter
 * would stay.
 */
import { For, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { FormGroup, SelectField, SwitchField, TextField } from '../ui'
import { createBilling, type BillingModel } from './billing'
import { HOME, type BillingField } from './billingBlock'
import { cardTypes, countries, states, terms } from './billingChoices'
import { order } from './document'
import { choiceLabel } from './documentChoices'

/** Only while it is typed does the card stand here in full. */
const CardField = ({ model }: { model: BillingModel }): JSX.Element => (
  <label class="field">
    <span>CC Number</span>
    <input id="txtCCNumber" type="text" inputMode="numeric" autocomplete="off" placeholder={model.placeholder()} value={model.shownCard()}
      disabled={order.bReadOnly} onFocus={model.startCard} onBlur={model.endCard}
      onInput={({ currentTarget }) => { currentTarget.value = model.typeCard(currentTarget.value) }} />
  </label>
)

/**
 * The chosen type sets the layout that the card field applies: ten digits come out as
 * "1234-5678-90" for Visa/MC and as "1234-567890-" for Amex. Changing the type alone leaves the
 * number on the document untouched. The switch shows only for order types without a `choiceLabel`;
 * it is on when `cDistributorId` is 1.
 */
const Card = ({ model }: { model: BillingModel }): JSX.Element => (
  <>
    <SelectField id="checkIsAmex" label="CC Type" options={cardTypes} value={model.card.type} disabled={order.bReadOnly} onChange={model.chooseCardType} />
    <CardField model={model} />
    <Show when={!choiceLabel(order.orderReq.OrderTypeId)}>
      <SwitchField id="chkSaveCCNumber" label="Save CC Number" checked={order.orderReq.cDistributorId === 1} disabled={order.bReadOnly}
        onChange={model.keepOnFile} />
    </Show>
  </>
)

/**
 * The table holds phrase keys, which are translated when the fields are drawn. `more` goes behind
 * the translated label, so both address lines share one phrase. State and country are left out,
 * because the state is a list for the country `HOME` and free text for any other.
 */
const textFields: [field: BillingField, id: string, phrase: string, more?: string][] = [
  ['name', 'spnactNameBill', 'Name'], ['contact', 'txtContactBill', 'Contact'], ['phone', 'txtPhoneBill', 'Phone'],
  ['address', 'txtAddressLine1Bill', 'Address'], ['address2', 'txtAddressLine2Bill', 'Address', ' 2'], ['city', 'txtAddrCityBill', 'City'],
  ['zipCode', 'txtAddrZipCodeBill', 'Zip_Code'],
]

/** Who gets a new customer's bills. */
const BillingEntry = ({ model }: { model: BillingModel }): JSX.Element => (
  <>
    <SwitchField id="chkBillShipSame" label="Billing Contact same as Shipping" checked={model.isSameAsShipping()} disabled={order.bReadOnly}
      onChange={model.copyShipping} />
    <For each={textFields}>
      {([field, id, phrase, more = '']) => (
        <TextField id={id} label={Lang.trans(phrase) + more} value={model.billing()[field]} disabled={order.bReadOnly}
          onInput={(text) => model.enter(field, text)} />
      )}
    </For>
    <Show when={model.billing().country === HOME} fallback={
      <TextField id="txtAddrStateBill" label={Lang.trans('State')} value={model.billing().state} disabled={order.bReadOnly}
        onInput={(state) => model.enter('state', state)} />
    }>
      <SelectField id="ddAddrStateBill" label={Lang.trans('State')} options={states} value={model.billing().state} disabled={order.bReadOnly}
        onChange={(state) => model.enter('state', state)} />
    </Show>
    <SelectField id="txtAddrCountryBill" label={Lang.trans('Country')} options={countries} value={model.billing().country} disabled={order.bReadOnly}
      onChange={(country) => model.enter('country', country)} />
  </>
)

/**
 * The props are not destructured, because Solid tracks a value only where it is read from `props`;
 * taken apart in the parameters, the text would no longer follow the order.
 */
const Known = (props: { id: string; label: string; value: string }): JSX.Element => (
  <div class="field detail" id={props.id}><span>{props.label}</span><b>{props.value}</b></div>
)

/**
 * `order.newCustomer` decides between entry and display. A new customer's terms and address can be
 * edited, and the card part appears once the terms begin with "CC". For a known customer both are
 * plain text, with the carriage returns of `BillTo` turned into line feeds, and the card part is
 * there whatever the terms.
 */
export function BillingFields(): JSX.Element {
  // Solid runs a component's body once, so the card type is worked out from the document's
  // `refNumber` just here; an empty number gives Visa/MC.
  const model = createBilling()
  return (
    <FormGroup title="Billing Information">
      <Show when={order.newCustomer} fallback={<Known id="txtAccountTerms" label={Lang.trans('Terms')} value={String(order.selectedAccount?.terms ?? '')} />}>
        <SelectField id="ddAccountTerms" label={Lang.trans('Terms')} options={terms} value={order.newCustomer?.terms ?? ''} disabled={order.bReadOnly}
          onChange={model.chooseTerms} />
      </Show>
      <Show when={model.takesCard()}><Card model={model} /></Show>
      <Show when={order.newCustomer} fallback={
        <Known id="txtBillTo" label={Lang.trans('Address')} value={String(order.orderReq.BillTo ?? '').replaceAll('\r', '\n')} />
      }>
        <BillingEntry model={model} />
      </Show>
    </FormGroup>
  )
}
