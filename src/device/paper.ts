import { DOUBLE_TAP, pause } from '../framework/pause'
import './paper.css'
import { PrinterFailure } from './printerFailure'

/** A page to be printed, apart from the app and its styles. */
export interface PaperPage {
  /** The name of the file, for those who save it. */
  title: string
  style: string
  /** Markup without scripts, all values escaped. */
  content: string
}

let takeAway = (): void => {}

/** A shadow root has no body of its own: its host is the page. */
export function layOut({ style, content }: PaperPage): HTMLElement {
  const host = document.createElement('div')
  const root = host.attachShadow({ mode: 'open' })
  root.innerHTML = `<style>${style.replace(/\bbody\b/g, ':host')}</style>${content}`
  return host
}

export const picturesIn = async (page: HTMLElement): Promise<void> => {
  // One that can't be read leaves its place empty.
  await Promise.all([...page.shadowRoot!.querySelectorAll('img')].map((image) => image.decode().catch(() => {})))
}

/**
 * Opens the browser's print dialog. Some browsers go on at once and read the page while the user still chooses, so it
 * stays until the app is touched again.
 */
export async function printOnPaper(page: PaperPage): Promise<void> {
  if (!window.print) throw new PrinterFailure('unavailable')
  takeAway()
  const paper = layOut(page)
  paper.id = 'paper'
  document.body.append(paper)
  const appTitle = document.title
  document.title = page.title
  const touched = new AbortController()
  takeAway = () => {
    takeAway = () => {}
    touched.abort()
    paper.remove()
    document.title = appTitle
  }
  await picturesIn(paper)
  window.print()
  // The second half of a double tap belongs to the tap that printed.
  await pause(DOUBLE_TAP)
  for (const event of ['pointerdown', 'keydown'])
    window.addEventListener(event, () => takeAway(), { signal: touched.signal, capture: true })
}
