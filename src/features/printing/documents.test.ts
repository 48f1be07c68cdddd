import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { makeRecord } from '../../database/models'
import { clearSettings, rememberSetting } from '../../database/settings'
import { setEdition } from '../../framework/environment'
import { speak } from '../../testing/language'
import { documentTotals, type TotalRules } from '../documents/totals'
import type { DocumentHeader, Line } from '../documents/types'
import { documentPage } from './documentPage'
import { documentText } from './documentText'
import { printedDocument, type DocumentToPrint, type LoadedForPrint } from './printedDocument'
import { AIR_PRINT, printRules } from './printRules'

const line = (more: Partial<Line> = {}): Line =>
  ({
    cItemXrefId: 1,
    cItemId: 7,
    name: 'Croissant',
    code: 'C7',
    upcCode: '761',
    misc: '',
    qty: 2,
    price: 24,
    discount: 0,
    miscAmount: 0,
    packSize: 12,
    cUnitTypeId: 1,
    cWarehouseId: 1,
    ItemStatusId: 1,
    weight: 0,
    msrp: 0,
    ...more,
  }) as Line

const set = (settings: Record<string, string>): void =>
  Object.entries(settings).forEach(([key, value]) => rememberSetting(key, value))

const TULK = '1187'
const MORV = '1102'

beforeAll(() => speak('English'))
beforeEach(() => {
  setEdition(1)
  set({
    Company: 'Rovo Wholesale',
    Address: 'Seestrasse 12, 8002 Zurich Tel: 044 555 01 80',
    SalesRepName: 'Mia Keller',
    username: 'demo',
    OrderNotice: 'Check the goods.',
    OrderPrintPriceCol: 'true',
    cAccountId: '1',
    PinterIpAddress: '10.0.0.1',
  })
})
afterEach(clearSettings)

interface Case {
  type?: number
  lines?: Line[]
  header?: Partial<DocumentHeader>
  account?: DocumentToPrint['account']
  loaded?: Partial<LoadedForPrint>
  form?: number
  counted?: Partial<TotalRules>
}

function settle({ type = 1, lines = [line()], header, account, loaded, counted }: Case) {
  const rules = printRules()
  const totals = documentTotals(lines, {
    OrderTypeId: type,
    taxRate: 0,
    discountAmount: 0,
    freeWarehouse: 2,
    prevBalance: 0,
    payment: 10,
    ...counted,
  })
  const orderReq = {
    ...makeRecord('OrderReq', { OrderReqId: 51, OrderTypeId: type }),
    refNumber: '1005',
    OrderReqDate: '2026-12-19T15:07:09',
    CompanyName: 'Berg & Sons',
    BillTo: 'Hof 3\rChur, GR 7000',
    cAccountId: 2000,
    ...header,
  } as unknown as DocumentHeader
  const open = {
    orderReq,
    account: account ?? { refNumber: 'A-7', address: 'Hof 3', city: 'Chur', state: 'GR', zipCode: '7000' },
    lines,
    totals,
    signature: '',
  }
  return { document: printedDocument(open, { vendorCodes: new Map(), customFields: [], ...loaded }, rules), rules }
}

/** The rows of the page as a reader sees them, without the blanks that only lay them out. */
function page(printed: Case = {}): string[] {
  const { document, rules } = settle(printed)
  const entities: Record<string, string> = { '&nbsp;': ' ', '&amp;': '&', '&lt;': '<', '&gt;': '>' }
  return documentPage(document, rules, printed.form)
    .content.replace(/<(br|tr|\/tr|\/table)[^>]*>/g, '¶')
    .replace(/<\/td>/g, ' ')
    .replace(/<[^>]+>/g, '')
    .replace(/&\w+;/g, (entity) => entities[entity])
    .split('¶')
    .map((row) => row.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
}

function text(printed: Case = {}): string[] {
  const { document, rules } = settle(printed)
  return documentText(document, rules, printed.form).split('\r\n')
}

const marks = {
  company: 'Rovo Wholesale',
  customer: 'Berg & Sons',
  discount: 'Promotion ',
  notFinal: 'NOT A FINAL',
  sums: 'Subtotal',
  payment: 'Payment:',
  notice: 'Check the goods.',
}
const marksIn = (rows: string[]): string =>
  Object.entries(marks)
    .filter(([, mark]) => rows.some((row) => row.includes(mark)))
    .map(([name]) => name)
    .join(' ')

const usual = 'company customer discount sums payment notice'
const internal = 'sums payment notice'
it.each<[type: number, title: string, onPage: string]>([
  [1, 'Order#: 51', usual],
  [2, 'Invoice#: 1005', 'company customer discount notFinal sums payment notice'],
  [3, '#: 51', usual],
  [4, 'Credit#: 1005', 'company customer discount sums notice'],
  [5, '#: 51', usual],
  [6, '#: 51', usual],
  [7, 'Suggested Order#: 51', 'company customer notice'],
  [8, '#: 51', usual],
  [9, '#: 51', usual],
  [10, 'Purchase#: 51', 'company customer sums payment'],
  [11, 'Transfer Sale#: 51', internal],
  [12, 'Transfer Swap#: 51', internal],
  [13, 'Physical Inventory#: 51', internal],
  [14, 'Transfer Reimburse#: 51', internal],
  [15, 'Transfer Free#: 51', internal],
  [16, '#: 51', internal],
])('a document of type %i says what it is, in both forms', (type, title, onPage) => {
  const lines = [line({ discount: 2 })]
  const [onPaper, asText] = [page({ type, lines }), text({ type, lines })]
  expect(onPaper).toContain(title)
  expect(marksIn(onPaper)).toBe(onPage)
  expect(asText.some((row) => row.replace(/ +/g, ' ').includes(title))).toBe(true)
  // The text names the customer of transfers, too.
  expect(marksIn(asText)).toBe(type > 10 ? `customer ${onPage}` : onPage)
})

it.each([[1, true], [2, true], [4, false], [10, false]])('type %i tells what the customer owes besides: %s', (type, isTold) => {
  set({ ShowBalance: 'true' })
  for (const rows of [page({ type }), text({ type })]) {
    expect(rows.some((row) => row.includes('Prev-Balance'))).toBe(isTold)
  }
})

it('what was taxed, discounted and paid stands on paper, also after the company has switched all of it off', () => {
  set({ Tax1Name: 'VAT' })
  const lines = [line({ discount: 2, miscAmount: 1 })]
  const stored = { taxAmount: 1.07, totalAmount: 42.07 }
  const rows = page({ type: 2, lines, counted: { discountAmount: 5, payment: 20, stored } })
  expect(rows.slice(rows.findIndex((row) => row.includes('Subtotal')), -1)).toEqual([
    'Subtotal: $48.00', 'Promotion: -$4.00', 'Discount (Invoice): -$5.00', 'Deposit: $2.00', 'VAT: $1.07',
    'Total: $42.07', 'Payment: $20.00', 'Balance: $22.07',
  ])
})

/** Prices end at column 56, totals at column 68. */
const inColumns = (left: string, price = '', total = ''): string =>
  (left + price.padStart(56 - left.length) + total.padStart(12)).trimEnd()

const product = (more: Partial<Line>, settings: Record<string, string> = {}, type = 1) => ({ type, lines: [line(more)], settings })
it.each<[string, ReturnType<typeof product>, page: string[], text: string[]]>([
  ['a case', product({}), ['2 Croissant $24.00 $48.00'], [inColumns('2       Croissant', '$24.00', '$48.00')]],
  ['single units', product({ cUnitTypeId: 2, qty: 6 }), ['6U Croissant $2.00 $12.00'], []],
  ['a price of less than a cent', product({ price: 0.125, qty: 1000 }), ['1000 Croissant $0.125 $125.00'], []],
  ['a pack size of 0', product({ cUnitTypeId: 2, packSize: 0 }), ['2 Croissant $24.00 $48.00'], []],
  [
    'a discount',
    product({ discount: 2.4 }),
    ['2 Croissant $24.00 $43.20', 'Promotion -$4.80'],
    [inColumns('        Promotion', '-$4.80')],
  ],
  [
    'a deposit, which has a row below',
    product({ miscAmount: 0.5 }),
    ['2 Croissant $24.00 $48.00', 'Deposit: $1.00'],
    [],
  ],
  ['goods by weight', product({ weight: 1.5 }, { MultiplyQtyByWeight: 'true' }), ['2 Croissant $24.00 $72.00'], []],
  ['a weight', product({ misc: 3 }, { OrderShowWeightCol: 'true' }), ['3 Croissant (2LBS) $24.00 $48.00'], []],
  ['a return, whose invoice is no quantity', product({ misc: 9001 }, { OrderShowWeightCol: 'true' }, 6), ['2 Croissant (2LBS) $24.00 $48.00'], []],
  ['a weight whose pieces nobody has counted', product({}, { OrderShowWeightCol: 'true' }), ['2 Croissant (2LBS) $24.00 $48.00'], []],
  [
    'no number of a discount as a quantity',
    product({ misc: 54, discount: 2 }, { OrderShowWeightCol: 'true', ShowDiscountLevels: 'true' }),
    ['2 Croissant (2LBS) $24.00 $44.00'], [],
  ],
  [
    'no price column',
    product({}, { OrderPrintPriceCol: '' }),
    ['2 Croissant @$24.00 $48.00'],
    [inColumns('2       Croissant', '$24.00', '$48.00')],
  ],
  [
    'an exchange',
    product({ ItemStatusId: 9, qty: -1 }),
    ['-- CREDITS/EXCHANGE --', '-1 Croissant'],
    ['-- CREDITS/EXCHANGE -- ', '-1      Croissant'],
  ],
  ['a temporary price', product({ ItemStatusId: 9 }, { ShowReasonCodes: 'true' }), ['2 Croissant $24.00 $48.00'], []],
  [
    'barcodes instead of prices',
    product({}, { OrderPrintUPCCodes: 'true', OrderPrintCodes: 'true' }),
    ['2 [761] Croissant @$24.00 $48.00'],
    [],
  ],
  [
    'the price in the shop',
    product({ msrp: 4 }, { OrderPrintMSRPProfit: 'true' }),
    ['MSRP: $4.00Profit: 50%'],
    [inColumns('        MSRP: $4.00', '', 'Profit: 50%')],
  ],
  ['cases', product({ qty: 3 }, { cAccountId: '1410' }), [], [inColumns('3[0.25]     Croissant', '$24.00', '$72.00')]],
])('prints %s', (_, { settings, ...printed }, onPage, asText) => {
  set(settings)
  expect(page(printed)).toEqual(expect.arrayContaining(onPage))
  expect(text(printed)).toEqual(expect.arrayContaining(asText))
})

it('heads exchanges once, whatever comes in between', () => {
  const lines = [line({ ItemStatusId: 9, qty: -1 }), line(), line({ ItemStatusId: 9, qty: -2 })]
  expect(page({ lines }).filter((row) => row.includes('EXCHANGE'))).toHaveLength(1)
})

it('a vendor reads its own codes, and the document keeps those it had', () => {
  const lines = [line({ misc: 'Alder' }), line({ misc: 'Alder', cItemId: 8, name: 'Bun' }), line({ misc: 'Brisk' })]
  const printed = { type: 7, lines, loaded: { vendorCodes: new Map([[7, 'V-1']]) } }
  expect(page(printed)).toEqual(expect.arrayContaining(['Alder', 'Croissant', '761 V-1', 'Bun', '761 C7', 'Brisk']))
  expect(page(printed).filter((row) => row === 'Alder')).toHaveLength(1)
  expect(text(printed)).toContain(inColumns('        Croissant761', '761', 'V-1'))
  expect(lines[0].code).toBe('C7')
})

it('Tulk thanks for what is out of stock; Morv prints no card in place of a number', () => {
  set({ cAccountId: TULK })
  for (const PinterIpAddress of ['10.0.0.1', AIR_PRINT]) {
    set({ PinterIpAddress })
    const printed = page({ type: 7 })
    expect(printed).toEqual(expect.arrayContaining(['ITEMS OUT OF STOCK- PLEASE ORDER', 'THANK YOU']))
    expect(printed.filter((row) => /(^| )#:/.test(row)), 'a number without a name').toEqual([])
  }
  expect(text({ type: 7 }).slice(-2)).toEqual(['THANK YOU!', ''])
  set({ cAccountId: MORV })
  expect(page({ type: 2, header: { refNumber: '************1111' } })).toContain('Invoice#: 51')
})

it.each<[string, string[]]>([
  ['Seestrasse 12, 8002 Zurich Tel: 044', ['Seestrasse 12, 8002 Zurich', 'Tel: 044']],
  [
    'Building C, Industriestrasse 128, 8002 Zurich Tel: 044',
    ['Building C', 'Industriestrasse 128, 8002 Zurich', 'Tel: 044'],
  ],
])('the address %s has its lines', (Address, expected) => {
  set({ Address })
  const rows = page()
  expect(rows.slice(1, 1 + expected.length)).toEqual(expected)
})

it('a form has its own head', () => {
  expect(page({ type: 4, form: 12 }).slice(0, 3)).toEqual([
    'Brisk Beverages',
    'Returns, Hafenweg 2, 4057 Basel',
    'Tel: 061 555 01 12',
  ])
  expect(text({ type: 4, form: 12 })[0].trim()).toBe('Brisk Beverages')
})

it('names stay text', () => {
  expect(page({ header: { CompanyName: '<b>Berg</b> & <script>' } })).toContain('Account Name: <b>Berg</b> & <script>')
})

it('the head of the text has its columns', () => {
  const header = { CompanyName: 'The Berg and Valley Bakery and Tea Room', CustomerPO: 'PO 7' }
  const rows = text({
    type: 2,
    header,
    account: { address: 'Hof 3', city: 'Chur', state: 'GR', zipCode: '7000', terms: '30 days' },
  })
  expect(rows.slice(3, 12)).toEqual([
    '',
    'CUSTOMER: The Berg and Valley Bakery and Tea ',
    '          Room                                Invoice#:         1005',
    'ADDRESS: Hof 3                                ACCOUNT#:          2000',
    '         Chur,GR7000                             TERMS:       30 days',
    '                                           CUSTOMER PO:          PO 7',
    '                                             SALES REP:    Mia Keller',
    '                                                  DATE:    12-19-2026',
    '                                                  TIME:    3:07:09 pm',
  ])
})

it.each<[string, Record<string, string>, string[]]>([
  [
    'four texts',
    { InvoiceShowTotalUnits: 'true' },
    ['Total Boxes:2', 'Total Units: 0', '# of Credits: 0', 'Total Free: 0'],
  ],
  ['three', {}, ['Total Boxes:2', '# of Credits: 0', 'Total Free: 0', '']],
])('beside subtotal, total, payment and balance stand %s', (_, settings, expected) => {
  setEdition(2)
  set({ PrintOrderBoxSummary: 'true', Warehouse2Id: '2', ...settings })
  const labels = ['Subtotal:', 'Total: ', 'Payment:', 'Balance:']
  const rows = text().filter((row) => labels.some((label) => row.slice(40).includes(label)))
  expect(rows.map((row) => row.slice(0, 40).trim())).toEqual(expected)
  expect(iZOR.getWarehouse2Id()).toBe(2)
})

it('a long notice is broken at the width of the paper', () => {
  const words = `${'word '.repeat(13)}last`
  set({ OrderNotice: words })
  expect(text().at(-2)).toBe(words)
  set({ OrderNotice: `${words}s` })
  expect(text().slice(-3)).toEqual(['word '.repeat(13), 'lasts', ''])
})

it('speaks the language of the device, in the same columns', async () => {
  await speak('Français')
  const [onPaper, asText] = [page({ type: 2 }), text({ type: 2 })].map((lines) => lines.map((line) => line.replaceAll('\u00A0', ' ')))
  await speak('English')
  expect(onPaper).toEqual(expect.arrayContaining(['Facture n° : 1005', 'Date : sam. 19 déc. 2026', 'Solde : $38.00']))
  expect(asText).toEqual(expect.arrayContaining([
    'CLIENT : Berg & Sons                       Facture n° :         1005',
    'ADRESSE : Hof 3                             N° COMPTE :          2000',
    'Qté     Description                                 Prix        Total',
  ]))
})
