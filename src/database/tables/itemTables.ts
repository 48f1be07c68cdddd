/** Products with their prices, specials, codes, stock and laminates. */
export const itemTables = {
  cItem: {
    cItemId: 'INTEGER UNIQUE', cItemGroupId: 'INTEGER', cItemRatingId: 'INTEGER', code: 'VARCHAR(20)',
    name: 'VARCHAR(60)', upcCode: 'VARCHAR(20)', packSize: 'INTEGER', listPrice: 'DEC(6,4)', msrp: 'DEC(6,4)',
    miscAmount: 'DEC(6,4)', minPrice: 'DEC(6,4)', inStock: 'DEC(6,4)', expectedDate: 'DATETIME',
    sortId: 'INTEGER', parentId: 'INTEGER', imageName: 'varchar(12)', isPriceLevel: 'TINYINT', note: 'VARCHAR(2048)',
    inventory: 'TINYINT', manufacturerId: 'INTEGER', manufacturer: 'VARCHAR(60)', unitType: 'VARCHAR(10)',
    unitWeight: 'DEC(6,4)', grossWeight: 'DEC(6,4)', isNew: 'TINYINT', cItemMisc1Id: 'INTEGER', cItemMisc2Id: 'INTEGER',
    cItemMisc3Id: 'INTEGER', tax1Exempt: 'TINYINT', tax2Exempt: 'TINYINT', priceLock: 'TINYINT', active: 'TINYINT',
  },
  cItemGroup: {
    cItemGroupId: 'INTEGER UNIQUE', name: 'VARCHAR(60)', oldname: 'VARCHAR(60)', OrgChartPathLabel: 'VARCHAR(60)',
    parentId: 'INTEGER', active: 'TINYINT',
  },
  cItemStatus: { cItemStatusId: 'INTEGER PRIMARY KEY', code: 'VARCHAR(4)', name: 'VARCHAR(60)', parentId: 'INTEGER' },
  cCustomerGroupPrice: {
    cCustomerGroupPriceId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', cCustomerGroupId: 'INTEGER', newPrice: 'DEC(6,4)',
    startDate: 'DATETIME', endDate: 'DATETIME',
  },
  cCustomerPrice: {
    cCustomerPriceId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', cAccountId: 'INTEGER', newPrice: 'DEC(6,4)',
    startDate: 'DATETIME', endDate: 'DATETIME',
  },
  cItemPriceLevel: {
    cItemPriceLevelId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', isDefault: 'TINYINT', active: 'TINYINT',
  },
  cItemPriceLevelXref: {
    cItemPriceLevelXrefId: 'INTEGER PRIMARY KEY', cItemPriceLevelId: 'INTEGER', cItemId: 'INTEGER', price: 'DEC(6,4)',
    active: 'TINYINT',
  },
  cItemSpecial: {
    cItemSpecialId: 'INTEGER PRIMARY KEY', cItemSpecialGroupId: 'INTEGER', cCustomerGroupId: 'INTEGER',
    cItemId: 'INTEGER', cCalculationTypeId: 'INTEGER', amount: 'DEC(6,4)', miscAmount: 'DEC(6,4)', name: 'VARCHAR(60)',
    refNumber: 'VARCHAR(20)', note: 'VARCHAR(256)', startDate: 'DATETIME', endDate: 'DATETIME', active: 'TINYINT',
  },
  cItemSpecialExclude: {
    cItemSpecialExcludeId: 'INTEGER PRIMARY KEY', cItemSpecialId: 'INTEGER', cAccountId: 'INTEGER', active: 'TINYINT',
  },
  cItemExclude: { cItemExcludeId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', cAccountId: 'INTEGER', active: 'TINYINT' },
  cItemChainCode: {
    cItemChainCodeId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', cItemId: 'INTEGER', cVendorId: 'INTEGER',
    cItemChainCodeGroupId: 'INTEGER', vendorName: 'VARCHAR(60)', code: 'VARCHAR(20)', price: 'DEC(6,4)',
    active: 'TINYINT',
  },
  cItemChainCodeGroup: { cItemChainCodeGroupId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemVendor: {
    cItemVendorId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', cAccountId: 'INTEGER', vendorCode: 'VARCHAR(20)',
    price: 'DEC(6,4)', minOrderAmt: 'INTEGER', rank: 'INTEGER', active: 'TINYINT',
  },
  cItemRating: { cItemRatingId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemMisc1: { cItemMisc1Id: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemMisc2: { cItemMisc2Id: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemMisc3: { cItemMisc3Id: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cInventoryItem: {
    cInventoryItemId: 'INTEGER PRIMARY KEY', cInventoryItemAdjustTypeId: 'INTEGER', cInventoryItemSourceId: 'INTEGER',
    pkId: 'INTEGER', cItemId: 'INTEGER', cInventoryItemDate: 'DATETIME', cWarehouseId: 'INTEGER', quantity: 'DEC(6,4)',
    runningQty: 'DEC(6,4)', refNumber: 'varchar(20)',
  },
  cWarehouse: { cWarehouseId: 'INTEGER PRIMARY KEY', Code: 'VARCHAR(10)', name: 'VARCHAR(60)', active: 'TINYINT' },
  cRMAItem: {
    cRMAItemId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', invoiceId: 'INTEGER', cItemId: 'INTEGER',
    quantity: 'DEC(6,4)', unitType: 'VARCHAR(20)', price: 'DEC(6,4)', invoiceDate: 'DATETIME', active: 'TINYINT',
  },
  cItemSalesHistory: {
    cItemSalesHistoryId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', '[year]': 'INTEGER', '[month]': 'INTEGER',
    qtyOrdered: 'DEC(6,4)', qtySold: 'DEC(6,4)',
  },
  cItemLaminate: {
    cItemLaminateId: 'INTEGER PRIMARY KEY', cItemLaminateTypeId: 'INTEGER', name: 'VARCHAR(60)', notes: 'VARCHAR(256)',
    sortId: 'INTEGER', active: 'TINYINT',
  },
  cItemLaminateType: { cItemLaminateTypeId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)' },
  cItemLaminateXref: {
    cItemLaminateXrefId: 'INTEGER PRIMARY KEY', cItemLaminateId: 'INTEGER', cItemId: 'INTEGER', row: 'INTEGER',
    pos: 'INTEGER', active: 'TINYINT',
  },
  cItemLaminateActivityXref: {
    cItemLaminateActivityXref: 'INTEGER PRIMARY KEY', cItemLaminateId: 'INTEGER', cActivityId: 'INTEGER',
    active: 'TINYINT',
  },
  cItemLaminateConfig: {
    cItemLaminateConfigId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', defaultValue: 'VARCHAR(40)',
  },
  cItemLaminateConfigXref: {
    cItemLaminateConfigXrefId: 'INTEGER PRIMARY KEY', cItemLaminateId: 'INTEGER', cItemLaminateConfigId: 'INTEGER',
    parameter: 'VARCHAR(40)', active: 'TINYINT',
  },
}
