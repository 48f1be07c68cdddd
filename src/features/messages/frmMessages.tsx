/*
 * Shows the messages as a list and, when a row is pressed, the chosen one on a second card. Both
 * cards are made together and share a signal that holds the chosen message. The rows come from the
 * message store, while the model keeps the filter, knows whether the list is loaded and marks
 * messages as read. A message's body goes into an iframe whose sandbox flags allow neither scripts
 * nor same-origin access, so its scripts don't run and it can't reach into the surrounding page.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { formatDate } from '../../database/formats'
import type { Message } from '../../database/models'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { Badge, Button, ColumnList, ListRow, Page, type Card, type Column } from '../../ui'
import { FilterButton } from '../../ui/filterButton'
import { isRead } from './messageData'
import { createMessageList, messageFilter, type MessageList } from './messageList'
import { messagePage } from './messagePage'
import './messages.css'

/**
 * A function rather than a constant, so that the headings are translated when the list asks for
 * them and not when the module loads.
 */
const columns = (): Column<Message>[] => [
  {
    heading: `[#] ${Lang.trans('Subject')}`, cell: ({ cMessageId, subject }) => `[${cMessageId}] ${subject}`,
    width: '1fr', phone: 1, isStrong: true,
  },
  { heading: Lang.trans('Date1'), cell: ({ startDate }) => formatDate(startDate), width: '7.5rem', phone: false },
  {
    heading: Lang.trans('Status'), width: '6.5rem', phone: 1, isAtEnd: true,
    // Only unread messages get the red tone.
    cell: (message) => <Badge tone={isRead(message) ? undefined : 'red'}>{message.cMessageStatus}</Badge>,
  },
]

const filters = () => [
  { filter: messageFilter.unread, label: Lang.trans('Unread') },
  { filter: messageFilter.all, label: Lang.trans('FilterOff') },
]

/**
 * The mail screen is requested only when the button is pressed.
 */
const compose = async (): Promise<void> => (await load('eMail')).createEmail()

function MessagesView({ model, read }: { model: MessageList; read: (message: Message) => unknown }): JSX.Element {
  return (
    <Page bottom={
      <>
        <span class="beforePager">
          <FilterButton id="btnMsgFilter" options={filters()} value={model.list.filter} onChoose={model.chooseFilter} />
        </span>
        <Button icon="compose" look="action" label={Lang.trans('new_mail')} onPress={compose} />
      </>
    }>
      <ColumnList id="messageList" each={ZORRovo.MessageStore!.records} columns={columns}
        empty={model.list.isLoaded && Lang.trans('no_rec_fnd')}>
        {(cells, message) => <ListRow onPress={() => read(message)}>{cells}</ListRow>}
      </ColumnList>
    </Page>
  )
}

/** Each message has a frame of its own: browsers don't paint what replaces a page in a frame that was out of sight. */
export const MessageView = (props: { message?: Message }): JSX.Element => (
  <Show when={props.message} keyed>
    {({ subject, startDate, message }) => (
      <article class="message">
        <header>
          <p><b>{Lang.label('Date1')}</b> {formatDate(startDate)}</p>
          <p><b>{Lang.label('Subject')}</b> {subject}</p>
        </header>
        <iframe title={subject} sandbox="allow-popups allow-popups-to-escape-sandbox" srcdoc={messagePage(message)} />
      </article>
    )}
  </Show>
)

export function frmMessages(): Card {
  const model = createMessageList()
  const [message, setMessage] = createSignal<Message>()
  const reader: Card = { id: 'MessageView', view: () => <MessageView message={message()} /> }

  // The message is set before the cards are switched, so the reader doesn't open on the previous
  // one. Marking it as read comes last, so that the display doesn't wait for it. The back handler
  // may name `card`, which is declared further down, because it runs only after this function has
  // been called.
  async function read(chosen: Message): Promise<void> {
    setMessage(chosen)
    main().showBackButton(Lang.trans('mainMsg'), () => main().switchCards(card, Lang.trans('mainMsg')))
    main().switchCards(reader, chosen.subject)
    await model.markRead(chosen)
  }

  const card: Card = { id: 'Messages', view: () => <MessagesView model={model} read={read} />, onShow: model.show }
  return card
}
