import { createSignal, Show, type JSX } from 'solid-js'
import type { SignaturePad } from '../database/state'
import { Lang } from '../lang/lang'
import { Button } from './controls'
import { Sheet } from './layout'

const SHARP = 2
const [isOpen, setOpen] = createSignal(false)
const [picture, setPicture] = createSignal('')
const [isOnlyShown, showOnly] = createSignal(false)
let canvas: HTMLCanvasElement | undefined
/** Screens show whether somebody has signed. */
const [changed, setChanged] = createSignal(false)
let whenDone: (() => unknown) | undefined

/** The drawing surface; hiding the pop-up keeps what was drawn. */
export const signaturePanel: SignaturePad & { reset(): void } = {
  getSignatureAsImage: () => canvas?.toDataURL() ?? false,
  hasChanged(now) {
    if (now !== undefined) setChanged(now)
    return changed()
  },
  reset() {
    canvas?.getContext('2d')?.clearRect(0, 0, canvas.width, canvas.height)
    setChanged(false)
  },
}

/** Opens the pad; `done` runs when the customer has signed. Without it the signature is there to be looked at. */
export function openSignature(done?: () => unknown): void {
  whenDone = done
  showOnly(!done)
  setOpen(true)
}

/** Shows a stored signature in place of the pad. */
export function showPicture(image: string): void {
  signaturePanel.reset()
  setPicture(image)
}

export function resetSignature(): void {
  signaturePanel.reset()
  setPicture('')
}

/** The pad as it was when somebody had signed and nothing was stored yet. */
export function restoreSignature(drawing: string): void {
  resetSignature()
  const image = new Image()
  image.onload = () => {
    canvas?.getContext('2d')?.drawImage(image, 0, 0)
    setChanged(true)
  }
  image.src = drawing
}

/** A pen that is pressed harder draws a thicker line. */
const thicknessOf = ({ pointerType, pressure }: PointerEvent): number => SHARP * (pointerType === 'pen' ? 1 + 3 * pressure : 2)

type Place = [x: number, y: number]

/** Strokes follow finger and pen. */
function draw(surface: HTMLCanvasElement): void {
  canvas = surface
  const ink = surface.getContext('2d')!
  ink.lineCap = ink.lineJoin = 'round'
  /** Where each finger was last: a hand that rests on the pad doesn't join its strokes to the signature. */
  const last = new Map<number, Place>()
  const place = (event: PointerEvent): Place => {
    const { left, top, width, height } = surface.getBoundingClientRect()
    return [((event.clientX - left) / width) * surface.width, ((event.clientY - top) / height) * surface.height]
  }
  function follow(event: PointerEvent): void {
    ink.lineWidth = thicknessOf(event)
    ink.beginPath()
    ink.moveTo(...last.get(event.pointerId)!)
    // Before Safari 18 an iPad tells only the newest place.
    for (const point of [...(event.getCoalescedEvents?.() ?? []), event]) ink.lineTo(...place(point))
    ink.stroke()
    last.set(event.pointerId, place(event))
  }
  surface.onpointerdown = (event) => {
    surface.setPointerCapture(event.pointerId)
    setChanged(true)
    const [x, y] = place(event)
    // A line without length leaves no ink, and the dot of an i would be missing.
    last.set(event.pointerId, [x - 0.1, y])
    follow(event)
  }
  surface.onpointermove = (event) => {
    if (surface.hasPointerCapture(event.pointerId)) follow(event)
  }
}

export function SignatureView(): JSX.Element {
  const close = (): void => void setOpen(false)
  const done = (): unknown => {
    const next = whenDone
    whenDone = undefined
    close()
    return next?.()
  }
  return (
    <Sheet id="signature" open={isOpen()} title={Lang.trans('Signature')} keepsContent onClose={close}>
      <div class="signature">
        <canvas width={SHARP * 450} height={SHARP * 180} hidden={!!picture()} inert={isOnlyShown()} ref={draw} role="img" aria-label={Lang.trans('Signature')} />
        <Show when={picture()}><img src={picture()} alt={Lang.trans('Signature')} /></Show>
        <footer>
          <Show when={!isOnlyShown()}>
            <Button look="action" onPress={close}>{Lang.trans('Cancel')}</Button>
            <Button look="action" onPress={resetSignature}>{Lang.trans('Reset1')}</Button>
          </Show>
          <Button look="confirm" onPress={done}>{Lang.trans('Done')}</Button>
        </footer>
      </div>
    </Sheet>
  )
}
