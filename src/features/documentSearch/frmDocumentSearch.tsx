/*
 * Draws the card of the document search: the found rows with their count and total, and over them
 * a sheet with the search form. One model, made with the card, owns the form, the mode flags and
 * the rows; the components hold no state of their own, but read the model's store and hand input
 * to its functions. Starting a search closes the sheet and loads the rows, and a tapped row goes
 * back to the model, which decides what opens. The route card is built on the same model, so both
 * cards share one form and one list.
 */
import { Show, type JSX } from 'solid-js'
import { documentSearchBy } from '../../database/documentCodes'
import { formatMoney } from '../../database/formats'
import { Lang } from '../../lang/lang'
import {
  Button, ColumnList, DateField, FormGroup, ListRow, Page, SelectField, Sheet, startsAtTop, SwitchField, TextField,
  type Card,
} from '../../ui'
import { documentColumns } from './documentColumns'
import './documentSearch.css'
import { frmRoute } from './frmRoute'
import type { DocumentSearchScreen } from './screens'
import { createDocumentSearch, searchForOptions, searchTypeOptions, type DocumentSearchModel } from './searchModel'

function SearchForm({ model }: { model: DocumentSearchModel }): JSX.Element {
  // The component body runs once, so fields of the store have to be read inside the JSX to stay
  // reactive; a copy of search.form.type taken here would never change.
  const { search, enter } = model
  const chooseFilterBy = (code: string): void => {
    // The select hands over text, while the form is compared with numeric codes by !==. Left as
    // text, even the code for all would differ from documentSearchBy.all and show the text field.
    model.chooseFilterBy(Number(code))
    // This must come after the model has changed, because the text field exists only while a
    // filter other than all is chosen. For all there is no such element, and ?. skips the focus.
    document.getElementById('txtSearchFld')?.focus()
  }
  // For the office's purchase orders just the days and buttons remain, since that search takes
  // nothing else from the form. An emptied date field is ignored, so the form keeps its last day
  // and a search has both bounds.
  return (
    <>
      <FormGroup>
        <Show when={!search.isRemote}>
          <SelectField id="ddSearchType" label={Lang.trans('Type')} options={searchTypeOptions(search.held)}
            value={search.form.type} onChange={(type) => model.chooseType(Number(type))} />
        </Show>
        <DateField id="dpStartDate" label={Lang.trans('Start_Date')} value={search.form.startDate}
          onInput={(startDate) => startDate && enter({ startDate })} />
        <DateField id="dpEndDate" label={Lang.trans('End_Date')} value={search.form.endDate}
          onInput={(endDate) => endDate && enter({ endDate })} />
        <Show when={!search.isRemote}>
          <SwitchField id="chkOrdPending" label={Lang.trans('Pending')} checked={search.form.isPending}
            onChange={(isPending) => enter({ isPending })} />
          <SelectField id="ddsearchfilterby" label={Lang.trans('Search_For')}
            options={searchForOptions(search.form.type)} value={search.form.filterBy} onChange={chooseFilterBy} />
          <Show when={search.form.filterBy !== documentSearchBy.all}>
            <TextField id="txtSearchFld" label="" placeholder={Lang.trans('Search')} value={search.form.text}
              onInput={(text) => enter({ text })} onEnter={model.startSearch} />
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

function DocumentSearchView({ model }: { model: DocumentSearchModel }): JSX.Element {
  const { search, rows } = model
  // The message for an empty list waits for isSearched, so nothing claims that no records were
  // found before a search has finished. Closing the sheet by its own button runs cancelForm, which
  // puts back the form as it was on opening.
  return (
    <Page bottom={
      <div class="foundTotals">
        <span>{Lang.label('Found')} <b>{rows().length}</b></span>
        <span>{Lang.label('Total')} <b>{formatMoney(model.total())}</b></span>
      </div>
    }>
      <div ref={startsAtTop(rows)}>
        <ColumnList id="searchList" each={rows()} columns={() => documentColumns(search)}
          empty={search.isSearched && Lang.trans('no_rec_fnd')}>
          {(cells, row) => <ListRow onPress={() => model.searchListTap(row)}>{cells}</ListRow>}
        </ColumnList>
      </div>
      <Sheet id="Search" title={Lang.trans('Search')} open={search.isFormOpen} full closeLabel={Lang.trans('Cancel')}
        onClose={model.cancelForm}>
        <SearchForm model={model} />
      </Sheet>
    </Page>
  )
}

export function frmDocumentSearch(): DocumentSearchScreen {
  // The model takes ZORRovo.SearchStore and the settings behind its first form when it is made, so
  // both must be ready before this call.
  const model = createDocumentSearch()
  // The model outlives each showing of the card: activate runs on every one and repeats the last
  // search instead of starting from nothing.
  const card: Card = { id: 'SearchResult', view: () => <DocumentSearchView model={model} />, onShow: model.activate }
  return { ...card, route: frmRoute(model), pickPurchaseOrder: model.pickPurchaseOrder }
}
