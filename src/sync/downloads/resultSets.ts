import { config } from '../../config'
import type { LastSync } from '../../database/lastSync'
import { NEW_ACCOUNT } from '../../database/newAccounts'
import type { TableName } from '../../database/schema'
import { GetSetting } from '../../database/settings'
import { isZOR } from '../../framework/environment'
import type { SqlValue } from '../../framework/sql'
import type { Phrase } from '../../lang/lang'
import type { Row } from '../protocol'
import { keepOthers, removeReplaced, selectAccounts } from './accountContacts'
import { activitySets } from './activitySets'
import { fileSets } from './fileSets'
import {
  always, emptyIsNull, ifAbsent, ifUnset, named, notSent, nullText, setsOf, zeroOrOne, type StoredSet, type UpdatedSet,
} from './setForm'
import { stockSets } from './stockSets'
import { taskSets } from './taskSets'

/** The source of payments on open invoices. */
const OF_INVOICES = 2
const isPriceLevel = (row: Row): number =>
  Number(Number(row.pId) > 0 && config.accounts.checkParent.includes(GetSetting('cAccountId')))

const validity = { startDate: emptyIsNull('std'), endDate: emptyIsNull('end') }

/** Customers, products, prices and what the whole company shares. */
const companySets = setsOf({
  cAccount: {
    table: 'cAccount',
    area: 'lastCustSync',
    log: ['Saving Customers'],
    // Customers entered on a document have keys like the office's until it knows them. Whoever is being visited stays
    // until the visit has ended.
    replacedOnRefresh: `cAccountId NOT IN (
      SELECT CAST('${NEW_ACCOUNT}' || misc2Id AS INTEGER) FROM OrderReq
      WHERE cAccountId = ${NEW_ACCOUNT} AND misc2Id > 0)
      AND NOT EXISTS (SELECT 1 FROM cAccountStartEndTime AS visit
        WHERE visit.cAccountId = cAccount.cAccountId AND endDateTime IS NULL)`,
    // The user's changes of an account travel with its next document.
    keeps: `syncFlag = 1 AND EXISTS (SELECT 1 FROM OrderReq
      WHERE OrderReq.cAccountId = cAccount.cAccountId AND OrderReq.OrderId IS NULL)`,
    select: selectAccounts,
    after: [removeReplaced],
    also: keepOthers,
    alsoFills: 'cAccountContact',
    columns: {
      cContactId: 'cId', cAccountId: 'aId', customerId: (row) => row.cuId || row.aId,
      cContactTypeId: ifUnset('ctId', 1), cStatusId: ifAbsent('sId', 1), accountRepId: ifAbsent('arId', 0), name: 'co',
      contact: 'con', refNumber: 'ref', terms: ifAbsent('lx', ''), address: 'add', address2: ifAbsent('add2', ''),
      city: 'city', state: 'st', zipCode: 'zip', country: ifAbsent('ctr', ''), latitude: 'lat', longitude: 'lon',
      phone: 'ph', fax: 'fax', email: 'email', creditLine: 'cre', balance: ifAbsent('bl', 0), parentId: 'pId',
      frequency: 'mn', isPrimary: (row) => (isZOR ? 1 : row.isP), tax1Exempt: ifAbsent('t1e', 1),
      tax2Exempt: ifAbsent('t2e', 1), cInvoiceTemplateId: ifAbsent('itId', 1), lastVisit: emptyIsNull('h1'),
      prevVisit: emptyIsNull('h2'), miscText: notSent, miscVal1: notSent, syncFlag: notSent, active: 'a',
    },
  },
  cItem: {
    table: 'cItem',
    area: 'lastItemSync',
    log: ['Saving Products'],
    replacedOnRefresh: true,
    columns: {
      cItemId: 'Id', cItemGroupId: 'gId', cItemRatingId: 'rId', code: 'code', name: 'Name', upcCode: 'upc',
      packSize: 'pack', listPrice: 'lst', msrp: (row) => row.msrp || row.lst || 0, miscAmount: ifUnset('misc', 0),
      minPrice: ifAbsent('mp', 0), inStock: (row) => (Number(row.stk) < 0 ? 0 : row.stk), expectedDate: 'exp',
      sortId: 'sId', parentId: 'pId', isPriceLevel, note: nullText('note'), inventory: ifUnset('inv', 0),
      manufacturerId: nullText('mId'), unitType: ifAbsent('ut', ''), unitWeight: 'uw', grossWeight: ifAbsent('gw', 0),
      isNew: ifAbsent('isN', 0), tax1Exempt: ifAbsent('te1', 1), tax2Exempt: ifAbsent('te2', 1),
      cItemMisc1Id: nullText('m1'), cItemMisc2Id: nullText('m2'), cItemMisc3Id: nullText('m3'),
      priceLock: ifAbsent('pl', 0), imageName: notSent, manufacturer: notSent, active: 'a',
    },
  },
  cItemGroup: {
    table: 'cItemGroup',
    log: ['gen_msg_13'],
    replacedOnRefresh: true,
    columns: {
      cItemGroupId: 'Id', name: 'Name', oldname: 'on', OrgChartPathLabel: (row) => row.p || row.Name,
      parentId: ifUnset('pId', 0), active: 'a',
    },
  },
  cCustomerTemplate: {
    table: 'cCustomerTemplate',
    area: 'lastCustTemplateSync',
    log: ['Saving Templates'],
    replacedOnRefresh: true,
    columns: {
      cCustomerTemplateId: 'Id', cAccountId: 'aId', cItemId: 'iId', QtyH1: 'q1', QtyH2: emptyIsNull('q2'),
      HistDate1: 'd1', HistDate2: emptyIsNull('d2'), LastPrice: 'lp', CurrentPrice: 'cp',
      cUnitTypeId: ifAbsent('tId', 1), unitType: (row) => row.ut ?? (Number(row.tId ?? 1) === 1 ? 'CS' : 'EA'),
      active: 'a', syncFlag: always(0),
    },
  },
  cOrderCallGroupStatus: {
    table: 'cOrderCallGroupStatus', area: 'lastRefTableSync', log: ['gen_msg_140'],
    columns: named('cOrderCallGroupStatusId'),
  },
  cItemStatus: {
    table: 'cItemStatus', area: 'lastRefTableSync', log: ['gen_msg_11'],
    columns: { cItemStatusId: 'Id', code: 'c', name: 'n', parentId: 'pId' },
  },
  cPaymentType: {
    table: 'cPaymentType', area: 'lastRefTableSync', log: ['gen_msg_92'], columns: named('cPaymentTypeId'),
  },
  cStatus: {
    table: 'cStatus', area: 'lastRefTableSync', log: ['gen_msg_139'], columns: { cStatusId: 'Id', name: 'n' },
  },
  cItemRetailStatus: {
    table: 'cItemRetailStatus',
    area: 'lastRefTableSync',
    log: ['gen_msg_23'],
    columns: { cItemRetailStatusId: 'Id', code: 'c', shortDescription: 'n', defaultValue: 'd', active: 'a' },
  },
  cItemRating: { table: 'cItemRating', area: 'lastRefTableSync', log: ['gen_msg_38'], columns: named('cItemRatingId') },
  cFileType: {
    table: 'cFileType', area: 'lastRefTableSync', log: ['gen_msg_27'],
    columns: { ...named('cFileTypeId'), parentId: 'pId' },
  },
  cEmployeeTimeType: {
    table: 'cEmployeeTimeType', area: 'lastRefTableSync', log: ['gen_msg_42'],
    columns: { ...named('cEmployeeTimeTypeId'), cEmployeeTimeTypeGroupId: 'gId' },
  },
  cWarehouse: {
    table: 'cWarehouse', area: 'lastRefTableSync', log: ['gen_msg_39'],
    columns: { ...named('cWarehouseId'), Code: 'c' },
  },
  cOperator: {
    table: 'cOperator', area: 'lastRefTableSync', log: ['gen_msg_143'], columns: { ...named('cOperatorId'), code: 'c' },
  },
  cTaxRate: {
    table: 'cTaxRate', area: 'lastTaxRateSync', log: ['gen_msg_46'],
    columns: { cTaxRateId: 'Id', taxRate: 'tr1', taxRate2: 'tr2', active: 'a' },
  },
  cTaxRate1: {
    table: 'cTaxRateAccountXref',
    area: 'lastTaxRateSync',
    log: ['gen_msg_46'],
    columns: { cTaxRateAccountXrefId: 'Id', cTaxRateId: 'tId', cAccountId: 'aId', active: 'a' },
  },
  cItemMisc: {
    table: 'cItemMisc1', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc1Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cItemMisc1: {
    table: 'cItemMisc2', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc2Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cItemMisc2: {
    table: 'cItemMisc3', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc3Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cImageMap: {
    table: 'cImageMap',
    area: 'lastImageMapSync',
    log: ['gen_msg_138'],
    columns: {
      cImageMapId: 'Id', cImageMapTypeId: 'tId', name: 'n', description: 'd', data: 'dt', active: zeroOrOne('a'),
    },
  },
  cItemVendor: {
    table: 'cItemVendor',
    log: ['gen_msg_31'],
    columns: {
      cItemVendorId: 'Id', cItemId: 'iId', cAccountId: 'aId', vendorCode: 'vc', price: 'pr', minOrderAmt: 'moa',
      rank: 'rk', active: 'a',
    },
  },
  cItemChainCode: {
    table: 'cItemChainCode',
    log: ['gen_msg_45'],
    columns: {
      cItemChainCodeId: 'Id', cAccountId: 'aId', cItemId: 'iId', cVendorId: 'vId', cItemChainCodeGroupId: 'gId',
      vendorName: 'vn', code: 'c', price: 'p', active: 'a',
    },
  },
  cItemChainCodeGroup: { table: 'cItemChainCodeGroup', log: ['gen_msg_45'], columns: named('cItemChainCodeGroupId') },
  cRoute: {
    table: 'cRoute', area: 'lastRouteSync', log: ['gen_msg_28'],
    columns: { ...named('cRouteId'), sortId: 'sId', SyncFlag: always(0) },
  },
  cRouteXref: {
    table: 'cRouteXref',
    area: 'lastRouteSync',
    log: ['gen_msg_28'],
    columns: {
      cRouteXrefId: 'Id', cRouteId: 'rId', cAccountId: 'aId', sortId: 'sId', active: 'a', SyncFlag: always(0),
    },
  },
  cCustomerGroup: {
    table: 'cCustomerGroup', area: 'lastPriceSync', log: ['gen_msg_15'], columns: named('cCustomerGroupId'),
  },
  cCustomerGroupAccountXref: {
    table: 'cCustomerGroupAccountXref',
    area: 'lastPriceSync',
    log: ['gen_msg_14'],
    replacedOnRefresh: true,
    columns: { cCustomerGroupAccountXrefId: 'Id', cCustomerGroupId: 'cId', cAccountId: 'aId' },
  },
  cCustomerGroupPrice: {
    table: 'cCustomerGroupPrice',
    area: 'lastPriceSync',
    log: ['gen_msg_15'],
    replacedOnRefresh: true,
    columns: { cCustomerGroupPriceId: 'Id', cItemId: 'iId', cCustomerGroupId: 'cId', newPrice: 'nP', ...validity },
  },
  cCustomerPrice: {
    table: 'cCustomerPrice',
    area: 'lastPriceSync',
    log: ['gen_msg_16'],
    replacedOnRefresh: true,
    columns: { cCustomerPriceId: 'Id', cItemId: 'iId', cAccountId: 'aId', newPrice: 'nP', ...validity },
  },
  cItemSpecial: {
    table: 'cItemSpecial',
    area: 'lastPriceSync',
    log: ['gen_msg_29'],
    replacedOnRefresh: true,
    columns: {
      cItemSpecialId: 'Id', cItemSpecialGroupId: emptyIsNull('gId'), cCustomerGroupId: emptyIsNull('cgId'),
      cItemId: 'iId', cCalculationTypeId: 'cId', name: 'n', amount: 'amt', miscAmount: 'mamt', ...validity,
      refNumber: 'ref', note: emptyIsNull('note'), active: 'a',
    },
  },
  cNote: {
    table: 'cNote',
    area: 'lastNoteSync',
    log: ['gen_msg_43'],
    // -1 marks a note that was deleted here.
    keeps: 'SyncFlag IN (1, -1)',
    columns: {
      cNoteId: 'Id', cNoteGroupId: 'gId', cAccountId: 'aId', note: 'n', cNoteTypeId: 'tId', noteDate: 'nd',
      SyncFlag: always(0), mayHaveArrived: notSent,
    },
  },
  cInvoice: {
    table: 'cInvoice',
    area: 'lastInvoiceSync',
    log: ['gen_msg_88'],
    // What is open is what the office says, but for payments that it doesn't know of yet: they
    // would be collected twice.
    keeps: `cInvoiceId IN (
      SELECT pkId FROM cPaymentXref JOIN cPayment USING (cPaymentId)
      WHERE cPaymentSourceId = ${OF_INVOICES} AND coalesce(cPayment.syncFlag, 1) = 1)`,
    replacedOnRefresh: true,
    columns: {
      cInvoiceId: 'Id', cInvoiceTypeId: 'tId', cInvoiceStatusId: 'sId', cAccountId: 'aId', cInvoiceDate: 'dt',
      dueDate: 'dd', shipDate: 'sd', refNumber: 'r', memo: 'm', taxAmount: 'tax', discountAmount: 'da',
      totalAmount: 'ta', paymentAmount: 'tp', void: 'v', syncFlag: notSent,
    },
  },
  // The fields whose values come from a list travel under the plain name.
  cCustomField: {
    table: 'cCustomFieldOption',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { ...named('cCustomFieldOptionId'), cTableId: 'tId', sortId: 'sId' },
  },
  cCustomField1: {
    table: 'cCustomFieldOptionValue',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldOptionValueId: 'Id', cCustomFieldOptionId: 'oId', value: 'v', active: 'a' },
  },
  cCustomField2: {
    table: 'cCustomFieldOptionValueXref',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldOptionValueXrefId: 'Id', cCustomFieldOptionValueId: 'vId', pkId: 'pId', active: 'a' },
  },
  cCustomField3: {
    table: 'cCustomField', area: 'lastCustomFieldSync', log: ['gen_msg_133'],
    columns: { ...named('cCustomFieldId'), cTableId: 'tId', sortId: 'sId' },
  },
  cCustomField4: {
    table: 'cCustomFieldValue',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldValueId: 'Id', cCustomFieldId: 'cId', pkId: 'pId', value: 'v' },
  },
})

/** The result sets that fill a table of their own, by the name under which they arrive. */
export const storedSets: Record<string, StoredSet> = {
  ...companySets, ...activitySets, ...fileSets, ...stockSets, ...taskSets,
}

/** Whose downloads bring these columns, of which a device in use has nothing yet. */
export const areasFilling = (table: TableName, columns: string[]): LastSync[] =>
  Object.values(storedSets).flatMap((set) => {
    const isOwn = set.table === table && columns.some((name) => set.columns[name] !== notSent)
    return set.area && (isOwn || set.alsoFills === table) ? [set.area] : []
  })

/** Rows that are gone at the office, by their keys. */
const deleted = (table: TableName, log: Phrase): UpdatedSet => ({
  area: 'lastPriceSync',
  log: [log],
  update: `DELETE FROM ${table} WHERE ${table}Id = ?`,
  values: ({ Id }) => [Id] as SqlValue[],
})

/** The result sets that only change rows which are there. */
export const updatedSets: Record<string, UpdatedSet> = {
  cCustomerPriceDeleted: deleted('cCustomerPrice', 'gen_msg_14'),
  cCustomerGroupPriceDeleted: deleted('cCustomerGroupPrice', 'gen_msg_16'),
  cCustomerGroupAccountXrefDeleted: deleted('cCustomerGroupAccountXref', 'gen_msg_16'),
  cAccountHistory: {
    area: 'lastCustSync',
    update: "UPDATE cAccount SET lastVisit = nullif(?, ''), prevVisit = nullif(?, '') WHERE cAccountId = ?",
    values: ({ h1, h2, Id }) => [h1, h2, Id] as SqlValue[],
  },
  Inventory: {
    log: ['gen_msg_12'],
    update: "UPDATE cItem SET inStock = ?, expectedDate = nullif(?, '') WHERE cItemId = ?",
    values: ({ stk, exp, Id }) => [stk, exp, Id] as SqlValue[],
  },
}
