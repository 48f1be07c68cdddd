/** What a device can download: the result sets of every request kind, in the order of the reply. */
export interface Download {
  /**
   * The order matters, because it is the order of the reply: cItem sends cItemGroup first and
   * cItem second.
   */
  sets: string[]
  /** The set that travels in pages; the others come with the first page. */
  paged?: string
  /** The stored procedure that is asked, and what its arguments are. */
  procedure?: [name: string, ...params: Param[]]
  /** The request names the date itself: always without a procedure, seldom with one. */
  namesDate?: boolean
}

/**
 * The kinds of argument a procedure can take. They are given by position, so one may come twice,
 * as "user" does for cTask.
 */
type Param = 'user' | 'date' | 'flag' | 'accounts' | 'database' | 'edition'

/**
 * Without a procedure, which by the rule above means that the request names the date itself.
 */
const sets = (...names: string[]): Download => ({ sets: names })
/**
 * The argument list that most procedures here share. Those with another one, such as spSyncAudit
 * with its database, write it out in the table.
 */
const asked = (procedure: string): Download['procedure'] => [procedure, 'user', 'date', 'flag']
/**
 * The last name is the set that travels in pages. For cItemPriceLevel that is cItemPriceLevel1,
 * while cItemPriceLevel itself comes whole with the first page.
 */
const paged = (...names: string[]): Download => ({ sets: names, paged: names.at(-1) })

/** A first set under the plain name, and further ones numbered from 1. */
const numbered = (name: string, last: number): Download => ({
  sets: [name, ...Array.from({ length: last }, (_, index) => `${name}${index + 1}`)],
})

/**
 * The key is the request kind, which need not be the name of a set: RefTables brings ten sets and
 * none called that. The helpers give the sets, and an entry spreads their result to add a
 * procedure or namesDate. The number in a numbered entry is the last suffix, not the count: cTask
 * with 11 has twelve sets, from cTask and cTask1 up to cTask11. A set added in the middle would
 * shift those after it in the reply.
 */
export const downloads: Record<string, Download> = {
  cAccount: paged('cAccount'),
  cCustomerTemplate: paged('cCustomerTemplate'),
  cItem: sets('cItemGroup', 'cItem'),
  cCustomerPrice: sets(
    'cCustomerGroup',
    'cCustomerGroupAccountXref',
    'cCustomerGroupAccountXrefDeleted',
    'cCustomerGroupPrice',
    'cCustomerGroupPriceDeleted',
    'cItemSpecial',
    'cCustomerPrice',
    'cCustomerPriceDeleted',
  ),
  RefTables: sets(
    'cOrderCallGroupStatus',
    'cItemStatus',
    'cPaymentType',
    'cStatus',
    'cItemRetailStatus',
    'cItemRating',
    'cFileType',
    'cEmployeeTimeType',
    'cWarehouse',
    'cOperator',
  ),
  cItemVendor: sets('cItemVendor', 'cItemChainCode', 'cItemChainCodeGroup'),
  cRoute: sets('cRoute', 'cRouteXref'),
  cTaxRate: { ...numbered('cTaxRate', 1), procedure: asked('spSyncTaxRate') },
  cItemMisc: { ...numbered('cItemMisc', 2), procedure: asked('spSyncItemMisc') },
  cTask: {
    ...numbered('cTask', 11),
    procedure: ['ZOR_1000..spSyncTask', 'user', 'date', 'user', 'database', 'edition', 'flag'],
  },
  cAudit: { ...numbered('cAudit', 3), procedure: ['ZOR_1000..spSyncAudit', 'user', 'database', 'date', 'flag'] },
  cContract: { ...numbered('cContract', 5), procedure: asked('spSyncContract') },
  cImageMap: { ...sets('cImageMap'), procedure: asked('spSyncImageMap') },
  cInvoice: { ...sets('cInvoice'), procedure: asked('spSyncOpenInvoices') },
  cCustomField: { ...numbered('cCustomField', 4), procedure: asked('spSyncCustomFieldValuesV2') },
  cMessage: sets('cMessage'),
  cChat: sets('cChatContact', 'cChatLog'),
  cNote: { ...sets('cNote'), procedure: asked('spSyncNotes') },
  cActivity: sets(
    'cActivity',
    'cActivityDetail',
    'cActivityDetailMisc',
    'cActivityGroup',
    'cActivitySchedule',
    'cActivityLegend',
    'cActivityLegendXref',
    'cActivityCycle',
    'cActivityCycleXref',
    'cActivityItemGroup',
    'cActivityItemGroupXref',
    'cActivityItemGroupActXref',
  ),
  cActivityResultDetailHistory: paged('cActivityResultDetailHistory'),
  cActivityResultScanHistory: paged('cActivityResultScanHistory'),
  cActivityAccountByIds: {
    ...sets('cActivityAccountByIds'), procedure: ['spSyncActivityAccountByIds', 'user', 'accounts'],
  },
  cItemSalesHistory: { ...sets('cItemSalesHistory'), procedure: asked('spSyncItemSalesHistory'), namesDate: true },
  cActivityAccount: sets('cActivityAccount'),
  cActivityGrid: sets(
    'cItemRetailAuthGrid',
    'cItemRetailRack',
    'cItemRetailLocation',
    'cItemRetailRackLocationXref',
    'cItemRetailRackLocationItemXref',
  ),
  cActivityRackXref: sets('cActivityRackXref'),
  ItemLaminate: { ...numbered('ItemLaminate', 5), procedure: ['spSyncItemLaminate'], namesDate: true },
  InventoryItem: { ...paged('InventoryItem'), procedure: asked('spSyncInventoryItem') },
  cRMAItem: { ...paged('cRMAItem'), procedure: asked('spSyncRMAItem') },
  cItemPriceLevel: { ...paged('cItemPriceLevel', 'cItemPriceLevel1'), procedure: asked('spSyncItemPriceLevel') },
  cFile: sets('cFile', 'cItemFileXref'),
  cFiles: sets('cFiles'),
  cItemPromoCal: { ...sets('cItemPromoCal'), procedure: asked('spSyncItemPromoCal') },
}
