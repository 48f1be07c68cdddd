import { createStore } from 'solid-js/store'
import { formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { bGetSetting, GetSetting } from '../../../database/settings'
import { hasKeySound, playNumber, playScan } from '../../../device/sounds'
import { handleRequest } from '../../../framework/commands'
import { getNumber } from '../../../framework/utilities'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { confirm, runAction, warn } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { unitType, type DocumentProblem } from '../../documents/types'
import { searchBy } from '../../products/searchCodes'
import { products } from '../../products/state'
import { openType, order, typeIs } from '../document/document'
import { productLimit } from '../document/documentChoices'
import { inTurn } from '../document/turns'
import { createEntryPreview, readEntry, type TypedEntry } from './entryPreview'
import {
  addLine, entryProblems, joinLine, lineToJoin, waitingLine, type Entry, type EntryMode, type EntryProblem,
} from './itemEntry'
import { atUsualPrice } from './ownPrice'
import { createPictureQuantities } from './pictureQuantities'

/** What the user is about to add. */
interface Entered extends Omit<TypedEntry, 'mode'> {
  code: string
  /** How the product was named; the next one will be named the same way. */
  by: 'code' | 'list' | 'scan'
  /** The last barcode, if no product has it: in a loud shop nobody hears the sound for it. */
  unknown: string
}

const nothing = () => ({
  code: '', quantity: '', price: '', product: undefined, by: 'code', unknown: '',
}) satisfies Omit<Entered, 'inUnits'>

/** One piece, unless the company says how many; who counts stock counts it himself. */
const usualQuantity = (): string => GetSetting('DefaultOrderQty') || (typeIs(documentType.physicalCount) ? '' : '1')

const find = (filterBy: string, filterValue: string): Promise<Product | undefined> => handleRequest('getItemByCode', {
  ...products.documentInHand(), filterBy, filterValue, itemInvFlt: products.itemInvFlt, isExactCode: true,
})

/** From a code, a scan or a product picked in the list to a line of the document. */
export function createItemEntry(showTab: (tab: DocumentProblem['tab']) => void) {
  const [entry, setEntry] = createStore({
    ...nothing() as Omit<Entered, 'inUnits'>,
    inUnits: false,
    mode: 'sale' as EntryMode,
    /** The field that wants the focus; each call counts, also for the same field. */
    focus: { field: 'code' as 'code' | 'quantity', calls: 0 },
    /** The line that the last product went to, for the list to show. */
    shown: { cItemXrefId: 0, calls: 0 },
  })
  const preview = createEntryPreview(entry)

  const focus = (field: 'code' | 'quantity'): void => setEntry('focus', ({ calls }) => ({ field, calls: calls + 1 }))

  function focusQty(): void {
    if (!entry.quantity) setEntry({ quantity: usualQuantity() })
    focus('quantity')
  }

  let scanNext = (): void => {}

  /** The next product comes as the last one did, unless the user has chosen to scan all of them. */
  function askForNext(by: Entered['by']): void {
    if (typeIs(documentType.rma)) return
    if (by === 'scan') scanNext()
    else if (by === 'code' && !entry.product && !iZOR.EnableScannerBT2()) focus('code')
  }

  /** Returns are counted in single units. */
  const usesUnits = (): boolean => entry.mode === 'credit' || (typeIs(documentType.credit) && iZOR.creditDefaultUnits())

  /** Free goods have a warehouse of their own. */
  function setScanMode(mode: EntryMode): void {
    const isFromSecond = mode === 'free' && !typeIs(documentType.credit) && bGetSetting('CheckInventory')
    products.itemInvFlt = isFromSecond ? iZOR.getWarehouse2Id() : productLimit(openType())
    setEntry({ ...nothing(), mode })
    setEntry({ inUnits: usesUnits() })
  }

  /** Each document starts with an empty entry. */
  const reset = (): void => setScanMode('sale')

  /** A typed code is looked up anew. */
  const typeCode = (code: string): void => setEntry({ code, product: undefined, price: '', by: 'code', unknown: '' })

  const isReadyInUnits = (product: Product): boolean =>
    entry.mode === 'sale' && waitingLine(product)?.cUnitTypeId === unitType.units

  /** Shows what a product costs before it is added. Lists write amounts as money. */
  function pick(listed: Product, by: Entered['by'] = 'list'): void {
    const product = {
      ...listed, price: Number(getNumber(listed.price)), miscAmount: Number(getNumber(listed.miscAmount)),
    }
    setEntry({
      product, code: String(product.code ?? ''), price: '', by, unknown: '',
      inUnits: entry.inUnits || isReadyInUnits(product),
    })
    focusQty()
    runAction(() => preview.begin(product))
  }

  /** An e-order offers the products of its distributor. */
  async function checkDistSelected(): Promise<boolean> {
    if (!typeIs(documentType.eOrder) || order.orderReq.cDistributorId) return true
    showTab('misc')
    await warn(Lang.trans('Please select a distributor'))
    return false
  }

  /** The last typed code that no product has: it stays to be mended, until something else is added. */
  let wrongCode = ''
  async function tellNotFound(code: string): Promise<void> {
    wrongCode = code
    await warn(fill(Lang.trans('gen_msg_2'), code))
    focus('code')
  }

  /** Enter after a code: the user goes on to the quantity while the product is looked up. */
  async function enterCode(): Promise<void> {
    const code = entry.code.trim()
    if (!code || entry.product || order.bReadOnly) return focusQty()
    if (!(await checkDistSelected())) return
    focusQty()
    const found = await find(searchBy.code, code)
    // A slow scanner types its barcode here as a person would, and so does whoever has a label that no scanner reads.
    const isBarcode = !found && !!(await find(searchBy.upc, code))
    if (entry.code.trim() !== code || entry.product) return
    if (found) return pick(found, 'code')
    if (!isBarcode) return tellNotFound(code)
    setEntry(nothing())
    await scanned(code)
    askForNext('code')
  }

  /** Tells or asks what stands against a product; false ends its adding. */
  async function mayAdd(problem: EntryProblem, { code, name }: Product): Promise<boolean> {
    // Scans go on while it is asked, and the fields are empty: nothing else on the screen says which product is meant.
    const about = (text: string): string => `${name}\n${text}`
    switch (problem.kind) {
      case 'readOnly': return false
      case 'noAccount':
        await warn(Lang.trans('gen_msg_50'))
        showTab('account')
        return false
      case 'invalidQuantity':
      case 'creditsOff':
        await warn(Lang.trans(problem.kind === 'creditsOff' ? 'ord_msg_14' : 'ord_msg_2'))
        focus('quantity')
        return false
      case 'belowMinimum':
        await warn(about(`${Lang.trans('gen_msg_51')} ${formatPrice(problem.minimum)}`))
        return false
      case 'duplicate': return confirm('harmless', Lang.trans('Warning'), fill(Lang.trans('ord_msg_3'), String(code)))
      case 'stock':
        if (!problem.isRefused) {
          return confirm('harmless', Lang.trans('Warning'), about(fill(Lang.trans('ord_msg_13'), problem.available)))
        }
        await warn(about(fill(Lang.trans('ord_msg_16'), problem.available)))
        return false
    }
  }

  const showLine = (cItemXrefId: number): void => setEntry('shown', ({ calls }) => ({ cItemXrefId, calls: calls + 1 }))

  /** False when the user has something to correct. Who doesn't want a product twice is done with it. */
  async function addItem(listed: Product, wanted: Entry, isScan = false): Promise<boolean> {
    const product = await atUsualPrice(listed)
    for (const problem of entryProblems(product, wanted)) {
      if (!(await mayAdd(problem, product))) return problem.kind === 'duplicate'
    }
    const isHeard = isScan || hasKeySound()
    const joined = lineToJoin(product, wanted)
    if (joined) {
      const { cItemXrefId } = joined
      const sum = await joinLine(joined, product, wanted)
      if (isHeard && bGetSetting('UPCAutoAddOne')) playNumber(sum)
      else if (isHeard) playScan()
      showLine(cItemXrefId)
    } else {
      showLine((await addLine(product, wanted)).cItemXrefId)
      if (isHeard) playScan()
    }
    setEntry({ inUnits: usesUnits() })
    return true
  }

  /**
   * Takes what was entered out of the fields at once, so that a second tap adds nothing. The answer adds it when its
   * turn comes; what has to be corrected stands there again, and gives false.
   */
  function takeEntry(): () => Promise<boolean> {
    const { code, quantity, price, product, by, mode } = entry
    const entered = { code, quantity, price, inUnits: entry.inUnits, product, by, unknown: '' }
    setEntry(nothing())
    const giveBack = (): false => {
      if (!entry.code && !entry.product) setEntry(entered)
      return false
    }
    return async () => {
      try {
        if (!(await checkDistSelected())) return giveBack()
        const found = product ?? (await find(searchBy.code, code.trim()))
        const wanted = readEntry({ ...entered, mode })
        if (!found) {
          giveBack()
          await tellNotFound(code)
          return false
        }
        const inUnits = entered.inUnits || (!product && isReadyInUnits(found))
        return (await addItem(found, { ...wanted, inUnits })) || giveBack()
      } catch (failure) {
        giveBack()
        throw failure
      }
    }
  }

  async function add(): Promise<void> {
    const { code, product, by } = entry
    if (!code.trim() && !product) return
    if (await inTurn(takeEntry())) askForNext(by)
  }

  const isReady = (): boolean => !!entry.product && Number.isFinite(readEntry(entry).quantity)

  /** Whether a scanned product still waits for its Enter. */
  const hasScanned = (): boolean =>
    entry.by === 'scan' && isReady() && order.orderReq.cAccountId > 0 && !order.bReadOnly

  /**
   * Whoever has scanned a product and goes on, to another tab say, means it as it stands there. What can't be added
   * they are told once.
   */
  async function addScanned(): Promise<void> {
    if (!hasScanned()) return
    setEntry({ by: 'code' })
    await inTurn(takeEntry())
  }

  /**
   * A scanned barcode: the product becomes a line at once, or waits for its quantity. Scans come
   * faster than lines are priced.
   */
  const scanned = (code: string, next = (): void => {}): Promise<void> => inTurn(async () => {
    scanNext = next
    if (order.bReadOnly || !(await checkDistSelected())) return
    const found = await find(searchBy.upc, code)
    setEntry({ unknown: found ? '' : code })
    if (!found) {
      playScan(true)
      return askForNext('scan')
    }
    // The product before may be without its Enter: it would be lost unseen.
    const isNext = isReady() && entry.product?.cItemId !== found.cItemId
    if (isNext && !(await takeEntry()())) return playScan(true)
    if (!bGetSetting('UPCAutoAddOne')) {
      playScan()
      return pick(found, 'scan')
    }
    if (wrongCode && entry.code === wrongCode) setEntry({ code: '' })
    await addItem(found, { quantity: 1, inUnits: entry.inUnits || isReadyInUnits(found), mode: entry.mode }, true)
    askForNext('scan')
  })

  /** A return names its invoice, which only the list of what may be returned knows. */
  const findPictured = async (product: Product): Promise<Product | undefined> => {
    if (typeIs(documentType.rma)) return product
    if (!(await checkDistSelected())) return undefined
    const found = await find(searchBy.id, String(product.cItemId))
    if (!found) await tellNotFound(String(product.code))
    return found
  }
  const quantities = createPictureQuantities({ mode: () => entry.mode, find: findPictured, addItem })

  return {
    entry, preview, quantities, reset, setScanMode, typeCode, enterCode, pick, add, scanned, hasScanned, addScanned,
    checkDistSelected, typeQuantity: (quantity: string): Promise<void> => {
      setEntry({ quantity })
      return preview.showPrice()
    },
    typePrice: (price: string): Promise<void> => {
      setEntry({ price })
      return preview.showPrice()
    },
    toggleUnits: (): Promise<void> => {
      setEntry('inUnits', (inUnits) => !inUnits)
      return preview.showPrice()
    },
  }
}

export type ItemEntry = ReturnType<typeof createItemEntry>
