/*
 * Draws the tab with the document's dates, delivery, references, mail, distributor or warehouse,
 * and notes. Values are read from the shared order store, and input goes back through
 * changeHeader, except where mail or a named choice needs the rules in miscModel. Settings and the
 * type of the open document decide which fields appear.
 */
import { Show, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'
import { shell } from '../../shell/state'
import {
  Button, DateField, Fact, Fields, FormGroup, MailField, optionsOf, phraseOptions, SelectField, SwitchField,
  TextArea, TextField, type Option,
} from '../../ui'
import { documentType, isInventoryType, isNumbered } from '../documents/documentTypes'
import { changeHeader, isFor, openType, order, typeIs } from './document/document'
import { choiceLabel } from './document/documentChoices'
import { chooseNamed, createMail } from './miscModel'
import type { OrderModel } from './orderModel'

/**
 * The ten characters of a day, used to cut the time off a stored date before a date field gets it.
 */
const DAY = 'yyyy-mm-dd'.length

/**
 * An emptied field changes nothing: the empty text stops at the && and the document keeps its last
 * date, so both dates stay filled for the slice.
 */
function Dates(): JSX.Element {
  return (
    <Show when={!shell.isPLOV}>
      <DateField id="dpOrderDate" label={Lang.trans('Date1')} value={order.orderReq.OrderReqDate.slice(0, DAY)}
        disabled={iZOR.lockOrderDate()} onInput={(OrderReqDate) => OrderReqDate && changeHeader({ OrderReqDate })} />
      <Show when={!isInventoryType(openType()) && !typeIs(documentType.transfer)}>
        <DateField id="dpShipDate" label={Lang.trans('Ship_Date')} value={order.orderReq.ShipDate.slice(0, DAY)}
          onInput={(ShipDate) => ShipDate && changeHeader({ ShipDate })} />
      </Show>
    </Show>
  )
}

/**
 * The empty option matches the '' that the field falls back to when the document has no delivery,
 * and lets the user take a choice back.
 */
const deliveries = (): Option[] => [
  { value: '', label: '' }, ...phraseOptions(['Delivery', 'Delivery/C.O.D.', 'PickUp', 'PickUp/C.O.D.']),
]

/**
 * The field shows mail.text and not the address on the document, which is empty as long as the
 * text is no valid address; bound to that, half-typed text would vanish. Since createMail takes
 * its first text from the order when it is called, it is called once for each time this component
 * is set up.
 */
function Mail(): JSX.Element {
  const { mail, enter, choose, addContact, leave, isWrong } = createMail()
  return (
    <>
      <SwitchField id="chkOrdEmail" label={Lang.trans('eMail_Order')} checked={order.sendsMail}
        disabled={!bGetSetting('EnableEMail')} onChange={choose} />
      <Show when={order.sendsMail}>
        <MailField id="txtOrdEmail" label={Lang.trans('e_Mail')} placeholder={Lang.trans('ord_msg_7')}
          value={mail.text} onInput={enter} onLeave={leave}>
          <Button id="bksrcord1" icon="addressbook" label={Lang.trans('Contacts')} onPress={addContact} />
        </MailField>
        <Show when={isWrong()}><p class="wrong" role="alert">{Lang.trans('invalid_email')}</p></Show>
      </Show>
    </>
  )
}

/**
 * In characters; where isMorv applies, 40 takes its place.
 */
const LONGEST_MEMO = 245

/**
 * A read-only document locks the fields inside Fields; the notes stand outside and therefore need
 * their own disabled. The distributor goes through chooseNamed instead of changeHeader, because a
 * new choice can also remove lines and touch the signature.
 */
export function MiscTab({ model }: { model: OrderModel }): JSX.Element {
  // A function and not a value, as a Solid component runs only once: the label follows a change of
  // document type only if the type is read inside the JSX.
  const isInvoice = (): boolean => typeIs(documentType.invoice)
  return (
    <div class="stack">
      <Fields isLocked={order.bReadOnly}>
        <FormGroup>
          <Dates />
          <Show when={iZOR.deliveryMethodSelect()}>
            <SelectField id="ddAccountMisc1" label={Lang.trans('Delivery')} options={deliveries()}
              value={order.orderReq.cAccountMisc1 ?? ''}
              onChange={(cAccountMisc1) => changeHeader({ cAccountMisc1 })} />
          </Show>
          <Show when={!iZOR.hideRefNumberField() && !iZOR.isMorv()}>
            <TextField id="txtordRefnum" label={Lang.trans(isInvoice() ? 'InvoiceNo' : 'RefNo')}
              value={order.orderReq.refNumber} maxLength={20} disabled={isNumbered(openType())}
              onInput={(refNumber) => changeHeader({ refNumber })} />
          </Show>
          <Show when={isFor('customer')}>
            <TextField id="txtCustPo" label={iZOR.getCustomerPOLabel(Lang.trans('Cust_PO'))}
              value={order.orderReq.CustomerPO} onInput={(CustomerPO) => changeHeader({ CustomerPO })} />
            <Mail />
          </Show>
          <Show when={model.screen.fromWarehouse}>
            <Fact id="miscTxt" label={Lang.trans('fromWarehouse')} value={model.screen.fromWarehouse} />
          </Show>
          <Show when={choiceLabel(openType())}>
            {(label) => (
              <SelectField id="ddOrdDist" label={label()} options={optionsOf(model.screen.choices)}
                value={order.orderReq.cDistributorId}
                onChange={(id) => chooseNamed(Number(id), model.screen.choices)} />
            )}
          </Show>
        </FormGroup>
      </Fields>
      <TextArea id="txtMemo" label={Lang.trans('Notes')} value={order.orderReq.Memo} disabled={order.bReadOnly}
        maxLength={iZOR.isMorv() ? 40 : LONGEST_MEMO} onInput={(Memo) => changeHeader({ Memo })} />
    </div>
  )
}
