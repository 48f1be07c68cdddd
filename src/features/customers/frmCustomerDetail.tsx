/*
 * Shows one customer: name and balance on top, then contact, visits, statement, notes and custom
 * fields, with the actions below. `frmCustomerDetail` creates the model and gives the shell a card
 * around it. The views hold nothing themselves; they read `model.card` while rendering and so
 * follow it when another customer is set or a swipe turns to the next.
 */
import { For, Show, type JSX } from 'solid-js'
import type { Contact } from '../../database/models'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, ListRow, Page, runAction, startsAtTop } from '../../ui'
import { swipes } from '../../ui/swipe'
import { Fields } from './Fields'
import './customerCard.css'
import { createCustomerDetail, type CustomerDetailModel } from './customerDetail'
import { BALANCE, contactFields, customFields, statementFields, visitFields } from './customerFields'
import type { CustomerDetail } from './screens'

/** What the customer owes, for whoever stands before them. */
const Owed = (props: { customer: Contact; model: CustomerDetailModel }): JSX.Element => (
  <Show when={statementFields(props.customer, props.model.card.statement).find(({ id }) => id === BALANCE)}>
    {(balance) => <span class="sum" id="cuowes"><small>{balance().label}</small><b>{balance().value}</b></span>}
  </Show>
)

/**
 * Reads through `props` instead of taking them apart, since destructuring would freeze the values
 * in Solid and the sheet would keep showing the previous customer.
 */
const AccountSheet = (props: { customer: Contact; model: CustomerDetailModel }): JSX.Element => (
  <div class="customerCard">
    <header>
      <span class="initial" aria-hidden="true">{props.customer.name.charAt(0)}</span>
      <h2 id="cucustname">{props.customer.name}</h2>
      <Owed {...props} />
    </header>
    <div class="stack">
      <Fields fields={contactFields(props.customer)} />
      <Fields fields={visitFields(props.customer)} />
    </div>
    <div class="stack">
      <Fields title={Lang.trans('Account Statement')}
        fields={statementFields(props.customer, props.model.card.statement)} />
      <Show when={props.customer.notes}>
        <FormGroup title={Lang.trans('Notes')}>
          <ListRow onPress={props.model.showNotes}>
            <span id="cunotes" class="notes">{props.customer.notes}</span>
          </ListRow>
        </FormGroup>
      </Show>
      <Fields fields={customFields(props.customer)} />
    </div>
  </div>
)

/**
 * The list is asked from the model within `For`, so buttons come and go as the model's actions
 * change.
 */
const Actions = ({ model }: { model: CustomerDetailModel }): JSX.Element => (
  <nav class="actionBar">
    <For each={model.actions()}>
      {({ id, text, icon, press }) => <Button id={id} icon={icon} onPress={press}>{text}</Button>}
    </For>
  </nav>
)

function DetailView({ model }: { model: CustomerDetailModel }): JSX.Element {
  // Taking out `card` is harmless as long as its fields are read inside the JSX, where Solid
  // tracks them. `card.views` is what sends the sheet back to the top.
  const { card } = model
  return (
    <Page bottom={<Actions model={model} />}>
      <div ref={startsAtTop(() => card.views)} {...swipes((step) => runAction(() => model.turn(step)))}>
        <Show when={card.customer}>{(customer) => <AccountSheet customer={customer()} model={model} />}</Show>
      </div>
    </Page>
  )
}

export function frmCustomerDetail(): CustomerDetail {
  const model = createCustomerDetail()
  return {
    id: 'CustomerDetail',
    view: () => <DetailView model={model} />,
    // Asked at the time of the call, so the answer is the customer shown then.
    of: () => model.card.customer,
    onShow: model.activate,
    record: model.record,
    initCustDetail: (customer, among) => runAction(() => model.initCustDetail(customer, among)),
  }
}
