import { Lang } from '../lang/lang'
import { loadBarcodeReader } from './barcodeReader'
import { fullScreen } from './fullScreen'

const PAUSE = 80
/** Enough for the finest bars at arm's length; more only costs time. */
const WIDEST = 1280

function viewfinder(): { view: HTMLElement; video: HTMLVideoElement; cancel: HTMLButtonElement } {
  const view = document.createElement('div')
  view.style.cssText = 'position:relative;height:100%'
  const video = document.createElement('video')
  // Without them iOS opens its own player.
  Object.assign(video, { playsInline: true, muted: true })
  video.style.cssText = 'width:100%;height:100%;object-fit:cover'
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute;inset:30% 10%;border:3px solid #fff;border-radius:16px;pointer-events:none'
  const cancel = document.createElement('button')
  cancel.textContent = Lang.trans('Cancel')
  cancel.className = 'button action'
  cancel.style.cssText = 'color:var(--text);position:absolute;bottom:max(24px,env(safe-area-inset-bottom));left:50%;translate:-50%;min-width:160px'
  view.append(video, frame, cancel)
  return { view, video, cancel }
}

function grab(video: HTMLVideoElement, canvas: HTMLCanvasElement): HTMLCanvasElement {
  const scale = Math.min(1, WIDEST / video.videoWidth)
  canvas.width = video.videoWidth * scale
  canvas.height = video.videoHeight * scale
  canvas.getContext('2d', { willReadFrequently: true })!.drawImage(video, 0, 0, canvas.width, canvas.height)
  return canvas
}

/** Looks through the camera until it sees a barcode; undefined when the user gives up. Rejects without a camera. */
export async function scanWithCamera(): Promise<string | undefined> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', width: { ideal: 1920 } } })
  const { view, video, cancel } = viewfinder()
  let isOpen = true
  const dialog = fullScreen(Lang.trans('Scanner'), view, () => { isOpen = false })
  cancel.onclick = () => dialog.close()
  try {
    const readBarcode = await loadBarcodeReader()
    video.srcObject = stream
    await video.play().catch((failure) => {
      // Closed meanwhile, it has nothing to play.
      if (isOpen) throw failure
    })
    const canvas = document.createElement('canvas')
    while (isOpen) {
      const code = video.videoWidth ? await readBarcode(grab(video, canvas)) : undefined
      if (code && isOpen) return code
      await new Promise((resolve) => setTimeout(resolve, PAUSE))
    }
    return undefined
  } finally {
    for (const track of stream.getTracks()) track.stop()
    dialog.close()
  }
}
