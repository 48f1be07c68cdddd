/*
 * Writes PNG and PDF files byte by byte, with zlib as the only help. productPicture derives a
 * shape and a label colour from a number and has png paint them line by line; pdf lays out a title
 * and lines of text on numbered objects and closes with the table of their positions. Both give
 * the same bytes for the same input, apart from differences in zlib's packing.
 */
import { crc32, deflateSync } from 'node:zlib'

function chunk(type: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(type), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  // The checksum covers the type and the data, but not the length.
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

type Band = { colour: number; left: number; right: number } | undefined

/** A PNG of few colours; in each line one band stands out from the ground. */
function png(width: number, height: number, colours: number[][], bandAt: (y: number) => Band) {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // 8 bits a point, colours from a palette, then the standard packing and filtering, not
  // interlaced.
  header.set([8, 3, 0, 0, 0], 8)
  // Each line starts with a byte for its filter, hence the width plus one. The zeros mean "no
  // filter" there and the palette's first colour, the ground, everywhere else.
  const points = Buffer.alloc((width + 1) * height)
  for (let y = 0; y < height; y++) {
    const band = bandAt(y / height)
    const start = y * (width + 1) + 1
    if (band) points.fill(band.colour, start + Math.round(band.left * width), start + Math.round(band.right * width))
  }
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]), chunk('IHDR', header),
    chunk('PLTE', Buffer.from(colours.flat())), chunk('IDAT', deflateSync(points, { level: 1 })),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

const labels = [[198, 60, 52], [41, 98, 168], [52, 128, 78], [214, 150, 40], [112, 72, 150], [30, 130, 140]]

/** What a product comes in: how wide it is at each height. */
const shapes: ((y: number) => number)[] = [
  (y) => (y > 0.25 && y < 0.85 ? 0.5 : 0),
  (y) => (y > 0.35 && y < 0.9 ? 0.24 : y > 0.1 && y < 0.36 ? 0.1 : 0),
  (y) => (y > 0.3 && y < 0.85 ? 0.28 : 0),
  (y) => (y > 0.2 && y < 0.88 ? 0.32 + (y - 0.2) * 0.24 : 0),
]

/** A product as a simple picture: always the same one for the same number. */
export function productPicture(number: number, width: number, height: number) {
  const label = labels[number % labels.length]
  // Number 8 gets the third label (8 % 6 = 2) and the second shape (8 / 6, rounded down, is 1).
  // After 24 numbers the pairs repeat.
  const widthAt = shapes[Math.floor(number / labels.length) % shapes.length]
  // Seven tenths of the way to white: 198 becomes 238.
  const paper = label.map((value) => Math.round(value + (255 - value) * 0.7))
  return png(width, height, [[255, 255, 255], paper, label], (y) => {
    const half = widthAt(y) / 2
    return half ? { colour: y > 0.5 && y < 0.7 ? 2 : 1, left: 0.5 - half, right: 0.5 + half } : undefined
  })
}

/**
 * Each character must end up as one byte, so those beyond Latin-1 become "?". Brackets and
 * backslashes would otherwise end or change a PDF string.
 */
const escaped = (text: string) => text.replace(/[^\x20-\xff]/g, '?').replace(/[\\()]/g, '\\$&')

/** From the title to the foot, in points. */
const PAGE_HEIGHT = 720
/**
 * These are places in `objects` below, counted from 1, so both must keep the same order.
 */
const [CATALOGUE, PAGES, FONT, FIRST_PAGE] = [1, 2, 3, 4]

/** A PDF: a title, then lines on as many pages as they need. "Courier" keeps columns below each other. */
export function pdf(title: string, lines: string[], { font = 'Helvetica', size = 11 } = {}) {
  const height = size + 5
  // At size 11 a line takes 16 points: 45 fit, less one gives 44 a page.
  const onPage = Math.floor(PAGE_HEIGHT / height) - 1
  // No lines at all still make one page, with the title alone.
  const pages = Array.from({ length: Math.max(Math.ceil(lines.length / onPage), 1) }, (_, page) => {
    const shown = lines.slice(page * onPage, (page + 1) * onPage)
    const text = [
      `/F1 20 Tf 56 780 Td (${escaped(title)}) Tj /F1 ${size} Tf 0 -14 Td`,
      ...shown.map((line) => `0 -${height} Td (${escaped(line)}) Tj`),
    ]
    return `BT ${text.join('\n')} ET`
  })
  // Each page takes two objects, itself and its text, so the pages are 4, 6, 8 and their texts 5,
  // 7, 9.
  const kids = pages.map((_, page) => `${FIRST_PAGE + 2 * page} 0 R`)
  const objects = [
    `<< /Type /Catalog /Pages ${PAGES} 0 R >>`,
    `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${pages.length} >>`,
    `<< /Type /Font /Subtype /Type1 /BaseFont /${font} /Encoding /WinAnsiEncoding >>`,
    ...pages.flatMap((stream, page) => [
      `<< /Type /Page /Parent ${PAGES} 0 R /MediaBox [0 0 595 842] /Contents ${FIRST_PAGE + 2 * page + 1} 0 R
      /Resources << /Font << /F1 ${FONT} 0 R >> >> >>`,
      `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
    ]),
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // A position in bytes, which equals the text's length only because the file is written as
    // latin1.
    const place = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    // Readers count on 20 bytes an entry, so the space before the line break belongs to it.
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const start = file.length
  // One more for entry 0, which the format reserves as free.
  const entries = objects.length + 1
  file += `xref\n0 ${entries}\n0000000000 65535 f \n${places.join('')}`
  file += `trailer\n<< /Size ${entries} /Root ${CATALOGUE} 0 R >>\nstartxref\n${start}\n%%EOF\n`
  return Buffer.from(file, 'latin1')
}
