import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'

export interface RouteManager extends Card {
  /** Starts a new route for these customers, such as those on the map, in this order. */
  createNewRoute(accountIds: number[]): void
}

declare module '../../framework/zorRovo' { interface Members { RouteMgr: RouteManager } }
buildOnFirstUse('RouteMgr', async () => (await import('./frmRouteMgr')).frmRouteMgr())
