/*
 * Puts the notes of the customer in hand on a card, with buttons to log a visit and to write a
 * note. The notes and visit screens are loaded first, which is why the card comes as a promise.
 */
import { createSignal } from 'solid-js'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { Button, Page, type Card } from '../../ui'
import { accountInHand } from './inHand'

/** The notes and call log of the customer on show. */
export async function frmCustomerNotes(): Promise<Card> {
  const { NotesList, showNotes, newNote } = await load('Notes')
  const { initLogStatus, isClosed } = await load('LogVisit')
  const [isVisitSent, setVisitSent] = createSignal(false)
  return {
    id: 'CustomerDetailNote',
    view: () => (
      <Page
        bottom={
          <>
            <Button look="action" disabled={isVisitSent()} onPress={() => initLogStatus(0)}>
              {Lang.trans('Log_Visit')}
            </Button>
            <Button look="action" onPress={newNote}>{Lang.trans('New_Note')}</Button>
          </>
        }>
        <NotesList />
      </Page>
    ),
    // Runs on each showing, as the customer may have changed. Both requests go out together; the
    // visit button is set once both are done.
    onShow: async () => {
      const cAccountId = accountInHand()
      const [isSent] = await Promise.all([isClosed(cAccountId), showNotes(cAccountId)])
      setVisitSent(isSent)
    },
  }
}
