/*
 * Runs the chat model against a test database, with the channel mocked and the office played by
 * the tests. Messages come in through `hear`, which the model hands to `openChannel`, and go out
 * through `publish`, which only records them: an own message comes back only where a test calls
 * `arrives` from 'demo'. A model therefore has to exist before the first `arrives`, and after a
 * second `createChat` the messages reach the newer one alone. Results are read from the model's
 * store, the tables, the badge and the requests to the office.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import '../../commands'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { slots } from '../../database/state'
import { openChannel } from '../../device/channel'
import { database } from '../../framework/dataAccess'
import { handleRequest } from '../../framework/commands'
import { DatabaseFailure } from '../../framework/engine'
import { ZORRovo } from '../../framework/zorRovo'
import { chatButton } from '../../shell/chatButton'
import { joinChat } from '../../shell/showChat'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import { document, useDevice, useOffice } from '../../testing/office'
import '../../testing/user'
import { user } from '../../testing/user'
import '../../sync/syncMembers'
import { LoggedIn } from '../../sync/login/login'
import { StartSync } from '../../sync/syncQueue'
import { countUnsent } from '../../sync/unsent'
import { queueUploads } from '../../sync/uploads'
import { createChat } from './chatModel'
import type { ScreenSharing } from './screens'

vi.mock('../../device/channel')

const publish = vi.fn<(message: object) => Promise<void>>()
let hear: (message: unknown, time: string) => Promise<void>
const setIconBadge = vi.spyOn(slots, 'setIconBadge')
/** The service's time of a message, a second after the last. */
let time = 17_000_000_000_000_000n
/**
 * `time` isn't reset between tests, so later messages are newer throughout the file. It is a
 * bigint because numbers of this size are beyond what a Number holds exactly.
 */
const arrives = (from: string, to: string, msg: string, type = 'chat'): Promise<void> =>
  hear({ type, from, to, data: type === 'chat' ? { msg } : 1 }, String((time += 10_000_000n)))
/**
 * Rows made on the device get negative keys that count down, so descending keys give the order of
 * arrival.
 */
const log = async () => (await database.getData(`SELECT userName, [from], message FROM cChatLog
  JOIN cChatContact USING (cChatContactId) ORDER BY cChatLogId DESC`)).rows
const notices = (requests: Record<string, string>[]) => requests.filter(({ table }) => table === 'sendNotification').map(({ to }) => to)

beforeEach(async () => {
  // Some tests leave fake timers behind. The real ones must be back before anything here is
  // awaited.
  vi.useRealTimers()
  await useDevice('2024-04-01T00:00:00+02:00')
  // Without `PNpubKey` the model wouldn't call `openChannel` at all, and `hear` would still belong
  // to the model of an earlier test.
  for (const [name, value] of Object.entries({ username: 'demo', userId: '1', cAccountId: '77', PNpubKey: 'p', PNsubKey: 's', PNorigin: 'o' })) {
    await SaveSetting(name, value)
  }
  publish.mockReset().mockResolvedValue()
  // Joining another channel calls this again, so `hear` follows the latest one. `opened` isn't
  // called: the time of the last message is stored only by messages that arrive.
  vi.mocked(openChannel).mockImplementation((options) => {
    hear = options.hear
    return { publish, now: async () => String(time), close: () => {} }
  })
  // Anna has user id 2 and row 102, Ben 3 and 103.
  await addRows('cChatContact', [['anna', 2], ['ben', 3]].map(([name, id]) => (
    { cChatContactId: Number(id) + 100, chatContactUserId: id, name, userName: name, pubchannel: '', unread: 0, active: 1, syncFlag: 0 })))
})

it('files each message under its partner, whoever is chosen, and confirms it', async () => {
  const model = createChat()
  await model.show('ben')
  await arrives('demo', 'anna', 'to Anna')
  await arrives('anna', 'Demo', 'from Anna')
  await arrives('ben', 'demo', 'from Ben')
  await arrives('ben', 'anna', 'not for this user')
  // Data of null is read as an empty object. It has no text, so nothing is stored, and the time
  // '1' doesn't replace the newer one.
  await hear({ type: 'chat', from: 'ben', to: 'demo', data: null }, '1')
  expect(await log()).toEqual([['anna', 'demo', 'to Anna'], ['anna', 'anna', 'from Anna'], ['ben', 'ben', 'from Ben']])
  expect(model.chat.messages.map(({ ext, msg }) => [ext, msg])).toEqual([['right', 'from Ben']])
  // Two messages are filed under Anna, but the user's own doesn't count as unread. Ben's
  // conversation is on show, so his stays at 0.
  expect(model.chat.contacts.map(({ name, unread }) => [name, unread])).toEqual([['anna', 1], ['ben', 0]])
  // The first call left out here is the receipt for the user's own message, addressed to 'demo'.
  // Neither the message between others nor the one without text is confirmed.
  expect(publish.mock.calls.slice(1)).toEqual(['anna', 'ben'].map((to) => [{ type: 'delivered', to, from: 'demo', data: 1 }]))
})

it('a closed panel counts what comes, opens at the last sender, and the next start goes on there', async () => {
  const model = createChat()
  await arrives('anna', 'demo', 'one')
  await arrives('anna', 'demo', 'two')
  expect(setIconBadge.mock.lastCall).toEqual(['Chat', 2])
  expect(model.chat.contacts[0].unread).toBe(2)
  await model.show()
  expect([setIconBadge.mock.lastCall, model.chat.chosen, model.chat.contacts[0].unread]).toEqual([['Chat', 0], 'anna', 0])
  expect(model.chat.messages.map(({ msg }) => msg)).toEqual(['one', 'two'])
  expect(GetSetting('lastChatMessage')).toBe(String(time))
})

it('what several have written waits to be read one after the other, also through a restart', async () => {
  const model = createChat()
  await arrives('ben', 'demo', 'one')
  await arrives('anna', 'demo', 'two')
  await arrives('ben', 'demo', 'three')
  // Ben has two unread messages and Anna one. Ben wrote last, so he comes first, and reading his
  // leaves 1 on the badge.
  await model.show()
  expect(model.chat.chosen).toBe('ben')
  model.hide()
  expect(setIconBadge.mock.lastCall).toEqual(['Chat', 1])
  // A phone has no list of contacts, and no other way back.
  expect(chatButton.isShown).toBe(true)

  // The counts are in the table and outlast the model, but the last sender doesn't: `show` falls
  // back to the first contact with unread messages, Anna.
  const next = createChat()
  await next.refreshContacts()
  expect(setIconBadge.mock.lastCall).toEqual(['Chat', 1])
  await next.show()
  next.hide()
  expect([next.chat.messages.map(({ msg }) => msg), setIconBadge.mock.lastCall]).toEqual([['two'], ['Chat', 0]])
})

it('what was being written is there again after the page was closed, for the same user', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const model = createChat()
  await model.show('anna')
  model.write('The truck is')
  await vi.advanceTimersByTimeAsync(500)
  const next = createChat()
  expect(next.chat).toMatchObject({ chosen: 'anna', drafts: { anna: 'The truck is' } })
  // The page was closed right after SEND.
  await arrives('demo', 'anna', 'The truck is')
  // This model never sent the text. It takes each kept draft for one that may be under way, so the
  // message coming back matches it and empties the field.
  expect(next.chat.drafts.anna).toBe('')
  // Drafts belong to the user who typed them: under another name nothing is restored.
  await SaveSetting('username', 'manager')
  expect(createChat().chat).toMatchObject({ chosen: '', drafts: {} })
})

it('a chat with a user called "constructor" begins empty', async () => {
  await database.setData("UPDATE cChatContact SET userName = 'constructor' WHERE userName = 'anna'")
  const model = createChat()
  await model.show('constructor')
  // An ordinary object would return its inherited `constructor` function here, and `send` would
  // fail when trimming it.
  expect(model.chat.drafts.constructor).toBeUndefined()
  model.write('Hello')
  expect(model.chat.drafts.constructor).toBe('Hello')
})

it('what two devices of a user have sent to the office at once is shown once', async () => {
  const said = { cChatContactId: 102, '[from]': 'anna', message: 'Hello', chatDate: '2024-05-02T09:00:00+02:00', syncFlag: 0 }
  // Keys from the office are positive and count as the same in the grouping, so rows 1 and 2,
  // equal in sender, text and time, become one. Row 3 is a second later and stays: two messages.
  await addRows('cChatLog', [{ cChatLogId: 1, ...said }, { cChatLogId: 2, ...said }, { cChatLogId: 3, ...said, chatDate: '2024-05-02T09:00:01+02:00' }])
  const model = createChat()
  await model.show('anna')
  expect(model.chat.messages).toHaveLength(2)
})

it('whoever writes becomes a contact, and goes up once the office has said who it is', async () => {
  const requests = useOffice(() => document('', [{ Id: 9, name: 'Carla Meier', code: 'carla', miscId: 'c9' }]))
  const before = await countUnsent()
  const model = createChat()
  LoggedIn(false)
  await arrives('carla', 'demo', 'Hello')
  // The message is stored at once, but while nobody is logged in the office isn't asked who Carla
  // is, and nothing more counts as unsent.
  expect([await log(), await countUnsent(), requests]).toEqual([[['carla', 'carla', 'Hello']], before, []])

  vi.spyOn(iZOR, 'LoggedIn').mockReturnValueOnce(true)
  await model.refreshContacts()
  // `loadContacts` doesn't wait for the names from the office, so the test has to.
  await vi.waitFor(() => expect(model.chat.contacts.map(({ name, unread }) => [name, unread])).toContainEqual(['Carla Meier', 1]))
  expect(await countUnsent()).toBe(before + 2)
  // The key is still negative: the colleague took over the row made for the unknown writer, and
  // the message stayed with it.
  expect((await database.getData('SELECT chatContactUserId, pubchannel FROM cChatContact WHERE cChatContactId < 0')).rows).toEqual([[9, '77-c9']])

  user.picks = 'no such name'
  await model.choose('carla')
  await model.removeContact()
  expect([model.chat.contacts.length, await countUnsent()]).toEqual([2, before])
})

it('of two writers whom the office hasn\'t named yet, removing one leaves the other', async () => {
  const model = createChat()
  // Both writers are stored with user id 0. A row can't be found by that id, so the user name has
  // to tell them apart.
  await arrives('carla', 'demo', 'from Carla')
  await arrives('dora', 'demo', 'from Dora')
  await model.choose('carla')
  await model.removeContact()
  expect(model.chat.contacts.map(({ userName }) => userName)).toEqual(['anna', 'ben', 'dora'])
  await model.choose('dora')
  expect(model.chat.messages.map(({ msg }) => msg)).toEqual(['from Dora'])
})

it('a new colleague has no part in the messages of one who was removed before ever going up', async () => {
  await database.setData('DELETE FROM cChatContact')
  const colleague = (chatContactUserId: number, userName: string, active: 0 | 1 = 1) =>
    ({ chatContactUserId, name: userName, userName, pubchannel: '', unread: 0, active })
  await handleRequest('addChatContacts', colleague(2, 'anna'))
  createChat()
  await arrives('anna', 'demo', 'for demo alone')
  // Removing only sets `active` to 0. The row stays, and with it the key under which Anna's
  // message is filed.
  await handleRequest('addChatContacts', colleague(2, 'anna', 0))
  await handleRequest('addChatContacts', colleague(3, 'ben'))
  const synchronise = async (): Promise<string[]> => {
    // For an uploaded row the office returns its own key, 80, for the device's key -2.
    const requests = useOffice(({ table }) => (table === 'cChat' ? document('cChatContact', []) : document('', [{ Id: -2, iId: 80 }])))
    await queueUploads()
    await StartSync()
    return requests.filter(({ table }) => table !== 'cChat').map(({ table, data }) => `${table} ${data}`)
  }
  // Ben has got -2, not the key of the removed row. Neither that row nor its message goes up.
  expect(await synchronise()).toEqual(['syncChatContact -2|3||0|1'])
  await handleRequest('addChatContacts', colleague(4, 'carla'))
  expect(await handleRequest('getChatLog', { userName: 'carla' })).toEqual([])
  expect((await synchronise()).filter((request) => request.startsWith('newChatLog'))).toEqual([])
})

it('offers those colleagues who can be written to and are no contacts yet', async () => {
  useOffice(() => document('', [
    { Id: 1, name: 'Myself', code: 'Demo' }, { Id: 2, name: 'Anna', code: 'anna' }, { Id: 7, name: 'No user' }, { Id: 8, name: '', code: 'dora' },
  ]))
  vi.spyOn(iZOR, 'LoggedIn').mockReturnValueOnce(true)
  user.picks = 8
  const model = createChat()
  // Contacts must be loaded first: `addContact` leaves out those in the store, and with an empty
  // list Anna would be offered again.
  await model.refreshContacts()
  await model.addContact()
  // 'Demo' is the user, Anna is a contact already, and the third has no user name to write to.
  // Dora has no name, so her user name is offered.
  expect([user.offered, model.chat.chosen]).toEqual([[['dora']], 'dora'])
})

it('a device that changes to another company leaves the channel of the first', async () => {
  const model = createChat()
  // The model still listens on ZOR77 while the settings say 78, so `hear` drops what comes until a
  // refresh has joined ZOR78.
  await SaveSetting('cAccountId', '78')
  await arrives('anna', 'demo', 'for somebody else')
  expect(await log()).toEqual([])
  await model.refreshContacts()
  expect(vi.mocked(openChannel).mock.lastCall![0].name).toBe('ZOR78')
  await arrives('anna', 'demo', 'Hello')
  expect(await log()).toHaveLength(1)
})

it('nobody goes on seeing the screen when the next user works for a company without a channel', async () => {
  const endSupportConnection = vi.fn<() => void>()
  ZORRovo.SendScreenConfig = { endSupportConnection } as Partial<ScreenSharing> as ScreenSharing
  ZORRovo.chat = { ...createChat(), isFocused: () => false }
  await joinChat()
  expect(endSupportConnection).not.toHaveBeenCalled()
  for (const [name, value] of Object.entries({ cAccountId: '78', PNpubKey: '', PNsubKey: '', PNorigin: '' })) await SaveSetting(name, value)
  // Forgets the call made by `createChat` above, so that the check below sees only what the second
  // `joinChat` does.
  vi.mocked(openChannel).mockClear()
  await joinChat()
  expect(endSupportConnection).toHaveBeenCalledOnce()
  expect(openChannel).not.toHaveBeenCalled()
  // `ZORRovo` is shared, so later tests would still find this chat.
  ZORRovo.chat = ZORRovo.SendScreenConfig = undefined
})

it('only what was sent leaves the field; what fails stays', async () => {
  useOffice(() => '')
  const model = createChat()
  await model.show('anna')
  model.write('First')
  // The user types on while 'First' is being sent. Only that text is cut from the front of the
  // draft, which leaves 'and more'.
  publish.mockImplementationOnce(async () => model.write('First and more'))
  await model.send()
  expect(model.chat.drafts.anna).toBe('and more')
  publish.mockRejectedValueOnce(new Error('no network'))
  await expect(model.send()).rejects.toThrow('no network')
  expect(model.chat.drafts.anna).toBe('and more')

  // It has arrived all the same: sent again, it would be said twice.
  await arrives('demo', 'anna', 'and more')
  expect(model.chat.drafts.anna).toBe('')
  model.write('Later')
  // The message comes back before the failure does. It is then no longer under way, so `send` ends
  // quietly instead of reporting an error.
  publish.mockImplementationOnce(async () => { await arrives('demo', 'anna', 'Later'); throw new Error('no answer') })
  await model.send()
  expect(model.chat.drafts.anna).toBe('')
})

it('who does not confirm within ten seconds gets one notice, until they confirm again', async () => {
  const requests = useOffice(() => '')
  const model = createChat()
  await model.show('anna')
  vi.useFakeTimers()
  const send = async (): Promise<void> => { model.write('Hello'); await model.send() }
  const wait = () => vi.advanceTimersByTimeAsync(10_000)

  // The receipt is quicker than the answer.
  publish.mockImplementationOnce(() => arrives('anna', 'demo', '', 'delivered'))
  await send()
  await wait()
  expect(notices(requests)).toEqual([])
  // A message that failed to go out can't be confirmed, so `send` withdraws the wait that it
  // began.
  publish.mockRejectedValueOnce(new Error('no network'))
  await send().catch(() => {})
  await wait()
  expect(notices(requests)).toEqual([])
  // The first of these two goes unconfirmed and causes the notice; the second adds none while Anna
  // stays silent.
  await send()
  await wait()
  await send()
  await wait()
  expect(notices(requests)).toEqual(['anna'])
  // Her receipt ends the silence, so the next unconfirmed message causes a second notice.
  await arrives('anna', 'demo', '', 'delivered')
  await send()
  await wait()
  expect(notices(requests)).toEqual(['anna', 'anna'])
})

it('a message is stored and counted as heard together, or not at all', async () => {
  createChat()
  const heard = GetSetting('lastChatMessage')
  // The time and the message are written by one script, so a failing insert must undo the time as
  // well. The time in memory is set only after the script has succeeded.
  await database.setData("CREATE TRIGGER full BEFORE INSERT ON cChatLog BEGIN SELECT RAISE(ABORT, 'no room'); END")
  // As such the channel knows what has to come again.
  await expect(arrives('anna', 'demo', 'Hello')).rejects.toBeInstanceOf(DatabaseFailure)
  await database.setData('DROP TRIGGER full')
  expect([GetSetting('lastChatMessage'), await log()]).toEqual([heard, []])

  // Whatever fails once it is stored, the channel mustn't bring it again.
  setIconBadge.mockImplementationOnce(() => { throw new Error('no badge') })
  await arrives('anna', 'demo', 'Hello')
  expect(await log()).toHaveLength(1)
  const kept = await database.getData("SELECT parameter FROM cConfig WHERE name = 'lastChatMessage'")
  // Both the remembered setting and the stored row must have moved on, or the message would come
  // again after a restart.
  expect([GetSetting('lastChatMessage'), kept.rows]).toEqual([String(time), [[String(time)]]])
})
