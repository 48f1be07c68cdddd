import type { PDFImage, PDFPage } from '@cantoo/pdf-lib'
import type { Box } from './fieldMap'
import { pictureOf, printed } from './inkText'

/** Something that is written on a page of a form: a text, or a drawing as a data URL. */
export interface Ink extends Box {
  page: number
  text?: string
  fontSize: number
  drawing?: string
}

/** From upright points, with the lower left corner as the reader sees it, to the page's own: scans lie on their side. */
const turns: Record<number, (page: { x: number; y: number; width: number; height: number }) => number[]> = {
  0: ({ x, y }) => [1, 0, 0, 1, x, y],
  90: ({ x, y, width }) => [0, 1, -1, 0, x + width, y],
  180: ({ x, y, width, height }) => [-1, 0, 0, -1, x + width, y + height],
  270: ({ x, y, height }) => [0, -1, 1, 0, x, y + height],
}

/** Writes on a PDF, for good: what was signed is no field that somebody could change. */
export async function writeOn(form: Blob, inks: Ink[]): Promise<Blob> {
  const { concatTransformationMatrix, PDFDocument, popGraphicsState, pushGraphicsState, StandardFonts } = await import(
    '@cantoo/pdf-lib'
  )
  const pdf = await PDFDocument.load(await form.arrayBuffer())
  const font = await pdf.embedFont(StandardFonts.Helvetica)
  const known = new Set(font.getCharacterSet())
  const isKnown = (text: string): boolean => [...text].every((letter) => letter === '\n' || known.has(letter.codePointAt(0)!))

  /** A drawing fills its box as far as its shape allows, and stands on the box's ground. */
  function paste(page: PDFPage, image: PDFImage, { x, width, height }: Ink, bottom: number): void {
    const size = image.scaleToFit(width, height)
    page.drawImage(image, { x, y: bottom, ...size })
  }

  function print(page: PDFPage, ink: Ink, bottom: number): void {
    const { lines, size } = printed(ink, (text, at) => font.widthOfTextAtSize(text, at))
    for (const { text, baseline } of lines) {
      page.drawText(text, { x: ink.x, y: bottom + ink.height - baseline, size, font })
    }
  }

  for (const ink of inks) {
    const pages = pdf.getPages()
    const page = pages[Math.min(Math.max(ink.page, 1), pages.length) - 1]
    const angle = ((page.getRotation().angle % 360) + 360) % 360
    const seen = page.getCropBox()
    const bottom = (angle % 180 ? seen.width : seen.height) - ink.y - ink.height
    const [a, b, c, d, e, f] = turns[angle](seen)
    page.pushOperators(pushGraphicsState(), concatTransformationMatrix(a, b, c, d, e, f))
    if (ink.drawing) paste(page, await pdf.embedPng(ink.drawing), ink, bottom)
    else if (ink.text && isKnown(ink.text)) print(page, ink, bottom)
    else if (ink.text) paste(page, await pdf.embedPng(pictureOf(ink)), ink, bottom)
    page.pushOperators(popGraphicsState())
  }
  return new Blob([await pdf.save() as BlobPart], { type: 'application/pdf' })
}
