import {
  Control, DivIcon, LatLngBounds, Map as LeafletMap, Marker, Polyline, Popup, TileLayer, type LatLngExpression,
} from 'leaflet'
import 'leaflet/dist/leaflet.css'

export interface Place {
  latitude: number
  longitude: number
}

export interface Pin {
  place: Place
  text: string
  /** What it stands for: read out, and shown below a mouse. */
  name: string
  /** Its look: classes of the style sheet. */
  look: string
  onPress: () => void
}

/** What the map shows now. */
export interface Frame {
  centre: Place
  northEast: Place
}

interface Options {
  /** An address with {z}, {x} and {y}. */
  tiles: string
  attribution: string
  start: Place
  /** What screen readers say of its own buttons. */
  labels: Record<'zoomIn' | 'zoomOut' | 'close', string>
  onMove: (frame: Frame) => void
  onCloseInfo: () => void
}

const START_ZOOM = 14
const CLOSE_ZOOM = 15
/** Neighbours in one street are still told apart. */
const STREET_ZOOM = 18
const ROOM_AROUND = 40

const at = ({ latitude, longitude }: Place): LatLngExpression => [latitude, longitude]

/** Texts go in as text: names and addresses come from outside. */
function iconOf({ text, look }: Pin): DivIcon {
  const html = document.createElement('span')
  html.textContent = text
  return new DivIcon({ html, className: `pin ${look}`, iconSize: undefined })
}

/** A map in an element. It follows the element's size. */
export function openMap(
  element: HTMLElement, { tiles, attribution, start, labels, onMove, onCloseInfo }: Options,
) {
  const map = new LeafletMap(element, { attributionControl: Boolean(attribution), zoomControl: false })
    .setView(at(start), START_ZOOM)
    .addControl(new Control.Zoom({ zoomInTitle: labels.zoomIn, zoomOutTitle: labels.zoomOut }))
  new TileLayer(tiles, { attribution, maxZoom: 19 }).addTo(map)
  map.attributionControl?.setPrefix(false)
  let pins: Marker[] = []
  let line: Polyline | undefined
  let info: Popup | undefined

  const frame = (): Frame => {
    const [centre, corner] = [map.getCenter(), map.getBounds().getNorthEast()]
    return {
      centre: { latitude: centre.lat, longitude: centre.lng },
      northEast: { latitude: corner.lat, longitude: corner.lng },
    }
  }
  map.on('moveend', () => onMove(frame()))
  map.on('popupclose', ({ popup }) => { if (popup === info) onCloseInfo() })
  /** What was wanted while another screen was shown: only now is there room to bring it into view. */
  let waiting: Place[] = []
  function fit(places: Place[]): void {
    waiting = element.clientWidth ? [] : places
    if (!places.length || waiting.length) return
    map.invalidateSize({ pan: false })
    map.fitBounds(new LatLngBounds(places.map((place) => at(place) as [number, number])), {
      padding: [ROOM_AROUND, ROOM_AROUND], maxZoom: places.length > 1 ? STREET_ZOOM : CLOSE_ZOOM, animate: false,
    })
  }
  const resizing = new ResizeObserver(() => {
    if (!element.clientWidth) return
    map.invalidateSize({ pan: false })
    fit(waiting)
  })
  resizing.observe(element)
  onMove(frame())

  return {
    showPins(next: Pin[]): void {
      for (const pin of pins) pin.remove()
      pins = next.map((pin) =>
        new Marker(at(pin.place), { icon: iconOf(pin), title: pin.name, riseOnHover: true })
          .on('click', pin.onPress)
          .addTo(map))
    },

    showLine(places: Place[]): void {
      line?.remove()
      line = places.length
        ? new Polyline(places.map(at), { className: 'tripLine', interactive: false }).addTo(map)
        : undefined
    },

    /** Brings all these places into view. */
    fit,

    openInfo(place: Place, content: HTMLElement): void {
      info = new Popup({ maxWidth: 300, minWidth: 220, offset: [0, -26] }).setLatLng(at(place)).setContent(content)
      info.openOn(map)
      info.getElement()?.querySelector('.leaflet-popup-close-button')?.setAttribute('aria-label', labels.close)
    },
    closeInfo(): void {
      info?.remove()
    },

    close(): void {
      resizing.disconnect()
      map.remove()
    },
  }
}
