import { paymentSource } from '../../database/documentCodes'
import { entryColumns, NEW_ACCOUNT } from '../../database/newAccounts'
import { isZOR } from '../../framework/environment'
import { isHeld, selectAccounts, settleContacts } from './accountContacts'
import { always, emptyIsNull, ifAbsent, ifUnset, named, notSent, setsOf } from './setForm'

/** Customers, their usual products, routes, notes and open invoices. */
export const customerSets = setsOf({
  cAccount: {
    table: 'cAccount',
    area: 'lastCustSync',
    log: ['Saving Customers'],
    // Customers entered on a document have keys like the office's until it knows them.
    replacedOnRefresh: `cAccountId NOT IN (
      SELECT CAST('${NEW_ACCOUNT}' || misc2Id AS INTEGER) FROM OrderReq
      WHERE cAccountId = ${NEW_ACCOUNT} AND misc2Id > 0)
      AND NOT ${isHeld}`,
    // A correction goes up with the customer's next document, which may be long in coming.
    keeps: [...entryColumns, 'syncFlag'],
    select: selectAccounts,
    after: settleContacts,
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
  cCustomerTemplate: {
    table: 'cCustomerTemplate',
    area: 'lastCustTemplateSync',
    log: ['Saving Templates'],
    replacedOnRefresh: true,
    columns: {
      cCustomerTemplateId: 'Id', cAccountId: 'aId', cItemId: 'iId', QtyH1: 'q1', QtyH2: emptyIsNull('q2'),
      HistDate1: 'd1', HistDate2: emptyIsNull('d2'), LastPrice: 'lp', CurrentPrice: emptyIsNull('cp'),
      cUnitTypeId: ifAbsent('tId', 1), unitType: (row) => row.ut ?? (Number(row.tId ?? 1) === 1 ? 'CS' : 'EA'),
      active: 'a', syncFlag: always(0),
    },
  },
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
      WHERE cPaymentSourceId = ${paymentSource.invoices} AND coalesce(cPayment.syncFlag, 1) = 1)`,
    replacedOnRefresh: true,
    columns: {
      cInvoiceId: 'Id', cInvoiceTypeId: 'tId', cInvoiceStatusId: 'sId', cAccountId: 'aId', cInvoiceDate: 'dt',
      dueDate: 'dd', shipDate: 'sd', refNumber: 'r', memo: 'm', taxAmount: 'tax', discountAmount: 'da',
      totalAmount: 'ta', paymentAmount: 'tp', void: 'v', syncFlag: notSent,
    },
  },
})
