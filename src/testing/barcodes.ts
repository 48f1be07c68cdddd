/** The bars of labels that people scan, by what they say. */
const bars = {
  '4006381333931': '10100011010100111010111101111010001001011001101010100001010000101000010111010010000101100110101',
  '0036000291452': '10100011010111101010111100011010001101000110101010110110011101001100110101110010011101101100101',
}
export type Barcode = keyof typeof bars

const BAR = 2
export const LABEL = { width: 95 * BAR, height: 80 }

/** On white, with its corner where the surface begins. */
export function drawBarcode(surface: CanvasRenderingContext2D, code: Barcode): void {
  surface.fillStyle = '#000'
  for (const [index, bar] of [...bars[code]].entries()) {
    if (bar === '1') surface.fillRect(index * BAR, 0, BAR, LABEL.height)
  }
}
