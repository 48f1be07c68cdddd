import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { Button, Page, type Card } from '../../ui'
import { customers } from './state'

/** The notes and call log of the customer on show. */
export async function frmCustomerNotes(): Promise<Card> {
  const { NotesList, showNotes, newNote } = await load('Notes')
  const logVisit = async (): Promise<void> => (await load('LogVisit')).initLogStatus(0)
  return {
    id: 'CustomerDetailNote',
    view: () => (
      <Page
        bottom={
          <>
            <Button look="action" onPress={logVisit}>{Lang.trans('Log_Visit')}</Button>
            <Button look="action" onPress={newNote}>{Lang.trans('New_Note')}</Button>
          </>
        }>
        <NotesList />
      </Page>
    ),
    onShow: () => showNotes(customers._currRec!.cAccountId),
  }
}
