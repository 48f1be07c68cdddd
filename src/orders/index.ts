/**
 * What the order screens build on. One document is open at a time: `order` is its head, `lines` (in `ItemXrefStore` of
 * `ZORRovo`) its lines. Both are stores, whose changes views follow; they are changed through the functions here and stored
 * together by `saveDocument`.
 */
export { newCustomerProblem, verifyDocument } from './checks'
export {
  applyDiscount, changeHeader, composedAddress, order, setAccount, setNewCustomer, setPayment, setSendsMail, totalsOf,
} from './document'
export * from './documentTypes'
export { addLine, addToLine, changeLine, discountAll, entryProblems, removeLine, setPrice, setQuantity } from './itemEntry'
export type { Entry, EntryProblem } from './itemEntry'
export { isFreeGoods, lines } from './lines'
export type { LineSource } from './lineSources'
export { copyDocument, loadLines, openDocument, type Opening } from './opening'
export {
  approveDocument, deleteDocument, DocumentRefusal, saveChanges, saveDocument, saveWithSpecials, settleSpecials,
} from './saving'
export * from './types'
