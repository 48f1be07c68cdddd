/*
 * Tests which tools are offered on which device, and that the deleting ones wait for the user's
 * consent. Each test starts from a fresh device and runs the tools through the same list that the
 * screen shows.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { GetSetting, SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { setDevice } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import '../../sync/syncMembers'
import { useDevice } from '../../testing/office'
import { user } from '../../testing/user'
import { offeredTools } from './toolsModel'

beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
})
// The kind of device outlives a test, so it is put back for the next one.
afterEach(() => setDevice('desktop'))

/**
 * Builds the list anew at each call, so it follows a change of device within a test.
 */
const tool = (id: string) => offeredTools().find((each) => each.id === id)

it('offers what the edition and the device can use', async () => {
  expect([tool('checkFiles'), tool('recover'), tool('history')]).toEqual([undefined, undefined, undefined])
  setDevice('ios-phone')
  await useDevice('2024-04-01T00:00:00+02:00', 2)
  expect([tool('checkFiles'), tool('recover'), tool('history')].every(Boolean)).toBe(true)
  expect([tool('quit'), tool('review')]).toEqual([undefined, undefined])
  setDevice('android-phone')
  expect([tool('quit'), tool('restart')].every(Boolean)).toBe(true)
})

// Each pair holds the user's answer and the number of orders left afterwards.
it.each([[false, 1], [true, 0]])('deletes the database only when the user agrees (%s), and says what would be lost', async (agrees, left) => {
  user.says = agrees ? 'yes' : 'no'
  await addRows('OrderReq', [{ OrderReqId: 1001, SyncFlag: 1 }])
  await SaveSetting('cAccountId', '5001')
  await tool('deleteDatabase')!.run()
  expect(user.read[0]).toContain('gen_msg_82')
  expect((await database.getData('SELECT count(*) FROM OrderReq')).rows).toEqual([[left]])
  // The setting has to survive in both cases, also when the orders are gone.
  expect(GetSetting('cAccountId')).toBe('5001')
})

it('deletes old data only when the user agrees', async () => {
  // The order is old and has nothing left to send, so that age alone decides.
  await addRows('OrderReq', [{ OrderReqId: 1001, OrderId: 9, OrderReqDate: '2001-01-01', SyncFlag: 0 }])
  const count = async () => (await database.getData('SELECT count(*) FROM OrderReq')).rows[0][0]
  user.says = 'no'
  await tool('deleteOld')!.run()
  // The one text read is the question itself, and refusing it leaves the order in place.
  expect([await count(), user.read.length]).toEqual([1, 1])
  user.says = 'yes'
  await tool('deleteOld')!.run()
  expect(await count()).toBe(0)
})
