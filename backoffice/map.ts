/*
 * Draws map tiles and answers address searches, travel times and routes, all computed from the
 * list of towns and the customers' stored coordinates. sendMapPart picks the answer by the path;
 * tiles go out as SVG, the rest as JSON. Distances are straight lines made longer by a fixed
 * factor, and times follow from them at one speed, so table and route agree for the same two
 * points. A separate query gives the representatives' positions.
 */
import type { ServerResponse } from 'node:http'
import type { Database } from 'node-sqlite3-wasm'
import { findTown, towns, type Town } from './company/towns'
import { BadRequest, type Keys, type Row } from './protocol'

/** A map service small enough to stand in for a real one: it knows the sample company's addresses and its towns. */

interface Point {
  latitude: number
  longitude: number
}

const TILE = 256
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** Where a point lies on the world of a zoom level, in pixels. */
function onWorld({ latitude, longitude }: Point, zoom: number): [x: number, y: number] {
  // The world is one tile wide at zoom 0 and doubles with each level: 256 pixels, then 512, then
  // 1024.
  const size = TILE * 2 ** zoom
  // The Mercator projection: 0 is the upper edge, 0.5 the equator and 1 the lower edge. It grows
  // without limit towards the poles.
  const y = (1 - Math.asinh(Math.tan(radians(latitude))) / Math.PI) / 2
  return [((longitude + 180) / 360) * size, y * size]
}

/**
 * A degree of latitude is about 111.2 km everywhere. A degree of longitude shrinks with the cosine
 * of the latitude, here that of the middle between both points. This treats the land as flat,
 * which is close enough for short ways only.
 */
const kilometres = (a: Point, b: Point) =>
  111.2 * Math.hypot(
    a.latitude - b.latitude, (a.longitude - b.longitude) * Math.cos(radians((a.latitude + b.latitude) / 2)),
  )

/** Each town's roads lead to the three nearest ones. */
const roads = towns.flatMap((from) =>
  towns
    .filter((to) => to !== from)
    .toSorted((a, b) => kilometres(from, a) - kilometres(from, b))
    .slice(0, 3)
    .map((to) => [from, to] as const))

function drawTown(town: Town, zoom: number, left: number, top: number) {
  const [x, y] = onWorld(town, zoom).map((value, axis) => Math.round(value - [left, top][axis]))
  // Pixels in a kilometre at the town's latitude: the equator's 40,075 km shrink with the cosine,
  // while the world stays equally wide in pixels.
  const kilometre = (TILE * 2 ** zoom) / (40_075 * Math.cos(radians(town.latitude)))
  const radius = Math.round(Math.max(2, town.radius * kilometre))
  // A town up to one tile's width outside is still drawn, since its name may reach into this tile.
  // Each tile draws its own part of such a name, and without the margin it would be cut at the
  // edge.
  if (x < -radius - TILE || y < -radius - TILE || x > 2 * TILE + radius || y > 2 * TILE + radius) return ''
  // A city with several districts is named once.
  const isNamed = zoom >= 9 && towns.find((other) => other.name === town.name) === town
  const name = isNamed ? `<text x="${x}" y="${y - Math.min(radius, 40) - 6}">${town.name}</text>` : ''
  return `<circle cx="${x}" cy="${y}" r="${radius}"/>${name}`
}

/** Open land with towns, and the roads between them. */
function tile(zoom: number, column: number, row: number) {
  const [left, top] = [column * TILE, row * TILE]
  const lines = roads.map(([from, to]) => {
    const [x1, y1, x2, y2] = [
      ...onWorld(from, zoom), ...onWorld(to, zoom),
    ].map((value, index) => Math.round(value - [left, top][index % 2]))
    // Only roads wholly to one side are left out. One that passes a corner may stay, and the SVG's
    // edge cuts it off.
    const isBeside = Math.max(x1, x2) < 0 || Math.min(x1, x2) > TILE || Math.max(y1, y2) < 0 || Math.min(y1, y2) > TILE
    return isBeside ? '' : `<path d="M${x1} ${y1}L${x2} ${y2}"/>`
  })
  // Placed after the roads, so that the circles cover their ends.
  const places = towns.map((town) => drawTown(town, zoom, left, top))
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE}" height="${TILE}"><style>
path{stroke:#fff;stroke-width:${Math.max(2, zoom - 8)}}circle{fill:#dcdfe3}
text{font:600 13px system-ui,sans-serif;fill:#4b515c;text-anchor:middle}
</style><rect width="100%" height="100%" fill="#eef2e6"/>${lines.join('')}${places.join('')}</svg>`
}

/** Finds an address as the app writes it: "Marktgasse 5, Zug ZG". A town alone is found as well. */
function search(db: Database, text: string) {
  // "Marktgasse 5, Zug ZG" gives the street and "Zug ZG". Text without a comma has no rest, so it
  // skips the customers and goes to the towns as a whole.
  const [street = '', rest = ''] = text.split(',').map((part) => part.trim())
  const found = rest && db.get(
    `SELECT latitude, longitude FROM cAccount WHERE latitude <> '' AND lower(address) = lower(?)
      AND lower(?) IN (lower(city), lower(city || ' ' || state), lower(zipCode || ' ' || city)) LIMIT 1`,
    [street, rest],
  )
  const place = (found || findTown(text)) as Point | undefined
  return place ? [{ lat: String(place.latitude), lon: String(place.longitude), display_name: text }] : []
}

const DETOUR = 1.3
const KILOMETRES_AN_HOUR = 50
const metres = (a: Point, b: Point) => Math.round(kilometres(a, b) * DETOUR * 1000)
/**
 * 10 km in a straight line are 13,000 m by road, which take 936 seconds.
 */
const seconds = (a: Point, b: Point) => Math.round((metres(a, b) / 1000 / KILOMETRES_AN_HOUR) * 3600)

/** "8.54,47.37;8.72,47.5" */
function readPoints(text: string): Point[] {
  const points = text.split(';').map((pair) => pair.split(',').map(Number)).map(([longitude, latitude]) => ({
    latitude, longitude,
  }))
  // Text that is no number becomes NaN, which fails both comparisons, so it is refused here as
  // well.
  const areReal = points.every(({ latitude, longitude }) => Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)
  if (!areReal || points.length < 2 || points.length > 100) throw new BadRequest('Directions need 2 to 100 points')
  return points
}

const table = (points: Point[]) =>
  ({ code: 'Ok', durations: points.map((from) => points.map((to) => seconds(from, to))) })

const winds = ['north', 'northeast', 'east', 'southeast', 'south', 'southwest', 'west', 'northwest']
function wind(from: Point, to: Point) {
  // East comes first and north second, so the angle is 0 to the north and grows clockwise.
  const angle =
    Math.atan2((to.longitude - from.longitude) * Math.cos(radians(from.latitude)), to.latitude - from.latitude)
  // Half a turn is 4 eighths. West is -2 eighths, plus 8 makes 6, the index of 'west'; adding 8
  // keeps the remainder from being negative.
  return winds[Math.round((angle / Math.PI) * 4 + 8) % 8]
}

const nearestTown = (point: Point) => towns.toSorted((a, b) => kilometres(point, a) - kilometres(point, b))[0].name

function route(points: Point[]) {
  // Without the first point, `index` points to the one before `to`, so n points give n - 1 legs.
  const legs = points.slice(1).map((to, index) => {
    const from = points[index]
    const [distance, duration] = [metres(from, to), seconds(from, to)]
    const steps = [
      {
        distance, duration, name: '',
        maneuver: { type: 'depart', instruction: `Drive ${wind(from, to)} to ${nearestTown(to)}` },
      },
      { distance: 0, duration: 0, name: '', maneuver: { type: 'arrive' } },
    ]
    return { distance, duration, steps }
  })
  const sum = (of: 'distance' | 'duration') => legs.reduce((total, leg) => total + leg[of], 0)
  // GeoJSON wants the longitude first, as in the request.
  const coordinates = points.map(({ latitude, longitude }) => [longitude, latitude])
  return { code: 'Ok', routes: [{
    distance: sum('distance'), duration: sum('duration'), legs, geometry: { type: 'LineString', coordinates },
  }] }
}

const MONTH = 30 * 86_400

/** Answers what stands behind "map/": tiles/12/2145/1434, search?q=…, table/v1/driving/… and route/v1/driving/… */
export function sendMapPart(response: ServerResponse, db: Database, path: string, keys: Keys) {
  const [, zoom, column, row] = path.match(/^tiles\/(\d{1,2})\/(\d{1,8})\/(\d{1,8})$/)?.map(Number) ?? []
  // Row 0 is a real tile, so only undefined means that the path did not match.
  if (row !== undefined) {
    // Browsers may keep a tile for 30 days, so a change to the drawing can take that long to reach
    // them.
    response.writeHead(200, {
      'Content-Type': 'image/svg+xml', 'Cache-Control': `public, max-age=${MONTH}`,
    }).end(tile(zoom, column, row))
    return
  }
  const [, service, points] = path.match(/^(table|route)\/v1\/driving\/([^/]+)$/) ?? []
  // Past this line, a missing `service` can only mean a search.
  if (!service && path !== 'search') throw new BadRequest('Not found', 404)
  const answer = !service ? search(db, keys.get('q') ?? '') : (service === 'table' ? table : route)(readPoints(points))
  response.writeHead(200, {
    'Content-Type': 'application/json', 'Cache-Control': 'no-store',
  }).end(JSON.stringify(answer))
}

/** Each representative at the customer whom they visited last, early in the morning. */
export const employeeLocations = (db: Database): Row[] =>
  db.all(`SELECT rep.cContactId AS cImpGPSDataId, rep.cContactId AS userId, rep.contact AS username,
      substr(max(shop.lastVisit), 1, 10) || printf('T07:%02d:00', rep.cContactId % 60) AS gpsDate,
      shop.latitude, shop.longitude, shop.cAccountId, shop.customerId, shop.name, shop.address, shop.city, shop.state,
      shop.zipCode,
      0 AS distance, shop.latitude AS custlat, shop.longitude AS custlong
    FROM cAccount rep JOIN cAccount shop ON shop.accountRepId = rep.cContactId AND shop.cContactTypeId = 1
    WHERE rep.cContactTypeId = 3 GROUP BY rep.cContactId`) as Row[]
