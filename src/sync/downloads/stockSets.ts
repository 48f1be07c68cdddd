/*
 * Maps the short field names of incoming rows to the columns of the stock and catalog tables.
 * storeSet looks a set up by the name it arrives under, turns each row into values in the order of
 * `columns`, and upserts on the first column, so the key has to stay first. Only the stock
 * movements lose local rows that a full refresh didn't bring again; in the other sets such rows
 * stay, and `active` is stored as just another column.
 */
import { followOffice, keepsLedger, stockOfProducts } from '../../database/stockLedger'
import { flag, ifAbsent, ifUnset, isoDate, setsOf } from './setForm'

/**
 * One date serves all six laminate sets: a reply counts as an answer if it holds any of them, and
 * the date moves once, after the last page is stored.
 */
const laminates = 'lastItemLaminateSync'

/** Stock movements, returnable lines, price levels, laminates, sales history and the promotion calendar. */
export const stockSets = setsOf({
  InventoryItem: {
    table: 'cInventoryItem', area: 'lastInventoryItemSync', log: ['gen_msg_68'], replacedOnRefresh: true,
    columns: {
      cInventoryItemId: 'Id', cInventoryItemAdjustTypeId: 'tId', cInventoryItemSourceId: 'aId', pkId: 'pId',
      cItemId: 'iId', cInventoryItemDate: isoDate('d'), cWarehouseId: 'wId', quantity: 'qty', runningQty: 'rqty',
      refNumber: ifAbsent('refN', ''),
    },
    // Runs for every page, after its rows and any removal of old ones were added to the script, so
    // these statements see the new movements and succeed or fail with them.
    after(script, { set }) {
      // `keepsLedger()` below is asked while the script is still being put together, before
      // anything of this page is written.
      script.addStatement(followOffice(set.Result.map(({ Id }) => Number(Id))))
      // Until the whole ledger is there, the products keep the office's figure.
      if (keepsLedger()) script.addStatement(stockOfProducts)
    },
  },
  cRMAItem: {
    table: 'cRMAItem', area: 'lastRMAItemSync', log: ['gen_msg_136'],
    columns: {
      cRMAItemId: 'Id', cAccountId: 'aId', invoiceId: 'ivId', cItemId: 'iId', quantity: 'q', unitType: 'u', price: 'p',
      invoiceDate: isoDate('d'), active: flag('a'),
    },
  },
  cItemPriceLevel: {
    table: 'cItemPriceLevel', area: 'lastItemPriceLevelSync', log: ['gen_msg_134'],
    columns: { cItemPriceLevelId: 'Id', name: 'n', isDefault: flag('d'), active: flag('a') },
  },
  cItemPriceLevel1: {
    table: 'cItemPriceLevelXref', area: 'lastItemPriceLevelSync', log: ['gen_msg_134'],
    columns: { cItemPriceLevelXrefId: 'Id', cItemPriceLevelId: 'pId', cItemId: 'iId', price: 'p', active: flag('a') },
  },
  ItemLaminate: {
    table: 'cItemLaminate', area: laminates, log: ['gen_msg_69'],
    columns: {
      cItemLaminateId: 'Id', cItemLaminateTypeId: 'tId', name: 'n', notes: 'nt', sortId: ifUnset('sId', 1),
      active: flag('a'),
    },
  },
  ItemLaminate1: {
    table: 'cItemLaminateType', area: laminates, log: ['gen_msg_70'], columns: { cItemLaminateTypeId: 'Id', name: 'n' },
  },
  ItemLaminate2: {
    table: 'cItemLaminateXref', area: laminates, log: ['Saving Catalog Xref'],
    columns: {
      cItemLaminateXrefId: 'Id', cItemLaminateId: 'lId', cItemId: 'iId', row: 'r', pos: 'p', active: flag('a'),
    },
  },
  ItemLaminate3: {
    table: 'cItemLaminateActivityXref', area: laminates, log: ['gen_msg_71'],
    columns: { cItemLaminateActivityXref: 'Id', cItemLaminateId: 'lId', cActivityId: 'aId', active: flag('a') },
  },
  ItemLaminate4: {
    table: 'cItemLaminateConfig', area: laminates, log: ['Saving Catalog Config'],
    columns: { cItemLaminateConfigId: 'Id', name: 'n', defaultValue: 'd' },
  },
  ItemLaminate5: {
    table: 'cItemLaminateConfigXref', area: laminates, log: ['Saving Catalog Config'],
    columns: {
      cItemLaminateConfigXrefId: 'Id', cItemLaminateId: 'lId', cItemLaminateConfigId: 'cId', parameter: 'p',
      active: flag('a'),
    },
  },
  cItemSalesHistory: {
    table: 'cItemSalesHistory', area: 'lastItemSalesHistory', log: ['Sales History'],
    columns: {
      cItemSalesHistoryId: 'Id', cItemId: 'iId', '[year]': 'y', '[month]': 'm', qtyOrdered: ifUnset('q', 0),
      qtySold: ifUnset('qs', 0),
    },
  },
  cItemPromoCal: {
    table: 'cItemPromoCal', area: 'lastItemPromoCalSync', log: ['Saving Promo Data'],
    columns: {
      cItemPromoCalId: 'Id', cItemPromoCalTypeId: 'tId', cAccountId: 'aId', cItemId: 'iId', code: 'c', upcCode: 'upc',
      name: 'n', startDate: (row) => (row.st === '' ? '2014-01-01' : row.st),
      // Only an empty text becomes an open end: `st` '' with `ed` '2024-05-31' is stored as
      // 2014-01-01 to 2024-05-31. Other values pass through without the conversion that `isoDate`
      // does.
      endDate: (row) => (row.ed === '' ? '2100-01-01' : row.ed), unitCost: 'u', retail: 'r', discount: 'd',
      netCost: 'nc', salePrice: 'sp', grossProfit: 'gp', miscDate: 'md', miscQty: 'mq', miscText: 'mt',
      miscText2: 'mt2', active: 'a',
    },
  },
})
