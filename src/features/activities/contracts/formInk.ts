import type { PDFDocument, PDFFont, PDFPage } from '@cantoo/pdf-lib'
import { logError } from '../../../framework/nativeMessages'
import { loadPart } from '../../../framework/parts'
import type { Box } from './fieldMap'
import { pictureOf, printed } from './inkText'

/** Something that is written on a page of a form: a text, or a drawing as a data URL. */
export interface Ink extends Box {
  page: number
  text?: string
  fontSize: number
  drawing?: string
}

interface Seen {
  x: number
  y: number
  width: number
  height: number
}

/** From points as the reader sees them, from the lower left corner, to the page's own: scans lie on their side. */
const turns: Record<number, (page: Seen) => [number, number, number, number, number, number]> = {
  0: ({ x, y }) => [1, 0, 0, 1, x, y],
  90: ({ x, y, width }) => [0, 1, -1, 0, x + width, y],
  180: ({ x, y, width, height }) => [-1, 0, 0, -1, x + width, y + height],
  270: ({ x, y, height }) => [0, -1, 1, 0, x, y + height],
}
const angleOf = (page: PDFPage): number => ((page.getRotation().angle % 360) + 360) % 360

/** Fields are placed from the top; a PDF measures from below. */
function bottomOf(page: PDFPage, { y, height }: Ink): number {
  const seen = page.getCropBox()
  return (angleOf(page) % 180 ? seen.width : seen.height) - y - height
}

function print(page: PDFPage, font: PDFFont, ink: Ink): void {
  const { lines, size } = printed(ink, (text, at) => font.widthOfTextAtSize(text, at))
  const top = bottomOf(page, ink) + ink.height
  for (const { text, baseline } of lines) page.drawText(text, { x: ink.x, y: top - baseline, size, font })
}

/** A drawing fills its box as far as its shape allows, and stands on the box's ground. */
async function paste(page: PDFPage, drawing: string, ink: Ink): Promise<void> {
  const image = await page.doc.embedPng(drawing)
  page.drawImage(image, { x: ink.x, y: bottomOf(page, ink), ...image.scaleToFit(ink.width, ink.height) })
}

/** For good: what was signed is no field that somebody could change. */
export async function writeOn(form: PDFDocument, inks: readonly Ink[]): Promise<Blob> {
  const library = await loadPart(() => import('@cantoo/pdf-lib'))
  const font = await form.embedFont(library.StandardFonts.Helvetica)
  const letters = new Set([...font.getCharacterSet(), '\n'.charCodeAt(0)])
  const isKnown = (text: string): boolean => [...text].every((letter) => letters.has(letter.codePointAt(0)!))

  for (const ink of inks) {
    const { text = '', drawing = isKnown(text) ? '' : pictureOf(ink) } = ink
    const page = form.getPage(ink.page - 1)
    const turn = turns[angleOf(page)](page.getCropBox())
    page.pushOperators(library.pushGraphicsState(), library.concatTransformationMatrix(...turn))
    if (drawing) await paste(page, drawing, ink)
    else print(page, font, ink)
    page.pushOperators(library.popGraphicsState())
  }
  return new Blob([(await form.save()) as BlobPart], { type: 'application/pdf' })
}

/** Whoever protects a form against changes lets everybody open it. */
const PROTECTED = { password: '' }

/** Nothing for a file that is no PDF, or half of one. */
export async function openForm(file: Blob): Promise<PDFDocument | undefined> {
  const { PDFDocument: reader } = await loadPart(() => import('@cantoo/pdf-lib'))
  const content = await file.arrayBuffer()
  try {
    const form = await reader.load(content, PROTECTED)
    return form.getPageCount() ? form : undefined
  } catch (failure) {
    logError(failure)
    return undefined
  }
}
