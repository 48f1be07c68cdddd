import { handleRequest } from '../../../framework/commands'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { checkLoginCredentials } from '../../../shell/loginGate'
import { main } from '../../../shell/main'
import type { PendingPOItem } from '../../documentSearch/purchaseOrders'
import { SALE } from '../../documents/lineMeaning'
import { unitType, type Line } from '../../documents/types'
import { setAccount } from '../customer/account'
import { changeLine } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { editAllLines, showOrder } from '../document/cards'
import { loadLines } from './opening'

/**
 * The office knows what has come by the number of the ordered line: a product that was ordered twice, be it on two
 * purchase orders, arrives on two lines.
 */
function lineFor({ cItemId, cPOItemXrefId }: PendingPOItem): Line | undefined {
  const same = lines.records.filter((line) => line.cItemId === cItemId)
  const line = same.find(({ misc }) => Number(misc) === cPOItemXrefId) ?? same.find(({ misc }) => !misc)
  if (line || !same.length) return line
  const copy = { ...same[0], cItemXrefId: lines.nextId(), itemlinenumber: lines.lastNumber + 1 }
  lines.add(copy)
  return copy
}

/** Fills a receive document with what was ordered; what came in another quantity is corrected in the list. */
export async function receiveItems(items: PendingPOItem[]): Promise<void> {
  if (!items.length) return
  const vendor = await handleRequest('getCustomerDetails', { key: items[0].cAccountId })
  if (vendor) await setAccount(vendor)
  await loadLines({ from: 'items', items: items.map(({ cItemId }) => cItemId) })
  for (const item of items) {
    const line = lineFor(item)
    if (!line) continue
    changeLine(line.cItemXrefId, {
      price: item.unitPrice, qty: item.quantityReceived, misc: item.cPOItemXrefId, cUnitTypeId: unitType.cases,
      ItemStatusId: SALE,
    })
  }
}

/** The user picks one of the purchase orders that the office waits for, and finds its goods on the document. */
export async function receivePO(showItems: () => void): Promise<void> {
  if (!(await checkLoginCredentials())) return
  const search = await load('SearchResult')
  if (main().ui.currentCard !== ZORRovo.Order) return
  main().showBackButton(Lang.trans('Receive'), showOrder)
  await search.pickPurchaseOrder(async (items) => {
    await receiveItems(items)
    showItems()
    await editAllLines()
  })
}
