import { createStore } from 'solid-js/store'
import { contactType } from '../../database/accountCodes'
import type { Contact } from '../../database/models'
import type { Frame, Place } from '../../device/map'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { addDays, fill, localDay, toggled } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { getGeo } from '../../shell/devices/gps'
import { checkLoginCredentials } from '../../shell/loginGate'
import { cancelSearch, createRequests, inform, runAction, running, search_delay, warn } from '../../ui'
import { searchBy } from '../customers/searchCodes'
import { employeePositions } from './employees'
import { locate, type Located } from './locate'
import { findAddress } from './services'
import { inOrderOf, solve, type Trip } from './trip'
import { getMapRadius, isEmployee, labelOf, positionOf, waypointAt, waypointHere, type Waypoint } from './waypoints'

const MOST_TO_SOLVE = 30
const ALL_VISITS = -1
/** A fix takes this long at most, and the user may first have to allow it. */
const POSITION_TAKES = 60_000
/** Looking up fifty addresses. */
const LOCATING_TAKES = 300_000
const AFTER_MOVING = 2000
const AUDIT_DELAY = 1000

const notFound = (address: string): string => fill(Lang.trans('Failed to geocode: {}'), address)

/** What the map shows and does; the card draws it. */
export function createMap() {
  const [map, setMap] = createStore({
    /** In the order in which they were added. */
    waypoints: [] as Waypoint[],
    /** The order of the solved trip, until the markers are drawn anew. */
    visiting: undefined as Waypoint[] | undefined,
    start: undefined as Waypoint | undefined,
    end: undefined as Waypoint | undefined,
    trip: undefined as Trip | undefined,
    line: [] as Place[],
    /** The customers and employee positions in the side list. */
    curoute: [] as Contact[],
    /** Accounts chosen in the side list. */
    requestValues: [] as number[],
    /** The marker whose info window is open. */
    pressed: undefined as Waypoint | undefined,
    showCurrentLocation: undefined as Waypoint | undefined,
    isSearchCustomers: false,
    custlastvisit: isBOJ ? 5 : ALL_VISITS,
    addressText: '',
    /** What is to be brought into view. */
    wanted: [] as Place[],
  })
  const { ask } = createRequests()
  let frame: Frame | undefined

  const markers = (): Waypoint[] => map.visiting ?? map.waypoints

  function drawMarkers(fits = true): void {
    setMap({ visiting: undefined, pressed: undefined })
    if (fits && !map.isSearchCustomers) setMap({ wanted: map.waypoints.map(({ place }) => place) })
  }

  function startOver(reset = true): void {
    const here = map.showCurrentLocation
    setMap({
      waypoints: here ? [here] : [], start: undefined, end: undefined, line: [],
      ...(reset && { curoute: [], requestValues: [] }),
    })
    drawMarkers(false)
  }

  function add(...waypoints: Waypoint[]): void {
    setMap({ waypoints: [...map.waypoints, ...waypoints] })
    drawMarkers()
  }

  /** What an address turned out to be, also for the row that lists the customer. */
  function showLocated({ waypoints, lost }: Located): void {
    for (const { record, place } of waypoints) {
      if (record) setMap('curoute', (row) => !isEmployee(row) && row.cAccountId === record.cAccountId, { ...place })
    }
    add(...waypoints)
    if (lost.length) void inform(lost.map((address) => notFound(address)).join('\n'))
  }

  const askPlaces = (records: readonly Contact[]): Promise<Located> =>
    ask(() => locate(records), { timeout: LOCATING_TAKES })
  const addCustomers = async (records: readonly Contact[]): Promise<void> => showLocated(await askPlaces(records))

  /** Exactly these customers, in their order. */
  async function mapCustomers(records: readonly Contact[]): Promise<void> {
    setMap({ isSearchCustomers: false })
    startOver()
    setMap({ curoute: records.map((row) => ({ ...row })) })
    await addCustomers(records)
  }

  /** One customer alone, who isn't listed. */
  async function mapCustomerRec(record: Contact): Promise<void> {
    setMap({ isSearchCustomers: false })
    startOver()
    await addCustomers([record])
  }

  /** What is on the map now, for whoever comes back after it has shown others. */
  function lend(): () => void {
    const { waypoints, visiting, start, end, trip, line, curoute, requestValues } = map
    const wanted = waypoints.map(({ place }) => place)
    return () => setMap({
      waypoints, visiting, start, end, trip, line, curoute, requestValues, wanted, pressed: undefined,
      isSearchCustomers: false,
    })
  }

  async function searchCustomers(): Promise<void> {
    if (!frame) return
    const { centre } = frame
    const earliest = map.custlastvisit >= 0 ? localDay(addDays(-map.custlastvisit)) : undefined
    const { records } = await ask(() => handleRequest('searchContacts', {
      filterBy: searchBy.nearPoint,
      filterValue: [centre.latitude, centre.longitude, getMapRadius(frame!)].join('|'),
      cContactTypeId: contactType.customer,
      custCurrPage: 0,
      lastvisit: earliest,
    }))
    startOver()
    setMap({ curoute: records.map((row, index) => ({ ...row, sortId: index + 1 })) })
    await addCustomers(records)
  }

  async function setAutoSearchButton(isOn = !map.isSearchCustomers): Promise<void> {
    if (isOn === map.isSearchCustomers) return
    setMap({ isSearchCustomers: isOn })
    if (isOn) await searchCustomers()
  }
  /** Auditors look around wherever they have gone to. */
  const searchForAuditor = (): void => {
    if (isBOJ) search_delay(setAutoSearchButton, () => runAction(() => setAutoSearchButton(true)), AUDIT_DELAY)
  }

  /** A map that still glides mustn't take the place of what its user waits for. */
  const searchSoon = (): void => search_delay(moved, () => {
    if (running()) searchSoon()
    else if (map.isSearchCustomers) runAction(searchCustomers)
  }, AFTER_MOVING)

  function moved(next: Frame): void {
    frame = next
    if (map.isSearchCustomers) searchSoon()
  }

  /** A search that starts behind another screen would replace the customers who are being picked there. */
  const dropSearch = (): void => [moved, setAutoSearchButton].forEach(cancelSearch)

  /** What the user asks for ends the search around them, which would soon take it away again. */
  async function insteadOfSearch<T>(work: () => Promise<T>): Promise<T> {
    dropSearch()
    const answer = await work()
    if (answer) setMap({ isSearchCustomers: false })
    return answer
  }

  async function chooseLastVisit(days: string): Promise<void> {
    setMap({ custlastvisit: Number(days) })
    if (map.isSearchCustomers) await searchCustomers()
  }

  /** Shows where the user is; pressed again it forgets that, though the marker stays until the next start over. */
  async function getCurrentLocation(): Promise<void> {
    if (map.showCurrentLocation) return setMap({ showCurrentLocation: undefined })
    const position = await insteadOfSearch(() => ask(getGeo, { timeout: POSITION_TAKES }))
    if (!position) return
    const here = waypointHere({ latitude: position.latitude, longitude: position.longitude })
    setMap({ showCurrentLocation: here })
    add(here)
    searchForAuditor()
  }

  async function searchAddress(): Promise<void> {
    const text = map.addressText.trim()
    if (!text) return
    const place = await insteadOfSearch(() => ask(() => findAddress(text), { timeout: POSITION_TAKES }))
    if (!place) return inform(notFound(text))
    startOver()
    add(waypointAt(place, 'address', text))
    searchForAuditor()
  }

  async function mapEmployees(): Promise<void> {
    if (!(await checkLoginCredentials())) return
    const rows = await insteadOfSearch(() => ask(employeePositions, { timeout: POSITION_TAKES }))
    setMap({ curoute: [...map.curoute, ...rows] })
    add(...rows.flatMap((row) => {
      const place = positionOf(row)
      return place ? [waypointAt(place, 'employee', labelOf(row), row)] : []
    }))
  }

  const listedCustomers = (): Contact[] => map.curoute.filter((row) => !isEmployee(row))
  const isMarkerOf = ({ cAccountId }: Contact) =>
    ({ kind, record }: Waypoint): boolean => kind === 'customer' && record?.cAccountId === cAccountId

  /** Adds a customer to the side list, or takes them out again, and off the map. */
  function toggleListed(customer: Contact): void {
    const others = map.curoute.filter((row) => isEmployee(row) || row.cAccountId !== customer.cAccountId)
    if (others.length === map.curoute.length) return setMap({ curoute: [...others, { ...customer }] })
    setMap({
      curoute: others, requestValues: map.requestValues.filter((id) => id !== customer.cAccountId),
      waypoints: map.waypoints.filter((waypoint) => !isMarkerOf(customer)(waypoint)),
    })
    drawMarkers(false)
  }

  /** Puts the listed customers on the map who aren't there yet. */
  async function addListed(): Promise<void> {
    const added = listedCustomers().filter((row) => !map.waypoints.some(isMarkerOf(row))).map((row) => ({ ...row }))
    if (added.length) showLocated(await insteadOfSearch(() => askPlaces(added)))
  }

  const toggleChosen = ({ cAccountId }: Contact): void => setMap('requestValues', (ids) => toggled(ids, cAccountId))

  /** The accounts chosen in the list, or all of it: each once, without the positions at which there was no customer. */
  const chosenAccounts = (): number[] => {
    const accounts = map.requestValues.length ? map.requestValues : map.curoute.map(({ cAccountId }) => cAccountId)
    return [...new Set(accounts)].filter((id) => id > 0)
  }

  function press(waypoint?: Waypoint): void {
    if (waypoint && waypoint.kind !== 'employee') setMap({ isSearchCustomers: false })
    setMap({ pressed: waypoint })
  }

  function removeMarker({ id }: Waypoint): void {
    setMap({ waypoints: map.waypoints.filter((other) => other.id !== id) })
    drawMarkers(false)
  }

  /** The place that was the other end until now is so no longer: the trip would lead back to where it began. */
  function setEnd(which: 'start' | 'end', waypoint: Waypoint): void {
    const other = which === 'start' ? 'end' : 'start'
    setMap({ [which]: waypoint, [other]: map[other]?.id === waypoint.id ? undefined : map[other] })
    drawMarkers(false)
  }

  /** For a customer who stands at a wrong place: the address says where they are. */
  async function lookupLatLng(waypoint: Waypoint): Promise<void> {
    removeMarker(waypoint)
    await addCustomers([{ ...waypoint.record!, latitude: 0, longitude: 0 }])
  }

  async function directions(isRound: boolean): Promise<void> {
    const waypoints = [...map.waypoints]
    if (waypoints.length > MOST_TO_SOLVE) {
      return warn(Lang.trans('Please select enter 30 points or less to solve route!'))
    }
    if (waypoints.length < 2) return warn(Lang.trans('gen_msg_47'))
    const among = (chosen?: Waypoint): Waypoint | undefined => waypoints.find(({ id }) => id === chosen?.id)
    const end = among(map.end) ?? waypoints.findLast(({ id }) => id !== map.start?.id)!
    const start = among(map.start) ?? waypoints.find((waypoint) => isRound || waypoint !== end)!
    const trip = await insteadOfSearch(() => solve(waypoints, start, isRound ? start : end))
    setMap({
      trip, visiting: trip.order, line: trip.line, pressed: undefined, wanted: trip.line,
      curoute: inOrderOf(trip, map.curoute),
    })
  }

  return {
    map, markers, startOver, mapCustomers, mapCustomerRec, setAutoSearchButton, moved, dropSearch, chooseLastVisit,
    getCurrentLocation, searchAddress, mapEmployees, toggleListed, addListed, toggleChosen, chosenAccounts, press,
    removeMarker, setEnd, lookupLatLng, directions, lend,
    listedAccounts: (): number[] => listedCustomers().map(({ cAccountId }) => cAccountId),
    enterAddress: (addressText: string): void => setMap({ addressText }),
    clearChosen: (): void => setMap({ requestValues: [] }), lookAt: (place: Place): void => setMap({ wanted: [place] }),
  }
}

export type MapModel = ReturnType<typeof createMap>
