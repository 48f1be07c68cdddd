/*
 * Offers the card `Settings` to the rest of the program, importing its module only on demand.
 */
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui'

const screens = buildOnFirstUse({
  Settings: async (): Promise<Card> => (await import('./frmSettings')).frmSettings(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
