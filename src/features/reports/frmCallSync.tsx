/*
 * Shows the visits found at the office as one list whose columns depend on the level on show, with
 * a sheet for the search form. Pressing a count of an account, or a row that is a photo or has
 * lines, hands over to the model. A list it opens is added to the trail, and each change of the
 * trail redraws the list and sets its scroll position. The screen is entered through
 * `showCallSync`, which activates the model only after the login check.
 */
import { createComputed, createEffect, on, Show, type JSX } from 'solid-js'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase, withColon } from '../../lang/lang'
import { checkLoginCredentials } from '../../shell/loginGate'
import type { Row } from '../../sync/protocol'
import {
  Button, ColumnList, DateField, FormGroup, ListRow, Page, SelectField, Sheet, TextField, type Column,
} from '../../ui'
import { createCallSync, levels, type CallSyncModel, type Level } from './callSync'
import type { CallSyncScreen } from './screens'
import './reports.css'

/** Both name their heading by its phrase. */
const main = (heading: Phrase, cell: Column<Row>['cell'] = ({ n }) => n): Column<Row> =>
  ({ heading: Lang.trans(heading), cell, width: '2fr', phone: 1, isStrong: true })
/**
 * On a phone the heading becomes part of the cell's text, with the value in place of the braces.
 */
const beside = (heading: Phrase, name: string, width = '7rem'): Column<Row> => ({
  heading: Lang.trans(heading), cell: (row) => row[name], width, phone: 2, phoneText: `${Lang.trans(heading)} {}`,
})

const dateAndItems = () => [beside('Date1', 'dt', '10rem'), beside('Items', 'ct', '4rem')]

/** What is counted for each account, and the list that the number leads to. */
const counts: [phrase: Phrase, name: string, level: Level][] = [
  ['Surveys', 'srv', 'surveys'], ['Photos', 'pic', 'photos'], ['Racks', 'auth', 'racks'],
  ['Commit', 'crs', 'commitments'],
]

/**
 * The heading after the spread replaces the one from `main`, because the account number stands
 * before the name in the cell.
 */
const accountColumns = ({ openRecords }: CallSyncModel): Column<Row>[] => [
  {
    ...main('Customer', ({ Id, n, ad }) => (
      <span class="callAccount"><span><b>[{Id}]</b> {n}</span><small>{ad}</small></span>
    )),
    heading: `[${Lang.trans('AccountNo')}] ${Lang.trans('Customer')}`,
  },
  ...counts.map(([phrase, name, level]): Column<Row> => {
    const heading = Lang.trans(phrase)
    return {
      heading, width: '5rem', phone: 2, phoneText: `${heading} {}`,
      // A count of 0 or a missing one, which becomes NaN, fails the comparison and shows a plain 0
      // without a button, so no empty list can be opened from it.
      cell: (row) => (
        <Show when={Number(row[name]) > 0} fallback="0">
          <Button label={`${withColon(heading)} ${row[name]}`} onPress={() => openRecords(level, row)}>
            {row[name]}
          </Button>
        </Show>
      ),
    }
  }),
]

/**
 * Functions rather than finished columns, so that the phrases are translated when a list is drawn
 * and not when the module loads.
 */
const columnsOf: Record<Level, (model: CallSyncModel) => Column<Row>[]> = {
  accounts: accountColumns,
  surveys: () => [main('Survey'), ...dateAndItems()],
  surveyLines: () => [main('Question'), beside('Legend', 'ln', '10rem'), beside('Answer', 'v')],
  photos: () => [main('Name', ({ n, ln }) => `${n} ${ln ?? ''}`), beside('Date1', 'dt', '10rem')],
  racks: () => [main('Name'), ...dateAndItems()],
  rackLines: () => [main('Product'), beside('Status', 'vd'), beside('Has Tag', 'mvd')],
  commitments: () => [main('Commitment Survey'), ...dateAndItems()],
  commitmentLines: () => [main('Product'), beside('Ship_Date', 'dt'), beside('Qty', 'v')],
}

/**
 * `report` is a store, so taking it out of the model keeps its fields reactive as long as they are
 * read in the markup. An emptied date is ignored and the last one stays. Reset leaves the sheet
 * open, while `find` closes it before asking.
 */
const SearchForm = ({ model: { report, enter, reset, find } }: { model: CallSyncModel }): JSX.Element => (
  <>
    <FormGroup>
      <SelectField id="ddCallsRep" label={Lang.trans('Sales Rep')} options={report.reps} value={report.form.rep}
        onChange={(rep) => enter({ rep })} />
      <DateField id="dpCallsStart" label={Lang.trans('Start_Date')} value={report.form.startDate}
        onInput={(startDate) => startDate && enter({ startDate })} />
      <DateField id="dpCallsEnd" label={Lang.trans('End_Date')} value={report.form.endDate}
        onInput={(endDate) => endDate && enter({ endDate })} />
      <TextField id="txtCallsAccount" label={Lang.trans('AccountNo')} placeholder={Lang.trans('All')}
        value={report.form.account} onInput={(account) => enter({ account })} onEnter={find} />
    </FormGroup>
    <footer class="sheetButtons">
      <Button look="action" onPress={reset}>{Lang.trans('Reset1')}</Button>
      <Button id="btnSearchCalls" look="confirm" onPress={find}>{Lang.trans('Search')}</Button>
    </footer>
  </>
)

/** The way back leads to the place in the list from which the user went on. */
const keepsPlaces = (trail: () => unknown[]) => (content: HTMLElement): void => {
  // Looked up at each use: when the ref runs, the element is not yet in the page and has no such
  // ancestor.
  const body = (): Element | null => content.closest('.body')
  // Indexed by the length of the trail. Accounts left at 1200 are kept as `places[1]`; the surveys
  // make the length 2 and start at 0, and going back to length 1 scrolls to 1200 again.
  const places: number[] = []
  // Runs before the next list takes the place of this one.
  createComputed(on(trail, (_, left) => { if (left) places[left.length] = body()?.scrollTop ?? 0 }))
  // An effect runs after the new rows are drawn, so there is enough height to scroll to. A new
  // search from the accounts keeps the length at 1, which is no way back, and starts at the top.
  createEffect(on(trail, ({ length }, left) => {
    const isWayBack = length < (left?.length ?? 0)
    body()?.scrollTo({ top: isWayBack ? places[length] : 0 })
  }))
}

const CallSyncView = ({ model }: { model: CallSyncModel }): JSX.Element => (
  <Page>
    <div ref={keepsPlaces(() => model.report.trail)}>
      <Show when={model.shown()} keyed>
        {(shown) => (
          <ColumnList id="callSyncList" each={shown.rows} columns={() => columnsOf[shown.level](model)}
            empty={Lang.trans('no_rec_fnd')}>
            {(cells, row) => (
              shown.level === 'photos' || 'lines' in levels[shown.level]
                ? <ListRow onPress={() => model.openRow(shown, row)}>{cells}</ListRow>
                : <div class="reportRow">{cells}</div>
            )}
          </ColumnList>
        )}
      </Show>
    </div>
    <Sheet id="SearchSyncLog" title={Lang.trans('Search')} open={model.report.isFormOpen}
      closeLabel={Lang.trans('Cancel')} onClose={() => model.openForm(false)}>
      <SearchForm model={model} />
    </Sheet>
  </Page>
)

export function frmCallSync(): CallSyncScreen {
  const model = createCallSync()
  const card: CallSyncScreen = {
    id: 'SearchSyncLogResult',
    view: () => <CallSyncView model={model} />,
    onHide: () => model.openForm(false),
    // A refused login leaves the present card on show. `leadBack` is called before the office is
    // asked, and is also handed to the model, which calls it again when a new search drops the
    // opened lists.
    async showCallSync(title, leadBack) {
      if (!(await checkLoginCredentials())) return
      ZORRovo.Main!.switchCards(card, title)
      leadBack()
      await model.activate(leadBack)
    },
  }
  return card
}
