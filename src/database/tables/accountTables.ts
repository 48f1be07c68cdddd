/**
 * Settings, accounts and their groups, custom fields, taxes, routes, notes, messages, chat,
 * positions, time, calls and files.
 */
export const accountTables = {
  cConfig: { name: 'VARCHAR(20) PRIMARY KEY', parameter: 'VARCHAR(60)', syncFlag: 'TINYINT' },
  cAccount: {
    cContactId: 'INTEGER UNIQUE', cAccountId: 'INTEGER', customerId: 'INTEGER', cContactTypeId: 'INTEGER',
    cStatusId: 'INTEGER', accountRepId: 'INTEGER', name: 'VARCHAR(120)', contact: 'VARCHAR(70)',
    refNumber: 'VARCHAR(20)', terms: 'VARCHAR(20)', address: 'VARCHAR(60)', address2: 'VARCHAR(60)',
    city: 'VARCHAR(40)', state: 'VARCHAR(2)', zipCode: 'VARCHAR(10)', country: 'VARCHAR(60)', latitude: 'DOUBLE',
    longitude: 'DOUBLE', phone: 'VARCHAR(12)', fax: 'VARCHAR(12)', email: 'VARCHAR(120)', creditLine: 'DEC(6,4)',
    balance: 'DEC(6,4)', parentId: 'INTEGER', frequency: 'INTEGER', lastVisit: 'DATETIME', prevVisit: 'DATETIME',
    isPrimary: 'TINYINT', tax1Exempt: 'TINYINT', tax2Exempt: 'TINYINT', cInvoiceTemplateId: 'INTEGER',
    miscText: 'VARCHAR(256)', miscVal1: 'INTEGER', syncFlag: 'TINYINT', active: 'TINYINT',
  },
  /** Contacts that could stand for an account, each as the office sent it. */
  cAccountContact: { cContactId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', contact: 'TEXT' },
  cCustomerGroup: { cCustomerGroupId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cCustomerGroupAccountXref: {
    cCustomerGroupAccountXrefId: 'INTEGER PRIMARY KEY', cCustomerGroupId: 'INTEGER', cAccountId: 'INTEGER',
  },
  cCustomField: {
    cCustomFieldId: 'INTEGER PRIMARY KEY', cTableId: 'INTEGER', name: 'VARCHAR(60)', sortId: 'INTEGER',
    active: 'TINYINT',
  },
  cCustomFieldValue: {
    cCustomFieldValueId: 'INTEGER PRIMARY KEY', cCustomFieldId: 'INTEGER', pkId: 'INTEGER', value: 'VARCHAR(60)',
  },
  cCustomFieldOption: {
    cCustomFieldOptionId: 'INTEGER PRIMARY KEY', cTableId: 'INTEGER', name: 'VARCHAR(60)', sortId: 'INTEGER',
    active: 'TINYINT',
  },
  cCustomFieldOptionValue: {
    cCustomFieldOptionValueId: 'INTEGER PRIMARY KEY', cCustomFieldOptionId: 'INTEGER', value: 'VARCHAR(60)',
    active: 'TINYINT',
  },
  cCustomFieldOptionValueXref: {
    cCustomFieldOptionValueXrefId: 'INTEGER PRIMARY KEY', cCustomFieldOptionValueId: 'INTEGER', pkId: 'INTEGER',
    active: 'TINYINT',
  },
  cTaxRate: { cTaxRateId: 'INTEGER PRIMARY KEY', taxRate: 'DEC(6,4)', taxRate2: 'DEC(6,4)', active: 'TINYINT' },
  cTaxRateAccountXref: {
    cTaxRateAccountXrefId: 'INTEGER PRIMARY KEY', cTaxRateId: 'INTEGER', cAccountId: 'INTEGER', active: 'TINYINT',
  },
  cRoute: {
    cRouteId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', sortId: 'INTEGER', active: 'TINYINTEGER', SyncFlag: 'INTEGER',
  },
  cRouteXref: {
    cRouteXrefId: 'INTEGER PRIMARY KEY', cRouteId: 'INTEGER', cAccountId: 'INTEGER', sortId: 'INTEGER',
    active: 'TINYINTEGER', SyncFlag: 'INTEGER',
  },
  cNote: {
    cNoteId: 'INTEGER PRIMARY KEY', cNoteGroupId: 'INTEGER', cAccountId: 'INTEGER', note: 'VARCHAR(2048)',
    cNoteTypeId: 'INTEGER', noteDate: 'DATETIME', SyncFlag: 'INTEGER', mayHaveArrived: 'TINYINT',
  },
  cMessage: {
    cMessageId: 'INTEGER PRIMARY KEY', cMessageStatusId: 'INTEGER', subject: 'VARCHAR(60)', message: 'VARCHAR(2048)',
    startDate: 'DATETIME', endDate: 'DATETIME', dateTimeRead: 'DATETIME', active: 'TINYINT', SyncFlag: 'TINYINT',
  },
  cChatContact: {
    cChatContactId: 'INTEGER PRIMARY KEY', chatContactUserId: 'INTEGER', name: 'VARCHAR(80)', userName: 'VARCHAR(60)',
    pubchannel: 'VARCHAR(40)', unread: 'TINYINT', active: 'TINYINT', syncFlag: 'TINYINT',
  },
  cChatLog: {
    cChatLogId: 'INTEGER PRIMARY KEY', cChatLogStatusId: 'INTEGER', cChatContactId: 'INTEGER',
    '[from]': 'VARCHAR(1024)', message: 'VARCHAR(1024)', chatDate: 'DATETIME', syncFlag: 'TINYINT',
  },
  cGPSData: {
    cGPSDataId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', pkTypeId: 'INTEGER', pkId: 'INTEGER', latitude: 'REAL',
    longitude: 'REAL', insertDateTime: 'DATETIME', SyncFlag: 'TINYINT',
  },
  cEmployeeTime: {
    cEmployeeTimeId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', cEmployeeTimeTypeId: 'INTEGER',
    cAccountId: 'INTEGER', CheckInDate: 'DATETIME', CheckOutDate: 'DATETIME', SyncFlag: 'TINYINT',
  },
  cEmployeeTimeType: {
    cEmployeeTimeTypeId: 'INTEGER PRIMARY KEY', cEmployeeTimeTypeGroupId: 'INTEGER', name: 'VARCHAR(60)',
    active: 'TINYINT',
  },
  cAccountStartEndTime: {
    cAccountStartEndTimeId: 'INTEGER PRIMARY KEY', TypeId: 'INTEGER', cAccountId: 'INTEGER', startDateTime: 'DATETIME',
    endDateTime: 'DATETIME', SyncFlag: 'TINYINT',
  },
  cImage: {
    cImageId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', pkTypeId: '', pkId: '', image: 'TEXT', SyncFlag: 'INTEGER',
    insertDateTime: 'DATETIME',
  },
  cFile: {
    cFileId: 'INTEGER PRIMARY KEY', cFileTypeId: 'INTEGER', cAccountId: 'INTEGER', title: 'VARCHAR(50)',
    nameFile: 'VARCHAR(100)', refNumber: 'VARCHAR(20)', cNoteId: 'INTEGER', fileDate: 'DATETIME',
    AccountStartEndTimeId: 'INTEGER', container: 'VARCHAR(20)', active: 'TINYINTEGER', SyncFlag: 'INTEGER',
    officeName: 'VARCHAR(100)',
  },
  cFileType: { cFileTypeId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', parentId: 'INTEGER', active: 'TINYINT' },
  cItemFileXref: {
    cItemFileXrefId: 'INTEGER PRIMARY KEY', cItemId: 'INTEGER', cFileId: 'INTEGER', isPrimary: 'TINYINTEGER',
    active: 'TINYINTEGER', SyncFlag: 'INTEGER',
  },
  cImageMap: {
    cImageMapId: 'INTEGER PRIMARY KEY', cImageMapTypeId: 'INTEGER', name: 'VARCHAR(60)', description: 'VARCHAR(256)',
    data: 'VARCHAR(8000)', active: 'TINYINT',
  },
}
