import type { ResultSet } from '../resultSets'

/** Products, their prices and stock, and what customers bought and owe. */
export const productSets: Record<string, ResultSet> = {
  cItem: {
    table: 'cItem',
    columns: {
      Id: 'cItemId', gId: 'cItemGroupId', rId: 'cItemRatingId', code: 'code', Name: 'name', upc: 'upcCode',
      pack: 'packSize', lst: 'listPrice', msrp: 'msrp', misc: 'miscAmount', mp: 'minPrice', stk: 'inStock',
      exp: 'expectedDate', sId: 'sortId', pId: 'parentId', note: 'note', inv: 'inventory', mId: 'manufacturerId',
      ut: 'unitType', uw: 'unitWeight', gw: 'grossWeight', isN: 'isNew', te1: 'tax1Exempt', te2: 'tax2Exempt',
      m1: 'cItemMisc1Id', m2: 'cItemMisc2Id', m3: 'cItemMisc3Id', pl: 'priceLock', a: 'active',
    },
  },
  cItemGroup: {
    table: 'cItemGroup',
    columns: {
      Id: 'cItemGroupId', Name: 'name', on: 'oldname', p: 'OrgChartPathLabel', pId: 'parentId', a: 'active',
    },
  },
  cItemMisc: { table: 'cItemMisc1', columns: { Id: 'cItemMisc1Id', n: 'name', a: 'active' } },
  cItemMisc1: { table: 'cItemMisc2', columns: { Id: 'cItemMisc2Id', n: 'name', a: 'active' } },
  cItemMisc2: { table: 'cItemMisc3', columns: { Id: 'cItemMisc3Id', n: 'name', a: 'active' } },
  cImageMap: {
    table: 'cImageMap',
    columns: { Id: 'cImageMapId', tId: 'cImageMapTypeId', n: 'name', d: 'description', dt: 'data', a: 'active' },
  },
  // What the company pays itself.
  cItemVendor: {
    table: 'cItemVendor', forCustomers: 'none',
    columns: {
      Id: 'cItemVendorId', iId: 'cItemId', aId: 'cAccountId', vc: 'vendorCode', pr: 'price', moa: 'minOrderAmt',
      rk: 'rank', a: 'active',
    },
  },
  cItemChainCode: {
    table: 'cItemChainCode', account: 'cAccountId',
    columns: {
      Id: 'cItemChainCodeId', aId: 'cAccountId', iId: 'cItemId', vId: 'cVendorId', gId: 'cItemChainCodeGroupId',
      vn: 'vendorName', c: 'code', p: 'price', a: 'active',
    },
  },
  cItemChainCodeGroup: {
    table: 'cItemChainCodeGroup', columns: { Id: 'cItemChainCodeGroupId', n: 'name', a: 'active' },
  },
  cCustomerGroupPrice: {
    table: 'cCustomerGroupPrice',
    forCustomers: 'cCustomerGroupId IN (SELECT cCustomerGroupId FROM cCustomerGroupAccountXref WHERE cAccountId = ?)',
    columns: {
      Id: 'cCustomerGroupPriceId', iId: 'cItemId', cId: 'cCustomerGroupId', nP: 'newPrice', std: 'startDate',
      end: 'endDate',
    },
  },
  cCustomerPrice: {
    table: 'cCustomerPrice', account: 'cAccountId',
    columns: {
      Id: 'cCustomerPriceId', iId: 'cItemId', aId: 'cAccountId', nP: 'newPrice', std: 'startDate', end: 'endDate',
    },
  },
  cItemSpecial: {
    table: 'cItemSpecial',
    columns: {
      Id: 'cItemSpecialId', gId: 'cItemSpecialGroupId', cgId: 'cCustomerGroupId', iId: 'cItemId',
      cId: 'cCalculationTypeId', n: 'name', amt: 'amount', mamt: 'miscAmount', std: 'startDate', end: 'endDate',
      ref: 'refNumber', note: 'note', a: 'active',
    },
  },
  cCustomerTemplate: {
    table: 'cCustomerTemplate', account: 'cAccountId',
    columns: {
      Id: 'cCustomerTemplateId', aId: 'cAccountId', iId: 'cItemId', q1: 'QtyH1', q2: 'QtyH2', d1: 'HistDate1',
      d2: 'HistDate2', lp: 'LastPrice', cp: 'CurrentPrice', tId: 'cUnitTypeId', ut: 'unitType', a: 'active',
    },
  },
  cItemPriceLevel: {
    table: 'cItemPriceLevel', columns: { Id: 'cItemPriceLevelId', n: 'name', d: 'isDefault', a: 'active' },
  },
  cItemPriceLevel1: {
    table: 'cItemPriceLevelXref',
    columns: {
      Id: 'cItemPriceLevelXrefId', pId: 'cItemPriceLevelId', iId: 'cItemId', p: 'price', a: 'active',
    },
  },
  cItemSalesHistory: {
    table: 'cItemSalesHistory', forCustomers: 'none',
    columns: {
      Id: 'cItemSalesHistoryId', iId: 'cItemId', y: 'year', m: 'month', q: 'qtyOrdered', qs: 'qtySold',
    },
  },
  cItemPromoCal: {
    table: 'cItemPromoCal', account: 'cAccountId',
    columns: {
      Id: 'cItemPromoCalId', tId: 'cItemPromoCalTypeId', aId: 'cAccountId', iId: 'cItemId', c: 'code', upc: 'upcCode',
      n: 'name', st: 'startDate', ed: 'endDate', u: 'unitCost', r: 'retail', d: 'discount', nc: 'netCost',
      sp: 'salePrice', gp: 'grossProfit', md: 'miscDate', mq: 'miscQty', mt: 'miscText', mt2: 'miscText2', a: 'active',
    },
  },
  InventoryItem: {
    table: 'cInventoryItem', forCustomers: 'none',
    counted: { by: 'madeBy', quantity: 'quantity', stock: ['cItemId', 'cWarehouseId'] },
    columns: {
      Id: 'cInventoryItemId', tId: 'cInventoryItemAdjustTypeId', aId: 'cInventoryItemSourceId', pId: 'pkId',
      iId: 'cItemId', d: 'cInventoryItemDate', wId: 'cWarehouseId', qty: 'quantity', rqty: 'runningQty',
      refN: 'refNumber', by: 'madeBy',
    },
  },
  cRMAItem: {
    table: 'cRMAItem', account: 'cAccountId',
    columns: {
      Id: 'cRMAItemId', aId: 'cAccountId', ivId: 'invoiceId', iId: 'cItemId', q: 'quantity', u: 'unitType', p: 'price',
      d: 'invoiceDate', a: 'active',
    },
  },
  cInvoice: {
    table: 'cInvoice', account: 'cAccountId',
    columns: {
      Id: 'cInvoiceId', tId: 'cInvoiceTypeId', sId: 'cInvoiceStatusId', aId: 'cAccountId', dt: 'cInvoiceDate',
      dd: 'dueDate', sd: 'shipDate', r: 'refNumber', m: 'memo', tax: 'taxAmount', da: 'discountAmount',
      ta: 'totalAmount', tp: 'paymentAmount', v: 'void',
    },
  },
  ItemLaminate: {
    table: 'cItemLaminate',
    columns: {
      Id: 'cItemLaminateId', tId: 'cItemLaminateTypeId', n: 'name', nt: 'notes', sId: 'sortId', a: 'active',
    },
  },
  ItemLaminate1: { table: 'cItemLaminateType', columns: { Id: 'cItemLaminateTypeId', n: 'name' } },
  ItemLaminate2: {
    table: 'cItemLaminateXref',
    columns: {
      Id: 'cItemLaminateXrefId', lId: 'cItemLaminateId', iId: 'cItemId', r: 'row', p: 'pos', a: 'active',
    },
  },
  ItemLaminate3: {
    table: 'cItemLaminateActivityXref',
    columns: {
      Id: 'cItemLaminateActivityXref', lId: 'cItemLaminateId', aId: 'cActivityId', a: 'active',
    },
  },
  ItemLaminate4: {
    table: 'cItemLaminateConfig', columns: { Id: 'cItemLaminateConfigId', n: 'name', d: 'defaultValue' },
  },
  ItemLaminate5: {
    table: 'cItemLaminateConfigXref',
    columns: {
      Id: 'cItemLaminateConfigXrefId', lId: 'cItemLaminateId', cId: 'cItemLaminateConfigId', p: 'parameter',
      a: 'active',
    },
  },
}
