/*
 * Lays out a sales report as a page to print: company, facts, customers if the report has them,
 * then totals. The rows share a grid of four columns, and ruled rows part the sections.
 */
import type { PaperPage } from '../../device/paper'
import { Lang } from '../../lang/lang'
import type { CustomerSales, SalesLine, SalesReport } from '../reports/salesReport'
import { html, type Html } from './html'
import { bold, cell, cells, companyRows, emptyRow, printPage, row, toRight } from './page'
import type { PrintRules } from './printRules'

const RULE = '2px solid black'
const ruleBelow = row(html`&nbsp;`, `border-bottom: ${RULE}`)

/** The first fact, the report's period, stands under a rule. */
const factRow = ({ label, value, isStrong }: SalesLine): Html => {
  // It is isStrong that brings the bold text and the rule, whatever the place of the fact.
  const text = html`${label}&nbsp;${value}`
  return isStrong ? row(bold(text), `border-top: ${RULE}`) : row(text)
}

/**
 * The name spans two of the four columns, and the widths make 15 + 65 + 20 = 100%. An empty list
 * still gets its headings and closing rule.
 */
const customerRows = (customers: CustomerSales[]): Html[] => [
  cells(
    cell(bold(Lang.trans('Acct#')), 1, 'width: 15%'),
    cell(bold(Lang.trans('Company')), 2, 'width: 65%'),
    cell(bold(Lang.trans('Total')), 1, `width: 20%; ${toRight}`),
  ),
  ...customers.map(({ cAccountId, CompanyName, total }) =>
    cells(cell(cAccountId), cell(CompanyName, 2), cell(total, 1, toRight))),
  ruleBelow,
]

/**
 * Three columns for the label and one for the value put the totals right under those of the
 * customers.
 */
const totalRow = (label: string, value: string): Html => cells(cell(label, 3, toRight), cell(value, 1, toRight))

export function salesPage({ title, facts, customers, totals }: SalesReport, rules: PrintRules): PaperPage {
  return printPage(title, rules, [
    ...companyRows(rules),
    ...facts.map(factRow),
    ruleBelow,
    ...(customers ? customerRows(customers) : []),
    ...totals.map(({ label, value }) => totalRow(label, value)),
    emptyRow,
  ])
}
