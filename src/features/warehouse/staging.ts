/*
 * Asks at which staging location each picked order waits and stores the answers. `open` reads the
 * locations, `choose` hands a changed list to `know`, and `save` sends what isn't stored yet and
 * ends with `done`. The orders belong to the caller and are read through `orders()` anew each
 * time, so `know` has to have them changed before the next step reads them.
 */
import { createStore } from 'solid-js/store'
import { Lang } from '../../lang/lang'
import { fill } from '../../framework/values'
import { tell } from '../../ui'
import { createQuestions, read, sendEach, write } from './office'

export interface StagedOrder {
  id: number
  cAccountId: number
  accountName: string
  /** 0 until the user has said where it stands. */
  cWarehouseLocationId: number
  /** Read also while the office doesn't say which there are. */
  locationName?: string
  isStored?: boolean
}

interface StagingLocation {
  cWarehouseLocationId: number
  name: string
  code: string
}

const [STAGING, ACTIVE] = [2, 1]

interface Ways {
  orders: () => StagedOrder[]
  know: (orders: StagedOrder[]) => Promise<unknown>
  done: () => Promise<unknown>
}

/** Picked orders wait at a staging location for their truck: the user says at which. */
export function createStaging({ orders, know, done }: Ways) {
  const ask = createQuestions()
  const [staging, setStaging] = createStore({
    isOpen: false,
    /** Unknown until the office has answered. */
    locations: undefined as StagingLocation[] | undefined,
    /** Something wasn't stored: the user may try again, or give up. */
    hasFailed: false,
  })

  async function readLocations(): Promise<void> {
    // Set before the request and taken back only after the answer: if `ask` throws, the failure
    // stays visible without a catch.
    setStaging({ hasFailed: true })
    const rows = await ask(() => read('getWarehouseStagingLocations', [STAGING, ACTIVE]))
    const locations = rows.map((row) => ({
      cWarehouseLocationId: Number(row.cWarehouseLocationId), name: String(row.name), code: String(row.code),
    }))
    setStaging({ locations, hasFailed: false })
  }

  async function open(): Promise<void> {
    setStaging({ isOpen: true, locations: undefined })
    await readLocations()
  }

  function choose(id: number, cWarehouseLocationId: number): Promise<unknown> {
    const locationName = staging.locations?.find((one) => one.cWarehouseLocationId === cWarehouseLocationId)?.name
    // A new place makes the order unstored again, so the next save sends it even if an earlier
    // place had arrived.
    return know(orders().map((order) =>
      (order.id === id ? { ...order, cWarehouseLocationId, locationName, isStored: false } : order)))
  }

  async function finish(): Promise<void> {
    setStaging({ isOpen: false })
    await done()
  }

  async function save(): Promise<void> {
    // Counted before the locations are read. With 0 pending, a save after a failed read goes
    // straight on to sending; with 1 or more it stops there, so the user can choose first.
    const pending = orders().filter(({ cWarehouseLocationId }) => !cWarehouseLocationId).length
    if (!staging.locations) {
      await readLocations()
      // Whoever has chosen before the page closed has no more to say.
      if (pending || !staging.locations) return
    }
    // Without a single location there is nothing to choose, so the orders are done without a
    // place.
    if (!staging.locations.length) return finish()
    if (pending === 1) {
      return tell(Lang.trans('Warning'), Lang.trans('There is a pending order without staging location.'))
    }
    if (pending) return tell(Lang.trans('Warning'), Lang.trans('There are pending orders without staging location.'))
    const waiting = orders().filter(({ isStored }) => !isStored)
    const failed = await ask(() => sendEach(waiting, ({ id, cWarehouseLocationId }) =>
      write('spAddWarehouseLocationOrderXref', [cWarehouseLocationId, id])), { timeout: 120_000 })
    // `includes` compares objects, not ids, so `orders()` has to give the same objects as when
    // `waiting` was filtered. Orders stored earlier aren't in `failed` and stay stored.
    await know(orders().map((order) => ({ ...order, isStored: !failed.includes(order) })))
    if (!failed.length) return finish()
    setStaging({ hasFailed: true })
    await tell(Lang.trans('Warning'), fill(Lang.trans('not_stored'), failed.map(({ id }) => id).join(', ')))
  }

  return { staging, orders, open, choose, save, giveUp: finish }
}

export type Staging = ReturnType<typeof createStaging>
