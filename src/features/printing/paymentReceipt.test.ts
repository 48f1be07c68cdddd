/*
 * Checks that a long customer name never runs into the account number on the text receipt.
 */
import { beforeAll, expect, it } from 'vitest'
import { speak } from '../../testing/language'
import { receiptText } from './paymentReceipt'

beforeAll(() => speak('English'))

const receipt = {
  account: '2000', accountName: '', wholeAddress: '', address: 'Hof 3', city: 'Chur', state: 'GR', zipCode: '7000', date: '2026-07-20', type: 'Cash', amount: 50,
  invoices: ['7'], invoiceDates: [], applications: [], refNumber: '', note: '', prevBalance: 50, balance: 0, signature: '',
}

// "Customer: " takes 10 characters: with 10 letters the padding reaches 45, with 35 the name fills
// all 45 and one blank follows.
it.each([[10, 45], [35, 46], [50, 61]])('beside a name of %d letters the account stands apart, behind %d characters', (length, before) => {
  const name = 'N'.repeat(length)
  expect(receiptText({ ...receipt, accountName: name })).toContain(`\r\n${`Customer: ${name}`.padEnd(before)}Account#: 2000\r\n`)
})
