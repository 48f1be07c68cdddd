/*
 * Tests the scanner button in a browser: which of several enabled scanners is used, and how the
 * camera reads code after code. Settings and a signal holding the current screen go in; native
 * requests, opened streams and collected codes are checked. The signal feeds both the scan hearer
 * and the global that the scanner code asks.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { clearSettings, rememberSetting } from '../../database/settings'
import { nativeRequests } from '../../device/nativeRequests'
import { ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import { drawBarcode, type Barcode } from '../../testing/barcodes'
import { hearScanners, type Card } from '../../ui'
import { DeviceButtons } from './DeviceButtons'

const [currentCard, setCard] = createSignal<Card>()
let codes: string[] = []
/** A screen that counts, and wants the next code at once. */
const counting = { id: 'Counting', view: () => null, scans: () => (code: string, scanNext: () => void) => { codes.push(code); scanNext() } }
const button = page.getByRole('button', { name: 'Scanner' })

function use(...chosen: string[]): void {
  clearSettings()
  for (const name of chosen) rememberSetting(name, 'true')
  setCard(() => counting)
}

let dispose = (): void => {}
beforeAll(async () => {
  await loadLanguage('Rovo')
  // A getter, so that each read reaches the signal; a plain value would stay undefined as it is
  // now.
  Object.assign(ZORRovo, { Main: { ui: { get currentCard() { return currentCard() } } } })
  hearScanners(currentCard)
})
beforeEach(() => {
  codes = []
  // Without this, `use` would set the same object again in the next test, and a signal given its
  // present value notifies nobody.
  setCard()
  dispose = render(() => <DeviceButtons />, document.body)
})
afterEach(() => {
  dispose()
  vi.restoreAllMocks()
})

it('the first scanner of the list wins, and its maker hears which screens want codes', async () => {
  use('EnableScannerCam', 'EnableScannerSO')
  expect(nativeRequests[0]).toMatchObject({ service: 'SocketScanner', action: 'start' })
  await expect.element(page.getByRole('img', { name: 'Scanner' })).toBeVisible()
  // A string instead of a function means that the screen takes no codes now, so the scanner has to
  // stop.
  setCard(() => ({ ...counting, scans: () => 'refused' }))
  expect(nativeRequests[0]).toMatchObject({ service: 'SocketScanner', action: 'stop' })
  await expect.element(page.getByRole('img', { name: 'Scanner' })).not.toBeInTheDocument()
})

const [EAN, UPC] = ['4006381333931', '0036000291452'] as const

/** What lies before the camera, one below the other: the second one in the middle. */
let labels: Barcode[] = []
function openCamera(): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const surface = canvas.getContext('2d')!
  const draw = (): void => {
    // Shifts add up in the context: after two labels the next drawing would otherwise start 350
    // lower.
    surface.resetTransform()
    surface.fillStyle = '#fff'
    surface.fillRect(0, 0, 640, 480)
    surface.translate(225, 50)
    for (const label of labels) {
      drawBarcode(surface, label)
      surface.translate(0, 150)
    }
  }
  draw()
  const clock = setInterval(draw, 50)
  onTestFinished(() => clearInterval(clock))
  return canvas.captureStream()
}

it('the camera opens again for the next code, and counts the label in its middle once', async () => {
  labels = [UPC, EAN]
  const streams: MediaStream[] = []
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    streams.push(openCamera())
    return streams.at(-1)!
  })
  use('EnableScannerCam')
  button.element().dispatchEvent(new MouseEvent('click'))
  // Sent while the first tap is still opening the camera, so it must not open a second one.
  button.element().dispatchEvent(new MouseEvent('click'))
  await expect.poll(() => streams.length, { timeout: 10_000 }).toBe(2)
  // The second stream opened with EAN still in the middle, which must not count again. Now UPC
  // moves there, from y 50 to 200, and is the next code.
  labels = [EAN, UPC]
  await expect.poll(() => streams.length, { timeout: 10_000 }).toBe(3)
  expect(codes).toEqual([EAN, UPC])
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => streams.map((stream) => stream.getTracks()[0].readyState)).toEqual(['ended', 'ended', 'ended'])
  // Whoever opens it anew wants the code that lies there.
  button.element().dispatchEvent(new MouseEvent('click'))
  // Each tap gets a new label watch, so UPC counts again although it never moved.
  await expect.poll(() => codes, { timeout: 10_000 }).toEqual([EAN, UPC, UPC])
  await page.getByRole('button', { name: 'Cancel' }).click()
})
