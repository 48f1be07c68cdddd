/*
 * Keeps the state of the inventory control and works out its fund summary. Activating the screen
 * brings the day up to date and generates: two requests are made, and their rows, totals and
 * summary enter the store together. Filtering and paging then work on the items held there,
 * without asking again. Leaving drops the items, which the next activation loads afresh.
 */
import { createStore } from 'solid-js/store'
import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { createFollowToday } from '../../framework/followToday'
import { AddFloatingPoints, dayAfter, localDay } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { main } from '../../shell/main'
import { createRequests, popUpOptionsShow } from '../../ui'
import type { ControlledItem, Deal, InventoryControl, InventoryDeals } from '../stock/inventoryControlData'

export type ControlTab = 'control' | 'deals' | 'summary'
type Quantity = 'salesQty' | 'purchasedQty' | 'movedQty' | 'exchangeQty'

const ROWS = 25
/**
 * A filtered list gets far larger pages: 60 hits fit on one, while 60 unfiltered items take three.
 */
const FILTERED_ROWS = 1000

/** By their phrases, what an item must have had for each filter; any of them will do. */
const filters: { name: Phrase; moved: Quantity[] }[] = [
  { name: 'Changes', moved: ['salesQty', 'purchasedQty', 'movedQty', 'exchangeQty'] },
  { name: 'Purchased', moved: ['purchasedQty'] },
  { name: 'Sold', moved: ['salesQty'] },
  { name: 'Exchanged', moved: ['exchangeQty'] },
  { name: 'Adjusted', moved: ['movedQty'] },
]

/** Cases and units, such as "[6U]", are no number, and not nothing either. */
const isSomething = (quantity: string | number): boolean => quantity !== '' && Number(quantity) !== 0

/**
 * An undefined filter, or one not in the table, gives back the same array, not a copy.
 */
function filterItems(items: ControlledItem[], filter: Phrase | undefined): ControlledItem[] {
  const wanted = filters.find(({ name }) => name === filter)
  return wanted ? items.filter((item) => wanted.moved.some((quantity) => isSomething(item[quantity]))) : items
}

/**
 * The amount is already formatted text, so nothing can be calculated from it.
 */
interface SummaryLine {
  label: string
  amount: string
  isStrong?: boolean
}

type Sums = Omit<InventoryControl, 'items'> & Omit<InventoryDeals, 'deals'>

/** Cash, goods and what is still to be paid back, against the car fund. */
export function fundSummary({
  totalSales, totalPurchase, inventoryValue, totalDeals, totalExchange,
}: Sums): SummaryLine[] {
  // A setting that is missing or not a number counts as 0, so no NaN reaches the sums.
  const [deficit, carFund] = [Number(iZOR.DeficitBalance()) || 0, Number(iZOR.CarFund()) || 0]
  // Plain addition would turn 0.1 and 0.2 into 0.30000000000000004.
  const pending = AddFloatingPoints(totalDeals, totalExchange)
  const cash = AddFloatingPoints(Number(iZOR.CashOnHand()) || 0, totalSales, -totalPurchase)
  const total = AddFloatingPoints(cash, inventoryValue, deficit, pending)
  const overage = AddFloatingPoints(total, -carFund)
  const lines: [label: string, amount: number, isStrong?: boolean][] = [
    [Lang.trans('Pending Deals Reimbursement: +'), totalDeals],
    [Lang.trans('Pending Credit Reimbursement: +'), totalExchange],
    [Lang.trans('Total Pending Deficits: ='), pending, true],
    [Lang.trans('Curent Deficit Balance: +'), deficit],
    [Lang.trans('Cash on Hand: +'), cash],
    [Lang.trans('Inventory Value Amount: +'), inventoryValue],
    [Lang.trans('This Week Total Fund: ='), total, true],
    [Lang.trans('Car Fund: ='), carFund, true],
    [Lang.trans('Fund Overage: ='), Math.max(overage, 0), true],
    [Lang.trans('Fund Shortage: ='), Math.max(-overage, 0), true],
    [Lang.label('Last Payment Made for Deficit'), Number(iZOR.ReimbursePayment()) || 0],
  ]
  return lines.map(([label, amount, isStrong]) => ({ label, amount: formatMoney(amount), isStrong }))
}

export function createInventoryControl() {
  const { ask } = createRequests()
  const followToday = createFollowToday()
  const [report, setReport] = createStore({
    tab: 'control' as ControlTab,
    /** In the form. */
    day: localDay(),
    /** Of what is on show. */
    shownDay: localDay(),
    isAsking: false,
    filter: undefined as Phrase | undefined,
    page: 1,
    items: [] as ControlledItem[],
    deals: [] as Deal[],
    totalDeals: 0,
    totalExchange: 0,
    summary: [] as SummaryLine[],
  })

  const found = (): ControlledItem[] => filterItems(report.items, report.filter)
  const pageSize = (): number => (report.filter ? FILTERED_ROWS : ROWS)
  // Zero when nothing is found, although the page number stays at least 1.
  const pages = (): number => Math.ceil(found().length / pageSize())

  /** The whole chosen day counts. */
  async function generate(): Promise<void> {
    // Taken before the requests, since the user may change the form while they run. For 2026-02-28
    // the end date sent is 2026-03-01.
    const shownDay = report.day
    const endDate = dayAfter(shownDay, 1)
    // Until the reply arrives the former items stay on show, now unfiltered and from their first
    // page.
    setReport({ isAsking: false, filter: undefined, page: 1 })
    const [{ items, ...values }, { deals, ...reimbursements }] = await ask(async () => [
      await handleRequest('getInventoryControl', { endDate, cWarehouseId: Number(iZOR.getWarehouseId()) }),
      await handleRequest('getInventoryControlDeals', { endDate }),
    ] as const)
    // If a request fails, this is not reached and the former report keeps its own day.
    setReport({ shownDay, items, deals, ...reimbursements, summary: fundSummary({ ...values, ...reimbursements }) })
  }

  // The Id is the index in filters. "Off" has the index after the last, 5, where there is no
  // entry, so the filter becomes undefined. Dismissing the choice changes nothing.
  async function chooseFilter(): Promise<void> {
    const off = { Id: filters.length, name: Lang.trans('FilterOff'), look: 'confirm' as const }
    const chosen = await popUpOptionsShow([...filters.map(({ name }, Id) => ({ Id, name: Lang.trans(name) })), off])
    if (chosen) setReport({ filter: filters[chosen.Id]?.name, page: 1 })
  }

  return {
    report,
    setReport,
    generate,
    chooseFilter,
    pages,
    // Page 3 of 60 unfiltered items is the slice from 50 to 75, which holds the remaining 10.
    shown: (): ControlledItem[] => found().slice((report.page - 1) * pageSize(), report.page * pageSize()),
    // The lower bound is applied last, so an empty list leads to page 1, not 0.
    turn: (step: 1 | -1): void => setReport('page', (page) => Math.max(1, Math.min(page + step, pages()))),
    activate(): Promise<void> {
      main().showSecondButton(Lang.trans('Search'), () => setReport({ isAsking: true }))
      // Must come before generate, which reads the day. A day the user has chosen stays; an
      // untouched one moves on to the new today.
      setReport(followToday({ day: report.day }))
      return generate()
    },
    leave: (): void => setReport({ items: [], tab: 'control', isAsking: false }),
  }
}

export type InventoryControlModel = ReturnType<typeof createInventoryControl>
