import { layOut, picturesIn, type PaperPage } from './paper'

/** The page as JPEG data in Base64, for printers that take nothing else. */
export async function pageImage(page: PaperPage): Promise<string> {
  const paper = layOut(page)
  paper.style.cssText = 'position: fixed; left: -10000px; width: max-content'
  document.body.append(paper)
  await picturesIn(paper)
  const { width, height } = paper.getBoundingClientRect()
  const content = [...paper.shadowRoot!.childNodes].map((node) => new XMLSerializer().serializeToString(node)).join('')
  paper.remove()
  const picture = new Image()
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
<foreignObject width="100%" height="100%">
<div xmlns="http://www.w3.org/1999/xhtml">${content}</div></foreignObject></svg>`
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(drawing)}`
  await picture.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const ink = canvas.getContext('2d')!
  ink.fillStyle = 'white'
  ink.fillRect(0, 0, width, height)
  ink.drawImage(picture, 0, 0)
  return canvas.toDataURL('image/jpeg').split(',')[1]
}
