import { readFile } from '../../device/files'
import { storedPath } from '../../device/storedFiles'
import { Lang } from '../../lang/lang'

/** The office writes this before the name of a stored picture. */
const STORED = /DOCPATH\/([^"'\s)>]+)/g

/** Nothing in a page runs, and nothing is loaded from outside. */
const RULES = "default-src 'none'; img-src blob: data:; style-src 'unsafe-inline'"
/** What could lead the frame elsewhere without a tap. */
const UNWANTED = 'script, meta, link, base, iframe, frame, object, embed, form'
const LOOK = `
  body { margin: 0; background: #fff; color: #111; font: 20px/1.4 Helvetica, Arial, sans-serif; text-align: center }
  img { vertical-align: top }
  a[data-action] { color: #1268d6; text-decoration: underline }`

export interface Page {
  html: string
  /** Of its pictures, to be given back once the page is closed. */
  addresses: string[]
  /** The names of those that the device doesn't hold yet. */
  missing: string[]
}

/** As browsers read an address: a % that begins no code is one. */
const decoded = (address: string): string => address.replace(/(%[\da-f]{2})+/gi, (codes) => {
  try {
    return decodeURIComponent(codes)
  } catch {
    return codes
  }
})

async function addressOf(name: string): Promise<string> {
  const file = await readFile(storedPath('document', decoded(name)))
  return file ? URL.createObjectURL(file) : ''
}

const isStored = (address: string): boolean => /^(blob|data):/.test(address)

/** What an element would do is kept as a text, for `readLink`. Nothing of it stays that could act or load. */
function tame(element: Element): void {
  const action = `${element.getAttribute('onclick') ?? ''} ${decoded(element.getAttribute('href') ?? '')}`
  for (const name of element.getAttributeNames()) if (/^(on|href$|srcset$)/i.test(name)) element.removeAttribute(name)
  if (!isStored(element.getAttribute('src') ?? '')) element.removeAttribute('src')
  if (action.trim()) element.setAttribute('data-action', action)
}

/** The office's markup as a page of its own, with the pictures that the device holds. */
export async function buildPage(markup: string): Promise<Page> {
  const names = [...new Set([...markup.matchAll(STORED)].map(([, name]) => name))]
  const addresses = new Map(await Promise.all(names.map(async (name) => [name, await addressOf(name)] as const)))
  const page = new DOMParser().parseFromString(
    markup.replace(STORED, (_, name: string) => addresses.get(name) ?? ''),
    'text/html',
  )
  for (const element of page.querySelectorAll(UNWANTED)) element.remove()
  for (const element of page.querySelectorAll('*')) tame(element)
  const styles = [...page.head.children].map(({ outerHTML }) => outerHTML).join('')
  return {
    html: `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${RULES}">
      <style>${LOOK}</style>${styles}${page.body.innerHTML}`,
    addresses: [...addresses.values()].filter(Boolean),
    missing: names.filter((name) => !addresses.get(name)),
  }
}

export interface Link {
  nameFile: string
  title: string
}

const CALL = /OpenMapLink\(\s*(["'])(.*?)\1\s*(?:,\s*(["'])(.*?)\3\s*)?\)/

/** The two texts of the only thing that a link or an area may ask for. */
export function readLink(action: string): Link | undefined {
  const [, , nameFile, , title] = CALL.exec(action) ?? []
  return nameFile ? { nameFile, title: title || Lang.trans('Unknown File!') } : undefined
}

type Point = [x: number, y: number]

function isInPolygon([x, y]: Point, corners: Point[]): boolean {
  return corners.reduce((isInside, [x1, y1], index) => {
    const [x2, y2] = corners.at(index - 1)!
    return y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1 ? !isInside : isInside
  }, false)
}

/** Whether a point of a picture lies in one of its areas. */
export function isInArea([x, y]: Point, shape: string, coords: number[]): boolean {
  const [a, b, c, d] = coords
  if (shape === 'default') return true
  if (shape.startsWith('circ')) return Math.hypot(x - a, y - b) <= c
  if (shape.startsWith('poly'))
    return isInPolygon(
      [x, y],
      Array.from({ length: coords.length >> 1 }, (_, index) => [coords[2 * index], coords[2 * index + 1]]),
    )
  return x >= Math.min(a, c) && x <= Math.max(a, c) && y >= Math.min(b, d) && y <= Math.max(b, d)
}

function areaAt(picture: Element, [x, y]: Point): Element | undefined {
  const { left, top } = picture.getBoundingClientRect()
  const name = picture.getAttribute('usemap')!.replace('#', '')
  const map = [...picture.ownerDocument.querySelectorAll('map')].find((found) => found.getAttribute('name') === name)
  return [...(map?.querySelectorAll('area') ?? [])].find((area) =>
    isInArea(
      [x - left, y - top],
      (area.getAttribute('shape') ?? 'rect').toLowerCase(),
      (area.getAttribute('coords') ?? '').split(',').map(Number),
    ),
  )
}

/**
 * What a tap on the page asks for. Some browsers tell no listener of taps in a frame without scripts, so the place
 * decides.
 */
export function linkAt(page: Document, point: Point): Link | undefined {
  const touched = page.elementFromPoint(...point)
  const element = touched?.hasAttribute('usemap') ? areaAt(touched, point) : touched?.closest('[data-action]')
  return readLink(element?.getAttribute('data-action') ?? '')
}

interface Size {
  width: number
  height: number
}

/** A long page is read at its full width; anything else fits as a whole. */
const LONG = 0.6

export function scaleOf(page: Size, place: Size): number {
  const [across, whole] = [place.width / page.width, place.height / page.height]
  return whole < across * LONG ? across : Math.min(across, whole)
}
