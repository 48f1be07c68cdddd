/*
 * Offers the Messages screen through a function that imports the screen's module only when it is
 * called.
 */
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui'

const screens = buildOnFirstUse({
  Messages: async (): Promise<Card> => (await import('./frmMessages')).frmMessages(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
