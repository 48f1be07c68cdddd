import { iZOR } from '../../database/iZOR'
import { createLabelWatch, type LabelWatch } from '../../device/labelWatch'
import { askNative } from '../../device/nativeRequests'
import { loadPart } from '../../framework/parts'
import { ZORRovo } from '../../framework/zorRovo'
import { runAction, takeCode } from '../../ui'

/** Whether what is scanned now goes to the screen. */
export const wantsScans = (): boolean => typeof ZORRovo.Main?.ui.currentCard?.scans?.() === 'function'

/** A scanner that types is always heard, chosen or not. */
export interface Scanner {
  isChosen: () => boolean
  /** Its maker's own service is told as well, for a container that has it. */
  listen?: (on: boolean) => void
  /** A camera sees nothing until it is opened. */
  scan?: () => Promise<void>
}

const sled = (name: string, start: string, stop: string) => (on: boolean): void => askNative(name, on ? start : stop)

let isLooking = false

/**
 * One camera at a time: after a second tap, while the first still opens, the same code would count twice. When it opens
 * again for the next code, it knows which labels are still before it.
 */
async function scan(watch: LabelWatch): Promise<void> {
  if (isLooking) return
  isLooking = true
  const look = loadPart(() => import('../../device/camera')).then(({ scanWithCamera }) => scanWithCamera(watch))
  const code = await look.finally(() => { isLooking = false })
  if (code !== undefined) takeCode(code, () => { if (wantsScans()) runAction(() => scan(watch)) })
}

const kinds: Scanner[] = [
  { isChosen: () => iZOR.EnableScannerLP(), listen: sled('LineaPro', 'startscan', 'stopscan') },
  { isChosen: () => iZOR.EnableScannerSO(), listen: sled('SocketScanner', 'start', 'stop') },
  { isChosen: () => iZOR.EnableScannerKS(), listen: sled('KScanner', 'start', 'stop') },
  { isChosen: () => iZOR.EnableScannerCam(), scan: () => scan(createLabelWatch()) },
  { isChosen: () => iZOR.EnableScanner() },
]

/** The first one chosen in the settings is used. */
export const chosenScanner = (): Scanner | undefined => kinds.find(({ isChosen }) => isChosen())
