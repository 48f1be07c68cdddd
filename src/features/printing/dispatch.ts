/*
 * Sends a finished page or a text printout by the way that fits where the app runs. In a native
 * container both become native requests that carry the printer's settings. Elsewhere a page goes
 * to printOnPaper, and so does a text, unless there are serial printers and the system dialog
 * isn't chosen. The settings are read anew for each printout.
 */
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { isAndroidLocal } from '../../device/features'
import { askNative } from '../../device/nativeRequests'
import { pageImage } from '../../device/pageImage'
import { printOnPaper, type PaperPage } from '../../device/paper'
import { pictureDots } from '../../device/pictureDots'
import { hasSerialPrinters, printBySerial } from '../../device/serialPrinter'
import { hasContainer } from '../../framework/nativeMessages'
import { loadPart } from '../../framework/parts'
import { logoOf } from '../documents/company'
import { END } from './columns'
import { html, noHtml, type Html } from './html'
import { wholePage } from './page'
import { printerAddress, printerName } from './printRules'

/** Which way a printout takes to the printer that the user has set up. */

const SYSTEM_DIALOG = '10'
const PORT = '6101'

const usesDialog = (): boolean => GetSetting('PrinterType') === SYSTEM_DIALOG

/** `isDocument`: receipts and reports go to the printer itself, whatever its kind. */
interface Sending {
  /**
   * Left out, it counts as false, and in a container the printout then passes by the system dialog
   * even when that is chosen.
   */
  isDocument?: boolean
}

async function sendToContainer(page: PaperPage, { isDocument }: Sending): Promise<void> {
  const whole = wholePage(page)
  if (isDocument && isAndroidLocal()) {
    askNative('ZebraDev', 'startPrint', { address: printerAddress(), image: await pageImage(page) })
  }
  if (isDocument && usesDialog()) return askNative('PrintDialog', 'print', { html: whole })
  // isBT carries the printer type itself, or '0' while none is set.
  askNative('PrintCommand', 'printHtml', {
    name: printerName(),
    isBT: GetSetting('PrinterType') || '0',
    IP: printerAddress(),
    html: whole,
    port: PORT,
  })
}

/**
 * Outside a container `sending` changes nothing.
 */
export async function printHtml(page: PaperPage, sending: Sending = {}): Promise<void> {
  if (hasContainer()) await sendToContainer(page, sending)
  else await printOnPaper(page)
}

interface TextPrint extends Sending {
  title: string
  text: string
  /** As a data URL, empty without one. */
  signature: string
  form?: number
}

const LOGO = { width: 500, height: 100 }
const WIDE_LOGO = { width: 696, height: 124 }
const SIGNATURE = { width: 460, height: 160 }
type Size = typeof LOGO

/**
 * Width and height come first, so LOGO gives '500,100,0,0'.
 */
const placeOf = ({ width, height }: Size): string => `${width},${height},0,0`

const picture = (source: string): Html => (source ? html`<img src="${source}" alt="">` : noHtml)

/** The characters are as wide as the printer's own: 69 fill its line, and that of a narrower paper. */
const textPage = ({ title, text, signature }: TextPrint, logo: string): PaperPage => ({
  title,
  style: 'pre { font: min(11pt, 2.4cqi)/1.2 monospace; color: black } img { display: block; max-width: 70% }',
  content: html`${picture(logo)}<pre>${text}</pre>${picture(signature)}`.markup,
})

/** A logo that can't be read doesn't keep the text from the customer. */
const dotsOf = async (source: string, { width, height }: Size) =>
  source ? pictureDots(source, width, height).catch(() => undefined) : undefined

/**
 * The text gets a line break before and after it, and two more when no signature follows. The
 * paper page takes print.text without them.
 */
export async function printText(print: TextPrint): Promise<void> {
  const { signature, form, isDocument } = print
  const logo = logoOf(form)
  const logoSize = iZOR.wideTextLogo() ? WIDE_LOGO : LOGO
  const text = END + print.text + END + (signature ? '' : END + END)
  if (hasContainer()) {
    if (isDocument && usesDialog()) return askNative('PrintDialog', 'print', { html: wholePage(textPage(print, logo)) })
    // With the wide logo switched on, its size is sent even when there is no logo: '696,124,0,0'.
    const logoInfo = logo || iZOR.wideTextLogo() ? placeOf(logoSize) : ''
    return askNative('PrintWoosim', 'printHtml', {
      name: printerName(),
      html: text,
      logo,
      logoInfo,
      sign: signature,
      signInfo: signature && placeOf(SIGNATURE),
    })
  }
  // Here the dialog setting counts for every text, whether isDocument is set or not.
  if (usesDialog() || !hasSerialPrinters()) return printOnPaper(textPage(print, logo))
  const { printerBytes } = await loadPart(() => import('./textPrinter'))
  // Both pictures must be dots before the bytes are put together; one that can't be read arrives
  // as undefined.
  await printBySerial(printerBytes(text, await dotsOf(logo, logoSize), await dotsOf(signature, SIGNATURE)))
}
