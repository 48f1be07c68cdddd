/*
 * Shows one payment on a sheet over the other screens, to be entered, signed, printed, saved or
 * deleted. The model holds the payment and decides what is allowed; the fields draw from it and
 * hand each entry back through enter, so the list of invoices can follow the amount. The sheet is
 * drawn once and then opens and closes with payment.isOpen.
 */
import { For, Show, type JSX } from 'solid-js'
import { formatMoney } from '../../database/formats'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import {
  AmountField, BtnDeleteToggle, Button, DateField, Fact, Fields, FormGroup, renderOver, SelectField, Sheet, TextArea,
  TextField,
} from '../../ui'
import { invoiceName } from './payment'
import { createPayment, type PaymentModel } from './paymentModel'
import './payments.css'
import type { PaymentScreen } from './screens'

/**
 * In characters. The fields themselves stop at these lengths.
 */
const LONGEST_REFERENCE = 20
const LONGEST_NOTE = 255

function Entries({ model }: { model: PaymentModel }): JSX.Element {
  // The payment is a live object: its values are read inside the JSX, so that the fields follow
  // it.
  const { payment, enter, isFixed } = model
  // Each field hands over only its own value. A date field that was emptied is passed over, so the
  // payment keeps its last day. The first ten characters of the date are the day without its time.
  return (
    <Fields isLocked={isFixed()}>
      <FormGroup>
        <Fact id="pyCustomer" label={Lang.trans('Customer')} value={payment.accountName} />
        {/* The office knows a payment that is sent again by its day. */}
        <DateField id="dpPaymentDate" label={Lang.trans('Date1')} value={payment.paymentDate.slice(0, 10)}
          disabled={payment.isKnown}
          onInput={(paymentDate) => { if (paymentDate) enter({ paymentDate }) }} />
        <Show when={model.hasTypes()}>
          <SelectField id="cbPyType" label={Lang.trans('Type')} options={payment.types} value={payment.cPaymentTypeId}
            onChange={(type) => enter({ cPaymentTypeId: Number(type) })} />
        </Show>
        <AmountField id="txtPyAmount" label={Lang.trans('Amount')} value={payment.amount}
          onInput={(amount) => enter({ amount })} />
        <TextField id="txtPyRefNum" label={Lang.trans('ReferenceNo')} value={payment.refNumber}
          maxLength={LONGEST_REFERENCE} onInput={(refNumber) => enter({ refNumber })} />
      </FormGroup>
    </Fields>
  )
}

/** Follows the amount while it is typed. */
const Invoices = ({ model }: { model: PaymentModel }): JSX.Element => (
  <FormGroup title={Lang.trans('Invoices')}>
    <For each={model.applications()}>
      {(invoice) => <Fact label={invoiceName(invoice)} value={formatMoney(invoice.amount)} />}
    </For>
  </FormGroup>
)

function PaymentEdit({ model }: { model: PaymentModel }): JSX.Element {
  const { payment } = model
  // Deleting needs a payment that already has a number. Signing and printing depend on the receipt
  // alone, so they can remain when the payment is fixed and its fields, note and save button are
  // not open to change.
  return (
    <Sheet id="PaymentEdit" title={model.title()} full open={payment.isOpen} closeLabel={Lang.trans('Cancel')}
      onClose={model.close}>
      <div class="stack">
        <Entries model={model} />
        <Show when={model.isOfInvoices()}><Invoices model={model} /></Show>
        <TextArea id="txtPynote" label={Lang.trans('Notes')} value={payment.note} maxLength={LONGEST_NOTE}
          disabled={model.isFixed()} onInput={(note) => model.enter({ note })} />
      </div>
      <footer class="sheetButtons">
        <Show when={payment.cPaymentId}>
          <BtnDeleteToggle id="btnPyEdtDel" of={payment.cPaymentId} onPress={model.deletePayment} />
        </Show>
        <Show when={model.hasReceipt()}>
          <Button id="btnSignPayment" look="action" isDone={!!payment.signature} onPress={model.sign}>
            {Lang.trans(device.isPhone ? 'Sign' : 'Signature')}
          </Button>
          <Button id="btnPrintPayment" look="action" onPress={model.printPayment}>{Lang.trans('Print')}</Button>
        </Show>
        <Show when={!model.isFixed()}>
          <Button id="btnSavePayment" look="confirm" onPress={model.savePayment}>{Lang.trans('Save')}</Button>
        </Show>
      </footer>
    </Sheet>
  )
}

/**
 * To be called once: each call makes another model and puts another sheet on the page. Callers get
 * only the two ways in, and the rest of the model stays with the sheet.
 */
export function frmPayment(): PaymentScreen {
  const model = createPayment()
  renderOver(() => <PaymentEdit model={model} />)
  return { initPayment: model.initPayment, resume: model.resume }
}
