/** Documents made on the device, templates, payments and open invoices. */
export const documentTables = {
  OrderReq: {
    OrderReqId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', OrderTypeId: 'INTEGER', cStatusId: 'INTEGER',
    cAccountId: 'INTEGER', cContactId: 'INTEGER', cDistributorId: 'INTEGER', CompanyName: 'VARCHAR(70)',
    ContactName: 'VARCHAR(70)', BillTo: 'VARCHAR(70)', ShipTo: 'VARCHAR(70)', refNumber: 'VARCHAR(40)',
    miscTxt: 'VARCHAR(60)', cAccountMisc1: 'VARCHAR(100)', CustomerPO: 'VARCHAR(40)', ShipDate: 'DATETIME',
    Memo: 'VARCHAR(255)', email: 'VARCHAR(180)', fax: 'VARCHAR(15)', accountStartEndTimeId: 'INTEGER',
    OrderReqDate: 'DATETIME', OrderId: 'INTEGER', InvoiceId: 'INTEGER', paymentAmount: 'DEC(6,4)',
    discountAmount: 'DEC(6,4)', taxAmount: 'DEC(6,4)', totalAmount: 'DEC(6,4)', toPrint: 'TINYINTEGER',
    void: 'TINYINTEGER', SyncFlag: 'INTEGER', miscId: 'INTEGER', misc2Id: 'INTEGER', cUserDeviceId: 'INTEGER',
    modifyDateTime: 'DATETIME', insertDateTime: 'DATETIME', mayHaveArrived: 'TINYINT', isInFunds: 'TINYINT',
    sendsMail: 'TINYINT',
  },
  ItemXref: {
    ItemXrefId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', OrderReqId: 'INTEGER', ItemStatusId: 'INTEGER',
    itemlinenumber: 'INTEGER', code: 'VARCHAR(20)', upcCode: 'VARCHAR(20)', name: 'VARCHAR(100)', cItemId: 'INTEGER',
    qty: 'DEC(6,4)', misc: 'VARCHAR(60)', unitPrice: 'DEC(6,4)', origPrice: 'DEC(6,4)', discount: 'DEC(6,4)',
    miscAmount: 'DEC(6,4)', packSize: 'INTEGER', cUnitTypeId: 'INTEGER', cWarehouseId: 'INTEGER', parentId: 'INTEGER',
    isDiscountPicked: 'TINYINT',
  },
  cCustomerTemplate: {
    cCustomerTemplateId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', cItemId: 'INTEGER', QtyH1: 'DEC(6,4)',
    QtyH2: 'DEC(6,4)', HistDate1: 'DATETIME', HistDate2: 'DATETIME', LastPrice: 'DEC(6,4)', CurrentPrice: 'DEC(6,4)',
    cUnitTypeId: 'INTEGER', unitType: 'VARCHAR(40)', active: 'TINYINT', syncFlag: 'TINYINT',
  },
  cOrderItemXref: {
    cOrderItemXrefId: 'INTEGER PRIMARY KEY', cOrderItemStatusId: 'INTEGER', cOrderId: 'INTEGER', cItemId: 'INTEGER',
    itemCode: 'VARCHAR(20)', upcCode: 'VARCHAR(20)', itemName: 'VARCHAR(120)', packSize: 'INTEGER',
    unitTypeCode: 'VARCHAR(20)', quantity: 'DEC(6,4)', qtySent: 'DEC(6,4)', grossWeight: 'DEC(6,4)',
    location: 'VARCHAR(20)', cStatusId: 'INTEGER', SyncFlag: 'TINYINT',
  },
  cPayment: {
    cPaymentId: 'INTEGER PRIMARY KEY', cPaymentSourceId: 'INTEGER', cPaymentTypeId: 'INTEGER', cAccountId: 'INTEGER',
    paymentDate: 'DATETIME', amount: 'DEC(6,4)', refNumber: 'VARCHAR(20)', note: 'VARCHAR(255)', syncFlag: 'TINYINT',
    mayHaveArrived: 'TINYINT',
  },
  cPaymentXref: {
    cPaymentXrefId: 'INTEGER PRIMARY KEY', cPaymentId: 'INTEGER', pkId: 'INTEGER', amount: 'DEC(6,4)',
    syncFlag: 'TINYINT',
  },
  cPaymentType: { cPaymentTypeId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cInvoice: {
    cInvoiceId: 'INTEGER PRIMARY KEY', cInvoiceTypeId: 'INTEGER', cInvoiceStatusId: 'INTEGER', cAccountId: 'INTEGER',
    cInvoiceDate: 'DATETIME', dueDate: 'DATETIME', shipDate: 'DATETIME', refNumber: 'VARCHAR(20)', memo: 'VARCHAR(128)',
    taxAmount: 'DEC(6,4)', discountAmount: 'DEC(6,4)', totalAmount: 'DEC(6,4)', paymentAmount: 'DEC(6,4)',
    syncFlag: 'TINYINT', void: 'TINYINT',
  },
}
