/*
 * Holds the state of the message list: the chosen filter and whether a first load has finished.
 * The messages themselves go to the message store through the `getMessages` command. Choosing a
 * filter loads again, while marking a message changes its row and the badge but does not reload
 * the list.
 */
import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import type { Message } from '../../database/models'
import { GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { createRequests } from '../../ui'
import { isRead, messageStatus } from './messageData'

export const messageFilter = { all: 0, unread: 1 } as const

/** What the office has announced, and which of it the user has read. */
export function createMessageList() {
  // A missing or unreadable setting becomes 0 or NaN, and both fall back to `all`.
  const [list, setList] = createStore({
    filter: Number(GetSetting('messageFilter')) || messageFilter.all, isLoaded: false,
  })
  const { ask } = createRequests()

  async function show(): Promise<void> {
    await ask(() => handleRequest('getMessages', { isUnread: list.filter === messageFilter.unread }))
    setList({ isLoaded: true })
  }

  async function chooseFilter(filter: number): Promise<void> {
    // Must come before `show`, which reads the filter from the state.
    setList({ filter })
    void SaveSetting('messageFilter', filter)
    await show()
  }

  /** The office learns with the next synchronisation that a message was read, and when. */
  async function markRead(message: Message): Promise<void> {
    if (isRead(message)) return
    const mark = { cMessageStatusId: messageStatus.read, SyncFlag: 1, dateTimeRead: iZOR.now() }
    await handleRequest('saveMessage', { cMessageId: message.cMessageId, ...mark })
  }

  return { list, show, chooseFilter, markRead }
}

export type MessageList = ReturnType<typeof createMessageList>
