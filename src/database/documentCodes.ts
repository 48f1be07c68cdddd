/** Codes that are stored with every document and sent to the office. */
export const documentType = {
  order: 1, invoice: 2, quote: 3, credit: 4, eOrder: 5, rma: 6, suggestedOrder: 7, consignment: 8, transfer: 9,
  purchase: 10, transferSale: 11, transferSwap: 12, physicalCount: 13, transferReimburse: 14, transferFree: 15,
  receive: 16,
} as const

/** Searches offer payments beside the types of documents. */
export const PAYMENTS = 30

export const documentStatus = { open: 0, approved: 2 } as const

/** What a payment is for. The office treats payments of both kinds of documents alike. */
export const paymentSource = { document: 1, invoices: 2, openDocument: 3 } as const

/** 1 the item's sale unit, mostly cases; 2 single units. */
export const unitType = { cases: 1, units: 2 } as const

/** The company's own; a user's second one, for free goods, has another number, or none. */
export const MAIN_WAREHOUSE = 1

/** What documents are searched by. The codes are passed between screens. */
export const documentSearchBy = {
  all: 0, account: 1, companyName: 2, orderId: 4, invoiceId: 5, refNumber: 6, documentId: 7, visit: 8, status: 9,
  accountRefNumber: 10,
} as const

/** Those by which payments can be searched, too. */
export const paymentSearchBy: number[] = [
  documentSearchBy.all, documentSearchBy.account, documentSearchBy.companyName, documentSearchBy.refNumber,
  documentSearchBy.accountRefNumber,
]
