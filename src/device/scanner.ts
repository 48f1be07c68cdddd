import { createStore } from 'solid-js/store'
import { iZOR } from '../database/iZOR'
import { reportProblem } from '../framework/problems'
import { scanWithCamera } from './camera'
import { barCodeScan } from './keyboardScanner'
import { askNative } from './nativeRequests'

type Handler = (code: string) => unknown

/** The toolbar's scan button: red while the scanner is heard. */
const [button, setButton] = createStore({ isShown: false, isRed: false })
export const scanButton = button

export interface BarcodeScanner {
  /** Starts a scan after `delay`; with `cancel` the camera stays closed. */
  scan(delay?: number, cancel?: boolean): void
  getValue(): string
  /** Takes a code, whether the scanner is on or not. */
  onChange(code: string): void
  enable(field?: unknown, handler?: Handler): void
  disable(): void
  /** With a first argument it also starts or stops listening. */
  isOn(show?: boolean, handler?: Handler): boolean
  isEnabled(value?: boolean): boolean
  show(): void
  hide(): void
  setReady(ready: boolean): void
}

/** What a kind of scanner does in its own way. */
interface Ways {
  isChosen: () => boolean
  scan: (driver: BarcodeScanner, delay?: number, cancel?: boolean) => void
  /** Tells the device to start or stop; answers whether it now hears codes. */
  listen: (on: boolean) => boolean
  /** It scans from the moment it is shown. */
  startsWhenShown: boolean
}

function createDriver({ isChosen, scan, listen, startsWhenShown }: Ways): BarcodeScanner {
  let handler: Handler | undefined
  let code = ''
  let isOn = false
  let isEnabled = isChosen()

  function setOn(on: boolean): void {
    isOn = listen(on)
  }
  const driver: BarcodeScanner = {
    scan: (delay, cancel) => scan(driver, delay, cancel),
    getValue: () => code,
    onChange(text) {
      code = text
      const hand = async (): Promise<void> => void (await handler?.(text))
      hand().catch(reportProblem)
    },
    enable(_field, next = handler) {
      handler = next
      code = ''
      setOn(true)
      setButton('isShown', true)
    },
    disable: () => setOn(false),
    isOn(show, next = handler) {
      handler = next
      if (show !== undefined) setOn(show)
      return isOn
    },
    isEnabled(value = isEnabled) {
      if (value && !isEnabled) setButton('isShown', true)
      return (isEnabled = value)
    },
    show() {
      if (startsWhenShown) setOn(true)
      setButton('isShown', true)
    },
    hide() {
      setOn(false)
      setButton('isShown', false)
    },
    setReady: (ready) => setButton('isRed', ready),
  }
  return driver
}

/** After a tap on its button the page needs a moment before it hears the keys. */
const AFTER_TAP = 500

/** A scanner that types. A maker's own service is told as well, for a container that has it. */
function typingScanner(isChosen: () => boolean, service?: { name: string; start: string; stop: string }): Ways {
  let isListening = false
  const listen = (on: boolean): boolean => {
    if (service && on !== isListening) askNative(service.name, on ? service.start : service.stop)
    isListening = on
    if (on) barCodeScan.show()
    else barCodeScan.hide()
    return on
  }
  const scan: Ways['scan'] = (driver, delay = service ? 0 : AFTER_TAP) => {
    if (delay) setTimeout(() => driver.isOn(true), delay)
    else driver.isOn(true)
  }
  return { isChosen, scan, listen, startsWhenShown: service !== undefined }
}

let isLooking = false

/** One camera at a time: after a second tap, while the first still opens, the same code would count twice. */
async function lookOnce(driver: BarcodeScanner): Promise<void> {
  if (isLooking) return
  isLooking = true
  const code = await scanWithCamera().finally(() => { isLooking = false })
  if (code !== undefined) driver.onChange(code)
}

const camera: Ways = {
  isChosen: () => iZOR.EnableScannerCam(),
  scan: (driver, _delay, cancel) => {
    if (!cancel) lookOnce(driver).catch(reportProblem)
  },
  // It sees nothing until it is opened, so a tap on the button always opens it.
  listen: () => false,
  startsWhenShown: false,
}

/** The first one chosen in the settings is used; a scanner without a choice of its own types. */
const kinds: Ways[] = [
  typingScanner(() => iZOR.EnableScannerLP(), { name: 'LineaPro', start: 'startscan', stop: 'stopscan' }),
  typingScanner(() => iZOR.EnableScannerSO(), { name: 'SocketScanner', start: 'start', stop: 'stop' }),
  typingScanner(() => iZOR.EnableScannerKS(), { name: 'KScanner', start: 'start', stop: 'stop' }),
  camera,
  typingScanner(() => iZOR.EnableScannerBT()),
]

/** The scanner in use; null while none is chosen. */
export let scanner: BarcodeScanner | null = null

export function initScanner(): void {
  dropScanner()
  const driver = createDriver(kinds.find(({ isChosen }) => isChosen()) ?? kinds.at(-1)!)
  barCodeScan.onChange = driver.onChange
  barCodeScan.onFocus = () => driver.setReady(true)
  barCodeScan.onBlur = () => driver.setReady(false)
  scanner = driver
}

export function dropScanner(): void {
  scanner?.hide()
  scanner = null
}

/** What is scanned from now on goes there, where the user has a scanner. */
export function hearScans(handler: Handler): void {
  if (!scanner && iZOR.EnableScanner()) initScanner()
  scanner?.enable(undefined, handler)
}
