/*
 * Checks which messages are listed on their first and last day, and what reading one does to its
 * row, the list and the badge. Messages are put into the table directly, then fetched by command
 * or through the list model. The results are read from `ZORRovo.MessageStore`, from the last call
 * of `setIconBadge` and from the table itself.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { slots } from '../../database/state'
import { database } from '../../framework/dataAccess'
import { handleRequest } from '../../framework/commands'
import { localDay } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import '../../testing/user'
import { createMessageList, messageFilter } from './messageList'

const setIconBadge = vi.spyOn(slots, 'setIconBadge')
const badge = (): unknown => setIconBadge.mock.lastCall
const listed = (): number[] => ZORRovo.MessageStore!.records.map(({ cMessageId }) => cMessageId)

beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
})

const message = (cMessageId: number, startDate: string | null, endDate: string | null, cMessageStatusId = 2) =>
  ({ cMessageId, startDate, endDate, cMessageStatusId, active: 1, SyncFlag: 0 })

// The word `today` is replaced when a case runs. A message that starts at 23:59 today is expected
// at any hour, so only the day of a start or end may count.
it.each([
  ['all of its last day', '2020-01-01', 'today', [1]],
  ['on its last day, which has a time', '2020-01-01', 'todayT00:00:00', [1]],
  ['from its first day on', 'today', '2999-01-01', [1]],
  ['from its first day on, whatever its time', 'todayT23:59:00', '2999-01-01', [1]],
  ['never without an end', '2020-01-01', null, []],
])('a message counts %s', async (_, start, end, expected) => {
  const today = localDay()
  await addRows('cMessage', [message(1, start.replace('today', today), end && end.replace('today', today))])
  await handleRequest('getMessages', { isUnread: false })
  expect(listed()).toEqual(expected)
})

it('is marked once, when it is read, for the office and on the menu', async () => {
  // Message 3 is already read: three are listed, but the badge says 2.
  await addRows('cMessage', [1, 2, 3].map((id) => message(id, `2020-01-0${id}`, '2999-01-01', id === 3 ? 3 : 2)))
  const model = createMessageList()
  await model.show()
  expect([listed(), badge()]).toEqual([[3, 2, 1], ['Messages', 2]])
  await model.chooseFilter(messageFilter.unread)
  expect(listed()).toEqual([2, 1])

  // The unread filter is still on, so the first record is message 2.
  const [second] = ZORRovo.MessageStore!.records
  await model.markRead(second)
  expect(badge()).toEqual(['Messages', 1])
  const marks = async () => (await database.getData('SELECT cMessageStatusId, SyncFlag, dateTimeRead FROM cMessage WHERE cMessageId = 2')).rows
  expect(await marks()).toEqual([[3, 1, expect.stringMatching(/^\d{4}-\d\d-\d\dT.+[+-]\d\d:\d\d$/)]])

  // Clears the flag as if the mark had been sent. If `markRead` wrote a read message again, the
  // flag would be back at 1 below.
  await database.setData('UPDATE cMessage SET SyncFlag = 0')
  await model.show()
  expect(listed()).toEqual([1])
  await model.chooseFilter(messageFilter.all)
  await model.markRead(ZORRovo.MessageStore!.records.find(({ cMessageId }) => cMessageId === 2)!)
  expect((await marks())[0][1], 'what was read is not sent again').toBe(0)
})
