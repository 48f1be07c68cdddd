import { activitySets } from './sets/activities'
import { fileSets } from './sets/files'
import { productSets } from './sets/products'
import { taskSets } from './sets/tasks'

/**
 * The result sets that the office keeps rows for: the table behind each set, and the short name under which each column
 * travels. The first column is the table's key. The office's tables are made from this list.
 */
export interface ResultSet {
  table: string
  columns: Record<string, string>
  /** Which column names the account that a row belongs to: a customer's own user gets their account's rows only. */
  account?: string
  /** Where that doesn't say it: which rows are a customer's, their account being "?". */
  forCustomers?: 'none' | string
  /** The user who alone gets a row; 0 stands for everybody. */
  owner?: string
  /**
   * Rows that the device of the user named in `by` has written itself; `stock` names the columns of what they count.
   */
  counted?: { by: string; quantity: string; stock: string[] }
}

/** Which rows of a set a customer's own user gets, as a condition. */
export function partOfCustomer({ account, forCustomers }: ResultSet, cAccountId: number): string {
  if (forCustomers === 'none') return 'false'
  return forCustomers?.replaceAll('?', String(cAccountId)) ?? (account ? `${account} = ${cAccountId}` : 'true')
}

/** Some columns are called like a word of SQL. */
export const quoted = (column: string) => `"${column}"`

const named = { Id: 'id', n: 'name', a: 'active' }

export const resultSets: Record<string, ResultSet> = {
  ...productSets,
  ...activitySets,
  ...fileSets,
  ...taskSets,
  // What auditors may go through although it isn't assigned.
  cActivityAccountByIds: { ...activitySets.cActivityAccount, table: 'cActivityHistoryAccount' },

  cAccount: {
    table: 'cAccount',
    account: 'cAccountId',
    columns: {
      cId: 'cContactId',
      aId: 'cAccountId',
      cuId: 'customerId',
      ctId: 'cContactTypeId',
      sId: 'cStatusId',
      arId: 'accountRepId',
      co: 'name',
      con: 'contact',
      ref: 'refNumber',
      lx: 'terms',
      add: 'address',
      add2: 'address2',
      city: 'city',
      st: 'state',
      zip: 'zipCode',
      ctr: 'country',
      lat: 'latitude',
      lon: 'longitude',
      ph: 'phone',
      fax: 'fax',
      email: 'email',
      cre: 'creditLine',
      bl: 'balance',
      pId: 'parentId',
      mn: 'frequency',
      isP: 'isPrimary',
      t1e: 'tax1Exempt',
      t2e: 'tax2Exempt',
      itId: 'cInvoiceTemplateId',
      h1: 'lastVisit',
      h2: 'prevVisit',
      a: 'active',
    },
  },

  cCustomerGroup: { table: 'cCustomerGroup', columns: named },
  cCustomerGroupAccountXref: {
    table: 'cCustomerGroupAccountXref',
    account: 'cAccountId',
    columns: { Id: 'id', cId: 'cCustomerGroupId', aId: 'cAccountId' },
  },

  // The fields chosen from a list travel first, under the plain name; the free texts under 3 and 4.
  cCustomField: {
    table: 'cCustomFieldOption', columns: { Id: 'id', tId: 'cTableId', n: 'name', sId: 'sortId', a: 'active' },
  },
  cCustomField1: {
    table: 'cCustomFieldOptionValue', columns: { Id: 'id', oId: 'cCustomFieldOptionId', v: 'value', a: 'active' },
  },
  cCustomField2: {
    table: 'cCustomFieldOptionValueXref',
    account: 'pkId',
    columns: { Id: 'id', vId: 'cCustomFieldOptionValueId', pId: 'pkId', a: 'active' },
  },
  cCustomField3: {
    table: 'cCustomField', columns: { Id: 'id', tId: 'cTableId', n: 'name', sId: 'sortId', a: 'active' },
  },
  cCustomField4: {
    table: 'cCustomFieldValue', account: 'pkId', columns: { Id: 'id', cId: 'cCustomFieldId', pId: 'pkId', v: 'value' },
  },

  cOrderCallGroupStatus: { table: 'cOrderCallGroupStatus', columns: named },
  cItemStatus: { table: 'cItemStatus', columns: { Id: 'id', c: 'code', n: 'name', pId: 'parentId' } },
  cPaymentType: { table: 'cPaymentType', columns: named },
  cStatus: { table: 'cStatus', columns: { Id: 'id', n: 'name' } },
  cItemRetailStatus: {
    table: 'cItemRetailStatus', columns: { Id: 'id', c: 'code', n: 'shortDescription', d: 'defaultValue', a: 'active' },
  },
  cItemRating: { table: 'cItemRating', columns: named },
  cFileType: { table: 'cFileType', columns: { Id: 'id', n: 'name', pId: 'parentId', a: 'active' } },
  cEmployeeTimeType: {
    table: 'cEmployeeTimeType', columns: { Id: 'id', gId: 'cEmployeeTimeTypeGroupId', n: 'name', a: 'active' },
  },
  cWarehouse: { table: 'cWarehouse', columns: { Id: 'id', c: 'code', n: 'name', a: 'active' } },

  cTaxRate: { table: 'cTaxRate', columns: { Id: 'id', tr1: 'taxRate', tr2: 'taxRate2', a: 'active' } },
  cTaxRate1: {
    table: 'cTaxRateAccountXref', account: 'cAccountId',
    columns: { Id: 'id', tId: 'cTaxRateId', aId: 'cAccountId', a: 'active' },
  },

  cRoute: { table: 'cRoute', columns: { Id: 'id', n: 'name', sId: 'sortId', a: 'active' } },
  cRouteXref: {
    table: 'cRouteXref', account: 'cAccountId',
    columns: { Id: 'id', rId: 'cRouteId', aId: 'cAccountId', sId: 'sortId', a: 'active' },
  },
}
