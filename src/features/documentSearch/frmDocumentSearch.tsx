import { createEffect, on, Show, type JSX } from 'solid-js'
import { documentSearchBy } from '../../database/documentCodes'
import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Badge, Button, DateField, FormGroup, List, ListRow, Page, SelectField, Sheet, SwitchField, TextField, type Card } from '../../ui'
import { documentType } from '../documents/documentTypes'
import './documentSearch.css'
import { createDocumentSearch, searchForOptions, searchTypeOptions, type DocumentSearchModel } from './searchModel'
import type { DocumentSearchScreen } from './screens'

function SearchForm({ model }: { model: DocumentSearchModel }): JSX.Element {
  const { search, enter } = model
  const chooseFilterBy = (code: string): void => {
    model.chooseFilterBy(Number(code))
    document.getElementById('txtSearchFld')?.focus()
  }
  return (
    <>
      <FormGroup>
        <Show when={!search.isRemote}>
          <SelectField id="ddSearchType" label={Lang.trans('Type')} options={searchTypeOptions()} value={search.form.type}
            onChange={(type) => model.chooseType(Number(type))} />
        </Show>
        <DateField id="dpStartDate" label={Lang.trans('Start_Date')} value={search.form.startDate} onInput={(startDate) => startDate && enter({ startDate })} />
        <DateField id="dpEndDate" label={Lang.trans('End_Date')} value={search.form.endDate} onInput={(endDate) => endDate && enter({ endDate })} />
        <Show when={!search.isRemote}>
          <SwitchField id="chkOrdPending" label={Lang.trans('Pending')} checked={search.form.isPending} onChange={(isPending) => enter({ isPending })} />
          <SelectField id="ddsearchfilterby" label={Lang.trans('Search_For')} options={searchForOptions(search.form.type)} value={search.form.filterBy}
            onChange={chooseFilterBy} />
          <Show when={search.form.filterBy !== documentSearchBy.all}>
            <TextField id="txtSearchFld" label="" placeholder={Lang.trans('Search')} value={search.form.text} onInput={(text) => enter({ text })}
              onEnter={model.startSearch} />
          </Show>
        </Show>
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="action" onPress={model.reset}>{Lang.trans('Reset1')}</Button>
        <Button id="btnSearchDocuments" look="confirm" onPress={model.startSearch}>{Lang.trans('Search')}</Button>
      </footer>
    </>
  )
}

const Columns = (props: Record<'name' | 'account' | 'number' | 'lines' | 'status' | 'date' | 'total', JSX.Element>): JSX.Element => (
  <>
    <b>{props.name}</b>
    <span class="account">{props.account}</span>
    <span class="number">{props.number}</span>
    <span class="lines">{props.lines}</span>
    <span class="status">{props.status}</span>
    <span class="date">{props.date}</span>
    <strong>{props.total}</strong>
  </>
)

const Heading = (props: { isRemote: boolean; hasPayments: boolean }): JSX.Element => (
  <div class="foundDocument heading" aria-hidden="true">
    <Columns name={Lang.trans(props.isRemote ? 'Vendor' : 'Customer')} account={Lang.trans('AccountNo')}
      number={props.isRemote ? 'PO#' : Lang.trans(props.hasPayments ? 'PaymentNo' : 'ordReqNo')} lines="#Lines" status={Lang.trans('Status')} date={Lang.trans('Date1')}
      total={Lang.trans('Total')} />
  </div>
)

/** On a phone nothing stands over the values to say what they are. */
const linesText = ({ totalLines }: Search): JSX.Element => (device.isPhone && totalLines ? `#Lines: ${totalLines}` : totalLines)
const accountText = ({ accountrefNumber, cAccountId }: Search): JSX.Element => {
  const account = iZOR.showRefNumber() ? accountrefNumber : cAccountId
  return device.isPhone && account ? `[${account}]` : account
}

/** An invoice is known by its own number. */
function numberOf({ OrderTypeId, refNumber, OrderReqId }: Search): JSX.Element {
  const number = (OrderTypeId === documentType.invoice && refNumber) || OrderReqId
  return device.isPhone ? `# ${number}` : number
}

const FoundDocument = ({ row }: { row: Search }): JSX.Element => (
  <span class="foundDocument">
    <Columns name={row.CompanyName} account={accountText(row)} number={numberOf(row)} lines={linesText(row)}
      status={<Show when={row.status}><Badge tone={row.status === Lang.trans('Sent') ? 'green' : 'yellow'}>{row.status}</Badge></Show>}
      date={row.OrderReqDate} total={row.totalAmount} />
  </span>
)

function DocumentSearchView({ model }: { model: DocumentSearchModel }): JSX.Element {
  const { search, rows } = model
  const startAtTop = (element: HTMLElement): void => createEffect(on(rows, () => element.parentElement?.scrollTo({ top: 0 })))
  return (
    <Page bottom={
      <div class="foundTotals">
        <span>Found: <b>{rows().length}</b></span>
        <span>{Lang.trans('Total')}: <b>{formatMoney(model.total())}</b></span>
      </div>
    }>
      <div ref={startAtTop} classList={{ purchaseOrders: search.isRemote }}>
        <Heading isRemote={search.isRemote} hasPayments={search.hasPayments} />
        <List id="searchList" each={rows()} empty={search.isSearched && Lang.trans('no_rec_fnd')}>
          {(row) => <ListRow onPress={() => model.searchListTap(row)}><FoundDocument row={row} /></ListRow>}
        </List>
      </div>
      <Sheet id="Search" title={Lang.trans('Search')} open={search.isFormOpen} full closeLabel={Lang.trans('Cancel')} onClose={model.closeForm}>
        <SearchForm model={model} />
      </Sheet>
    </Page>
  )
}

export function frmDocumentSearch(): DocumentSearchScreen {
  const model = createDocumentSearch()
  const card: Card = { id: 'SearchResult', view: () => <DocumentSearchView model={model} />, onShow: model.activate }
  return { ...card, pickPurchaseOrder: model.pickPurchaseOrder }
}
