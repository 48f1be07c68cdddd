import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'

declare module '../../framework/zorRovo' {
  interface Members { Settings: Card }
}
buildOnFirstUse('Settings', async () => (await import('./frmSettings')).frmSettings())
