import { GetSetting } from '../../database/settings'
import type { PaperPage } from '../../device/paper'
import { isZOR } from '../../framework/environment'
import { companyOf, logoOf } from '../documents/company'
import { Html, html, noHtml, withBreaks, type Content } from './html'
import type { PrintRules } from './printRules'

/** What printed pages have in common. Their table has four columns. */

export const px = (width: number, { scale }: PrintRules): string => `${width * scale}px`

/**
 * Letters stand close where they are large. Rows stay whole at the end of a sheet: in Safari only blocks do, so those
 * of a row are all as high as the row, and go to the next sheet together.
 */
const styleOf = (rules: PrintRules): string => {
  const width = px(500, rules)
  const letters = rules.isFullSize ? 'font-size: 12px' : 'font-size: 26px; letter-spacing: -1px'
  return `body, table, th, td { ${letters}; font-family: Arial, sans-serif; background: white }
td { vertical-align: top; height: 1px } td > div { height: 100% } tr, td > div { break-inside: avoid }
.page { width: ${width} } @media print { .page { width: min(${width}, 100%) } }`
}

export const wholePage = ({ style, content }: PaperPage): string =>
  html`<!DOCTYPE html><html><head><meta charset="utf-8"><title></title>
<meta name="viewport" content="initial-scale=1, maximum-scale=1"><style>${new Html(style)}</style></head>
<body><div id="content">${new Html(content)}</div></body></html>`.markup

export const toRight = 'text-align: right'
export const toMiddle = 'text-align: center'

export const bold = (content: Content): Html => html`<b>${content}</b>`
/** A line of a text: what it is, and what it says. */
export const fact = (label: string, value: Content): Html => html`${bold(label)} ${value}<br>`

export const cell = (content: Content, span = 1, look = ''): Html =>
  html`<td colspan="${span}" style="${look}"><div>${content}</div></td>`
export const cells = (...content: Html[]): Html => html`<tr>${content}</tr>`

export const row = (content: Content, look = ''): Html => cells(cell(content, 4, look))
export const emptyRow = row(html`&nbsp;`)

/** Who writes it. */
export function companyRows(rules: PrintRules, form?: number, title = ''): Html[] {
  const { name, address, phone, extraLines } = companyOf(form)
  const logo = logoOf(form)
  const size = !rules.isFullSize ? 40 : name.length > 30 ? 28 : 14
  const place = [...address, ...phone, ...extraLines].join('\n')
  const image = html`<img src="${logo}" alt="" style="max-width: 100%; ${isZOR && 'width: 100%'}">`
  return [
    logo ? row(image, toMiddle) : noHtml,
    row(title, toMiddle),
    row(html`<b style="font-size: ${size}px">${name}</b>`, toMiddle),
    row(withBreaks(place), toMiddle),
    html`<tr style="height: 6px"><td colspan="4"></td></tr>`,
  ]
}

export const printPage = (title: string, rules: PrintRules, rows: Html[]): PaperPage => ({
  title,
  style: styleOf(rules),
  content: html`<table class="page" style="border: 0; color: black"><tbody>${rows}</tbody></table>`.markup,
})

export function signatureRow(signature: string, { isFullSize }: PrintRules): Html {
  if (!signature) return noHtml
  const look = `width: ${isFullSize ? 60 : 80}%; border-bottom: 2px solid black`
  return row(html`<br><br>X<img src="${signature}" alt="" style="${look}">`)
}

export const salesRep = (): string => GetSetting('SalesRepName')
