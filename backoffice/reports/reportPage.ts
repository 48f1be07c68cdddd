/*
 * Turns a finished table with its title and facts into a document: reportPdf pads the cells into
 * lines of equal length, reportHtml leaves the layout to the browser. Both read isNumber by a
 * cell's position and put the total last, so the cells of rows and total have to follow the order
 * of columns.
 */
import { pdf } from '../pictures'
import { escape } from '../protocol'
import type { Table } from './reports'

interface Made {
  title: string
  /** What was chosen for it, and when it was made. */
  facts: string[]
  table: Table
}

const GAP = '  '

/** As lines of a typewriter, whose columns stand below each other. */
export function reportPdf({ title, facts, table: { columns, rows, total = [] } }: Made): Buffer {
  // Heading, rows and total are measured together, so that the widths fit them all. A table
  // without a total adds an empty line here, which keeps the last entry the total's.
  const all = [columns.map(({ name }) => name), ...rows, total].map((cells) => cells.map(String))
  // A row may have fewer cells than there are columns; a missing one counts as 0 wide.
  const widths = columns.map((_, index) => Math.max(...all.map((cells) => cells[index]?.length ?? 0)))
  const lineOf = (cells: string[]): string =>
    cells
      .map((cell, index) => (columns[index].isNumber ? cell.padStart(widths[index]) : cell.padEnd(widths[index])))
      .join(GAP)
  // Starting at minus one gap leaves out the gap after the last column: widths 5 and 8 give -2 + 7
  // + 10 = 15 hyphens.
  const rule = '-'.repeat(widths.reduce((length, width) => length + width + GAP.length, -GAP.length))
  const [heading, ...lines] = all.map(lineOf)
  const last = lines.pop()!
  return pdf(title, [...facts, '', heading, rule, ...lines, rule, last], { font: 'Courier', size: 9 })
}

/** As a page for phones, tablets and paper. */
export function reportHtml({ title, facts, table: { columns, rows, total = [] } }: Made): string {
  // Cells are escaped here, so callers pass plain text. One without white space stays on one line,
  // but only as a td: the style lets headings wrap.
  const row = (cells: (string | number)[], tag = 'td'): string => {
    const shown = cells.map((cell, index) => {
      // Days would otherwise break at their hyphens.
      const look = [columns[index].isNumber && 'number', !/\s/.test(String(cell)) && 'oneWord'].filter(Boolean)
      return `<${tag} class="${look.join(' ')}">${escape(String(cell))}</${tag}>`
    })
    return `<tr>${shown.join('')}</tr>`
  }
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${escape(title)}</title>
    <style>
      :root { color-scheme: light dark; font: 16px/1.45 system-ui, sans-serif }
      body { max-width: 60rem; margin: 1.5rem auto; padding: 0 1rem }
      h1 { font-size: 1.5rem; margin: 0 0 .4rem }
      p { margin: 0; opacity: .7 }
      table { width: 100%; margin-top: 1.2rem; border-collapse: collapse }
      th, td { padding: .5rem .4rem; border-bottom: 1px solid #8884; text-align: start; vertical-align: top }
      th { font-size: .85rem; opacity: .7 }
      td.oneWord { white-space: nowrap }
      .number { text-align: end; font-variant-numeric: tabular-nums }
      @media (max-width: 30rem) { table { font-size: .8125rem } th, td { padding-inline: .2rem } }
      tfoot td { font-weight: 700; border: 0 }
    </style>
  </head>
  <body>
    <h1>${escape(title)}</h1>
    ${facts.map((fact) => `<p>${escape(fact)}</p>`).join('')}
    <table>
      <thead>${row(
        columns.map(({ name }) => name),
        'th',
      )}</thead>
      <tbody>${rows.map((cells) => row(cells)).join('')}</tbody>
      <tfoot>${row(total)}</tfoot>
    </table>
  </body>
</html>`
}
