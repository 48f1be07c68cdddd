/*
 * Shows the rows of the document search as a second card, a plain list without a form or totals.
 * Showing the card makes the model load the round, the list draws the model's rows, and a tap goes
 * through the same handler as in the search.
 */
import type { Search } from '../../database/models'
import { Lang } from '../../lang/lang'
import { ColumnList, ListRow, Page, type Card, type Column } from '../../ui'
import { accountOf, numberOf } from './documentColumns'
import type { DocumentSearchModel } from './searchModel'

/**
 * A function rather than a constant, so that the headings are translated when the list asks for
 * them and not when the module loads.
 */
const columns = (): Column<Search>[] => [
  { heading: `[${Lang.trans('AccountNo')}]`, cell: accountOf, width: '5rem', phone: 2, phoneText: '[{}]' },
  { heading: Lang.trans('Customer'), cell: ({ CompanyName }) => CompanyName, width: '1fr', phone: 1, isStrong: true },
  { heading: Lang.trans('InvoiceNo'), cell: numberOf, width: '6.25rem', phone: 2, phoneText: '# {}' },
  { heading: Lang.trans('Date1'), cell: ({ OrderReqDate }) => OrderReqDate, width: '5.875rem', phone: 3 },
  {
    heading: Lang.trans('Total'), cell: ({ totalAmount }) => totalAmount, width: '7rem', phone: 2, isStrong: true,
    isAtEnd: true,
  },
]

/** A driver's round: the documents that were last searched for. */
export const frmRoute = (model: DocumentSearchModel): Card => ({
  id: 'Route',
  // The rows are read inside the view because showRound fills the store after the card is shown.
  // It also leaves the purchase order mode first, so a tapped row here is a document or a payment.
  view: () => (
    <Page>
      <ColumnList id="routeDocuments" each={model.rows()} columns={columns} empty={Lang.trans('no_rec_fnd')}>
        {(cells, row) => <ListRow onPress={() => model.searchListTap(row)}>{cells}</ListRow>}
      </ColumnList>
    </Page>
  ),
  onShow: model.showRound,
})
