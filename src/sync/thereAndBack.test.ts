import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import '../commands'
import type { CompanyName, Settings } from '../../backoffice/companies'
import { FIRST_VENDOR } from '../../backoffice/company/rows'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { hasData } from '../database/officeData'
import { bGetSetting } from '../database/settings'
import { documentType, documentTypes, needsApproval } from '../features/documents/documentTypes'
import { changeHeader, order } from '../features/orders/document/document'
import { sourceOf } from '../features/orders/document/documentChoices'
import { approveDocument, saveDocument } from '../features/orders/saving/saving'
import { totalsOf } from '../features/orders/document/sums'
import { applyDiscount, changeLine } from '../features/orders/lines/lineChanges'
import { settleInvoice } from '../features/orders/lines/lineSpecials'
import { lines } from '../features/orders/document/lines'
import { createOrder, type OrderModel } from '../features/orders/orderModel'
import { printedDocument } from '../features/printing/printedDocument'
import { printRules } from '../features/printing/printRules'
import { handleRequest } from '../framework/commands'
import { roundMoney } from '../framework/values'
import { ZORRovo } from '../framework/zorRovo'
import { rows } from '../testing/company'
import { useSampleOffice } from '../testing/sampleOffice'
import { fakeCard, useShell } from '../testing/shell'
import '../testing/user'
import { fullRun, optionsOnOpening } from './syncPlan'

/**
 * There and back: each document that a company makes is written, approved and sent. Whatever its settings are, goods
 * can be sold, cost the same on every document, and leave the same sums and the same stock on both sides.
 */
const office = useSampleOffice()

interface Company {
  is?: CompanyName
  settings?: Settings
  /** Sells single pieces. As many as a case holds cost what it does, and come back in it. */
  inUnits?: boolean
  /** Why a price is what it is. */
  ItemStatusId?: number
}
const RETURNED = '7'
const companies: Record<string, Company> = {
  'the usual one': {},
  'a van that checks its stock and takes goods back': { is: 'van', settings: { DefaultCreditType: RETURNED } },
  'a van without specials': { is: 'van', settings: { AutoApplySpecials: 'false' } },
  'a van where no stock is kept': { is: 'van', settings: { KeepInventory: 'false' } },
  'a warehouse "0"': { settings: { WarehouseId: '0', CheckInventory: 'true', ForceStockCheck: 'true' } },
  'goods by weight': { is: 'byWeight' },
  'single pieces': { inUnits: true },
  'prices with reasons': { settings: { ShowReasonCodes: 'true', OrderShowTemplate: 'false' }, ItemStatusId: 9 },
  'price levels': { settings: { ShowPriceLevels: 'true' } },
  'prices that follow full cases': { settings: { cAccountId: config.orderAccounts.isCustomPriceCheck[0] } },
}

const {
  order: ORDER, invoice: INVOICE, quote: QUOTE, credit: CREDIT, eOrder, rma, suggestedOrder, transfer, purchase,
  transferSale, transferSwap, physicalCount, transferReimburse, transferFree, receive,
} = documentType
const ofMenu = [ORDER, INVOICE, QUOTE, CREDIT, rma, transfer]
const ofVisit = [ORDER, INVOICE, CREDIT, eOrder, suggestedOrder]
/** What people begin in each edition. */
const begun: Record<number, number[]> = {
  1: ofMenu,
  2: [...ofVisit, purchase, transferSale, transferSwap, physicalCount, transferReimburse, transferFree],
  4: [INVOICE, QUOTE, CREDIT, rma, transfer, physicalCount, receive],
  5: ofVisit,
  6: ofVisit,
  7: ofMenu,
}

const [CUSTOMER, VENDOR, DISTRIBUTOR] = [120772, FIRST_VENDOR, 701]
const complete = [2001, 2009, 2017, 2025]
const [withoutVendor, withoutWeight, withoutMovement, withoutDeposit] = [2033, 2041, 2049, 2057]
const goods = [...complete, withoutVendor, withoutWeight, withoutMovement, withoutDeposit]
const [CASES, IN_CASE] = [2, 6]
/** What comes back on an invoice, and its own discount in percent. */
const [CASES_BACK, DISCOUNT] = [1, 10]
const ofGoods = `WHERE cItemId IN (${goods})`

/** Movements of the same second have no order between device and office. */
const nextSecond = () => vi.setSystemTime(Date.now() + 1000)
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterAll(() => void vi.useRealTimers())

let model: OrderModel
beforeEach(() => {
  for (const change of [
    `UPDATE cItem SET packSize = ${IN_CASE}, miscAmount = iif(cItemId IN (${withoutDeposit}, ${withoutWeight}), 0, 7),
      unitWeight = iif(cItemId = ${withoutWeight}, 0, 1.37) ${ofGoods}`,
    `UPDATE cItemVendor SET cAccountId = iif(cAccountId < 1000, ${DISTRIBUTOR}, ${VENDOR}) ${ofGoods}`,
    `DELETE FROM cItemVendor WHERE cItemId = ${withoutVendor}`,
    `UPDATE cInventoryItem SET runningQty = 1000 ${ofGoods}`,
    `DELETE FROM cInventoryItem WHERE cItemId = ${withoutMovement}`,
    // The customer usually buys the third, at a price of their own, and may return the complete ones.
    `UPDATE cCustomerPrice SET cAccountId = ${CUSTOMER}, newPrice = 12.9 WHERE cItemId = ${complete[2]}`,
    `UPDATE cCustomerTemplate SET cItemId = ${complete[2]}, CurrentPrice = 12.9 WHERE cCustomerTemplateId =
      (SELECT min(cCustomerTemplateId) FROM cCustomerTemplate WHERE cAccountId = ${CUSTOMER})`,
    `UPDATE cRMAItem SET cAccountId = ${CUSTOMER}, cItemId = 1993 + 8 * cRMAItemId
      WHERE cRMAItemId <= ${complete.length}`,
  ]) office.stored(change)
  useShell()
  ZORRovo.Order = fakeCard('Order') as unknown as typeof ZORRovo.Order
  Object.assign(ZORRovo, { OrderEditList: fakeCard('OrderEditList', { editAllItems: () => {} }) })
  model = createOrder()
})

async function enterGoods(inUnits: boolean, cases = CASES, mode: 'sale' | 'credit' = 'sale'): Promise<void> {
  model.entry.setScanMode(mode)
  for (const cItemId of goods) {
    // Their codes follow their numbers.
    model.entry.typeCode(String(cItemId + 8000))
    if (model.entry.entry.inUnits !== inUnits) await model.entry.toggleUnits()
    await model.entry.typeQuantity(String(inUnits ? cases * IN_CASE : cases))
    await model.entry.add()
  }
}

/** What a document comes to on paper, without what the customer owed before. A suggestion names no sums. */
function totalOnPaper(): number {
  const { orderReq, selectedAccount } = order
  const open = { orderReq, account: selectedAccount ?? {}, lines: lines.copy(), totals: totalsOf(), signature: '' }
  const { amounts } = printedDocument(open, { vendorCodes: new Map(), customFields: [] }, printRules())
  const amountOf = (wanted: string): number => amounts.find(({ name }) => name === wanted)?.amount ?? 0
  return amounts.length ? roundMoney(amountOf('total') - amountOf('prevBalance')) : totalsOf().totalAmount
}

/** Writes and approves a document of all goods. On orders and quotes they come back again, on invoices some do. */
async function write(type: number, { inUnits = false, ItemStatusId }: Company) {
  nextSecond()
  const { party, select } = documentTypes[type]
  await model.initOrder({ OrderTypeId: type, cAccountId: party === 'vendor' ? VENDOR : CUSTOMER })
  const named = [VENDOR, DISTRIBUTOR, 1, 2, 3, 4].find((one) =>
    one !== sourceOf(type) && model.screen.choices.some(({ Id }) => Id === one))
  if (select !== 'usual') changeHeader({ cDistributorId: named })
  await enterGoods(inUnits && type !== CREDIT)
  const sold = lines.records.filter(({ qty }) => qty)
  if (ItemStatusId) for (const { cItemXrefId } of sold) changeLine(cItemXrefId, { ItemStatusId })
  const costs = new Map(sold.map(({ cItemId, total }) => [cItemId, total]))
  const back = { [ORDER]: CASES, [QUOTE]: CASES, [INVOICE]: CASES_BACK }[type]
  if (back) await enterGoods(inUnits, back, 'credit')
  if (type === INVOICE) applyDiscount(DISCOUNT)
  await settleInvoice()
  const OrderReqId = await (needsApproval(type) ? approveDocument() : saveDocument())
  const { totalAmount, net, totalMiscAmount } = totalsOf()
  return { type, OrderReqId, costs, sums: [totalAmount, totalOnPaper()], billed: roundMoney(net - totalMiscAmount) }
}
type Written = Awaited<ReturnType<typeof write>>

const billedOn = (documents: Written[], wanted: number): number[] =>
  documents.filter(({ type }) => type === wanted).map(({ billed }) => billed)

/** All sell the complete goods, none for nothing and at the same price; what comes back at once leaves nothing to pay. */
function checkGoods(written: Written[], edition: number): void {
  expect(written.filter(({ costs }) => !complete.every((item) => costs.has(item))), 'what lacks goods').toEqual([])
  const bought = written.filter(({ type }) => documentTypes[type].party === 'vendor')
  expect(bought.filter(({ costs }) => costs.has(withoutVendor)), 'what its vendor has not got').toEqual([])
  expect(written.filter(({ costs }) => [...costs.values()].some((cost) => cost <= 0)), 'what is free').toEqual([])
  // Left as it is: outside the order edition, where there are no specials, invoices follow no template, and those of a
  // van ask vendors' prices.
  const areEqual = edition === 1 || bGetSetting('AutoApplySpecials')
  const compared: number[] = areEqual ? [ORDER, INVOICE, QUOTE, CREDIT] : [ORDER, QUOTE]
  const documents = written.filter(({ type }) => compared.includes(type))
  const costsOf = (item: number) => new Set(documents.flatMap(({ costs }) => costs.get(item) ?? []))
  expect(goods.filter((item) => costsOf(item).size > 1), 'what costs more elsewhere').toEqual([])
  // Halves of a cent are rounded up, also on what comes back.
  const left = [ORDER, QUOTE].flatMap((type) => billedOn(written, type))
  expect(left.filter((amount) => Math.abs(amount) > 0.01 * goods.length), 'what is left of it').toEqual([])
}

/** "Cash on Hand": what the office says, and what it hasn't got yet. */
async function cashOnHand(): Promise<number> {
  const ofVan = { endDate: '2999-01-01', cWarehouseId: iZOR.getWarehouseId() }
  const { totalSales, totalPurchase } = await handleRequest('getInventoryControl', ofVan)
  return roundMoney(iZOR.CashOnHand() + totalSales - totalPurchase)
}

/** The same sum on the screen, on paper, on the device and at the office, whose number of the document is returned. */
async function checkSum({ OrderReqId, sums }: Written): Promise<number> {
  const [[OrderId, onDevice]] =
    await rows('SELECT OrderId, totalAmount FROM OrderReq WHERE OrderReqId = ?', [OrderReqId])
  const [[atOffice]] = office.stored(`SELECT content ->> 'totalAmount' + 0 FROM received
    WHERE kind = 'newOrder' AND serverId = ${OrderId}`)
  expect([...sums, onDevice], 'one sum').toEqual([atOffice, atOffice, atOffice])
  return Number(OrderId)
}

const ledger = `SELECT cItemId || ' in ' || cWarehouseId, round(runningQty, 2) FROM cInventoryItem ${ofGoods}
  ORDER BY cInventoryItemDate, `

/** What was sold has left the stock, and what came back can be in it again; device and office agree on it. */
async function checkStock(sold: number[], takesBack: boolean): Promise<void> {
  const [[moved]] = office.stored(`SELECT round(sum(quantity), 2) FROM cInventoryItem
    WHERE pkId IN (${sold}) AND cItemId IN (${complete})`)
  const back = takesBack ? CASES_BACK + CASES : 0
  expect(moved, 'what has left the stock').toBe((back - CASES) * complete.length)
  if (!hasData('InventoryItem')) return
  const here = Object.fromEntries(await rows(`${ledger} cInventoryItemId < 0, abs(cInventoryItemId)`))
  expect(here, 'one stock').toEqual(Object.fromEntries(office.stored(`${ledger} cInventoryItemId`)))
}

const sellers = Object.keys(begun).flatMap((edition) =>
  Object.keys(companies).map((name) => [Number(edition), name] as const))
it.each(sellers)('edition %i sells in %s', async (edition, name) => {
  const company = companies[name]
  await office.startDevice(edition, company.is, company.settings)
  // What is asked in visits sells nothing.
  const options = { ...optionsOnOpening(undefined, true), chkActivities: { shown: true, ticked: false } }
  expect(await office.run(...fullRun(options, true))).toEqual([])
  const before = await cashOnHand()

  const written: Written[] = []
  for (const type of begun[edition]) written.push(await write(type, company))
  checkGoods(written, edition)
  const [earned, spent] = [INVOICE, purchase].map((type) => billedOn(written, type)[0] ?? 0)
  const cash = roundMoney(before + earned - spent)
  // Where no stock is kept, nobody is shown a fund.
  const hasFund = iZOR.keepInventory()
  if (hasFund) expect(await cashOnHand(), 'the fund before it is sent').toBe(cash)

  nextSecond()
  expect(await office.run()).toEqual([])
  expect(await office.run('GetUserConfig', 'Products', 'InventoryItem')).toEqual([])
  if (hasFund) expect([await cashOnHand(), iZOR.CashOnHand()], 'the fund at the office').toEqual([cash, cash])
  const numbers = new Map<number, number>()
  for (const document of written) numbers.set(document.type, await checkSum(document))
  await checkStock([numbers.get(INVOICE)!, numbers.get(CREDIT)!], company.settings?.DefaultCreditType === RETURNED)
})
