import { createStore } from 'solid-js/store'
import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import type { Product } from '../database/models'
import { bGetSetting, GetSetting } from '../database/settings'
import { scanner } from '../device/scanner'
import { playNumber, playScan } from '../device/sounds'
import { handleRequest } from '../framework/commands'
import { getNumber } from '../framework/utilities'
import { Lang } from '../lang/lang'
import { products } from '../products/state'
import { searchBy } from '../products/searchCodes'
import { confirm, runAction, tell } from '../ui'
import { order } from './document'
import { documentType } from './documentTypes'
import { addLine, addToLine, changeLine, customerPrice, entryProblems, type Entry, type EntryProblem } from './itemEntry'
import { lineRules } from './lines'
import { lineTotal } from './totals'
import { lineStatus, unitType, type Line } from './types'

type Mode = NonNullable<Entry['mode']>

/** What the user is about to add. */
interface Entered {
  code: string
  quantity: string
  /** Typed on a tablet; empty for the product's own. */
  price: string
  product?: Product
}

const nothing = (): Entered => ({ code: '', quantity: '', price: '', product: undefined })
const warn = (text: string): Promise<void> => tell(Lang.trans('Warning'), text)

/** From a code, a scan or a product picked in the list to a line of the document. */
export function createItemEntry(showAccountTab: () => void) {
  const [entry, setEntry] = createStore({
    ...nothing(),
    /** What this customer pays for the product in this quantity. */
    customerPrice: 0,
    inUnits: false,
    mode: 'sale' as Mode,
    /** The field that wants the focus; each call counts, also for the same field. */
    focus: { field: 'code' as 'code' | 'quantity', calls: 0 },
    /** The line that the last product went to, for the list to show. */
    shown: { cItemXrefId: 0 },
  })
  /** Scans come faster than lines are priced; each has its turn. */
  let last: Promise<unknown> = Promise.resolve()
  function inTurn<T>(task: () => Promise<T>): Promise<T> {
    const turn = last.then(task)
    last = turn.catch(() => undefined)
    return turn
  }

  const focus = (field: 'code' | 'quantity'): void => setEntry('focus', ({ calls }) => ({ field, calls: calls + 1 }))
  const focusQty = (): void => {
    if (!entry.quantity) setEntry({ quantity: GetSetting('DefaultOrderQty') })
    focus('quantity')
  }
  /** With a scanner the next product is scanned. */
  const focusCode = (): void => {
    if (scanner) scanner.isOn(true)
    else if (!entry.product) focus('code')
  }

  const creditsInUnits = (): boolean => order.orderReq.OrderTypeId === documentType.credit && iZOR.creditDefaultUnits()

  function setScanMode(mode: Mode): void {
    const { OrderTypeId } = order.orderReq
    if (mode === 'free' && OrderTypeId !== documentType.credit && bGetSetting('CheckInventory')) products.itemInvFlt = iZOR.getWarehouse2Id()
    setEntry({ ...nothing(), mode, inUnits: mode === 'credit' || creditsInUnits() })
  }

  /** Each document starts with an empty entry. */
  const reset = (): void => setScanMode('sale')

  /** A typed code is looked up anew. */
  const typeCode = (code: string): void => setEntry({ code, product: undefined, price: '' })

  async function showPrice(): Promise<void> {
    const { product, quantity, price } = entry
    if (!product) return
    const asked = price.trim() ? Number(price) : Number(product.price) || 0
    setEntry({ customerPrice: asked })
    const customers = await customerPrice(product, asked, Number(quantity) || 1)
    if (entry.product?.cItemId === product.cItemId && entry.quantity === quantity && entry.price === price) setEntry({ customerPrice: customers })
  }

  /** Lists write amounts as money. */
  function pick(product: Product): void {
    const [price, miscAmount] = [Number(getNumber(product.price)), Number(getNumber(product.miscAmount))]
    setEntry({ product: { ...product, price, miscAmount }, code: String(product.code ?? ''), price: '' })
    focusQty()
    runAction(showPrice)
  }

  const find = (filterBy: string, filterValue: string): Promise<Product | undefined> => handleRequest('getItemByCode', {
    ...products.documentInHand(), filterBy, filterValue, itemInvFlt: products.itemInvFlt, isExactCode: true,
  })

  /** Tells or asks what stands against a product; false ends its adding. */
  async function mayAdd(problem: EntryProblem, { code }: Product): Promise<boolean> {
    switch (problem.kind) {
      case 'readOnly': return false
      case 'noAccount':
        await warn(Lang.trans('gen_msg_50'))
        showAccountTab()
        return false
      case 'invalidQuantity':
      case 'creditsOff':
        await warn(Lang.trans(problem.kind === 'creditsOff' ? 'ord_msg_14' : 'ord_msg_2'))
        focus('quantity')
        return false
      case 'belowMinimum':
        await warn(`${Lang.trans('gen_msg_51')} ${formatMoney(problem.minimum)}`)
        return false
      case 'duplicate': return confirm(Lang.trans('Warning'), Lang.trans('ord_msg_3').replace('{}', String(code)))
      case 'stock':
        if (!problem.isRefused) return confirm(Lang.trans('Warning'), Lang.trans('ord_msg_13').replace('{}', problem.available))
        await warn(Lang.trans('ord_msg_16').replace('{}', problem.available))
        return false
    }
  }

  async function join({ cItemXrefId, qty }: Line, { quantity, price, inUnits }: Entry): Promise<void> {
    if (!qty) changeLine(cItemXrefId, { cUnitTypeId: inUnits ? unitType.units : unitType.cases, ...(price !== undefined && { price }) })
    await addToLine(cItemXrefId, quantity)
    if (qty) playNumber(qty + quantity)
    setEntry('shown', { cItemXrefId })
  }

  /** Whether the product stands on the document now. */
  async function addItem(product: Product, wanted: Entry): Promise<boolean> {
    const problems = entryProblems(product, wanted)
    // A template's line that nobody has filled yet is this product's own place.
    const joined = problems.find((problem) => problem.kind === 'duplicate' && (problem.merges || (!problem.line.qty && wanted.mode === 'sale')))
    for (const problem of problems) if (problem !== joined && !(await mayAdd(problem, product))) return false
    if (joined?.kind === 'duplicate') await join(joined.line, wanted)
    else {
      const { cItemXrefId } = await addLine(product, wanted)
      setEntry('shown', { cItemXrefId })
      playScan()
    }
    if (entry.mode !== 'credit' && !creditsInUnits()) setEntry({ inUnits: false })
    return true
  }

  const wantedOf = ({ quantity, price }: Entered): Entry => ({
    quantity: quantity.trim() ? Number(quantity) : NaN, price: price.trim() ? Number(price) : undefined, inUnits: entry.inUnits, mode: entry.mode,
  })

  /** Adds what was entered. It leaves the fields at once, so that a second tap adds nothing. */
  function add(): Promise<void> {
    const { code, quantity, price, product } = entry
    const entered = { code, quantity, price, product }
    if (!code.trim() && !product) return Promise.resolve()
    setEntry(nothing())
    const giveBack = (): void => { if (!entry.code && !entry.product) setEntry(entered) }
    return inTurn(async () => {
      try {
        const found = product ?? (await find(searchBy.code, code.trim()))
        if (found && (await addItem(found, wantedOf(entered)))) return focusCode()
        giveBack()
        if (found) return
      } catch (failure) {
        giveBack()
        throw failure
      }
      await warn(Lang.trans('gen_msg_2').replace('{}', code))
      focus('code')
    })
  }

  /** A scanned barcode: the product becomes a line at once, or waits for its quantity. */
  const scanned = (code: string): Promise<void> => inTurn(async () => {
    const found = await find(searchBy.upc, code)
    if (!found) {
      playScan(true)
      return focusCode()
    }
    if (!bGetSetting('UPCAutoAddOne')) {
      playScan()
      return pick(found)
    }
    await addItem(found, { quantity: 1, inUnits: entry.inUnits, mode: entry.mode })
    focusCode()
  })

  /** What the line will cost. */
  function total(): number {
    const { product } = entry
    const { quantity, inUnits } = wantedOf(entry)
    if (!product || !Number.isFinite(quantity)) return 0
    return lineTotal({
      price: entry.customerPrice, discount: 0, miscAmount: Number(product.miscAmount) || 0, qty: quantity,
      packSize: Number(product.packSize) || 1, cUnitTypeId: inUnits ? unitType.units : unitType.cases, ItemStatusId: lineStatus.sale,
      weight: product.unitWeight,
    }, lineRules())
  }

  return {
    entry, reset, setScanMode, typeCode, pick, add, scanned, total, focusQty,
    typeQuantity: (quantity: string): Promise<void> => {
      setEntry({ quantity })
      return showPrice()
    },
    typePrice: (price: string): Promise<void> => {
      setEntry({ price })
      return showPrice()
    },
    toggleUnits: (): void => setEntry('inUnits', (inUnits) => !inUnits),
  }
}

export type ItemEntry = ReturnType<typeof createItemEntry>
