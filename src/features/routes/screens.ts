import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui'

export interface RouteManager extends Card {
  /** Starts a new route for these customers, such as those on the map, in this order. */
  createNewRoute(accountIds: number[]): void
}

const screens = buildOnFirstUse({
  RouteMgr: async (): Promise<RouteManager> => (await import('./frmRouteMgr')).frmRouteMgr(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
