import { documentSearchBy, documentType, unitType } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { isZORPlus } from '../../../framework/environment'
import { AddFloatingPoints, fill } from '../../../framework/values'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang, type Phrase } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { inform, notePopUp } from '../../../ui'
import { isCreditLine, lineMeaning } from '../../documents/lineMeaning'
import type { VisitItem } from '../../stock/visitItemsData'
import { countsFor, followDocument, followedDocument, forgetDocument } from './followedDocument'
import { allLines, isProductScan, record, scan } from './openScan'
import { lineOfItem } from './scanFilters'
import { statusId, type ScanLine } from './scanLine'
import { known, type ScanEntries } from './scanRules'
import { isUnsaved } from './scanSaving'

const names: Record<number, Phrase> = {
  [documentType.order]: 'Order',
  [documentType.invoice]: 'Invoice',
  [documentType.eOrder]: 'e_Order',
  [documentType.suggestedOrder]: 'Suggested_Order',
}

/**
 * Invoices hold what a scanned product is sold as, orders the product itself; where one finds nothing, the other
 * may.
 */
export function lineOf(lines: readonly ScanLine[], item: VisitItem, type: number): ScanLine | undefined {
  const isOrder = type === documentType.order || (type === documentType.suggestedOrder && !iZOR.isKIVCStore())
  const keys = isOrder ? [item.cItemId, item.parentId] : [item.parentId, item.cItemId]
  return keys.flatMap((key) => (key ? (lineOfItem(lines, key) ?? []) : []))[0]
}

/** What comes back from the customer doesn't stand on the shelf. */
const isSold = (item: VisitItem): boolean => item.qty > 0 && !isCreditLine(item)

/** Cases and pieces of a product, and packs of it, were counted as one. */
function together(items: readonly VisitItem[]): ScanEntries['document'] {
  const qty = AddFloatingPoints(...items.map((item) => item.qty))
  const isUnits = items.every(({ cUnitTypeId }) => cUnitTypeId === unitType.units)
  return { qty, qtyDisp: items.length > 1 ? String(qty) : items[0].qtyDisp, isUnits }
}

/** Takes over what a document of the visit holds. The answer: products that it doesn't hold any more. */
export function takeOver(items: readonly VisitItem[], type: number): ScanLine[] {
  const found = items.filter(isSold).flatMap((item) => {
    const line = lineOf(allLines(), item, type)
    return line ? [{ line, item }] : []
  })
  const held = new Set(found.map(({ line }) => line.key))
  const others = allLines().filter(({ key }) => !held.has(key))
  if (type === documentType.eOrder) {
    record(
      found.map(({ line }) => line),
      'eOrder',
      undefined,
    )
    return record(others, 'noEOrder', undefined)
  }
  for (const line of new Set(found.map((pair) => pair.line))) {
    const sum = together(found.filter((pair) => pair.line === line).map(({ item }) => item))
    // Each document is a new one here: whoever gives it up has still counted on since the last.
    if (isZORPlus && Number(line.miscValue2) === sum.qty) continue
    record([line], 'document', sum)
  }
  return record(others, 'noDocument', undefined)
}

interface Scanning {
  card: 'ActivityScanDetail' | 'RackMgrMulti'
  save: () => Promise<unknown>
  show: () => unknown
}

/** Orders and invoices that follow from a scan, and what comes back from them. */
export function createScanDocuments({ card, save, show }: Scanning) {
  const visit = (): number => scan.cAccountStartEndTimeId
  /** A scan that nobody has touched isn't begun by its documents. */
  const saveChanges = async (): Promise<unknown> => isUnsaved() && save()

  async function documentOf(type: number): Promise<number> {
    const { documents } = await handleRequest('getActivityOrders', {
      filterBy: documentSearchBy.visit,
      filterValue: visit(),
    })
    return documents.find(({ OrderTypeId }) => OrderTypeId === type)?.OrderReqId ?? 0
  }

  const missing = (): number[] =>
    allLines().filter((line) => known(line).Id === statusId.outOfStock).map(({ cItemId }) => cItemId)

  /** Rack scans keep their own quantities, custom scans their answers: only product scans follow a document. */
  const follows = (type: number): boolean =>
    isProductScan() && !scan.isReadOnly && countsFor(type)

  async function comeBack(type: number): Promise<void> {
    show()
    if (!follows(type)) return
    const [isThere, items] = await Promise.all([
      documentOf(type),
      handleRequest('getInvoiceActivityItems', { visit: visit(), OrderTypeId: type }),
    ])
    const name = Lang.trans(names[type])
    const gone = takeOver(items, type).map(({ code, details }) => `[${code}]${details}`)
    if (isThere) await saveChanges()
    await forgetDocument()
    if (
      isThere &&
      iZOR.remindCreditMemo() &&
      items.some(({ ItemStatusId, creditCount }) => lineMeaning(ItemStatusId) === 'exchanged' && !creditCount)
    ) {
      await inform(
        Lang.trans('Invoice has Credits, please remember to create a Credit Memo to record Items Exchanged!'),
      )
    }
    if (!gone.length) return
    if (!isThere) await inform(fill(Lang.trans('gen_msg_119'), name))
    await notePopUp.show(Lang.trans('Message'), [fill(Lang.trans('gen_msg_118'), name), '', ...gone].join('\n'))
  }

  /** The page went away while a document was open that the scan has led to. */
  async function catchUp(): Promise<void> {
    const type = followedDocument(visit())
    if (type) await comeBack(type)
  }

  /** The scan is stored first: the document begins with what it has found. */
  async function createInvoice(type = Number(iZOR.showActivityNewOrderIconAction())): Promise<void> {
    await saveChanges()
    if (follows(type)) await followDocument(visit(), type)
    const [screen, OrderReqId] = await Promise.all([load('Order'), isZORPlus ? 0 : documentOf(type)])
    if (main().ui.currentCard !== ZORRovo[card]) return
    const name = isProductScan() ? Lang.trans('Product_Scan') : scan.name
    await screen.openInVisit(() => main().showBackButton(name, () => comeBack(type)), {
      OrderReqId,
      OrderTypeId: type,
      cAccountId: scan.results[0].cAccountId,
      cAccountStartEndTimeId: visit(),
      chain: scan.chain,
      scanned: card === 'RackMgrMulti' ? 'racks' : 'shelf',
      items: isZORPlus ? missing() : [],
    })
  }

  return { catchUp, createInvoice, createEOrder: () => createInvoice(documentType.eOrder) }
}
