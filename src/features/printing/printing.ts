/*
 * Brings documents, payment receipts and sales reports to the printer, and hands the commitment
 * recap back as markup. The first three run inside print(), which keeps the app covered meanwhile.
 * Documents and receipts are laid out as text when the chosen printer is the I450 and as an HTML
 * page otherwise; sales reports are HTML either way.
 */
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { DOUBLE_TAP, pause } from '../../framework/pause'
import { Lang } from '../../lang/lang'
import { coverApp } from '../../ui/busy'
import { documentType } from '../documents/documentTypes'
import type { PaymentReceipt } from '../payments/receipt'
import type { SalesReport } from '../reports/salesReport'
import { printHtml, printText } from './dispatch'
import { documentPage, titleOf } from './documentPage'
import { documentText } from './documentText'
import { receiptPage, receiptText, receiptTitle } from './paymentReceipt'
import { I450, printerName, printRules } from './printRules'
import { printedDocument, type DocumentToPrint, type LoadedForPrint } from './printedDocument'
import { recapPage } from './recapPage'
import { salesPage } from './salesPage'
import type { Printing } from './screens'

async function loadFor({ orderReq }: DocumentToPrint): Promise<LoadedForPrint> {
  const { OrderTypeId, cDistributorId, cAccountId } = orderReq
  // The codes belong to the distributor here, so its id goes in as the account. For other orders
  // the request is skipped and the map below stays empty.
  const namesVendors = OrderTypeId === documentType.suggestedOrder && !iZOR.isTulk()
  const [codes, customFields] = await Promise.all([
    namesVendors ? handleRequest('getVendorCodes', { cAccountId: cDistributorId }) : [],
    iZOR.orderPrintCustomFields() ? handleRequest('getCustomFieldByAccount', { cAccountId }) : [],
  ])
  // A Map doesn't match '7' with 7, so the ids become numbers. A missing code becomes an empty
  // string.
  return { vendorCodes: new Map(codes.map(({ Id, code }) => [Number(Id), String(code ?? '')])), customFields }
}

/** Some printers have their page at once: a double tap would give the customer two. */
async function print(work: () => Promise<void>): Promise<void> {
  const uncover = coverApp(Lang.trans('Printing'))
  // The cover goes when both work and pause are over. If the work fails, it goes at once and the
  // caller gets the error.
  await Promise.all([work(), pause(DOUBLE_TAP)]).finally(uncover)
}

/**
 * A function, so the printer is looked up at each print and not once at loading.
 */
const usesText = (): boolean => printerName() === I450

export const printing: Printing = {
  printDocument: (open, form) =>
    print(async () => {
      const rules = printRules()
      const document = printedDocument(open, await loadFor(open), rules)
      if (!usesText()) return printHtml(documentPage(document, rules, form), { isDocument: true })
      await printText({
        title: titleOf(document),
        text: documentText(document, rules, form),
        signature: document.signature,
        form,
        isDocument: true,
      })
    }),

  printPayment: (receipt: PaymentReceipt) =>
    print(async () => {
      if (!usesText()) return printHtml(receiptPage(receipt, printRules()))
      await printText({ title: receiptTitle(), text: receiptText(receipt), signature: receipt.signature })
    }),

  printSales: (report: SalesReport) => print(() => printHtml(salesPage(report, printRules()))),

  printCommSrv: recapPage,
}
