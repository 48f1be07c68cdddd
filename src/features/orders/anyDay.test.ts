/*
 * Lives through random days on a device and at its office, and checks that both end with the same
 * documents and stock. A seed picks the device and 25 steps from `actions`; then the open work is
 * saved, credits are approved and a last `download` runs `compare`. Steps share the open `order`
 * and `lines`, so each goes on with what the earlier ones left. The choices come from the seed, so
 * a failed day can be lived again, and its error lists the steps taken.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import '../../commands'
import { FIRST_VENDOR } from '../../../backoffice/company/rows'
import { awaitsApproval } from '../../database/approval'
import { PAYMENTS } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { Product } from '../../database/models'
import { currentStock, keepsLedger } from '../../database/stockLedger'
import { database } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { queueRecords } from '../../sync/queueRecords'
import { resetDB } from '../../sync/syncSetup'
import { countPending, queueUploads } from '../../sync/uploads'
import { anyDays, luckOf, product, rows } from '../../testing/company'
import { useSampleOffice } from '../../testing/sampleOffice'
import '../../testing/user'
import { Refusal } from '../../ui'
import { documentType, documentTypes, movesGoods } from '../documents/documentTypes'
import { isCreditLine } from '../documents/lineMeaning'
import { stockMovement } from '../documents/stockMovement'
import { searchTypeOptions } from '../documentSearch/searchModel'
import { replaceLedger } from '../stock/ledgerReset'
import { emptyOrder, isFor, isUnsaved, order, setOrder, typeIs } from './document/document'
import { choicesFor } from './document/documentChoices'
import { loadLines, openDocument } from './saving/opening'
import { approveDocument, deleteDocument, saveDocument } from './saving/saving'
import { keepUnsaved, reopenUnsaved } from './saving/unsavedDocument'
import { addLine, joinLine, lineToJoin, type Entry } from './lines/itemEntry'
import { changeLine, removeLine, setQuantity } from './lines/lineChanges'
import { lines } from './document/lines'
import { chooseNamed } from './miscModel'

/**
 * `stored` asks the office's database, `rows` the device's; `compare` sets one against the other.
 */
const { run, fail, stored, startDevice } = useSampleOffice()
const CUSTOMER = 100377
const areas = ['RefTables', 'Customers', 'Products', 'InventoryItem']

/** Movements of the same second have no order between device and office. */
const laterBy = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)
// Only `Date` is faked: the clock stands still until `laterBy` moves it, while timers and awaited
// work go on as usual.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterAll(() => void vi.useRealTimers())

/** A pack, its pieces and another product: whoever has few of them is soon done with a day. */
beforeAll(() => {
  // Pieces stay because their parentId is not 0, packs because a piece names them as its parent,
  // and 2001 by its number.
  stored('DELETE FROM cItem WHERE parentId = 0 AND cItemId NOT IN (SELECT parentId FROM cItem) AND cItemId <> 2001')
  stored(`DELETE FROM cAccount WHERE cContactTypeId = 1 AND cAccountId <> ${CUSTOMER}`)
})
let goods: Product[]
/**
 * Runs after the first sync of a day and before any step: `write` picks from `goods`, and `ledger`
 * and `compare` look at these products alone.
 */
const findGoods = async () => {
  goods = (await database.getData(sql`SELECT cItemId, packSize, parentId FROM cItem`)).records<Product>()
}

/**
 * The same product entered twice may become one line or two; `lineToJoin` decides, and both ways
 * are tried here.
 */
async function enter(listed: Product, entry: Entry): Promise<void> {
  const line = lineToJoin(listed, entry)
  await (line ? joinLine(line, listed, entry) : addLine(listed, entry))
}

/** What was counted of each product is in stock from then on. */
async function checkCount(): Promise<void> {
  // Several lines may count one product: 3 and 5 of it must leave 8, not the 5 of the last line.
  const counted = new Map<number, number>()
  for (const line of lines.records) {
    const { item, quantity } = stockMovement(line, documentType.physicalCount)!
    counted.set(item, (counted.get(item) ?? 0) + quantity)
  }
  for (const [item, quantity] of counted) {
    const [[left]] = (await database.getData(sql`SELECT ${currentStock(item, order.orderReq.cDistributorId)}`)).rows
    expect(left, `${item} is counted`).toBeCloseTo(quantity)
  }
}

/**
 * A step that does not suit the open document returns without doing anything, so the names can
 * follow each other in any order.
 */
function actions({ one }: ReturnType<typeof luckOf>): Record<string, () => unknown> {
  const download = async () => {
    // Uploads are queued before the run, since `compare` expects that nothing waits after it.
    await queueUploads()
    expect(await run(...areas)).toEqual([])
    await compare()
  }
  const types = searchTypeOptions().map(({ value }) => Number(value)).filter((type) => type !== PAYMENTS)
  const mayChange = () => !order.bReadOnly && lines.count > 0
  const change = () => mayChange() && setQuantity(one(lines.records).cItemXrefId, one([2, 4, 7]))
  const approve = async () => {
    if (!mayChange()) return
    await approveDocument()
    // Checked right after the approval, before a later document moves the counted goods again.
    if (typeIs(documentType.physicalCount) && keepsLedger()) await checkCount()
  }
  const open = async () => {
    const documents = await rows('SELECT OrderReqId FROM OrderReq WHERE void = 0')
    if (documents.length) await openDocument({ OrderReqId: Number(one(documents)[0]) })
  }
  return {
    write: async () => {
      // Invoices and counts are named beside the random type, so that they come up more often.
      const OrderTypeId = one([documentType.invoice, documentType.physicalCount, one(types)])
      const isBought = documentTypes[OrderTypeId].party === 'vendor'
      await openDocument({ OrderTypeId, cAccountId: isBought ? FIRST_VENDOR : CUSTOMER })
      const choices = await choicesFor(order.orderReq)
      // Where goods move, a choice is made whenever there is one; for other types it is sometimes
      // left out.
      if (choices.length && (movesGoods(OrderTypeId) || one([true, false]))) chooseNamed(one(choices).Id, choices)
      if (typeIs(documentType.physicalCount) && one([true, false])) await loadLines({ from: 'stock' })
      for (const quantity of [3, 5, 2]) {
        // With so few products, three entries often meet the same one again, as a pack or in
        // units.
        const { cItemId, ...packing } = one(goods)
        const mode = typeIs(documentType.order, documentType.invoice) ? one(['sale', 'sale', 'credit', 'free'] as const) : 'sale'
        await enter(product(cItemId!, packing), { quantity, inUnits: one([true, false]), mode })
      }
      // What is just saved remains for later steps to open, change, approve or delete.
      await one([saveDocument, approve])()
    },
    open,
    change,
    status: () => {
      if (!mayChange() || !isFor('customer')) return
      const { cItemXrefId, ItemStatusId } = one(lines.records)
      // The new status is of the same kind as the old one: a credit line stays a credit, and a
      // sale does not become one.
      changeLine(cItemXrefId, { ItemStatusId: one(isCreditLine({ ItemStatusId }) ? [3, 4, 7] : [1, 9]) })
    },
    remove: () => mayChange() && removeLine(one(lines.records).cItemXrefId),
    approve,
    delete: async () => {
      await open()
      // `!(… > 0)` also holds for null and undefined, so a document without an OrderId can go,
      // while one that has its number from the office stays.
      if (!(order.orderReq.OrderId > 0)) await deleteDocument()
    },
    closePage: async () => {
      // A change comes first, so that there is mostly something unsaved to keep.
      await change()
      if (!isUnsaved()) return
      await keepUnsaved()
      // Memory is emptied in between; otherwise the lines could be those still there and not those
      // that were kept.
      setOrder(emptyOrder())
      lines.clear()
      await reopenUnsaved()
    },
    loseAnswers: async () => {
      // The failure is meant for new orders and is lifted at the end, so that later steps meet a
      // working office. The result of the run is not checked here; the next `compare` shows
      // whether a document was lost or arrived twice.
      await fail(one(['dropped', 'error', 'refusedRecord']), 'newOrder')
      await run()
      await fail('none')
    },
    sendOne: async () => {
      // One document goes ahead of the others, whatever their order. Those that still await
      // approval are not for the office yet.
      const waiting = await rows(`SELECT OrderReqId FROM OrderReq WHERE OrderId IS NULL AND NOT ${awaitsApproval()}`)
      if (!waiting.length) return
      await fail(one(['none', 'none', 'dropped', 'error']), 'newOrder')
      await queueRecords([{ key: 'Order', Id: Number(one(waiting)[0]) }])
      await iZOR.StartSync()
      await fail('none')
    },
    download,
    replaceLedger: async () => expect(await replaceLedger(() => {})).toBe(true),
    // Compares before and after the reset; the first download leaves nothing waiting when the
    // reset begins.
    refresh: async () => {
      await download()
      await resetDB()
      await download()
    },
  }
}

/**
 * `newest` orders movements of the same time. On the device, negative numbers come after positive
 * ones and count away from zero: 7, then -1, then -2.
 */
const ledger = (newest: string) => `SELECT cItemId, cWarehouseId, round(runningQty, 2) FROM cInventoryItem
  WHERE cItemId IN (${goods.map(({ cItemId }) => cItemId).join()}) ORDER BY cInventoryItemDate, ${newest}`
/** What was never there, and what has gone, is the same. */
const stockIn = (movements: unknown[][]) =>
  Object.fromEntries(movements.map(([item, warehouse, left]) => [`${item} in ${warehouse}`, left || undefined]))

const openCredits = () => rows(`SELECT OrderReqId FROM OrderReq WHERE OrderTypeId = ${documentType.credit} AND ${awaitsApproval()}`)

async function compare(): Promise<void> {
  expect(await countPending(), 'what still waits').toBe(0)
  const sent = `void = 0 AND NOT ${awaitsApproval()}`
  for (const [id, made, total] of await rows(`SELECT OrderReqId, insertDateTime, totalAmount FROM OrderReq WHERE ${sent}`)) {
    // One row is expected: none means a lost document, two mean one that was taken twice. `+ 0`
    // turns the JSON text into a number.
    expect(stored(`SELECT content ->> 'totalAmount' + 0, content ->> 'void' FROM received WHERE kind = 'newOrder' AND deviceId = ${id} AND made = '${made}'`)).toEqual([[total, '0']])
  }
  // What comes back is in the user's van at once, and at the office only when its credit is approved.
  if (!keepsLedger() || (await openCredits()).length) return
  const here = stockIn(await rows(ledger('cInventoryItemId < 0, abs(cInventoryItemId)')))
  expect(here).toEqual(stockIn(stored(ledger('cInventoryItemId'))))
  for (const { cItemId } of goods) {
    const [[listed]] = await rows('SELECT round(inStock, 2) FROM cItem WHERE cItemId = ?', [cItemId!])
    // `stockIn` has made 0 undefined, hence `?? 0` for a product that is out of stock.
    expect(listed, `${cItemId} in lists`).toBe(here[`${cItemId} in ${iZOR.getWarehouseId()}`] ?? 0)
  }
}

/**
 * With the 13 names of `actions` this makes 21, of which 8 are `write` and 2 `delete`.
 */
const often = ['write', 'write', 'write', 'write', 'write', 'write', 'write', 'delete']

/** Any days are lived in one `EDITION` or in all of them. */
const editions = process.env.EDITION ? [Number(process.env.EDITION)] : [1, 2, 3, 4, 5, 6, 7]
/**
 * Two days in all seven editions are 14 tests. Without `anyDays` this is undefined, and the days
 * in `found` are lived instead.
 */
const any = anyDays()?.flatMap((day) => editions.map((edition) => [edition, day]))
/**
 * They find a count that keeps only its last line, one that an older document changes, one in the wrong warehouse, and
 * one that leaves another stock when it is deleted.
 */
const found = [[1, 5], [1, 58], [5, 1], [1, 5049]]

it.each(any ?? found)('edition %d, day %d ends with the same documents and stock here and at the office', async (edition, seed) => {
  // Each draw moves the luck on, so another draw before the steps, or another name among them,
  // would turn the days in `found` into different ones.
  const luck = luckOf(seed)
  await startDevice(edition, luck.one(['usual', 'van', 'byWeight', 'abroad']), { DefaultCreditType: luck.one(['4', '7']) })
  laterBy(10)
  await run(...areas)
  await findGoods()
  const possible = actions(luck)
  const done: string[] = []
  // The office may have taken the document while it was open, and not everything can be saved.
  const attempt = async (work: () => unknown): Promise<void> => {
    laterBy(10)
    try {
      await work()
    } catch (failure) {
      // A refusal is a proper answer to the user and is noted in brackets; any other error ends
      // the day.
      if (!(failure instanceof Refusal)) throw failure
      done.push(`(${failure.message})`)
    }
  }
  await openDocument({})
  try {
    for (let step = 0; step < 25; step++) {
      const name = luck.one([...Object.keys(possible), ...often])
      done.push(name)
      await attempt(possible[name])
    }
    if (isUnsaved()) await attempt(saveDocument)
    // `compare` skips the stock while a credit is open, so these are approved before the last
    // download.
    for (const [id] of await openCredits()) {
      await attempt(() => openDocument({ OrderReqId: Number(id) }))
      await attempt(possible.approve)
    }
    await attempt(possible.download)
  } catch (failure) {
    throw new Error(`${done.join(', ')}: ${(failure as Error).message}`, { cause: failure })
  }
})
