/*
 * Turns a page into a JPEG: the browser lays it out in the document to load its pictures and
 * measure it, then its markup is drawn through an SVG onto a canvas of that size.
 */
import { layOut, picturesIn, type PaperPage } from './paper'

/** Markup as a picture of its own, which loads nothing from elsewhere. */
export const drawingOf = (content: string, { width, height }: { width: number; height: number }): string =>
  `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
<foreignObject width="100%" height="100%">${content}</foreignObject></svg>`,
  )}`

/** The page as JPEG data in Base64, for printers that take nothing else. */
export async function pageImage(page: PaperPage): Promise<string> {
  const paper = layOut(page)
  // Out of view but still laid out; with display none it would measure 0 by 0.
  paper.style.cssText = 'position: fixed; left: -10000px; width: max-content'
  document.body.append(paper)
  await picturesIn(paper)
  const { width, height } = paper.getBoundingClientRect()
  // An SVG must be well-formed XML, which innerHTML doesn't promise: it leaves a br unclosed.
  const content = [...paper.shadowRoot!.childNodes].map((node) => new XMLSerializer().serializeToString(node)).join('')
  paper.remove()
  const picture = new Image()
  picture.src = drawingOf(`<div xmlns="http://www.w3.org/1999/xhtml">${content}</div>`, { width, height })
  await picture.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const ink = canvas.getContext('2d')!
  // JPEG has no transparency, so unpainted parts would turn black.
  ink.fillStyle = 'white'
  ink.fillRect(0, 0, width, height)
  ink.drawImage(picture, 0, 0)
  return canvas.toDataURL('image/jpeg').split(',')[1]
}
