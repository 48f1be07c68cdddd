import { createSignal } from 'solid-js'
import { createStore } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { device, isBOJ, isMerchandising, isQEL, isYUT, isZOR } from '../../../framework/environment'
import { roundPrice } from '../../../framework/values'
import { ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { createRequests, runAction } from '../../../ui'
import { documentType, showsDiscount } from '../../documents/documentTypes'
import { isCreditLine } from '../../documents/lineMeaning'
import { holdsPieces, namesDiscount } from '../../documents/lineMisc'
import { unitType, type Line } from '../../documents/types'
import { hasPrices, openType, order, typeIs } from '../document/document'
import { saveChanges } from '../saving/saving'
import { changeLine, deleteLine, setPrice } from '../lines/lineChanges'
import { hasFreeWarehouse, isInFreeWarehouse, isLocked, reasons, type LineStatus } from '../lines/lineEditing'
import { lines } from '../document/lines'
import { createPricePickers } from '../prices/pricePickers'

const sellsByStatus = (): boolean => isZOR || isMerchandising()

/** The warehouse moves goods without a price; nothing of a sale is said about them. */
const isPlainMove = (): boolean => isYUT && !hasPrices()

/**
 * Where free goods have a warehouse of their own, only what is sold and what stands on a credit has a status to choose.
 */
export function showsStatus(line: Line): boolean {
  const { OrderTypeId } = order.orderReq
  if (isPlainMove() || (isYUT && OrderTypeId === documentType.physicalCount)) return false
  const isSale = sellsByStatus() && !isCreditLine(line) && !iZOR.showReasonCodes()
  return isSale || OrderTypeId === documentType.credit || !hasFreeWarehouse()
}

/** Nobody takes the number of a discount for a quantity, and mends it. */
export const showsMisc = (line: Line): boolean =>
  !isPlainMove() && !((isQEL || isBOJ) && typeIs(documentType.invoice))
    && !(holdsPieces(openType()) && namesDiscount(line))

/** Broken cases come back even where none are sold. */
const takesUnits = (line: Line): boolean => (iZOR.allowUnitSale() || isCreditLine(line)) && !iZOR.showInCases()

export const showsUnitType = (line: Line): boolean =>
  takesUnits(line) || typeIs(documentType.transferSale)

export const mayChooseUnitType = (line: Line): boolean => !isLocked(line) && line.packSize > 1 && takesUnits(line)

/**
 * Nobody gives a discount on goods that come back, nor, for merchandisers, on free goods
 * and on the company's own moves.
 */
export function showsLineDiscount(line: Line): boolean {
  const { OrderTypeId } = order.orderReq
  if (!sellsByStatus() || isCreditLine(line) || iZOR.showReasonCodes()) return false
  if (iZOR.showDiscount5_50()) return true
  return showsDiscount(OrderTypeId) && !((isQEL || isBOJ) && isInFreeWarehouse(line))
}

/** A sale stays a sale and a return a return; only why can be changed. A reason for its price has what is sold. */
export function statusChoices(line: Line): LineStatus[] {
  const isCredit = isCreditLine(line)
  if (!isCredit && iZOR.showReasonCodes()) return reasons()
  const all = ZORRovo.ItemStatus!.records
  if (!isCredit && !sellsByStatus()) return all
  return all.filter(({ cItemStatusId }) => isCreditLine({ ItemStatusId: cItemStatusId }) === isCredit)
}

export const unitsOf = ({ packSize, qty, cUnitTypeId }: Line): number =>
  cUnitTypeId === unitType.cases && !iZOR.showInCases() ? (packSize || 1) * qty : qty

export const unitPriceOf = ({ price, packSize }: Line): number =>
  roundPrice(price / (iZOR.showInCases() ? 1 : packSize || 1))

/** One line of the open document with all that can be changed on it. */
export function createLineEditor(pickProduct: () => Promise<void>) {
  const [editor, setEditor] = createStore({ note: '', imageName: '' })
  /** The record itself: its number changes when it is stored, and its place with what specials give. */
  const [line, setLine] = createSignal<Line>()
  const { save } = createRequests()

  async function showPicture({ cItemId }: Line): Promise<void> {
    setEditor({ note: '', imageName: '' })
    const product = await handleRequest('getProductImageById', { cItemId })
    if (line()?.cItemId === cItemId) setEditor(product)
  }

  async function updateItemXrefDetail(shown: Line): Promise<void> {
    setLine(() => shown)
    main().ui.navigationBar.setTitle(device.isPhone ? `#${shown.code}` : `${Lang.label('Code')} ${shown.code}`)
    await showPicture(shown)
  }

  const show = (shown: Line): void => runAction(() => updateItemXrefDetail(shown))

  async function remove(): Promise<void> {
    const deleted = line()
    if (!deleted) return
    const place = lines.records.indexOf(deleted)
    const asked = deleteLine({ ...deleted })
    const next = lines.records[place] ?? lines.records.at(-1)
    if (next) show(next)
    else main().ui.onUiBack()
    await asked
  }

  function openItemXref(opened: Line, leave: () => void): void {
    main().showBackButton(Lang.trans('Done'), async () => {
      leave()
      await saveChanges((work) => save(work, undefined, { message: Lang.trans('Updating') }))
    })
    main().switchCards(ZORRovo.OrderItemXref, Lang.trans('Items'))
    show(opened)
  }

  /** Back to the order, past the list that the line was chosen from, and from there to the products. */
  async function addNew(): Promise<void> {
    main().goBackTo(ZORRovo.Order!)
    await pickProduct()
  }

  const change = (values: Parameters<typeof changeLine>[1]): void => {
    if (line()) changeLine(line()!.cItemXrefId, values)
  }
  async function enterUnitPrice(price: number): Promise<void> {
    const edited = line()
    if (edited) await setPrice(edited.cItemXrefId, roundPrice(price * (iZOR.showInCases() ? 1 : edited.packSize || 1)))
  }

  return {
    editor, line, show, remove, openItemXref, change, enterUnitPrice, addNew,
    pickers: createPricePickers({ offersOther: true }), start: (): Promise<unknown> => handleRequest('getItemStatus'),
  }
}

export type LineEditor = ReturnType<typeof createLineEditor>
