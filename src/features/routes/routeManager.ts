import { createStore } from 'solid-js/store'
import { RecordStore } from '../../database/recordStore'
import { bGetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { Lang } from '../../lang/lang'
import { createRequests } from '../../ui'
import { TEMPORARY, WAITING, type Route } from './routeData'

export const routeType = { temporary: 1, permanent: 2 } as const

/** The route that is open in the form or the listing. */
export interface OpenRoute {
  /** 0 until a new route is saved. */
  Id: number
  name: string
  sortId: number
  /** One of `routeType`. */
  type: number
}

/** New routes stand before the others, those made on the map behind them. */
const FIRST = -1
const LAST = 200

/** The ways between the cards. */
export interface Ways {
  openForm(): void
  openListing(route: OpenRoute, editing: boolean): void
  /** From the form to the list. */
  goBack(): void
}

/** Where the office keeps the routes, they are only looked at. */
export const mayEditRoutes = (): boolean => !bGetSetting('RouteSyncServer')

export const syncFlagOf = ({ type }: OpenRoute): number => (type === routeType.temporary ? TEMPORARY : WAITING)

/** The list of routes, and the form that names them. */
export function createRouteManager({ openForm, openListing, goBack }: Ways) {
  const routeStore = new RecordStore<Route>()
  const [manager, setManager] = createStore({
    editMode: false,
    isNewRoute: false,
    selectedRec: { Id: 0, name: '', sortId: 0, type: routeType.temporary as number } as OpenRoute,
  })
  const { ask, save } = createRequests()
  /** Customers of the map who wait for their new route. */
  let newrouteIds: number[] = []

  /** Each time the list is shown, so that it always tells the customers that a route has now. */
  async function activate(): Promise<void> {
    routeStore.load(await ask(() => handleRequest('getRoutes')))
    // Without routes there is only one thing to do. Where they are only looked at, it ends with the first one.
    setManager({ editMode: !routeStore.count || (manager.editMode && mayEditRoutes()) })
  }

  function edit(selectedRec: OpenRoute, accountIds: number[] = []): void {
    newrouteIds = accountIds
    setManager({ selectedRec, isNewRoute: !selectedRec.Id })
    openForm()
  }

  const newRoute = (sortId: number, accountIds?: number[]): void =>
    edit({ Id: 0, name: '', sortId, type: routeType.temporary }, accountIds)

  function onRouteTap({ Id, name, miscId, code }: Route): void {
    const route = { Id, name, sortId: miscId, type: code === TEMPORARY ? routeType.temporary : routeType.permanent }
    if (manager.editMode) edit(route)
    else openListing(route, false)
  }

  async function store(): Promise<void> {
    const { Id, name, sortId } = manager.selectedRec
    const SyncFlag = syncFlagOf(manager.selectedRec)
    const cRouteId = await handleRequest('addRoute', { cRouteId: Id, name: name.trim(), sortId, active: 1, SyncFlag })
    // A second try after a failure goes on with the same route.
    setManager('selectedRec', { Id: cRouteId })
    if (newrouteIds.length) await handleRequest('addRouteXref', { cRouteId, accountIds: newrouteIds, SyncFlag })
  }

  async function saveRoute(): Promise<void> {
    if (!manager.selectedRec.name.trim()) return
    await save(store)
    goBack()
    // A new route is waiting for customers, unless the map gave them.
    if (!manager.isNewRoute || newrouteIds.length) return
    setManager({ editMode: false })
    openListing({ ...manager.selectedRec }, true)
  }

  async function deleteRoute(): Promise<void> {
    await save(
      () => handleRequest('deleteRoute', { cRouteId: manager.selectedRec.Id }),
      undefined,
      { message: Lang.trans('Deleting') },
    )
    goBack()
  }

  return {
    routeStore, manager, activate, onRouteTap, saveRoute, deleteRoute,
    newRoute: (): void => newRoute(FIRST),
    createNewRoute: (accountIds: number[]): void => newRoute(LAST, accountIds),
    toggleEditMode: (): void => setManager({ editMode: !manager.editMode }),
    enter: (entered: Partial<Pick<OpenRoute, 'name' | 'type'>>): void => setManager('selectedRec', entered),
  }
}

export type RouteManagerModel = ReturnType<typeof createRouteManager>
