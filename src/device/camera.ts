import { pause } from '../framework/pause'
import { Lang } from '../lang/lang'
import { loadBarcodeReader } from './barcodeReader'
import { CameraFailure } from './cameraFailure'
import { fullScreen } from './fullScreen'
import type { LabelWatch } from './labelWatch'
import { toJpeg } from './pictures'

const IN_THE_MIDDLE = 'position:absolute;left:50%;translate:-50%'

const PAUSE = 80
/** Enough for the finest bars at arm's length; more only costs time. */
const WIDEST = 1280

async function openCamera(width: number): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', width: { ideal: width } } })
  } catch (failure) {
    throw new CameraFailure(
      failure instanceof DOMException && failure.name === 'NotAllowedError' ? 'refused' : 'missing',
    )
  }
}

interface Viewfinder {
  view: HTMLElement
  video: HTMLVideoElement
  track: MediaStreamTrack
  /** False once the user has given up. */
  isOpen: () => boolean
  closed: Promise<void>
}

/**
 * Looks through the camera until `use` has what it wants; undefined when the user gives up. Rejects without a camera.
 */
async function lookThrough<T>(
  name: string,
  width: number,
  use: (finder: Viewfinder) => Promise<T | undefined>,
): Promise<T | undefined> {
  const view = document.createElement('div')
  view.style.cssText = 'position:relative;height:100%'
  const video = document.createElement('video')
  // Without them iOS opens its own player.
  Object.assign(video, { playsInline: true, muted: true })
  video.style.cssText = 'display:block;width:100%;height:100%;object-fit:cover'
  const cancel = document.createElement('button')
  cancel.textContent = Lang.trans('Cancel')
  cancel.className = 'button action'
  cancel.style.cssText =
    [IN_THE_MIDDLE, 'bottom:max(24px,env(safe-area-inset-bottom))', 'min-width:160px', 'color:var(--text)'].join(';')
  view.append(video, cancel)
  let isOpen = true
  let dialog!: HTMLDialogElement
  const closed = new Promise<void>((resolve) => {
    dialog = fullScreen(name, view, () => {
      isOpen = false
      resolve()
    })
  })
  cancel.onclick = () => dialog.close()
  // Some cameras take seconds. What lies behind gets no taps meanwhile.
  let stream: MediaStream | undefined
  try {
    stream = await openCamera(width)
    if (!isOpen) return undefined
    const [track] = stream.getVideoTracks()
    // Taken by another app, it shows nothing any more.
    track.onended = () => dialog.close()
    video.srcObject = stream
    await video.play().catch((failure) => {
      // Closed meanwhile, it has nothing to play.
      if (isOpen) throw failure
    })
    return await use({ view, video, track, isOpen: () => isOpen, closed })
  } finally {
    for (const track of stream?.getTracks() ?? []) track.stop()
    dialog.close()
  }
}

function grab(video: HTMLVideoElement, canvas: HTMLCanvasElement): HTMLCanvasElement {
  const scale = Math.min(1, WIDEST / video.videoWidth)
  canvas.width = video.videoWidth * scale
  canvas.height = video.videoHeight * scale
  canvas.getContext('2d', { willReadFrequently: true })!.drawImage(video, 0, 0, canvas.width, canvas.height)
  return canvas
}

/** The first barcode that the camera sees and that counts; undefined when the user gives up. */
export const scanWithCamera = (watch: LabelWatch): Promise<string | undefined> =>
  lookThrough(Lang.trans('Scanner'), 1920, async ({ view, video, isOpen }) => {
    const frame = document.createElement('div')
    frame.style.cssText = 'position:absolute;inset:30% 10%;border:3px solid #fff;border-radius:16px;pointer-events:none'
    view.append(frame)
    const readBarcodes = await loadBarcodeReader()
    const canvas = document.createElement('canvas')
    while (isOpen()) {
      const labels = video.videoWidth ? await readBarcodes(grab(video, canvas)) : []
      const code = isOpen() ? watch(labels) : undefined
      if (code) return code
      await pause(PAUSE)
    }
    return undefined
  })

interface StillCamera {
  takePhoto: () => Promise<Blob>
}

/** With all that the camera can do; where the browser gives no more, what the viewfinder shows. */
async function takeStill(track: MediaStreamTrack, video: HTMLVideoElement): Promise<Blob> {
  const { ImageCapture } = globalThis as { ImageCapture?: new (track: MediaStreamTrack) => StillCamera }
  if (ImageCapture) {
    const photo = await new ImageCapture(track).takePhoto().catch(() => undefined)
    if (photo) return toJpeg(photo)
  }
  return toJpeg(video)
}

const SHUTTER = [
  IN_THE_MIDDLE, 'bottom:max(92px,calc(68px + env(safe-area-inset-bottom)))', 'width:76px', 'height:76px',
  'padding:4px', 'border:5px solid #fff', 'border-radius:50%', 'background:#fff', 'background-clip:content-box',
].join(';')

/** One photo, taken in the page; undefined when the user gives up. */
const photographHere = (title: string): Promise<Blob | undefined> =>
  lookThrough(title, 4096, async ({ view, video, track, isOpen, closed }) => {
    // The user sees all that will be on the photo.
    video.style.objectFit = 'contain'
    const shutter = document.createElement('button')
    shutter.ariaLabel = title
    shutter.style.cssText = SHUTTER
    view.append(shutter)
    await Promise.race([
      new Promise((resolve) => {
        shutter.onclick = resolve
      }),
      closed,
    ])
    if (!isOpen()) return undefined
    // What the user has taken stands still; a second tap takes nothing more.
    video.pause()
    const photo = await takeStill(track, video)
    return isOpen() ? photo : undefined
  })

/** A photo that the device has already, or the one that its own camera app takes now. */
export async function choosePhoto(isTakenNow = false): Promise<Blob | undefined> {
  const field = document.createElement('input')
  Object.assign(field, { type: 'file', accept: 'image/*', hidden: true })
  if (isTakenNow) field.setAttribute('capture', 'environment')
  // Safari may forget a field that stands nowhere, and with it the photo that its user is still looking for.
  document.body.append(field)
  const photo = await new Promise<File | undefined>((resolve) => {
    field.onchange = () => resolve(field.files?.[0])
    field.oncancel = () => resolve(undefined)
    field.click()
  })
  field.remove()
  return photo && toJpeg(photo)
}

/**
 * One photo as a JPEG; undefined when the user gives up. Phones may close a page that waits behind the camera app, so
 * the page takes it itself wherever it may.
 */
export const photograph = (title: string): Promise<Blob | undefined> =>
  'mediaDevices' in navigator ? photographHere(title) : choosePhoto(true)
