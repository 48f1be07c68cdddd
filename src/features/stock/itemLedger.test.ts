/*
 * Checks how the ledger of one product is filled, first from the device's entries and then from
 * the office's answer. Each test opens product 1 in warehouse 2 and works on that model. The faked
 * user's pick stands for the period, and the login refuses unless a test allows it once.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { SaveSetting } from '../../database/settings'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../../sync/syncMembers'
import { document, useDevice, useOffice } from '../../testing/office'
import { user } from '../../testing/user'
import { createItemLedger } from './itemLedger'
import './stockData'

const showLogin = vi.fn(async () => false)
const listed = [{ cItemId: 1, code: 'A1' }, { cItemId: 2, code: 'B2' }]

beforeEach(async () => {
  await useDevice('2026-01-01T00:00:00+00:00')
  await SaveSetting('ShowInventory', 'true')
  // With 12 to a case, the half case below has to show as 6 units; the second product has single
  // packs.
  await addRows('cItem', [{ cItemId: 1, packSize: 12 }, { cItemId: 2, packSize: 1 }])
  await addRows('cInventoryItem', [1, 2].map((cItemId) => ({
    cInventoryItemId: cItemId, cItemId, cWarehouseId: 2, cInventoryItemSourceId: 2, cInventoryItemAdjustTypeId: 10,
    quantity: -0.5, runningQty: cItemId, cInventoryItemDate: '2026-01-02T00:00:00+00:00',
  })))
  Object.assign(ZORRovo, { Login: { showLogin } })
  // This replaces a member of the shared object, and a test below replaces it again, so it has to
  // be set before each test.
  iZOR.LoggedIn = () => true
})

async function openLedger() {
  const model = createItemLedger()
  await model.updateProductInventoryDetail(listed[0], listed, 2)
  return model
}

it('shows the next product in the same warehouse', async () => {
  const { ledger, updateProductInventoryDetail } = await openLedger()
  expect(ledger.movements).toMatchObject([{ name: 'Invoice', code: '2026-01-02', misc: '-[6U]', misc2: '1' }])
  // Only the product is given; the list and warehouse 2 carry over from the first call.
  await updateProductInventoryDetail(listed[1])
  expect([ledger.cWarehouseId, ledger.movements]).toMatchObject([2, [{ Id: 2 }]])
})

it('asks the office for some weeks, for a user who is logged in', async () => {
  const movement = { Id: 77, tId: 1, sId: 0, refN: '', d: '2026-01-02T00:00:00', qty: 1, rqty: 1, pk: 12 }
  const requests = useOffice(() => document('InventoryItemGetLast', [movement]))
  const { ledger, searchOffice } = await openLedger()
  // Zero is the Id of the Cancel entry, so the search ends before the login is checked.
  user.picks = 0
  await searchOffice()
  iZOR.LoggedIn = () => false
  user.picks = 14
  await searchOffice()
  // Neither the cancelled search nor the refused login may send a request or clear what the device
  // had shown.
  expect([requests.length, ledger.movements]).toMatchObject([0, [{ Id: 1 }]])
  showLogin.mockResolvedValueOnce(true)
  user.picks = 84
  await searchOffice()
  // Product 1, warehouse 2 and 84 days, which are twelve weeks.
  expect([requests.map(({ params }) => params), ledger.movements]).toMatchObject([['1|2|84'], [{ Id: 77, name: 'Initial' }]])
})

it('tells an office out of reach from a product without movements', async () => {
  useOffice(() => new TypeError('offline'))
  const { ledger, searchOffice } = await openLedger()
  user.picks = 14
  await expect(searchOffice()).rejects.toThrow()
  // The list is empty and read in both cases; only the rejection tells the failure apart.
  expect([ledger.movements, ledger.isRead]).toEqual([[], true])
})
