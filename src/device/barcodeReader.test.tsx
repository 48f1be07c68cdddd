import { afterEach, expect, it, vi } from 'vitest'
import { drawBarcode, LABEL, type Barcode } from '../testing/barcodes'
import { loadBarcodeReader } from './barcodeReader'
import type { Label } from './labelWatch'

afterEach(() => vi.unstubAllGlobals())

/** Round the middle of a picture, at 320, 240. The last one stands on its side, and reaches to the left of its corner. */
const labels: (Label & { code: Barcode; x: number; y: number; isUpright?: boolean })[] = [
  { code: '0036000291452', x: 10, y: 0, fromMiddle: Math.hypot(120, 160) },
  { code: '4006381333931', x: 240, y: 190, fromMiddle: 0 },
  { code: '0036000291452', x: 240, y: 340, fromMiddle: 100 },
  { code: '4006381333931', x: 600, y: 150, isUpright: true, fromMiddle: 200 },
]

function drawLabels(): HTMLCanvasElement {
  const picture = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const surface = picture.getContext('2d')!
  surface.fillStyle = '#fff'
  surface.fillRect(0, 0, 640, 480)
  for (const { code, x, y, isUpright } of labels) {
    // The first matrix is a quarter turn: what ran right now runs down, and what ran down now runs
    // left. So the upright label's box begins at `x - LABEL.height`.
    surface.setTransform(isUpright ? new DOMMatrix([0, 1, -1, 0, x, y]) : new DOMMatrix([1, 0, 0, 1, x, y]))
    drawBarcode(surface, code)
  }
  return picture
}

/** As Android's browser has it. */
class BarcodeDetector {
  /**
   * 'ean_13' has to be among these, or the loader would turn to its own reader.
   */
  static getSupportedFormats = async () => ['ean_13', 'upc_a']
  detect = async () => labels.map(({ code, x, y, isUpright }) => ({
    rawValue: code,
    boundingBox: isUpright
      ? new DOMRect(x - LABEL.height, y, LABEL.height, LABEL.width)
      : new DOMRect(x, y, LABEL.width, LABEL.height),
  }))
}

it.each([['own', undefined], ["browser's", BarcodeDetector]])(
  'the %s reader tells how far each label lies from the middle', async (_, detector) => {
    // Undefined hides any detector that the test browser has itself, which forces the bundled
    // reader.
    vi.stubGlobal('BarcodeDetector', detector)
    const read = await loadBarcodeReader()
    // Tens of pixels are close enough, as a decoder may place the edges slightly differently: 200
    // becomes 20. Sorting makes the order of the finds irrelevant.
    const told = (found: Label[]) => found.map(({ code, fromMiddle }) => `${code} ${Math.round(fromMiddle / 10)}`)
    expect(told(await read(drawLabels())).toSorted()).toEqual(told(labels).toSorted())
  },
)
