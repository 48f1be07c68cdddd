import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'

declare module '../../framework/zorRovo' {
  interface Members { Tools: Card }
}
buildOnFirstUse('Tools', async () => (await import('./frmTools')).frmTools())
