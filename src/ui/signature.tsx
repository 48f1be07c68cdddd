import { createSignal, For, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button } from './buttons'
import { Sheet } from './layout'

interface Signing {
  /** One that is there already, shown until somebody resets the pad. */
  signature?: string
  /** It is only looked at. */
  isReadOnly?: boolean
  /** Who signs, and for how much. */
  of?: string[]
}

interface OpenPad extends Signing {
  close: (drawn?: string) => void
}

const SHARP = 2
const [pad, setPad] = createSignal<OpenPad>()
export { pad as padOnShow }

/**
 * Has the customer sign. Gives what was drawn as a data URL, the empty text for a pad that was reset and left empty,
 * and nothing when all stays as it was. The pad remembers none of it: each record keeps its own signature.
 */
export function openSignature(signing: Signing = {}): Promise<string | undefined> {
  pad()?.close()
  return new Promise((resolve) => {
    setPad({ ...signing, close: (drawn) => { setPad(); resolve(drawn) } })
  })
}

/** A pen that is pressed harder draws a thicker line. */
const thicknessOf = ({ pointerType, pressure }: PointerEvent): number =>
  SHARP * (pointerType === 'pen' ? 1 + 3 * pressure : 2)

type Place = [x: number, y: number]

/** Strokes follow finger and pen. */
function followPen(surface: HTMLCanvasElement, begun: () => void): void {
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
    begun()
    const [x, y] = place(event)
    // A line without length leaves no ink, and the dot of an i would be missing.
    last.set(event.pointerId, [x - 0.1, y])
    follow(event)
  }
  surface.onpointermove = (event) => {
    if (surface.hasPointerCapture(event.pointerId)) follow(event)
  }
}

function Pad({ signature = '', isReadOnly, of = [], close }: OpenPad): JSX.Element {
  let canvas!: HTMLCanvasElement
  const [shown, setShown] = createSignal(signature)
  const [isDrawn, setDrawn] = createSignal(false)
  const reset = (): void => {
    canvas.getContext('2d')!.clearRect(0, 0, canvas.width, canvas.height)
    setShown('')
    setDrawn(false)
  }
  const done = (): void => {
    if (isDrawn()) close(canvas.toDataURL())
    else close(shown() === signature ? undefined : '')
  }
  return (
    <div class="signature">
      <Show when={of.some(Boolean)}><p class="signedFor"><For each={of}>{(text) => <b>{text}</b>}</For></p></Show>
      <canvas width={SHARP * 450} height={SHARP * 180} hidden={!!shown()} inert={isReadOnly} role="img"
        aria-label={Lang.trans('Signature')} ref={(surface) => followPen((canvas = surface), () => setDrawn(true))} />
      <Show when={shown()}><img src={shown()} alt={Lang.trans('Signature')} /></Show>
      <footer>
        <Show when={!isReadOnly}>
          <Button look="action" onPress={() => close()}>{Lang.trans('Cancel')}</Button>
          <Button look="action" onPress={reset}>{Lang.trans('Reset1')}</Button>
        </Show>
        <Button look="confirm" onPress={done}>{Lang.trans('Done')}</Button>
      </footer>
    </div>
  )
}

export const SignatureView = (): JSX.Element => (
  <Sheet id="signature" open={!!pad()} title={Lang.trans('Signature')} onClose={() => pad()?.close()}>
    <Show when={pad()} keyed>{(open) => <Pad {...open} />}</Show>
  </Sheet>
)
