/*
 * Shows the photos of an account as a list, with a search form in a sheet over it. The factory
 * makes one model that the list, the form and the card's handlers share, so none of them has to
 * call another. The way in is showAccountPhotos, which passes the login check, opens the model for
 * the account and then switches cards.
 */
import type { JSX } from 'solid-js'
import { formatDate } from '../../database/formats'
import { Lang } from '../../lang/lang'
import { checkLoginCredentials } from '../../shell/loginGate'
import { main } from '../../shell/main'
import { Button, ColumnList, DateField, FormGroup, ListRow, Page, PickField, Sheet, type Column } from '../../ui'
import { createAccountPhotos, type AccountPhoto, type AccountPhotosModel } from './accountPhotos'
import type { AccountPhotosScreen } from './screens'
import './visits.css'

/**
 * As a function it translates the headings when it is called, not once at import.
 */
const photoColumns = (): Column<AccountPhoto>[] => [
  { heading: Lang.trans('Name'), cell: ({ name }) => name, width: '1fr', phone: 1, isStrong: true },
  { heading: Lang.trans('Date1'), cell: ({ date }) => formatDate(date), width: '8rem', phone: 2 },
]

/**
 * Emptying a date field leaves the search as it was: the empty value is falsy and never reaches
 * setSearch, so the last date stays in force.
 */
const SearchForm = ({ model }: { model: AccountPhotosModel }): JSX.Element => {
  const { search, setSearch } = model
  return (
    <>
      <FormGroup>
        <PickField id="btnPhotoReps" label={Lang.trans('Sales Rep')} value={model.chosenNames()}
          onPress={model.chooseReps} />
        <DateField id="dpPhotosStart" label={Lang.trans('Start_Date')} value={search.startDate}
          onInput={(startDate) => startDate && setSearch({ startDate })} />
        <DateField id="dpPhotosEnd" label={Lang.trans('End_Date')} value={search.endDate}
          onInput={(endDate) => endDate && setSearch({ endDate })} />
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="action" onPress={model.reset}>{Lang.trans('Reset1')}</Button>
        <Button id="btnSearchPhotos" look="confirm" onPress={model.find}>{Lang.trans('Search')}</Button>
      </footer>
    </>
  )
}

/**
 * The text for an empty list waits for isSearched, so nobody reads that nothing was found before a
 * search was made.
 */
const AccountPhotosView = ({ model }: { model: AccountPhotosModel }): JSX.Element => (
  <Page>
    <ColumnList id="accountPhotoList" each={model.search.photos} columns={photoColumns}
      empty={model.search.isSearched && Lang.trans('no_rec_fnd')}>
      {(cells, photo) => <ListRow onPress={() => model.show(photo)}>{cells}</ListRow>}
    </ColumnList>
    <Sheet id="SearchPhotos" title={Lang.trans('Search')} open={model.search.isFormOpen}
      closeLabel={Lang.trans('Cancel')} onClose={() => model.setSearch({ isFormOpen: false })}>
      <SearchForm model={model} />
    </Sheet>
  </Page>
)

export function frmAccountPhotos(): AccountPhotosScreen {
  const model = createAccountPhotos()
  const card: AccountPhotosScreen = {
    id: 'SearchPhotosResult',
    view: () => <AccountPhotosView model={model} />,
    onShow: model.activate,
    // Closes the sheet too when the card is left by another way than Cancel.
    onHide: () => model.setSearch({ isFormOpen: false }),
    // When the login check fails, neither the model nor the shown card changes. The model is
    // opened for the account before the switch, and leadBack runs after it.
    async showAccountPhotos(cAccountId, leadBack) {
      if (!(await checkLoginCredentials())) return
      model.open(cAccountId)
      main().switchCards(card, Lang.trans('Account Photos'))
      leadBack()
    },
  }
  return card
}
