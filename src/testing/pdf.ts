/*
 * Reads the text of a PDF with pdf.js into one flat list in page order, each piece with its page
 * and its rounded position.
 */
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'

interface Text {
  text: string
  page: number
  /** As the reader sees it, from the upper left corner. */
  x: number
  y: number
}

/** What a PDF says, and where. */
export async function readPdf(file: Blob): Promise<Text[]> {
  const pdf = await getDocument({ data: new Uint8Array(await file.arrayBuffer()), verbosity: 0 }).promise
  const pages = Array.from({ length: pdf.numPages }, async (_, index) => {
    const page = await pdf.getPage(index + 1)
    const viewport = page.getViewport({ scale: 1 })
    const { items } = await page.getTextContent()
    return items.flatMap((item) => {
      if (!('str' in item) || !item.str.trim()) return []
      // PDF coordinates rise from the bottom, and the viewport turns them: on an upright page 842
      // high, a y of 800 becomes 42.
      const [x, y] = viewport.convertToViewportPoint(item.transform[4], item.transform[5])
      return [{ text: item.str, page: index + 1, x: Math.round(x), y: Math.round(y) }]
    })
  })
  return (await Promise.all(pages)).flat()
}
