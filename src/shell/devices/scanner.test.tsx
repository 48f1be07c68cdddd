import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { clearSettings, rememberSetting } from '../../database/settings'
import { nativeRequests } from '../../device/nativeRequests'
import { ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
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
  Object.assign(ZORRovo, { Main: { ui: { get currentCard() { return currentCard() } } } })
  hearScanners(currentCard)
})
beforeEach(() => {
  codes = []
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
  setCard(() => ({ ...counting, scans: () => 'refused' }))
  expect(nativeRequests[0]).toMatchObject({ service: 'SocketScanner', action: 'stop' })
  await expect.element(page.getByRole('img', { name: 'Scanner' })).not.toBeInTheDocument()
})

/** The bars of an EAN-13 code. */
const EAN = '10100011010100111010111101111010001001011001101010100001010000101000010111010010000101100110101'

function drawCode(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 })
  const surface = canvas.getContext('2d')!
  const draw = (): void => {
    surface.fillStyle = '#fff'
    surface.fillRect(0, 0, 640, 360)
    surface.fillStyle = '#000'
    for (const [index, bar] of [...EAN].entries()) if (bar === '1') surface.fillRect(130 + index * 4, 80, 4, 200)
  }
  draw()
  setInterval(draw, 50)
  return canvas
}

it('the camera reads a barcode, and opens again for the next one until its user closes it', async () => {
  const stream = drawCode().captureStream()
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  use('EnableScannerCam')
  button.element().dispatchEvent(new MouseEvent('click'))
  button.element().dispatchEvent(new MouseEvent('click'))
  await expect.poll(() => codes, { timeout: 10_000 }).toEqual(['4006381333931'])
  open.mockResolvedValue(document.createElement('canvas').captureStream())
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => document.querySelector('dialog')).toBeNull()
  expect([stream.getTracks()[0].readyState, button.elements().length]).toEqual(['ended', 1])
})
