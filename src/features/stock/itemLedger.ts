/*
 * Shows how one product's stock in one warehouse came about, in a store that the device's entries
 * fill first and the office's can replace. updateProductInventoryDetail has to run before
 * searchOffice, which takes product and warehouse from the store. In both, isRead separates a list
 * still being fetched from one that is really empty.
 */
import { createStore } from 'solid-js/store'
import { handleRequest } from '../../framework/commands'
import { device, isBOJ, isQEL } from '../../framework/environment'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { checkLoginCredentials } from '../../shell/loginGate'
import { waitingFor } from '../../sync/procedures'
import { getItemInventoryHistoryData, PATIENCE, type StockMovement } from '../../sync/stockHistory'
import { createRequests, popUpOptionsShow } from '../../ui'
import type { ListedItem } from './screens'

const WEEKS = [2, 3, 4, 6, 8, 10, 12]

export const searchText = (): string => fill(Lang.trans('Search {} Central'), isQEL || isBOJ ? 'QEL' : 'ZOR')

/** How many days back to ask the office for; nothing when the user would rather not. */
async function askPeriod(): Promise<number | undefined> {
  // Two weeks become 14 days and twelve become 84. Cancel has Id 0, which ends up as undefined,
  // just like closing the list without a choice.
  const periods = WEEKS.map((weeks) => ({ Id: weeks * 7, name: fill(Lang.trans('Last {} Weeks'), weeks) }))
  return (await popUpOptionsShow([...periods, { Id: 0, name: Lang.trans('Cancel') }]))?.Id || undefined
}

/** How a product came to its stock in one warehouse: as the device knows it, or the office. */
export function createItemLedger() {
  const [ledger, setLedger] = createStore({
    product: undefined as ListedItem | undefined, among: [] as readonly ListedItem[], cWarehouseId: 0,
    movements: [] as StockMovement[], isRead: false,
  })
  const { ask } = createRequests()

  // Whoever moves to the next product passes only that; the list and the warehouse stay as they
  // were.
  async function updateProductInventoryDetail(
    product: ListedItem,
    among = ledger.among,
    cWarehouseId = ledger.cWarehouseId,
  ): Promise<void> {
    const { cItemId, code } = product
    // Emptied before the question is put, so that the previous product's movements never stand
    // under the new title.
    setLedger({ product, among, cWarehouseId, movements: [], isRead: false })
    ZORRovo.Main?.ui.navigationBar.setTitle(device.isPhone ? `#${code}` : `${Lang.label('Code')} ${code}`)
    setLedger({
      movements: await ask(() => handleRequest('getItemInventoryHistory', { cItemId, cWarehouseId })), isRead: true,
    })
  }

  async function searchOffice(): Promise<void> {
    const days = await askPeriod()
    // The period comes first, so a user who cancels isn't bothered with a login.
    if (!days || !(await checkLoginCredentials())) return
    // Read after the dialogs and before the request, so the whole question is about one product.
    const { product, cWarehouseId } = ledger
    const { cItemId } = product!
    // What the device knows must not pass for the office's answer.
    setLedger({ movements: [], isRead: false })
    try {
      const asked = { message: Lang.trans('Connecting'), ...waitingFor(PATIENCE) }
      setLedger({ movements: await ask(() => getItemInventoryHistoryData(cItemId, cWarehouseId, days), asked) })
    } finally {
      // Also reached when the office fails: the waiting ends, and the error still goes to the
      // caller.
      setLedger({ isRead: true })
    }
  }

  return { ledger, updateProductInventoryDetail, searchOffice }
}

export type ItemLedger = ReturnType<typeof createItemLedger>
