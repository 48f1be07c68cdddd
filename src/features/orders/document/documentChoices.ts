import { contactType } from '../../../database/accountCodes'
import { MAIN_WAREHOUSE } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { showDistributor } from '../../../device/features'
import { handleRequest } from '../../../framework/commands'
import { isBOJ, isQEL } from '../../../framework/environment'
import { Lang } from '../../../lang/lang'
import { documentTypes, movesGoods } from '../../documents/documentTypes'
import type { DocumentHeader } from '../../documents/types'
import { warehouseFilter } from '../../products/searchCodes'

/** What the select of the third tab offers, and which products a document of a type is filled with. */

export interface DocumentChoice {
  Id: number
  name: string
}

const rmaReasons = (): DocumentChoice[] => [
  { Id: 1, name: Lang.trans('[RMCDL] RMA:CUSTOMER DID NOT LIKE') },
  { Id: 2, name: Lang.trans('[RMDAT] RMA:DATE TOO OLD') },
  { Id: 3, name: Lang.trans('[RMDMG] RMA:DAMAGED PRODUCT') },
  { Id: 4, name: Lang.trans('[RMWP] RMA:WRONG PRODUCT') },
]

/** Nothing when the type has no select. */
export function choiceLabel(type: number): string {
  const { select } = documentTypes[type]
  // Companies that take cards keep something else in the distributor's place.
  if (select === 'usual') return showDistributor(type) && !iZOR.isMorv() ? Lang.trans('Distributor') : ''
  if (select === 'none') return ''
  const phrases = {
    distributor: 'Distributor', reason: 'Reason Code', toWarehouse: 'toWarehouse', warehouse: 'Warehouse',
  } as const
  return Lang.trans(phrases[select])
}

/** Goods can go to all of them. Whoever counts a warehouse may not see all, but sees that one. */
async function warehousesFor(type: number, named: number): Promise<DocumentChoice[]> {
  const { warehouses: kind = 'all', party } = documentTypes[type]
  const seesAll = movesGoods(type) || (iZOR.isInventoryManager() && party === 'house')
  const own = [iZOR.getWarehouseId(), iZOR.getWarehouse2Id()]
  const warehouses = await handleRequest('getWarehouse', { named, warehouses: seesAll ? undefined : own })
  return warehouses.filter(({ Id, name }) =>
    Id === named || kind === 'all' || name.includes('FREE-') === (kind === 'onlyFree'))
}

export async function choicesFor({ OrderTypeId: type, cDistributorId }: DocumentHeader): Promise<DocumentChoice[]> {
  if (!choiceLabel(type)) return []
  const { select } = documentTypes[type]
  if (select === 'reason') return rmaReasons()
  if (select === 'toWarehouse' || select === 'warehouse') return warehousesFor(type, cDistributorId)
  const cContactTypeId = isQEL || isBOJ ? contactType.vendor : contactType.distributor
  return handleRequest('getDistributors', {
    filterBy: 0, filterValue: '', cContactTypeId, alsoAccount: cDistributorId,
  })
}

/** The warehouse whose products are offered, one of `warehouseFilter`, or 0 for all products. */
export function productLimit(type: number): number {
  const main = iZOR.getWarehouseId()
  switch (documentTypes[type].products) {
    case 'checkedStock':
      return bGetSetting('CheckInventory') && !iZOR.noWarehouseProductFilter() && main !== MAIN_WAREHOUSE ? main : 0
    case 'main': return main
    case 'second': return iZOR.getWarehouse2Id()
    case 'vendor': return warehouseFilter.vendorPurchase
    case 'count': return warehouseFilter.physicalCount
    default: return 0
  }
}

/** The warehouse that a document's goods leave from. */
export const sourceOf = (type: number): number =>
  (documentTypes[type].from === 'second' ? iZOR.getWarehouse2Id() : iZOR.getWarehouseId())

/** Its name, where users should see it. */
export async function fromWarehouse(type: number): Promise<string> {
  if (!documentTypes[type].from) return ''
  const [warehouse] = await handleRequest('getWarehouse', { warehouses: [sourceOf(type)] })
  return warehouse?.name ?? ''
}
