import { Show, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { formatMoney } from '../../database/formats'
import { bGetSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { Badge, Button, List, ListRow, Page, Sheet } from '../../ui'
import './customerCard.css'
import type { Invoice } from './openInvoiceData'
import type { Statement } from './screens'
import { createStatement, type StatementModel } from './statement'

const Columns = (props: Record<'number' | 'reference' | 'date' | 'due' | 'age' | 'balance', JSX.Element>): JSX.Element => (
  <>
    <b>{props.number}</b>
    <span class="reference">{props.reference}</span>
    <span class="date">{props.date}</span>
    <span class="due">{props.due}</span>
    <span class="age">{props.age}</span>
    <strong>{props.balance}</strong>
  </>
)

const Heading = (): JSX.Element => (
  <div class="invoice heading" aria-hidden="true">
    <Columns number={Lang.trans(device.isPhone ? 'InvNo' : 'InvoiceNo')} reference={Lang.trans(device.isPhone ? 'RefNo' : 'ReferenceNo')}
      date={Lang.trans('Invoice_Date')} due={Lang.trans('DueDate')} age={Lang.trans('Age')} balance={Lang.trans('Balance')} />
  </div>
)

const InvoiceRow = ({ invoice }: { invoice: Invoice }): JSX.Element => (
  <span class="invoice">
    <Columns number={invoice.cInvoiceId} reference={invoice.refNumber} date={invoice.cInvoiceDate} due={invoice.dueDate}
      age={<Badge tone={invoice.days > 0 ? 'red' : undefined}>{invoice.days}</Badge>} balance={invoice.balance} />
  </span>
)

function Invoices(props: { model: StatementModel; onPress?: (invoice: Invoice) => void }): JSX.Element {
  const { statement } = props.model
  return (
    <>
      <Heading />
      <List each={statement.invoices} empty={statement.isRead && Lang.trans('gen_msg_107')}>
        {(invoice) => (
          <Show when={props.onPress} fallback={<div class="listRow"><InvoiceRow invoice={invoice} /></div>}>
            {(press) => (
              <ListRow pressed={statement.chosen.includes(invoice.cInvoiceId)} onPress={() => press()(invoice)}><InvoiceRow invoice={invoice} /></ListRow>
            )}
          </Show>
        )}
      </List>
    </>
  )
}

const Sum = (props: { id: string; label: string; amount: number }): JSX.Element => (
  <span class="sum" id={props.id}><small>{props.label}</small><b>{formatMoney(props.amount)}</b></span>
)

function StatementView({ model }: { model: StatementModel }): JSX.Element {
  const { statement } = model
  return (
    <Page
      bottom={
        <>
          <Sum id="selectedTotal" label={Lang.trans('Selected')} amount={model.selectedTotal()} />
          <Sum id="totalDue" label={Lang.trans(device.isPhone ? 'Total' : 'Grand_Total')} amount={statement.totalDue} />
          <Show when={bGetSetting('AcceptPayments')}>
            <Button id="btnPayInvoices" look="confirm" disabled={!statement.chosen.length} onPress={model.pay}>
              {Lang.trans('Payment')}
            </Button>
          </Show>
        </>
      }>
      <Invoices model={model} onPress={model.toggle} />
    </Page>
  )
}

/** Whoever writes an order reads here what its customer still owes. */
const StatementPopUp = ({ model }: { model: StatementModel }): JSX.Element => (
  <Sheet id="StatementPopUp" title={`Total Due: ${formatMoney(model.statement.totalDue)}`} full open={model.statement.isPopUp}
    closeLabel={Lang.trans('Done')} onClose={model.close}>
    <div class="invoicePopUp"><Invoices model={model} /></div>
  </Sheet>
)

export function frmStatement(): Statement {
  const model = createStatement()
  render(() => <StatementPopUp model={model} />, document.body.appendChild(document.createElement('div')))
  const card: Statement = {
    id: 'Statement',
    view: () => <StatementView model={model} />,
    OpenStatement(cAccountId, asPopUp = false) {
      if (!asPopUp) ZORRovo.Main!.switchCards(card, Lang.trans('Statement'))
      return model.open(cAccountId, asPopUp)
    },
  }
  return card
}
