/** What a device can download: the result sets of every request kind, in the order of the reply. */
export interface Download {
  sets: string[]
  /** The set that travels in pages; the others come with the first page. */
  paged?: string
  /** Where the date of the last synchronisation stands among the arguments of a stored-procedure request; none: no date. */
  dateAt?: number | 'none'
  /** Where the accounts stand whose rows are wanted; a request by its own fields names them as "accounts". */
  accountsAt?: number
}

const sets = (...names: string[]): Download => ({ sets: names })
const paged = (...names: string[]): Download => ({ sets: names, paged: names.at(-1) })

/** A first set under the plain name, and further ones numbered from 1. */
const numbered = (name: string, last: number): Download => ({
  sets: [name, ...Array.from({ length: last }, (_, index) => `${name}${index + 1}`)],
})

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
  cTaxRate: numbered('cTaxRate', 1),
  cItemMisc: numbered('cItemMisc', 2),
  cTask: numbered('cTask', 11),
  cAudit: { ...numbered('cAudit', 3), dateAt: 2 },
  cContract: numbered('cContract', 5),
  cImageMap: sets('cImageMap'),
  cInvoice: sets('cInvoice'),
  cCustomField: numbered('cCustomField', 4),
  cMessage: sets('cMessage'),
  cChat: sets('cChatContact', 'cChatLog'),
  cNote: sets('cNote'),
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
  cActivityAccountByIds: { ...sets('cActivityAccountByIds'), dateAt: 'none', accountsAt: 1 },
  cItemSalesHistory: sets('cItemSalesHistory'),
  cActivityAccount: sets('cActivityAccount'),
  cActivityGrid: sets(
    'cItemRetailAuthGrid',
    'cItemRetailRack',
    'cItemRetailLocation',
    'cItemRetailRackLocationXref',
    'cItemRetailRackLocationItemXref',
  ),
  cActivityRackXref: sets('cActivityRackXref'),
  ItemLaminate: numbered('ItemLaminate', 5),
  InventoryItem: paged('InventoryItem'),
  cRMAItem: paged('cRMAItem'),
  cItemPriceLevel: paged('cItemPriceLevel', 'cItemPriceLevel1'),
  cFile: sets('cFile', 'cItemFileXref'),
  cFiles: sets('cFiles'),
  cItemPromoCal: sets('cItemPromoCal'),
}
