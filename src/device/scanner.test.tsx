/*
 * Runs the scanner drivers in a real browser, with made-up key events and a canvas in place of the
 * camera. Each test chooses a scanner by its setting, hands over `take` as the handler and looks
 * at the codes that arrive, at the shared input field and at the button's state.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { clearSettings, rememberSetting } from '../database/settings'
import { nativeRequests } from './nativeRequests'
import { dropScanner, initScanner, scanButton, scanner } from './scanner'

const field = document.body.appendChild(document.createElement('input'))
let codes: string[] = []
const take = (code: string): void => void codes.push(code)

function use(setting: string): void {
  // Only the chosen setting may remain, because the first chosen kind in the driver's list is
  // used.
  clearSettings()
  rememberSetting(setting, 'true')
  initScanner()
}

function type(text: string): void {
  for (const key of text) {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    // A made-up key event types nothing by itself, so the key is added here, unless a listener
    // prevented it.
    if (field.dispatchEvent(event)) field.value += key
  }
}
/**
 * False means that a listener swallowed the Enter, as it does at the end of a scanned code.
 */
const enter = (): boolean => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))

beforeEach(() => {
  codes = []
  field.value = ''
  field.focus()
})
afterEach(() => {
  // Hiding the scanner stops its listening, so the next test's keys don't reach this one's driver.
  dropScanner()
  vi.restoreAllMocks()
})

it('a typing scanner is heard while it is on, and leaves the field as it was', async () => {
  use('EnableScannerBT')
  // Sets the handler without starting to listen.
  scanner!.isOn(false, take)
  scanner!.show()
  expect(scanButton).toMatchObject({ isShown: true, isRed: false })
  // A delay of 0 switches it on at once; left out, it would be 500 ms for a scanner without a
  // service of its own.
  scanner!.scan(0)
  expect(scanButton.isRed).toBe(true)
  field.value = 'rye'
  type('4006381333931')
  expect(enter()).toBe(false)
  expect([codes, field.value]).toEqual([['4006381333931'], 'rye'])

  // Without an Enter the code arrives only after a while, hence the polling.
  type('7610400')
  await expect.poll(() => codes).toEqual(['4006381333931', '7610400'])

  scanner!.disable()
  type('4006381333931')
  expect(enter()).toBe(true)
  expect([codes.length, scanButton.isRed]).toEqual([2, false])
})

it('what people type stays theirs', async () => {
  use('EnableScannerBT')
  scanner!.enable(undefined, take)
  await userEvent.type(field, '1')
  // Longer than the 150 ms that may lie between two keys of one text, so the 25 begins anew.
  await new Promise((resolve) => setTimeout(resolve, 200))
  await userEvent.type(field, '25')
  expect([codes, enter(), field.value]).toEqual([[], true, '125'])
})

it('the first scanner of the list wins, and its maker hears of it', () => {
  use('EnableScannerBT')
  // Both settings are on now; the second `initScanner` finds SO before BT in the list.
  rememberSetting('EnableScannerSO', 'true')
  initScanner()
  // A scanner with a service starts as soon as it is shown, without a scan.
  scanner!.show()
  expect(nativeRequests[0]).toMatchObject({ service: 'SocketScanner', action: 'start' })
  scanner!.hide()
  expect(nativeRequests[0]).toMatchObject({ service: 'SocketScanner', action: 'stop' })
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
    // The 95 bars and gaps of 4 pixels take 380, which leaves a white margin of 130 on either
    // side.
    for (const [index, bar] of [...EAN].entries()) if (bar === '1') surface.fillRect(130 + index * 4, 80, 4, 200)
  }
  draw()
  // A canvas stream delivers a new frame only when something is drawn, so the same picture is
  // painted again and again.
  setInterval(draw, 50)
  return canvas
}

it('the camera reads a barcode and closes', async () => {
  const stream = drawCode().captureStream()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  use('EnableScannerCam')
  scanner!.enable(undefined, take)
  // The button of a scanner that is on switches it off.
  expect(scanner!.isOn()).toBe(false)
  scanner!.scan(0, true)
  expect(document.querySelector('dialog')).toBeNull()
  scanner!.scan()
  // The first scan is still opening the camera, so this one returns at once; otherwise the code
  // could count twice.
  scanner!.scan()
  await expect.poll(() => codes, { timeout: 10_000 }).toEqual(['4006381333931'])
  await expect.poll(() => document.querySelector('dialog')).toBeNull()
  expect(navigator.mediaDevices.getUserMedia).toHaveBeenCalledOnce()
  expect(stream.getTracks()[0].readyState).toBe('ended')
})

it('a camera that sees nothing is closed by the user', async () => {
  // Nothing is ever drawn on this canvas, so no code can be found.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(document.createElement('canvas').captureStream())
  use('EnableScannerCam')
  scanner!.isOn(false, take)
  scanner!.scan()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => document.querySelector('dialog')).toBeNull()
  expect(codes).toEqual([])
})
