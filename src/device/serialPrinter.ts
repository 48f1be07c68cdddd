import { PrinterFailure } from './printerFailure'

/** What the browser lends of a paired Bluetooth printer. */
interface SerialPort {
  writable: WritableStream<Uint8Array> | null
  open(options: { baudRate: number }): Promise<void>
  close(): Promise<void>
  forget?(): Promise<void>
  getInfo(): { bluetoothServiceClassId?: string | number }
}

interface Serial {
  getPorts(): Promise<SerialPort[]>
  requestPort(options: object): Promise<SerialPort>
}

const paired = (): Serial | undefined => (globalThis.navigator as { serial?: Serial } | undefined)?.serial
export const hasSerialPrinters = (): boolean => !!paired()

/** The service of every Bluetooth device that poses as a serial line. */
const SERIAL_LINE = 0x1101
const isBluetooth = (port: SerialPort): boolean => port.getInfo().bluetoothServiceClassId !== undefined
/** Meaningless by radio, but asked for. */
const baudRate = 115_200
const PIECE = 1024
/** Printers stop for paper and warmth; a piece is about a second's work. */
const PATIENCE = 20_000

/** How often the printer has failed since it last printed. */
let failures = 0
const MOST_FAILURES = 2

/** The one that the user chose. One that fails twice running may be another's by now: the user is asked again. */
async function findPrinter(serial: Serial): Promise<SerialPort> {
  const known = (await serial.getPorts()).find(isBluetooth)
  if (known && failures < MOST_FAILURES) return known
  failures = 0
  const chosen = await serial.requestPort({ filters: [{ bluetoothServiceClassId: SERIAL_LINE }] })
  if (known && known !== chosen) await known.forget?.()
  return chosen
}

function inTime<T>(work: Promise<T>): Promise<T> {
  let clock: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    clock = setTimeout(() => reject(new Error('The printer takes too long')), PATIENCE)
  })
  return Promise.race([work, late]).finally(() => clearTimeout(clock))
}

async function write(port: SerialPort, bytes: Uint8Array): Promise<void> {
  const writer = port.writable!.getWriter()
  try {
    for (let start = 0; start < bytes.length; start += PIECE)
      await inTime(writer.write(bytes.subarray(start, start + PIECE)))
    // Only then has the last piece gone out.
    await inTime(writer.close())
  } catch (failure) {
    // A printer that is gone answers nothing more.
    writer.abort().catch(() => {})
    throw failure
  } finally {
    writer.releaseLock()
  }
}

export async function printBySerial(bytes: Uint8Array): Promise<void> {
  const port = await findPrinter(paired()!).catch((failure: unknown) => {
    throw new PrinterFailure('none', { cause: failure })
  })
  try {
    await inTime(port.open({ baudRate }))
    await write(port, bytes)
  } catch (failure) {
    failures++
    // Nobody waits for one that is gone.
    port.close().catch(() => {})
    throw new PrinterFailure('silent', { cause: failure })
  }
  failures = 0
  await inTime(port.close()).catch(() => {})
}
