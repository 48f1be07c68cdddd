/**
 * American barcodes have 12 digits, and 13 with the 0 that some scanners type and some offices store before them. The
 * last digit proves the others: a company's own number is no barcode.
 */
export function otherForm(code: string): string | undefined {
  if (!/^0?\d{12}$/.test(code)) return undefined
  const sum = [...code].toReversed().reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  if (sum % 10) return undefined
  return code.length === 12 ? `0${code}` : code.slice(1)
}

/** Those with a scanned code as it stands or, where there are none, in its other form. */
export function withBarcode<T>(all: readonly T[], code: string, codeOf: (one: T) => string): T[] {
  const having = (wanted?: string): T[] => all.filter((one) => codeOf(one) === wanted)
  const found = having(code)
  return found.length ? found : having(otherForm(code))
}
