/*
 * Checks how a document that is begun on one day and stored on another follows the calendar: its
 * dates, the specials on its lines and the total. The clock starts on a Friday, where an order is
 * opened and filled, and is then turned before the document is saved or reopened. A signature, a
 * chosen date, an agreed price or an earlier save holds back what would otherwise move.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { addRows } from '../../../testing/memoryDatabase'
import { documentTypes } from '../../documents/documentTypes'
import { addLine } from '../lines/itemEntry'
import { lines } from '../document/lines'
import { changeHeader, emptyOrder, order, setOrder } from '../document/document'
import { openDocument } from './opening'
import { saveDocument } from './saving'
import { keepUnsaved, reopenUnsaved } from './unsavedDocument'

const [FRIDAY, SATURDAY, MONDAY, TUESDAY] = ['2026-03-06', '2026-03-07', '2026-03-09', '2026-03-10']
/**
 * Without a zone the time is read as local, so the day is the same wherever the tests run.
 */
const turnTo = (day: string) => vi.setSystemTime(new Date(`${day}T10:00:00`))

beforeEach(async () => {
  // Timers stay real, so awaited work that needs them still goes on while the date stands still.
  vi.useFakeTimers({ toFake: ['Date'] })
  turnTo(FRIDAY)
  await openCompany()
  await set({ AutoApplySpecials: 'true' })
  const special = { cCalculationTypeId: 1, active: 1 }
  // Friday lies within the first special and before the second; on Monday it is the other way
  // round.
  await addRows('cItemSpecial', [
    { ...special, cItemSpecialId: 1, cItemId: 1, amount: 7, startDate: '2026-03-01', endDate: SATURDAY },
    { ...special, cItemSpecialId: 2, cItemId: 2, amount: 6, startDate: MONDAY, endDate: TUESDAY },
  ])
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(async () => {
  vi.useRealTimers()
  await forgetSettings()
})

const stored = () => rows('SELECT substr(OrderReqDate, 1, 10), substr(ShipDate, 1, 10) FROM OrderReq')

it.each([
  ['follow the day', {}, [MONDAY, TUESDAY]],
  ['stay as somebody chose them', { ShipDate: SATURDAY }, [MONDAY, SATURDAY]],
])('the dates of a document that is finished later %s, and what is stored keeps its own', async (_, chosen, dates) => {
  // The chosen Saturday is also what Friday had proposed, one day ahead: the choice counts, not a
  // difference in value.
  if (Object.keys(chosen).length) changeHeader(chosen)
  await addLine(product(1), { quantity: 1 })
  turnTo(MONDAY)
  await saveDocument()
  expect(await stored()).toEqual([dates])
  turnTo(TUESDAY)
  changeHeader({ Memo: 'Back door' })
  await saveDocument()
  expect(await stored()).toEqual([dates])
})

it.each(Object.keys(documentTypes).map(Number))('a document of type %i can be finished on another day', async (OrderTypeId) => {
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  if (documentTypes[OrderTypeId].select !== 'usual') changeHeader({ cDistributorId: 3 })
  await addLine(product(1), { quantity: 1 })
  turnTo(MONDAY)
  expect(await saveDocument()).toBeGreaterThan(0)
})

it('who comes back to it on another day sees what will be stored', async () => {
  await addLine(product(1), { quantity: 1 })
  await keepUnsaved()
  // Emptying the shared state by hand leaves the kept copy as the source of what is reopened.
  setOrder(emptyOrder())
  lines.clear()
  turnTo(MONDAY)
  await reopenUnsaved()
  expect(order.orderReq).toMatchObject({ OrderReqDate: MONDAY, ShipDate: TUESDAY })
})

it('what was signed yesterday keeps its prices', async () => {
  await addLine(product(1, { inSpecial: 1 }), { quantity: 1 })
  setOrder('orderReq', { sign: 'data:signature' })
  turnTo(MONDAY)
  await saveDocument()
  // Unsigned, the line would go back to 10 on Monday, as in the next test.
  expect([lines.records[0].price, order.orderReq.totalAmount]).toEqual([7, 7])
})

it('specials that have ended or begun meanwhile count, and agreed prices stay', async () => {
  await addLine(product(1, { inSpecial: 1 }), { quantity: 1 })
  await addLine(product(2, { inSpecial: 0 }), { quantity: 1 })
  await addLine(product(2, { inSpecial: 0 }), { quantity: 1, price: 9 })
  const before = lines.records.map(({ price }) => price)
  turnTo(MONDAY)
  await saveDocument()
  // The special of 7 has ended, that of 6 has begun, and 9 was agreed: 10 + 6 + 9 = 25.
  expect([before, lines.records.map(({ price }) => price), order.orderReq.totalAmount]).toEqual([[7, 10, 9], [10, 6, 9], 25])
})
