import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { makeRecord } from '../../database/models'
import { clearSettings, rememberSetting } from '../../database/settings'
import { nativeRequests } from '../../device/nativeRequests'
import { pictureDots } from '../../device/pictureDots'
import { PrinterFailure } from '../../device/printerFailure'
import { setDevice } from '../../framework/environment'
import { okToSend } from '../../framework/nativeMessages'
import { DOUBLE_TAP, pause } from '../../framework/pause'
import { Button } from '../../ui'
import { documentTotals } from '../documents/totals'
import type { DocumentHeader } from '../documents/types'
import type { PaymentReceipt } from '../payments/receipt'
import type { DocumentToPrint } from './printedDocument'
import { printing } from './printing'

/**
 * The sums agree: 1000 and 234.56 make the amount of 1234.56, and 1300 less that leaves 65.44. One
 * invoice has a reference number and the other none, to cover both ways of naming them.
 */
const receipt: PaymentReceipt = {
  account: '2000',
  accountName: 'Café Müller',
  wholeAddress: 'Hof 3, Chur, GR 7000',
  address: 'Hof 3',
  city: 'Chur',
  state: 'GR',
  zipCode: '7000',
  date: '2026-12-19T10:00:00',
  type: 'Cash',
  amount: 1234.56,
  invoices: ['801', '802'],
  invoiceDates: ['2026-12-01', '2026-12-02'],
  refNumber: '',
  note: '',
  prevBalance: 1300,
  balance: 65.44,
  signature: '',
  applications: [
    { Id: 801, refNumber: 'A-1', amount: 1000 },
    { Id: 802, refNumber: '', amount: 234.56 },
  ],
}

const set = (settings: Record<string, string>): void =>
  Object.entries(settings).forEach(([key, value]) => rememberSetting(key, value))

/** A black square, 2 by 2. */
function square(): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 2, height: 2 })
  canvas.getContext('2d')!.fillRect(0, 0, 2, 2)
  return canvas.toDataURL()
}

/** What stands in for a paired printer: it can be off, or go away after some pieces. */
function pairPrinter({ isOff = false, pieces = Infinity } = {}) {
  // Tests keep this object and change it between prints, so the port reads isOff and pieces afresh
  // each time.
  const printer = { isOff, pieces, got: [] as number[], asked: 0 }
  const port = {
    writable: null as WritableStream<Uint8Array> | null,
    getInfo: () => ({ bluetoothServiceClassId: '00001101-0000-1000-8000-00805f9b34fb' }),
    async open() {
      if (printer.isOff) throw new DOMException('Failed to open serial port.', 'NetworkError')
      // Each opening starts an empty list; after a failed print, got holds the bytes of the latest
      // attempt alone.
      printer.got = []
      port.writable = new WritableStream({
        write(piece) {
          // With pieces at 1 the first write passes and the second fails. Infinity stays Infinity
          // when counted down, so by default no write fails.
          if (printer.pieces-- <= 0) throw new DOMException('The device has been lost.', 'NetworkError')
          printer.got.push(...piece)
        },
      })
    },
    close: async () => {},
    forget: async () => {},
  }
  const serial = {
    // As in a browser, a port is listed only after the user has been asked for it once.
    getPorts: async () => (printer.asked ? [port] : []),
    requestPort: async () => {
      printer.asked++
      return port
    },
  }
  // It must be configurable, or afterEach could not delete it and unpair could not define it anew.
  Object.defineProperty(navigator, 'serial', { value: serial, configurable: true })
  return printer
}

const order: DocumentToPrint = {
  orderReq: {
    ...makeRecord('OrderReq', { OrderReqId: 51, OrderTypeId: 1 }),
    CompanyName: 'Berg',
    BillTo: 'Hof 3',
    OrderReqDate: '2026-12-19',
  } as unknown as DocumentHeader,
  account: {},
  lines: [],
  signature: '',
  totals: documentTotals([], {
    OrderTypeId: 1,
    taxRate: 0,
    discountAmount: 0,
    freeWarehouse: 2,
    prevBalance: 0,
    payment: 0,
  }),
}

/** How many dots of a picture are dark. */
async function inkOf(jpeg: string): Promise<number> {
  // The container gets bare base64, so the prefix of a data URL is put back before the picture can
  // be read.
  const { width, height, isBlack } = await pictureDots(`data:image/jpeg;base64,${jpeg}`, 500, 2000)
  let dark = 0
  // A running number gives column and row: at a width of 500, place 1203 is column 203 in row 2.
  for (let place = 0; place < width * height; place++) if (isBlack(place % width, Math.floor(place / width))) dark++
  return dark
}

beforeEach(() =>
  set({ Company: 'Rovo', Address: 'Seestrasse 12 Tel: 044', PinterIpAddress: '0450', PinterName: 'i450' }),
)
afterEach(() => {
  clearSettings()
  Reflect.deleteProperty(navigator, 'serial')
  vi.restoreAllMocks()
})

/**
 * One character per byte, so a position in the text is also the position in the bytes.
 */
const asText = (bytes: number[]): string => String.fromCharCode(...bytes)

it('the text printer gets the receipt in its own characters, and the signature as dots', async () => {
  const printer = pairPrinter()
  await printing.printPayment({ ...receipt, signature: square() })
  const text = asText(printer.got)
  // ESC @ resets an ESC/POS printer, so it has to come before everything else.
  expect(text.startsWith('\x1B@')).toBe(true)
  // é and ü as the first code page has them.
  expect(text).toContain('Customer: Caf\x82 M\x81ller')
  expect(text).toMatch(/ {6}801 \(A-1\): \$1,000.00\r\n.* {6}802: \$234.56\r\n/)
  // A picture of 160 by 160 dots: 20 bytes across, all black.
  const dots = text.indexOf('\x1Dv0\x00\x14\x00\xA0\x00')
  // The command takes 8 bytes, in which 14 and A0 are hexadecimal for 20 and 160. The 3200 bytes
  // behind it are the dots, eight to a byte, and 255 means all eight are black.
  expect(printer.got.slice(dots + 8, dots + 8 + 20 * 160).every((byte) => byte === 255)).toBe(true)
  expect(printer.asked).toBe(1)
})

it('who has switched the printer off is told, and prints again; it asks for another after two failures', async () => {
  const printer = pairPrinter({ isOff: true })
  const print = (): Promise<void> => printing.printPayment(receipt)
  await expect(print()).rejects.toThrow(PrinterFailure)
  await expect(print()).rejects.toMatchObject({ reason: 'silent' })
  // The second attempt used the port already granted; only the third asks again.
  expect(printer.asked).toBe(1)
  printer.isOff = false
  await print()
  expect(asText(printer.got)).toContain('PAYMENT RECEIPT')
  expect(printer.asked).toBe(2)
})

it('a printer that vanishes half-way is told of', async () => {
  // The port opens and takes one piece, so the failure comes in the middle of the receipt and not
  // at the start.
  const printer = pairPrinter({ pieces: 1 })
  await expect(printing.printPayment(receipt)).rejects.toMatchObject({ reason: 'silent' })
  printer.pieces = Infinity
  await printing.printPayment(receipt)
  expect(asText(printer.got)).toContain('Balance:')
})

/** A browser that knows no serial lines. */
const unpair = (): void => void Object.defineProperty(navigator, 'serial', { value: undefined, configurable: true })

it('without such a printer the same text goes through the dialog, and the next touch takes it away', async () => {
  unpair()
  // The real dialog would hold up the test.
  const print = vi.spyOn(window, 'print').mockImplementation(() => {})
  await printing.printPayment(receipt)
  expect(print).toHaveBeenCalledOnce()
  expect(document.querySelector('#paper')!.shadowRoot!.textContent).toContain('Customer: Café Müller')
  window.dispatchEvent(new PointerEvent('pointerdown'))
  expect(document.querySelector('#paper')).toBeNull()
})

it('a double tap prints once, also when the printer has its page at once', async () => {
  unpair()
  const print = vi.spyOn(window, 'print').mockImplementation(() => {})
  const stop = render(() => <Button onPress={() => printing.printPayment(receipt)}>Print</Button>, document.body)
  const button = document.querySelector<HTMLElement>('.button')!
  button.click()
  await expect.poll(() => print.mock.calls.length).toBe(1)
  // This touch comes within the time of a double tap, although the first print is already through,
  // and must not count.
  button.click()
  await pause(DOUBLE_TAP)
  button.click()
  await expect.poll(() => print.mock.calls.length).toBe(2)
  // Leaves time for a late print to show up before the final count.
  await pause(DOUBLE_TAP)
  expect(print).toHaveBeenCalledTimes(2)
  stop()
})

it('a receipt on a page lists what each invoice got', async () => {
  // The address AirPrint is what selects the full-size page.
  set({ PinterName: 'AirPrint', PinterIpAddress: 'AirPrint' })
  vi.spyOn(window, 'print').mockImplementation(() => {})
  await printing.printPayment(receipt)
  const text = document.querySelector('#paper')!.shadowRoot!.querySelector('table')!.innerText
  expect(text).toContain('801 (A-1): $1,000.00')
  expect(text).toMatch(/Prev-Balance: \$1,300.00\s*Payment: \$1,234.56\s*Balance: \$65.44/)
})

// The last one: a container stays.
it('a container gets the record of each printer, and on Android the page as a picture too', async () => {
  // From here on there is a container to send to.
  okToSend(() => {})
  // A function, because the first request is a different one after each print.
  const sent = (): unknown => nativeRequests[0]
  await printing.printPayment({ ...receipt, signature: 'data:image/png;base64,' })
  expect(sent()).toMatchObject({
    service: 'PrintWoosim',
    action: 'printHtml',
    data: { name: 'i450', logo: '', logoInfo: '', sign: 'data:image/png;base64,', signInfo: '460,160,0,0' },
  })
  // The system's dialog shows pages: the text keeps its lines, and names stay text.
  set({ PrinterType: '10' })
  // The pattern allows no < inside the pre element, so a name that got through as markup would
  // fail it.
  await printing.printDocument({ ...order, orderReq: { ...order.orderReq, CompanyName: '<b>Berg' } })
  expect(sent()).toMatchObject({
    service: 'PrintDialog',
    data: { html: expect.stringMatching(/<pre>[^<]*CUSTOMER: &lt;b&gt;Berg[^<]*<\/pre>/) as string },
  })
  set({ PinterName: 'MZ320', PinterIpAddress: 'AC:3F', PrinterType: '' })
  await printing.printPayment(receipt)
  const page = {
    service: 'PrintCommand',
    action: 'printHtml',
    data: {
      name: 'MZ320',
      isBT: '0',
      IP: 'AC:3F',
      port: '6101',
      html: expect.stringMatching(/^<!DOCTYPE html>.*<\/html>$/s) as string,
    },
  }
  expect(sent()).toMatchObject(page)
  setDevice('android-phone')
  await printing.printDocument(order)
  // Put back before the checks, so a failing one does not leave the phone set.
  setDevice(null)
  expect(sent()).toMatchObject(page)
  const { image } = nativeRequests[1].data as { image: string }
  expect(nativeRequests[1]).toMatchObject({ service: 'ZebraDev', action: 'startPrint', data: { address: 'AC:3F' } })
  // Shows that the picture has the page drawn on it and is not blank.
  expect(await inkOf(image)).toBeGreaterThan(1000)
})
