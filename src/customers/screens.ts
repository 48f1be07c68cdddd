import { buildOnFirstUse } from '../framework/zorRovo'
import type { Card } from '../ui/card'

declare module '../framework/zorRovo' { interface Members { Customers: Card } }
buildOnFirstUse('Customers', async () => (await import('./frmCustomers')).frmCustomers())
