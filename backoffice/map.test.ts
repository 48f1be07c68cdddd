/*
 * Runs the app's map functions against a real office on a local port, to show that both understand
 * each other's addresses and replies. The set-up takes one customer from a new sample company,
 * starts the office on the same file and points the app's map settings at it, which all tests then
 * rely on.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { config } from '../src/config'
import { directionsThrough, findAddress, travelTimes } from '../src/features/map/services'
import { openOfficeDatabase } from './officeDatabase'
import { startOffice } from './server'

const folder = mkdtempSync(join(tmpdir(), 'office-map-'))
const dataFile = join(folder, 'office.sqlite')
let office: Awaited<ReturnType<typeof startOffice>>
let shop: Record<'address' | 'city' | 'state' | 'latitude' | 'longitude', unknown>

beforeAll(async () => {
  const db = await openOfficeDatabase(dataFile, 'sample')
  const customer = 'SELECT address, city, state, latitude, longitude FROM cAccount WHERE cContactTypeId = 1'
  shop = db.get(customer) as typeof shop
  // Closed before the office opens the same file, which the engine locks.
  db.close()
  // Port 0 lets the system choose a free one, so the address is known only from `office.url`
  // afterwards.
  office = await startOffice({ port: 0, company: 'sample', dataFile, appFolder: folder })
  const service = `${office.url}/zorws/map/`
  Object.assign(config.map, {
    tiles: `${service}tiles/{z}/{x}/{y}`, geocoding: `${service}search`, directions: service,
  })
})
afterAll(async () => {
  await office.stop()
  rmSync(folder, { recursive: true })
})

test('the app finds the sample company\'s addresses, and no others', async () => {
  const { address, city, state, latitude, longitude } = shop
  expect(await findAddress(`${address}, ${city} ${state}`)).toEqual({ latitude, longitude })
  expect(await findAddress('Nowhere 1, Atlantis')).toBeUndefined()
})

test('the app gets travel times and directions', async () => {
  const home = { latitude: 47.38, longitude: 8.54 }
  const places = [home, { latitude: 47.5, longitude: 8.72 }, home]
  const times = await travelTimes(places)
  // The third place is home again, so its time from the first is 0, and the way there takes as
  // long as the way back.
  expect([times[0][0], times[0][2], times[0][1]]).toEqual([0, 0, times[1][0]])
  const { legs, line } = await directionsThrough(places)
  expect([legs.map(({ duration }) => duration), line]).toEqual([[times[0][1], times[1][2]], places])
  expect(legs[0].steps[0].text).toBe('Drive northeast to Winterthur')
  // One place alone is too few for the service, and the app must pass the refusal on as an error.
  await expect(travelTimes(places.slice(1, 2))).rejects.toThrow('Request failed')
})

test('tiles may be kept, and name their towns', async () => {
  const reply = await fetch(config.map.tiles.replace('{z}', '11').replace('{x}', '1072').replace('{y}', '717'))
  expect(reply.headers.get('Cache-Control')).toContain('max-age')
  expect(await reply.text()).toContain('Zürich')
  // With its placeholders still in it the address has no numbers, so it matches no tile.
  expect((await fetch(config.map.tiles)).status).toBe(404)
})
