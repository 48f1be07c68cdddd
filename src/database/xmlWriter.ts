export type XmlValue = string | number | boolean | null | undefined

/** Not allowed in XML, not even escaped: one of them would make the whole upload unreadable for ever. */
// oxlint-disable-next-line no-control-regex
const UNWRITABLE = /[\u0000-\u0008\u000B\u000C\u000E-\u001F\uFFFE\uFFFF]/g
const ENTITIES: Record<string, string> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

/** Never an exponent: what is left of 0.1 + 0.2 - 0.3 would go out as 5.55e-17, which isn't read as an amount. */
const decimals = new Intl.NumberFormat('en-US', { useGrouping: false, maximumFractionDigits: 20 })
const textOf = (value: string | number | boolean): string =>
  typeof value === 'number' ? decimals.format(value) : String(value).replace(UNWRITABLE, '')

/** The web service expects 0 for whatever counts as zero, the empty text included. */
function contentOf(value: string | number | boolean): string {
  const text = textOf(value)
  if (value === false || Number(text) === 0) return '0'
  return text.replace(/[&"<>]/g, (sign) => ENTITIES[sign])
}

/** Builds the XML body of an upload, one element at a time. */
export class XMLWriter {
  private readonly pieces: string[] = []
  private readonly open: string[] = []
  /** The last start tag still lacks its ">": the element may stay empty. */
  private isStarting = false

  BeginNode(Name: string): void {
    if (!Name) return
    this.finishStartTag()
    this.isStarting = true
    this.open.push(Name)
    this.pieces.push(`<${Name}`)
  }

  Node(Name: string, Value?: XmlValue): void {
    if (!Name) return
    this.finishStartTag()
    if (Value === null || Value === undefined || Number.isNaN(Value)) this.pieces.push(`<${Name}/>`)
    else this.pieces.push(`<${Name}>${contentOf(Value)}</${Name}>`)
  }

  EndNode(): void {
    const name = this.open.pop()
    if (name !== undefined) this.pieces.push(this.isStarting ? '/>' : `</${name}>`)
    this.isStarting = false
  }

  Close(): void {
    while (this.open.length) this.EndNode()
  }

  ToString(): string {
    return this.pieces.join('')
  }

  private finishStartTag(): void {
    if (this.isStarting) this.pieces.push('>')
    this.isStarting = false
  }
}
