/*
 * Finds the barcodes in a picture and tells how far each lies from its middle. The browser's own
 * detector is preferred; failing that, a WebAssembly decoder is loaded. Both give their boxes to
 * `labelIn`, so callers can't tell which one has read.
 */
import { loadPart } from '../framework/parts'
import type { Label } from './labelWatch'

type ReadBarcodes = (picture: HTMLCanvasElement) => Promise<Label[]>

interface Detector {
  detect: (picture: HTMLCanvasElement) => Promise<{ rawValue: string; boundingBox: DOMRectReadOnly }[]>
}
interface DetectorClass {
  new (options: { formats: string[] }): Detector
  getSupportedFormats: () => Promise<string[]>
}

/** What stands on products, shelves, boxes and documents, in the browser's words and in the decoder's. */
const formats = {
  ean_13: 'EAN13', ean_8: 'EAN8', upc_a: 'UPCA', upc_e: 'UPCE', code_128: 'Code128', code_39: 'Code39',
  code_93: 'Code93', codabar: 'Codabar', itf: 'ITF', qr_code: 'QRCode', data_matrix: 'DataMatrix',
} as const

/** The screen cuts off as much on either side: what the user aims at lies in the middle of the whole picture. */
function labelIn(picture: HTMLCanvasElement, code: string, { left, right, top, bottom }: DOMRectReadOnly): Label {
  const [x, y] = [picture.width / 2, picture.height / 2]
  // Distance from the middle to the nearest point of the box, 0 when the middle lies inside. In a
  // picture of 640 by 480, a box from 10 to 200 across and 0 to 80 down is 120 and 160 away, hence
  // 200.
  return { code, fromMiddle: Math.hypot(Math.max(left - x, x - right, 0), Math.max(top - y, y - bottom, 0)) }
}

async function browsersReader(): Promise<ReadBarcodes | undefined> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: DetectorClass }
  const known = (await BarcodeDetector?.getSupportedFormats()) ?? []
  // Some browsers have the detector, and nothing behind it.
  if (!BarcodeDetector || !known.includes('ean_13')) return undefined
  // Asks only for formats that the browser has named. The list can't be empty, since 'ean_13' has
  // been found in it above.
  const detector = new BarcodeDetector({ formats: Object.keys(formats).filter((format) => known.includes(format)) })
  return async (picture) =>
    (await detector.detect(picture)).map(({ rawValue, boundingBox }) => labelIn(picture, rawValue, boundingBox))
}

async function ownReader(): Promise<ReadBarcodes> {
  const [{ prepareZXingModule, readBarcodes }, { default: address }] = await loadPart(() => Promise.all([
    import('zxing-wasm/reader'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]))
  // Starts the decoder now and waits for it, so a failure to load rejects here and not at the
  // first picture. `locateFile` points it to the bundled WebAssembly file.
  await prepareZXingModule({ overrides: { locateFile: () => address }, fireImmediately: true })
  return async (picture) => {
    const pixels = picture.getContext('2d')!.getImageData(0, 0, picture.width, picture.height)
    const found = await readBarcodes(pixels, { formats: Object.values(formats) })
    // A tilted label has four free corners; `getBounds` gives the straight box round them, the
    // same shape that the browser's detector returns.
    return found.map(({ text, position: { topLeft, topRight, bottomRight, bottomLeft } }) =>
      labelIn(picture, text, new DOMQuad(topLeft, topRight, bottomRight, bottomLeft).getBounds()))
  }
}

/**
 * The decoder is fetched only when the browser's reader is undefined. Each call builds a new
 * reader, so keep the result for a series of pictures.
 */
export const loadBarcodeReader = async (): Promise<ReadBarcodes> => (await browsersReader()) ?? ownReader()
