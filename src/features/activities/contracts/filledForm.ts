import type { PDFDocument } from '@cantoo/pdf-lib'
import type { PlacedField } from './fieldMap'
import { openForm, writeOn } from './formInk'
import { printedInks } from './signing'

interface FormToFill {
  blank: Blob
  /** The contract before this amendment, if the form holds it already: written over each other, nobody reads either. */
  unamended?: Blob
  fields: PlacedField[]
}

/** Puts the fields on pages of their own, behind those that are signed. */
async function onNewPages(form: PDFDocument, source: PDFDocument, fields: PlacedField[]): Promise<PlacedField[]> {
  const numbers = [...new Set(fields.map(({ page }) => page))].toSorted((a, b) => a - b)
  const before = form.getPageCount()
  for (const page of await form.copyPages(source, numbers.map((number) => number - 1))) form.addPage(page)
  return fields.map((field) => ({ ...field, page: before + numbers.indexOf(field.page) + 1 }))
}

/** With the fields that have a place on it. Nothing where no contract can come of the file. */
export async function fillForm({
  blank,
  unamended,
  fields,
}: FormToFill): Promise<{ file: Blob; fields: PlacedField[] } | undefined> {
  const form = await openForm(blank)
  const source = unamended ? await openForm(unamended) : form
  if (!form || !source) return undefined
  const isHere = ({ page }: PlacedField): boolean => page <= source.getPageCount()
  // An older form may lack a page. Without the one that is signed it makes no contract.
  if (fields.some((field) => field.isRequired && !isHere(field))) return undefined
  const here = fields.filter(isHere)
  const placed = unamended ? await onNewPages(form, source, here) : here
  return { file: await writeOn(form, printedInks(placed)), fields: placed }
}
