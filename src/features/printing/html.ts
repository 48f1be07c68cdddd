const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** What is written here as markup, as against text that comes from outside. */
export class Html {
  constructor(readonly markup: string) {}
}

/** Goes into markup; what is `false` or missing leaves nothing there. */
export type Content = Html | Html[] | string | number | false | undefined

function markupOf(value: Content): string {
  if (value === undefined || value === false) return ''
  if (Array.isArray(value)) return value.map(({ markup }) => markup).join('')
  return value instanceof Html ? value.markup : String(value).replace(/[&<>"']/g, (sign) => entities[sign])
}

/** Markup around values: a customer's name stays text, whatever signs it holds. */
export const html = (markup: TemplateStringsArray, ...values: Content[]): Html =>
  new Html(markup.reduce((page, piece, index) => page + markupOf(values[index - 1]) + piece))

export const noHtml = html``

/** A text that keeps its lines. */
export const withBreaks = (text: string): Html[] =>
  text.split(/\r\n|\r|\n/).map((line, index) => (index ? html`<br>${line}` : html`${line}`))
