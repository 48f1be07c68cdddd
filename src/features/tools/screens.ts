/*
 * Registers the tools screen by name and imports its code when it is first asked for.
 */
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui'

const screens = buildOnFirstUse({
  Tools: async (): Promise<Card> => (await import('./frmTools')).frmTools(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
