import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'

declare module '../../framework/zorRovo' {
  interface Members { Messages: Card }
}
buildOnFirstUse('Messages', async () => (await import('./frmMessages')).frmMessages())
