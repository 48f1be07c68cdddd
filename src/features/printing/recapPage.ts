/*
 * Builds the recap of a customer's commitments as one HTML table: company, facts, commitment
 * lines, notes and signature from top to bottom. A setting chooses between two sets of columns,
 * one with retail prices and margins, the other with units and totals. Each column brings its
 * heading, look and a function that reads its value from a line, so lineRows can draw either set
 * in the same way. The result is a string, and nothing is printed here.
 */
import { formatMoney } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import { Lang, type Phrase, withColon } from '../../lang/lang'
import { marginOf, type CommitmentLine } from '../activities/commitments/commitment'
import type { CommitmentRecap } from '../activities/commitments/recap'
import { companyOf } from '../documents/company'
import { html, noHtml, withBreaks, type Content, type Html } from './html'
import { inCapitals, writtenDay } from './labels'
import { bold, cell, cells, fact, salesRep, toMiddle, toRight, wholePage } from './page'
import { printRules } from './printRules'

/**
 * Both sets below have seven columns, and the total row spans 4 + 2 + 1. A column more or less in
 * either set means changing all of these together, or the rows no longer line up.
 */
const COLUMNS = 7
const wide = (content: Content, look = ''): Html => cells(cell(content, COLUMNS, look))
const emptyRow = wide(html`&nbsp;`)

interface RecapColumn {
  phrase: Phrase
  look?: string
  value: (line: CommitmentLine) => string | number
}

/**
 * A missing cost leaves its cell blank, while a cost of 0 is still written as an amount.
 */
const money = (amount: number | null): string => (amount === null ? '' : formatMoney(amount))
/**
 * A missing cost counts as 0 here, so one such line can't spoil the sum.
 */
const totalOf = ({ resultValue, cost }: CommitmentLine): number => resultValue * (cost ?? 0)

const code: RecapColumn = { phrase: 'CODE', value: (line) => line.code }
const description: RecapColumn = { phrase: 'Description', value: (line) => line.details }
const shipDate: RecapColumn = {
  phrase: 'Ship_Date', look: `${toRight}; white-space: nowrap`, value: (line) => line.shipDate,
}
/**
 * Shows the display text of the result, while the totals are reckoned from resultValue.
 */
const quantity: RecapColumn = { phrase: 'Quantity', look: toRight, value: (line) => line.resultValueDisplay }
const cost: RecapColumn = { phrase: 'Cost', look: toRight, value: (line) => money(line.cost) }

/**
 * The margin cell stays blank where marginOf has no answer, so that no bare percent sign is
 * printed.
 */
const withMargins: RecapColumn[] = [
  code,
  description,
  cost,
  { phrase: 'SRP', look: toRight, value: (line) => money(line.retail) },
  { phrase: 'GMP', look: toRight, value: (line) => (marginOf(line) === undefined ? '' : `${marginOf(line)}%`) },
  shipDate,
  quantity,
]

const withTotals: RecapColumn[] = [
  code,
  description,
  shipDate,
  quantity,
  { phrase: 'Units', look: toRight, value: (line) => line.packSize ?? '' },
  cost,
  { phrase: 'Total', look: toRight, value: (line) => formatMoney(totalOf(line)) },
]

function lineRows(lines: CommitmentLine[]): Html[] {
  // Compared as text: '2' alone gives units and totals, and any other value gives the margins.
  const isInPacks = GetSetting('CommSurveyTemplateId') === '2'
  const columns = isInPacks ? withTotals : withMargins
  // Three at 1.50 and two at 4.00 give 4.50 + 8.00 = 12.50. With no lines the sum starts and ends
  // at 0.
  const total = lines.reduce((sum, line) => sum + totalOf(line), 0)
  return [
    cells(...columns.map(({ phrase, look }) => cell(bold(Lang.trans(phrase)), 1, look))),
    ...lines.map((line) => cells(...columns.map(({ value, look }) => cell(value(line), 1, look)))),
    isInPacks
      ? cells(cell('', 4), cell(bold(Lang.trans('TOTAL')), 2, toRight), cell(formatMoney(total), 1, toRight))
      : noHtml,
  ]
}

function contact(label: string, setting: string): Html {
  // Without a value the label is left out too.
  const value = GetSetting(setting)
  return value ? html`&nbsp;&nbsp;${bold(label)} ${value}` : noHtml
}

/** What a customer has committed to, as a page of its own. */
export function recapPage({ name, account, accountName, address, memo, signature, lines }: CommitmentRecap): string {
  const company = companyOf()
  const facts = [
    html`${bold(name)}<br>`,
    fact(Lang.label('Date1'), writtenDay()),
    fact(Lang.label('AccountNo'), account),
    fact(Lang.label('Account Name'), accountName),
    fact(Lang.label('Address'), address),
    html`${bold(Lang.label('Sales Rep'))} ${salesRep()}`,
    contact(Lang.trans('phone_no'), 'SalesRepPhone'),
    contact(Lang.label('email'), 'FromEMail'),
  ]
  // The order here is the order on the page. The address and the phones are joined by line ends
  // because withBreaks turns those into breaks.
  const rows = [
    wide(html`<b style="font-size: ${printRules().isFullSize ? 14 : 40}px">${company.name}</b>`, toMiddle),
    wide(withBreaks([company.address.join(', '), ...company.phone].join('\n')), toMiddle),
    emptyRow,
    wide(facts),
    emptyRow,
    ...lineRows(lines),
    memo ? wide(html`<br><br>${bold(withColon(inCapitals('Notes')))} ${withBreaks(memo)}`) : noHtml,
    signature ? wide(html`<br><br><img src="${signature}" alt="" style="max-width: 450px">`, toMiddle) : noHtml,
  ]
  return wholePage({
    title: '',
    style: 'body, table { font-family: Arial, sans-serif; background: white } td { vertical-align: top }',
    content: html`<table style="width: 800px; border: 0; color: black"><tbody>${rows}</tbody></table>`.markup,
  })
}
