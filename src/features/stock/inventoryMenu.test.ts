import { beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { turningTheClock } from '../../testing/clock'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../../commands'
import type { DocumentToOpen } from '../orders/screens'
import { products } from '../products/state'
import '../../sync/syncMembers'
import { document, useDevice, useOffice } from '../../testing/office'
import { user } from '../../testing/user'
import { createInventoryMenu } from './inventoryMenu'

const showLogin = vi.fn(async () => true)
const opened = vi.fn()
/**
 * Calls the way back before it records the document, so that a test can count both.
 */
const openOver = async (leadBack: () => void, document: DocumentToOpen): Promise<void> => {
  leadBack()
  opened(document)
}
/**
 * Holds the handlers given to the back button: the length tells how often a way back was added,
 * and calling one plays the user who returns.
 */
const back: (() => unknown)[] = []
const shown = { currentCard: undefined as unknown }
const switchCards = vi.fn((card: unknown) => (shown.currentCard = card))

/**
 * Hands back the log store, which the reset fills. An Id that the present role isn't offered makes
 * the press reject, because find yields nothing.
 */
const press = async (Id: number) => {
  const model = createInventoryMenu()
  await model.actions().find((action) => action.Id === Id)!.press()
  return model.inventory
}
/**
 * Rows come as pairs of Id and running quantity, the negative Ids first.
 */
const ledger = async () => (await database.getData('SELECT cInventoryItemId, runningQty FROM cInventoryItem ORDER BY 1')).rows
const inStock = async () => (await database.getData('SELECT inStock FROM cItem')).rows[0][0]

beforeEach(async () => {
  vi.clearAllMocks()
  // Clearing the mocks doesn't touch this plain array; without emptying it, the handlers of
  // earlier tests would be counted too.
  back.length = 0
  await useDevice('2026-01-01T00:00:00+00:00', 2)
  Object.assign(ZORRovo, {
    Login: { showLogin }, Order: { openOver }, Products: { id: 'Products' }, Inventory: { id: 'Inventory' },
    Main: { ui: shown, switchCards, showBackButton: (_: string, action: () => unknown) => back.push(action) },
  })
  showLogin.mockResolvedValue(true)
  // The stock of 3 agrees with the later of the two entries below, the one with Id -1, and not
  // with the higher Id.
  await addRows('cItem', [{ cItemId: 1, inStock: 3 }])
  const entry = { cItemId: 1, cWarehouseId: 1 }
  await addRows('cInventoryItem', [
    { ...entry, cInventoryItemId: 8, cInventoryItemDate: '2026-01-01T00:00:00+00:00', runningQty: 5 },
    { ...entry, cInventoryItemId: -1, cInventoryItemDate: '2026-02-01T00:00:00+00:00', runningQty: 3 },
  ])
})

it.each([
  ['a representative', '2', '', [1, 4, 5, 6, 7, 9]],
  ['an inventory manager', '3', '2', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]],
])('offers %s what they may do', async (_, roles, second, ids) => {
  // Both settings must be stored before actions() runs, since it reads the role and the second
  // warehouse on each call.
  await SaveSetting('UserRoles', roles)
  await SaveSetting('Warehouse2Id', second)
  // The menu sorts by translated name, so the Ids are put in order before they are compared.
  expect(createInventoryMenu().actions().map(({ Id }) => Id).toSorted((a, b) => a - b)).toEqual(ids)
})

const RESET = 7
const old = [[-1, 3], [8, 5]]

it('replaces the ledger by the one that arrives, whatever the device has counted', async () => {
  await SaveSetting('KeepInventory', 'true')
  await SaveSetting('CashOnHand', '12.5')
  const requests = useOffice(async () => {
    // Checked while the office is being asked: the old entries must still be there at that moment.
    expect(await ledger()).toEqual(old)
    return document('InventoryItem', [{ Id: 9, tId: 1, aId: 0, pId: 1, iId: 1, d: '2026-01-05T00:00:00', wId: 1, qty: 7, rqty: 7 }])
  })
  const { log } = await press(RESET)
  expect(requests[0]).toMatchObject({ table: 'InventoryItem', params: expect.stringMatching(/\|-1$/) })
  // The reset itself had set isDBRefresh; the finished run leaves it at false, since no earlier
  // refresh was pending.
  expect([await ledger(), await inStock(), GetSetting('isDBRefresh')]).toEqual([[[9, 7]], 7, 'false'])
  expect(log.map(({ text }) => text).slice(-5)).toEqual([
    ' - Cash_On_Hand: $12.50', ' - Def_Bal: $0.00', ' - Curren_Rei_Pay: $0.00', ' - Car_Fund: $0.00', 'sync_Done'])
})

it('lets what is still to be sent move the new stock', async () => {
  await SaveSetting('KeepInventory', 'true')
  // Requests 1 and 3 are still to be sent; request 2 has its OrderId and counts as accepted.
  await addRows('OrderReq', [[1, 2, 1], [2, 2, 0], [3, 13, 1]].map(([OrderReqId, OrderTypeId, SyncFlag]) =>
    ({ OrderReqId, OrderTypeId, SyncFlag, OrderId: SyncFlag ? null : 70, void: 0 })))
  await addRows('ItemXref', [1, 2, 3].map((id) => ({ ItemXrefId: id, OrderReqId: id, cItemId: 1 })))
  // The running quantity of 1 fits none of the entries, so the expected numbers can only come from
  // a new calculation.
  const entry = { cInventoryItemSourceId: 2, cInventoryItemAdjustTypeId: 10, cInventoryItemDate: '2026-02-02T00:00:00+00:00', runningQty: 1 }
  await addRows('cInventoryItem', [
    { ...entry, cInventoryItemId: -2, pkId: 1, cItemId: 1, cWarehouseId: 1, quantity: -2 },
    { ...entry, cInventoryItemId: -3, pkId: 2, cItemId: 1, cWarehouseId: 1, quantity: -4 },
    { ...entry, cInventoryItemId: -4, pkId: 3, cItemId: 1, cWarehouseId: 2, quantity: 40 },
  ])
  useOffice(() => document('InventoryItem', [{ Id: 9, tId: 1, aId: 0, pId: 1, iId: 1, d: '2026-01-05T00:00:00', wId: 1, qty: 7, rqty: 7 }]))
  await press(RESET)
  // The office's 7 less the 2 of request 1 gives 5 in warehouse 1. Request 3 brings 40 to
  // warehouse 2, which has no other entry. The 4 of request 2 isn't taken off again, and the
  // entries that remain get new Ids from -1 downwards.
  expect([await ledger(), await inStock()]).toEqual([[[-2, 40], [-1, 5], [9, 7]], 5])
})

it('asks first about a document whose answer was lost, and moves the new stock no second time', async () => {
  await SaveSetting('KeepInventory', 'true')
  await addRows('OrderReq', [{ OrderReqId: 1, OrderTypeId: 2, cStatusId: 2, SyncFlag: 200, void: 0, mayHaveArrived: 1 }])
  await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 1, cItemId: 1, qty: 2 }])
  // Ties the device's own entry to the line of that order; were it applied to the new stock again,
  // 5 would be left instead of 7.
  await database.setData('UPDATE cInventoryItem SET pkId = 1, quantity = -2 WHERE cInventoryItemId = -1')
  const asked: string[] = []
  useOffice(({ table }, url) => {
    // Not each request carries its table where the handler looks first; for the others it stands
    // in the address.
    asked.push(table ?? new URL(url).searchParams.get('table'))
    return document('InventoryItem', [{ Id: 9, tId: 1, aId: 0, pId: 1, iId: 1, d: '2026-01-05T00:00:00', wId: 1, qty: 7, rqty: 7 }])
  })
  await press(RESET)
  // The order matters: the ledger is asked for only after the doubtful document has been settled.
  expect([asked, await inStock()]).toEqual([['newOrder', 'InventoryItem'], 7])
})

it('keeps the ledger when nobody logs in, and when the office is out of reach', async () => {
  const requests = useOffice(() => new TypeError('offline'))
  // Refuses the first press only; the second one logs in and gets as far as the office.
  showLogin.mockResolvedValueOnce(false)
  await press(RESET)
  // The unchanged sync date shows that a refused login stops the reset before replaceLedger
  // rewinds it.
  expect([requests.length, await ledger(), GetSetting('lastInventoryItemSync')]).toEqual([0, old, '2026-01-01T00:00:00+00:00'])
  const { log } = await turningTheClock(() => press(RESET))
  expect([requests.length > 1, await ledger(), log.at(-1)]).toEqual([true, old, { text: 'Error', kind: 'error' }])
})

it('leaves a synchronisation that runs alone, and a refresh that broke off to the next one', async () => {
  useOffice(({ table }) => document(table, []))
  iZOR.QueueSync('Notes')
  // Not awaited here, so that the press below meets a run in progress.
  const run = iZOR.StartSync()
  await expect(press(RESET)).rejects.toThrow('sync_running')
  // Until this run has ended, the next press would be refused as well.
  await run
  await SaveSetting('isDBRefresh', true)
  await press(RESET)
  // The office answered with no entries, so the ledger is empty, yet the flag that was set before
  // the reset must survive it.
  expect([await ledger(), GetSetting('isDBRefresh')]).toEqual([[], 'true'])
})

const PURCHASE = 10
const daysAgo = (days: number): string => new Date(Date.now() - days * 86_400_000).toISOString()
const stored = (OrderReqId: number, days: number) =>
  ({ OrderReqId, OrderTypeId: PURCHASE, cStatusId: 0, void: 0, CompanyName: `Vendor ${OrderReqId}`, OrderReqDate: daysAgo(days) })

it('asks whether to go on with a purchase of these days', async () => {
  // Nine days is outside the seven that the menu looks back, so no question comes and a new
  // purchase opens.
  await addRows('OrderReq', [stored(1, 9)])
  // Of two taps one opens the purchase, and the other goes no further.
  await Promise.race([press(1), press(1)])
  // toEqual passes over keys that are undefined, so this also matches a document whose OrderReqId
  // is undefined.
  expect([opened.mock.calls, back.length]).toEqual([[[{ OrderTypeId: PURCHASE }]], 1])
  // Three days is within the period, so from here on the question is asked.
  await addRows('OrderReq', [stored(2, 3)])
  // Yes goes on with request 2, no begins a new purchase, and cancel opens nothing.
  for (const [answer, id] of [['yes', 2], ['no', undefined], ['cancel', 'none']] as const) {
    opened.mockClear()
    user.says = answer
    await press(1)
    // Lets work that the press left behind finish, so that an opening that comes late would still
    // be noticed.
    await new Promise((done) => setTimeout(done))
    expect(opened.mock.calls).toEqual(id === 'none' ? [] : [[{ OrderReqId: id, OrderTypeId: PURCHASE }]])
  }
})

it('shows the stock of a warehouse until the user comes back, who may have tapped twice', async () => {
  await SaveSetting('Warehouse2Id', '2')
  await Promise.all([press(10), press(10)])
  expect([products.openWarehouseId, switchCards.mock.lastCall?.[0], back.length]).toEqual([2, ZORRovo.Products, 1])
  // Set by hand to show that the way back clears the filter.
  products.itemInvFlt = 2
  back[0]()
  expect([products.itemInvFlt, switchCards.mock.lastCall?.[0]]).toEqual([0, ZORRovo.Inventory])
})
