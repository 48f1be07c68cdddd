/*
 * Draws the chat and hands its model out to the rest of the app. One model, made in frmChat, feeds
 * the list of contacts and the conversation: both read its store and call its functions, and keep
 * no state of their own. On a phone the conversation fills a sheet without the list; elsewhere
 * both stand in a panel that floats beside the user's work. Either is built once, and opens and
 * closes with chat.isShown.
 */
import { createEffect, For, Show, type JSX, type ParentProps } from 'solid-js'
import { device } from '../../framework/environment'
import { Lang, withColon } from '../../lang/lang'
import { Badge, Button, ListRow, renderOver, runAction, Sheet } from '../../ui'
import './chat.css'
import { createChat, type ChatModel } from './chatModel'
import type { Chat } from './screens'

const TITLE = 'ZOR Chat'
/**
 * Counted in UTF-16 units, so that many an emoji takes two. It limits typing only: a longer draft
 * that the model puts into the field isn't cut.
 */
const LONGEST_MESSAGE = 1024

function Contacts({ model }: { model: ChatModel }): JSX.Element {
  // Solid loses track of what is destructured. That does for the model and its functions, which
  // stay the same; what changes has to be read as chat.something inside the JSX.
  const { chat, choose, addContact, removeContact } = model
  return (
    <aside class="chatContacts">
      <div class="chatNames">
        <For each={chat.contacts} fallback={<p>{Lang.trans('Please add contacts...')}</p>}>
          {(contact) => (
            <ListRow pressed={contact.userName === chat.chosen} onPress={() => choose(contact.userName)}>
              <span>{withColon(contact.name)}</span>{' '}
              <Badge tone={contact.unread ? 'red' : undefined}>{contact.unread}</Badge>
            </ListRow>
          )}
        </For>
      </div>
      <footer>
        <Show when={chat.chosen}><Button onPress={removeContact}>{Lang.trans('Delete')}</Button></Show>
        <Button look="action" onPress={addContact}>{Lang.trans('Add')}</Button>
      </footer>
    </aside>
  )
}

function Conversation({ model }: { model: ChatModel }): JSX.Element {
  const { chat, write, send } = model
  let list!: HTMLDivElement
  let field!: HTMLInputElement
  createEffect(() => {
    // Runs again when the number of messages changes or the chat is opened. The microtask lets the
    // new bubbles get into the list first, or scrollHeight would still be the old one.
    if (chat.messages.length && chat.isShown) queueMicrotask(() => list.scrollTo({ top: list.scrollHeight }))
  })
  function press(): Promise<void> {
    // A press on the button takes the focus away from the field. It goes back before anything is
    // awaited, so that the user can write on while the message is sent.
    field.focus()
    return send()
  }
  return (
    <section class="conversation">
      {/* Elsewhere the list of contacts says who it is. */}
      <Show when={device.isPhone}>
        <h3>{chat.contacts.find(({ userName }) => userName === chat.chosen)?.name ?? chat.chosen}</h3>
      </Show>
      <div ref={list} class="bubbles" role="log">
        <For each={chat.messages}>
          {({ ext, from, msg, date }) => <div class={`bubble ${ext}`}><p>{msg}</p><small>{from} - {date}</small></div>}
        </For>
      </div>
      <form onSubmit={(event) => { event.preventDefault(); runAction(press) }}>
        <input ref={field} type="search" placeholder={Lang.trans('Enter Message')}
          aria-label={Lang.trans('Enter Message')} autocapitalize="sentences" autocomplete="on" enterkeyhint="send"
          maxLength={LONGEST_MESSAGE} disabled={!chat.chosen} value={chat.drafts[chat.chosen] ?? ''}
          onInput={({ currentTarget }) => write(currentTarget.value)} />
        <Button look="action" disabled={!chat.chosen || chat.isSending} onPress={press}>{Lang.trans('SEND')}</Button>
      </form>
    </section>
  )
}

/** Beside it the user works on: unlike a sheet, it covers nothing else. */
function FloatingPanel(props: ParentProps<{ open: boolean; onClose: () => void }>): JSX.Element {
  let panel!: HTMLElement
  // What one run returns is handed to the next: opening returns the element that had the focus,
  // and closing receives it as the opener.
  createEffect<Element | null>((opener) => {
    // Has to be asked before the toggle, since a hidden panel can't hold the focus. If the user is
    // at work outside the panel, closing it leaves their focus alone.
    const hasFocus = panel.contains(document.activeElement)
    panel.togglePopover(props.open)
    if (!props.open) {
      if (hasFocus && opener instanceof HTMLElement) opener.focus()
      return null
    }
    // Read before the panel takes the focus, or the panel would be remembered as its own opener.
    const { activeElement } = document
    panel.focus()
    return activeElement
  }, null)
  // A manual popover closes neither on a click elsewhere nor on Escape, hence the key handler. The
  // tabIndex of -1 lets a script focus the section without making it a stop for the Tab key.
  return (
    <section ref={panel} id="Chat" class="floating" popover="manual" role="dialog" aria-label={TITLE} tabIndex={-1}
      on:cancel={props.onClose} onKeyDown={({ key }) => { if (key === 'Escape') props.onClose() }}>
      <header><h2>{TITLE}</h2><Button onPress={props.onClose}>{Lang.trans('Done')}</Button></header>
      {props.children}
    </section>
  )
}

const ChatPanel = ({ model }: { model: ChatModel }): JSX.Element => (
  <Show when={device.isPhone} fallback={
    <FloatingPanel open={model.chat.isShown} onClose={model.hide}>
      <div class="chat"><Contacts model={model} /><Conversation model={model} /></div>
    </FloatingPanel>
  }>
    <Sheet id="Chat" title={TITLE} full closeLabel={Lang.trans('Done')} open={model.chat.isShown} onClose={model.hide}>
      <div class="chat"><Conversation model={model} /></div>
    </Sheet>
  </Show>
)

/** Joins the company's channel, and builds the panel over whatever screen is there. */
export function frmChat(): Chat {
  const model = createChat()
  renderOver(() => <ChatPanel model={model} />)
  // Both the sheet and the floating panel bear the id Chat, so one selector does for either. The
  // sharing of the screen relies on this to hold back pictures while a message is being written.
  return { ...model, isFocused: () => !!document.activeElement?.matches('#Chat input') }
}
