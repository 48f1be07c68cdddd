/*
 * Runs small PDFs made in memory through fillForm and reads the text back by page, so both the
 * file and the returned fields are checked.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { expect, it } from 'vitest'
import { readPdf } from '../../../testing/pdf'
import type { PlacedField } from './fieldMap'
import { fillForm } from './filledForm'

const field = (page: number, text: string, more: Partial<PlacedField> = {}): PlacedField => ({
  id: page,
  kind: 'text',
  name: '',
  text,
  page,
  x: 50,
  y: 100,
  width: 200,
  height: 20,
  fontSize: 10,
  isRequired: false,
  leadsTo: 0,
  ...more,
})

async function formOf(...pages: string[]): Promise<Blob> {
  const form = await PDFDocument.create()
  for (const text of pages) form.addPage().drawText(text, { x: 50, y: 700, size: 10 })
  return new Blob([(await form.save()) as BlobPart])
}

it('an amendment that is signed again gets a page of its own, as often as it is', async () => {
  const contract = await formOf('Coolers: 3', 'More coolers:')
  const first = await fillForm({ blank: contract, fields: [field(2, 'two')] })
  // With unamended given, page 2 is copied afresh from the contract and put behind the pages
  // already there, so "five" doesn't land on "two".
  const second = await fillForm({ blank: first!.file, unamended: contract, fields: [field(2, 'five')] })
  const third = await fillForm({ blank: second!.file, unamended: contract, fields: [field(2, 'nine')] })
  expect((await readPdf(third!.file)).map(({ page, text }) => [page, text])).toEqual([
    [1, 'Coolers: 3'],
    [2, 'More coolers:'],
    [2, 'two'],
    [3, 'More coolers:'],
    [3, 'five'],
    [4, 'More coolers:'],
    [4, 'nine'],
  ])
  // The fields come back with their new page: three pages stood before, so the copy of page 2 is
  // page 4.
  expect(third!.fields.map(({ page }) => page)).toEqual([4])
})

it('an older form takes what has a place on it, but not without the page that is signed', async () => {
  const blank = await formOf('Coolers:')
  // The form has one page. A field for page 2 that isn't required is dropped, while a required one
  // makes the whole result undefined.
  const filled = await fillForm({ blank, fields: [field(1, 'three'), field(2, 'nobody knows')] })
  expect((await readPdf(filled!.file)).map(({ text }) => text)).toEqual(['Coolers:', 'three'])
  expect(await fillForm({ blank, fields: [field(2, '', { kind: 'sign', isRequired: true })] })).toBeUndefined()
})
