import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import '../products/productData'
import '../stock/stockData'
import { awaitsApproval } from '../../database/approval'
import { useSampleOffice } from '../../testing/sampleOffice'
import { resetDB } from '../../sync/syncSetup'
import { queueUploads } from '../../sync/uploads'
import { changeHeader, emptyOrder, isUnsaved, order, setOrder } from './document/document'
import { openDocument } from './document/opening'
import { approveDocument, deleteDocument, saveDocument } from './document/saving'
import { keepUnsaved, reopenUnsaved } from './document/unsavedDocument'
import { addLine } from './lines/itemEntry'
import { setQuantity } from './lines/lineChanges'
import { lines } from './lines/lines'
import { luckOf, product, rows } from '../../testing/company'

const { run, fail, stored } = useSampleOffice(1)
const [CUSTOMER, VAN] = [100377, 3]
const ITEMS = [2001, 2002, 2003]
const areas = ['Customers', 'Products', 'InventoryItem']

/** Movements of the same second have no order between device and office. */
const laterBy = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterAll(() => void vi.useRealTimers())

function actions({ one }: ReturnType<typeof luckOf>): Record<string, () => unknown> {
  const download = async () => {
    await queueUploads()
    expect(await run(...areas)).toEqual([])
  }
  const change = () => (order.bReadOnly || !lines.count ? undefined : setQuantity(one(lines.records).cItemXrefId, one([2, 4, 7])))
  return {
    write: async () => {
      const OrderTypeId = one([1, 2, 4, 9, 9, 10, 12, 14, 16])
      await openDocument({ OrderTypeId, cAccountId: CUSTOMER })
      if (OrderTypeId >= 9) changeHeader({ cDistributorId: VAN })
      for (const quantity of [3, 5]) await addLine(product(one(ITEMS)), { quantity })
      await saveDocument()
    },
    open: async () => {
      const documents = await rows('SELECT OrderReqId FROM OrderReq WHERE void = 0')
      if (documents.length) await openDocument({ OrderReqId: Number(one(documents)[0]) })
    },
    change,
    approve: () => (lines.count ? approveDocument() : undefined),
    delete: () => (order.orderReq.OrderId > 0 ? undefined : deleteDocument()),
    closePage: async () => {
      await change()
      if (!isUnsaved()) return
      await keepUnsaved()
      setOrder(emptyOrder())
      lines.clear()
      await reopenUnsaved()
    },
    loseAnswers: async () => {
      await fail(one(['dropped', 'error', 'refusedRecord']), 'newOrder')
      await run()
      await fail('none')
    },
    download,
    refresh: async () => {
      await resetDB()
      await download()
    },
  }
}

const ledger = `SELECT cItemId, cWarehouseId, runningQty FROM cInventoryItem WHERE cItemId IN (${ITEMS.join()}) ORDER BY cInventoryItemDate, `
const stockIn = (movements: unknown[][]) => Object.fromEntries(movements.map(([item, warehouse, left]) => [`${item} in ${warehouse}`, left]))

/** A day that has found something; `DAYS=100` looks for rarer faults. */
const days = process.env.DAYS ? Array.from({ length: Number(process.env.DAYS) }, (_, day) => day + 1) : [4]
it.each(days)('day %d ends with the same documents and stock here and at the office', async (seed) => {
  const luck = luckOf(seed)
  const possible = actions(luck)
  const done: string[] = []
  await run(...areas)
  await openDocument({})
  try {
    for (let step = 0; step < 25; step++) {
      const name = luck.one([...Object.keys(possible), 'write', 'approve', 'change'])
      done.push(name)
      laterBy(10)
      // The office may have taken the document while it was open.
      await Promise.resolve(possible[name]()).catch((failure: Error) => expect(failure.message).toBe('ordix_msg_1'))
    }
    if (isUnsaved()) await saveDocument().catch((failure: Error) => expect(failure.message).toBe('ordix_msg_1'))
    laterBy(10)
    await possible.download()
    const sent = `void = 0 AND NOT ${awaitsApproval()}`
    for (const [id, made, total] of await rows(`SELECT OrderReqId, insertDateTime, totalAmount FROM OrderReq WHERE ${sent}`)) {
      expect(stored(`SELECT content ->> 'totalAmount' + 0, content ->> 'void' FROM received WHERE kind = 'newOrder' AND deviceId = ${id} AND made = '${made}'`)).toEqual([[total, '0']])
    }
    expect(stockIn(await rows(`${ledger} cInventoryItemId < 0, abs(cInventoryItemId)`))).toEqual(stockIn(stored(`${ledger} cInventoryItemId`)))
  } catch (failure) {
    throw new Error(`${done.join(', ')}: ${(failure as Error).message}`, { cause: failure })
  }
})
