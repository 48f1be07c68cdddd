import { createStore } from 'solid-js/store'
import { iZOR, stampOf } from '../../database/iZOR'
import { GetSetting, rememberSetting, SaveSetting } from '../../database/settings'
import { slots } from '../../database/state'
import { openChannel, type Channel } from '../../device/channel'
import { playAudio } from '../../device/sounds'
import { handleRequest } from '../../framework/commands'
import { HttpFailure } from '../../framework/http'
import { logError } from '../../framework/nativeMessages'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { setChatButton } from '../../shell/chatButton'
import { checkLoginCredentials, isConnected } from '../../shell/loginGate'
import { confirm, createRequests, listgeneralOptions, tell } from '../../ui'
import { ALL, type ChannelMessage } from './channelMessage'
import { isOwn, isSameUser, LAST_HEARD, type ChatContact, type ChatEntry } from './chatData'
import { askColleagues } from './colleagues'
import { keepDrafts, keptDrafts, noDrafts } from './drafts'
import { createReceipts } from './receipts'
import { createViewRequests } from './viewRequests'

/**
 * The chat hears everything that the company's devices publish on one channel, its own messages included: only what
 * comes back from there is stored. Other programs speak on it as well, so kinds, fields and addressees of a message
 * stay as they are. Conversations are found by the partner's user name, since a synchronisation may change a contact's
 * id at any time.
 */

/** Anyone with the company's keys can publish anything. */
function concernsUser(message: unknown): message is ChannelMessage {
  const { type, to, from } = (message ?? {}) as Partial<ChannelMessage>
  if (typeof type !== 'string' || typeof to !== 'string' || typeof from !== 'string') return false
  return to === ALL || isOwn(to) || isOwn(from)
}

/** The service counts in ten millionths of a second. */
const dateOf = (time: string): string => stampOf(new Date(Number(time) / 10_000))

/** Of a company without keys. The app may have come from one that has them. */
const nobodyThere = (): Promise<never> => Promise.reject(new HttpFailure('No connection'))
const noChannel: Channel = { publish: nobodyThere, now: nobodyThere, close: () => {} }

/** Joins the company's channel, and stays on it until the app is closed. */
export function createChat() {
  const [chat, setChat] = createStore({
    isShown: false, contacts: [] as ChatContact[], messages: [] as ChatEntry[], isSending: false, ...keptDrafts(),
  })
  const { ask } = createRequests()
  const receipts = createReceipts()
  let lastSender = ''
  /**
   * What was sent and hasn't been confirmed, by user name. It may arrive although no answer came, or
   * the page was closed before.
   */
  const underWay = new Map(Object.entries(chat.drafts).map(([userName, draft]) => [userName, draft.trim()]))

  const channelName = (): string => `ZOR${GetSetting('cAccountId')}`
  const publishKey = (): string => GetSetting('PNpubKey')
  const open = (): Channel => openChannel({
    publishKey: publishKey(), subscribeKey: GetSetting('PNsubKey'), origin: GetSetting('PNorigin'),
    name: channelName(), deviceId: iZOR.getdeviceInfo()[0], since: GetSetting(LAST_HEARD), hear,
    opened: async (time) => {
      viewRequests.begin(time)
      if (!GetSetting(LAST_HEARD)) await SaveSetting(LAST_HEARD, time)
    },
  })
  const join = () =>
    ({ name: channelName(), userName: iZOR.getUserName(), key: publishKey(), ...(publishKey() ? open() : noChannel) })
  const publishData = (type: string, to: string, data: unknown): Promise<void> =>
    channel.publish({ type, to, from: iZOR.getUserName(), data } satisfies ChannelMessage)
  const viewRequests = createViewRequests(publishData, () => channel.now())
  let channel = join()

  /** The device may have changed to another user, or to another company, where other people bear the same names. */
  function followUser(): void {
    if (channel.name === channelName() && channel.key === publishKey() && isOwn(channel.userName)) return
    channel.close()
    // Nobody has asked this one.
    viewRequests.forget()
    ZORRovo.SendScreenConfig?.endSupportConnection()
    underWay.clear()
    setChat({ chosen: '', messages: [], drafts: noDrafts() })
    keepDrafts(chat)
    channel = join()
  }

  async function hear(message: unknown, time: string): Promise<void> {
    if (channel.name !== channelName() || !concernsUser(message)) return
    if (message.type === 'chat') await takeIn(message, time)
    if (message.type === 'delivered') receipts.end(message.from)
    viewRequests.hear(message, time)
  }

  async function takeIn({ from, to, data }: ChannelMessage, time: string): Promise<void> {
    const { msg } = (data ?? {}) as { msg?: unknown }
    const partner = isOwn(from) ? to : from
    if (typeof msg !== 'string' || !msg || partner === ALL) return
    await handleRequest('saveChatLog', { userName: partner, from, message: msg, chatDate: dateOf(time), heard: time })
    rememberSetting(LAST_HEARD, time)
    if (isOwn(from)) takeOut(partner, msg)
    // A receipt that gets lost costs a needless notice.
    publishData('delivered', from, 1).catch(logError)
    // It is stored: whatever fails now, it mustn't come again.
    await announce(partner, isOwn(from)).catch(logError)
  }

  async function announce(partner: string, isOwnMessage: boolean): Promise<void> {
    const isOnShow = chat.isShown && isSameUser(partner, chat.chosen)
    if (!isOwnMessage && !isOnShow) await countUnread(partner)
    await loadContacts()
    if (isOnShow) await loadConversation()
  }

  async function countUnread(userName: string): Promise<void> {
    const known = chat.contacts.find((contact) => isSameUser(contact.userName, userName))
    await handleRequest('setChatContactUnread', { userName, unread: (known?.unread ?? 0) + 1 })
    if (chat.isShown) return
    lastSender = userName
    void playAudio('notification')
  }

  /**
   * On the button that leads here: all that waits to be read, also from before the last start. On a
   * phone there is no other way.
   */
  function showUnread(): void {
    slots.setIconBadge('Chat', chat.isShown ? 0 : chat.contacts.reduce((sum, { unread }) => sum + unread, 0))
    setChatButton({ isShown: !chat.isShown && chat.chosen !== '' })
  }

  async function loadContacts(): Promise<void> {
    followUser()
    setChat({ contacts: await handleRequest('getChatContacts', {}) })
    showUnread()
    const strangers = chat.contacts.filter(({ chatContactUserId }) => !chatContactUserId)
    if (strangers.length && iZOR.LoggedIn()) void nameStrangers(strangers).catch(logError)
  }

  /** A synchronisation brings what other devices have heard. */
  async function refreshContacts(): Promise<void> {
    await loadContacts()
    if (chat.isShown) await loadConversation()
  }

  /** Whoever has written without being a contact is known by the user name alone, until the office says who it is. */
  async function nameStrangers(strangers: ChatContact[]): Promise<void> {
    const colleagues = await askColleagues()
    for (const { userName } of strangers) {
      const colleague = colleagues.find((one) => isSameUser(one.userName, userName))
      const unread = chat.contacts.find((one) => one.userName === userName)?.unread ?? 0
      if (colleague) await handleRequest('addChatContacts', { ...colleague, unread, active: 1 })
    }
    setChat({ contacts: await handleRequest('getChatContacts', {}) })
  }

  async function loadConversation(): Promise<void> {
    const userName = chat.chosen
    const messages = userName ? await handleRequest('getChatLog', { userName }) : []
    if (userName !== chat.chosen) return
    setChat({ messages })
    setChat('contacts', (contact) => contact.userName === userName, { unread: 0 })
  }

  /** A tap on the contact that is chosen leaves none. */
  async function choose(userName: string): Promise<void> {
    setChat({ chosen: userName === chat.chosen ? '' : userName, messages: [] })
    await loadConversation()
  }

  /** At the conversation with `from`, or else at one that waits to be read, the last sender's first. */
  async function show(from = ''): Promise<void> {
    setChat({ isShown: true })
    await loadContacts()
    const unread = chat.contacts.filter((contact) => contact.unread)
    const wanted = from
      ? chat.contacts.find(({ userName }) => isSameUser(userName, from))
      : (unread.find(({ userName }) => isSameUser(userName, lastSender)) ?? unread[0])
    if (wanted) setChat({ chosen: wanted.userName })
    await loadConversation()
  }

  function hide(): void {
    setChat({ isShown: false })
    showUnread()
  }

  function write(text: string): void {
    setChat('drafts', chat.chosen, text)
    keepDrafts(chat)
  }

  /** Only what was sent: what was typed meanwhile stays. */
  function takeOut(userName: string, msg: string): void {
    if (underWay.get(userName) !== msg) return
    underWay.delete(userName)
    setChat('drafts', userName, (draft = '') => draft.trimStart().replace(msg, () => '').trimStart())
    keepDrafts(chat)
  }

  async function send(): Promise<void> {
    const to = chat.chosen
    const msg = (chat.drafts[to] ?? '').trim()
    if (!to || !msg || chat.isSending || !(await isConnected())) return
    // Before it is sent: the receipt may be quicker than the answer.
    const isFirst = receipts.expect(to)
    underWay.set(to, msg)
    setChat({ isSending: true })
    try {
      await publishData('chat', to, { msg })
    } catch (failure) {
      // It has come back: only the answer got lost.
      if (!underWay.has(to)) return
      if (isFirst) receipts.end(to)
      throw failure
    } finally {
      setChat({ isSending: false })
    }
    takeOut(to, msg)
  }

  async function addContact(): Promise<void> {
    if (!(await checkLoginCredentials())) return
    const colleagues = await ask(askColleagues)
    const isListed = (one: ChatContact): boolean =>
      isOwn(one.userName) || chat.contacts.some(({ chatContactUserId }) => chatContactUserId === one.chatContactUserId)
    const options = colleagues.filter((one) => !isListed(one)).map((one) => ({ ...one, Id: one.chatContactUserId }))
    if (!options.length) return tell(Lang.trans('Contacts'), Lang.trans('no_rec_fnd'))
    const choice = await listgeneralOptions({ title: Lang.trans('Contacts'), options })
    if (!Array.isArray(choice) || !choice[0]) return
    await handleRequest('addChatContacts', { ...choice[0], active: 1 })
    await loadContacts()
    if (chat.chosen !== choice[0].userName) await choose(choice[0].userName)
  }

  async function removeContact(): Promise<void> {
    const contact = chat.contacts.find(({ userName }) => userName === chat.chosen)
    if (!contact) return
    const question = fill(Lang.trans('Remove {} from favorites?'), contact.name)
    if (!(await confirm('harmless', Lang.trans('Warning'), question))) return
    await handleRequest('addChatContacts', { ...contact, unread: 0, active: 0 })
    setChat({ chosen: '', messages: [] })
    await loadContacts()
  }

  return {
    chat, show, hide, choose, write, send, addContact, removeContact, refreshContacts, publishData,
  }
}

export type ChatModel = ReturnType<typeof createChat>
