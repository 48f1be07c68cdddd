/*
 * Shows an account's open invoices from one model in two forms: a card on which invoices are
 * pressed to choose them for payment, and a sheet that only lists them. Both draw the same list,
 * and handing it `onPress` or not makes the difference. The card comes up by a switch of cards,
 * the sheet by `isPopUp` in the model's store. As both read that one store, opening either form
 * replaces what the other held.
 */
import { Show, type JSX } from 'solid-js'
import { formatMoney } from '../../database/formats'
import { bGetSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { Badge, Button, ColumnList, ListRow, Page, renderOver, Sheet, type Column } from '../../ui'
import './customerCard.css'
import type { Invoice } from './openInvoiceData'
import type { Statement } from './screens'
import { createStatement, type StatementModel } from './statement'

/** In words: elsewhere a minus says that something is late. */
const Age = ({ days }: { days: number }): JSX.Element => (
  <Badge tone={days > 0 ? 'red' : undefined}>
    {days ? fill(Lang.trans(days > 0 ? '{} d late' : 'in {} d'), Math.abs(days)) : Lang.trans('Today')}
  </Badge>
)

/**
 * Built by a call, so the headings are translated when the list needs them and not on import.
 * Dates and balance arrive as finished text; only `days` is still a number.
 */
const invoiceColumns = (): Column<Invoice>[] => [
  { heading: Lang.trans('InvoiceNo'), cell: ({ cInvoiceId }) => cInvoiceId, width: '6rem', phone: 1, isStrong: true },
  { heading: Lang.trans('ReferenceNo'), cell: ({ refNumber }) => refNumber, width: '1fr', phone: 1 },
  { heading: Lang.trans('Invoice_Date'), cell: ({ cInvoiceDate }) => cInvoiceDate, width: '5.875rem', phone: 2 },
  {
    heading: Lang.trans('DueDate'), cell: ({ dueDate }) => dueDate,
    width: '5.875rem', phone: 2, phoneText: '→ {}',
  },
  { heading: Lang.trans('Age'), cell: ({ days }) => <Age days={days} />, width: '6.5rem', phone: 2, isAtEnd: true },
  {
    heading: Lang.trans('Balance'), cell: ({ balance }) => balance,
    width: '7rem', phone: 1, isStrong: true, isAtEnd: true,
  },
]

/**
 * Rows can be pressed only with `onPress`. The text for an empty list waits for `isRead`, so that
 * it doesn't show while the invoices are still being read.
 */
function Invoices(props: { model: StatementModel; onPress?: (invoice: Invoice) => void }): JSX.Element {
  // Only the store is taken out here. Its fields are read in the markup, where Solid tracks them;
  // taken out as constants they would keep their first values.
  const { statement } = props.model
  return (
    <>
      <h2 class="whose">{statement.name}</h2>
      <ColumnList each={statement.invoices} columns={invoiceColumns}
        empty={statement.isRead && Lang.trans('gen_msg_107')}>
        {(cells, invoice) => (
          <Show when={props.onPress} fallback={<div class="listRow">{cells}</div>}>
            {(press) => (
              <ListRow pressed={statement.chosen.includes(invoice.cInvoiceId)} onPress={() => press()(invoice)}>
                {cells}
              </ListRow>
            )}
          </Show>
        )}
      </ColumnList>
    </>
  )
}

/**
 * `props` stays whole because the selected amount changes with each tap; destructured, it would
 * stand still at the first figure.
 */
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
  <Sheet id="StatementPopUp" full open={model.statement.isPopUp}
    title={`${Lang.label('Total Due')} ${formatMoney(model.statement.totalDue)}`} closeLabel={Lang.trans('Done')}
    onClose={model.close}>
    <div class="invoicePopUp"><Invoices model={model} /></div>
  </Sheet>
)

export function frmStatement(): Statement {
  const model = createStatement()
  renderOver(() => <StatementPopUp model={model} />)
  // Needs a name, as `OpenStatement` hands the card itself to `switchCards`.
  const card: Statement = {
    id: 'Statement',
    view: () => <StatementView model={model} />,
    // The model empties the store before its first wait, so the former account's invoices are gone
    // while the new ones load. The promise ends with that load.
    OpenStatement(cAccountId, asPopUp = false) {
      if (!asPopUp) main().switchCards(card, Lang.trans('Statement'))
      return model.open(cAccountId, asPopUp)
    },
  }
  return card
}
