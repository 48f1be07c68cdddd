/*
 * Writes inks on PDFs made in memory and reads the texts back with their places, measured from the
 * top left as the reader sees the page.
 */
import { degrees, PDFDocument } from '@cantoo/pdf-lib'
import { expect, it } from 'vitest'
import { readPdf } from '../../../testing/pdf'
import { openForm, writeOn, type Ink } from './formInk'

/**
 * Saving and opening again sends each form through openForm, as a stored file would go. It needs
 * at least one page, or openForm gives undefined.
 */
const written = async (form: PDFDocument, inks: Ink[]): Promise<Blob> =>
  writeOn((await openForm(new Blob([(await form.save()) as BlobPart])))!, inks)

const box = { page: 1, x: 100, y: 200, width: 120, height: 20, fontSize: 10 }

it.each([0, 90, 180, 270])('writes where the reader of a page turned by %d degrees sees the field', async (angle) => {
  const form = await PDFDocument.create()
  const page = form.addPage([600, 800])
  // A crop box away from the origin shows whether the turn adds its offset.
  page.setCropBox(20, 30, 500, 700)
  page.setRotation(degrees(angle))
  const file = await written(form, [{ ...box, text: 'Müller' }])
  const [{ text, x, y }] = await readPdf(file)
  expect({ text, x }).toEqual({ text: 'Müller', x: 100 })
  // One line of size 10 is centred in the height of 20: 200 + (20 - 12) / 2 + 9.5 puts the
  // baseline at 213.5.
  expect(y).toBeGreaterThan(205)
  expect(y).toBeLessThan(220)
})

it('leaves nothing out of a long text', async () => {
  const form = await PDFDocument.create()
  form.addPage()
  const words = Array.from({ length: 40 }, (_, index) => `word${index}`)
  // The words can wrap, but the 18 letters have no space to break at, so only a smaller size fits
  // them into 120.
  const file = await written(form, [
    { ...box, height: 60, text: words.join(' ') },
    { ...box, y: 400, text: 'W'.repeat(18) },
  ])
  const texts = await readPdf(file)
  const [long, wide] = [texts.filter(({ y }) => y < 300), texts.filter(({ y }) => y > 300)]
  expect(long.map(({ text }) => text).join(' ')).toBe(words.join(' '))
  expect(Math.max(...long.map(({ y }) => y))).toBeLessThan(260)
  expect(wide).toHaveLength(1)
})

it('fills a form that is protected against changes', async () => {
  const form = await PDFDocument.create()
  form.addPage().drawText('Conditions')
  // The empty user password is the one openForm tries.
  form.encrypt({ ownerPassword: 'office', userPassword: '', permissions: { modifying: false } })
  const texts = await readPdf(await written(form, [{ ...box, text: 'Kiosk' }]))
  expect(texts.map(({ text }) => text)).toEqual(['Conditions', 'Kiosk'])
})

it.each(['', 'No such file', '%PDF-1.7 and then the line broke'])('opens no "%s"', async (content) => {
  expect(await openForm(new Blob([content]))).toBeUndefined()
})
