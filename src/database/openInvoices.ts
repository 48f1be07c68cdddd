/** In cents: a sum of payments can miss the total by less. */
export const openAmount = 'round(totalAmount - coalesce(paymentAmount, 0), 2)'

const INVOICE = 1

/** Which rows of `cInvoice` a customer still owes: their list and the balance on the card are of the same ones. */
export const isOpenInvoice = `void = 0 AND cInvoiceTypeId = ${INVOICE} AND ${openAmount} > 0`
