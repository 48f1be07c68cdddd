import type { CaptureContext, SnapdomPlugin } from '@zumer/snapdom'
import { loadPart } from '../framework/parts'
import { drawingOf } from './pageImage'

/** Their places stay empty. */
const SECRETS = 'input[type=password], [data-secret]'
/** For each point of the page: small text stays readable also in the lowest quality. */
const DOTS = 1.5

/** Nobody can look into a frame that runs no script. So its page is drawn from its source, from the top on. */
function closedFrame(element: Element): HTMLImageElement | undefined {
  if (!(element instanceof HTMLIFrameElement) || element.contentDocument) return undefined
  const page = new DOMParser().parseFromString(element.srcdoc, 'text/html')
  const { clientWidth: width, clientHeight: height } = element
  return Object.assign(
    new Image(width, height),
    { src: drawingOf(new XMLSerializer().serializeToString(page.documentElement), { width, height }) },
  )
}

/** The knob of a switch, which the library leaves out: a field of a form has no parts for it. */
function withKnob(element: Element): HTMLElement | undefined {
  const knob = element.matches('[role=switch]') && getComputedStyle(element, '::after')
  if (!knob) return undefined
  const [track, part] = [document.createElement('span'), document.createElement('span')]
  const { position, inset, width, height, borderRadius, background, boxShadow, translate } = knob
  Object.assign(part.style, { position, inset, width, height, borderRadius, background, boxShadow, translate })
  track.append(part)
  return track
}

const asOnDevices: SnapdomPlugin = {
  name: 'as-on-devices',
  resolveNode: (element) => closedFrame(element) ?? withKnob(element),
  /** Phones and tablets show no bars beside what scrolls; a drawing would have them. */
  afterClone({ clone }: CaptureContext) {
    const style = document.createElement('style')
    style.textContent = '* { scrollbar-width: none !important }'
    clone?.append(style)
  },
}

/**
 * A JPEG of the screen as the user sees it, without what is secret. `res` is its quality, `size` its scale, both up to
 * 1. It is drawn in small steps, so that the app goes on answering meanwhile.
 */
export async function SaveScreenshot(res: number, size: number): Promise<Blob> {
  const { snapdom } = await loadPart(() => import('@zumer/snapdom'))
  const drawing = await snapdom(document.documentElement, {
    clip: 'viewport', fast: false, exclude: SECRETS, plugins: [asOnDevices],
  })
  const canvas = await drawing.toCanvas({ dpr: DOTS * size })
  // `toBlob` waits until the browser has nothing else to do, up to a second.
  return (await fetch(canvas.toDataURL('image/jpeg', res))).blob()
}
