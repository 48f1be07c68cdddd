/*
 * Times nothing itself: it builds an order of 300 lines with its totals, hands it to the app's
 * printing and returns as soon as the browser's print function is called or the printing settles.
 * The caller puts the clock around it, so making the sample order is part of the time.
 */
import { makeRecord } from '../../src/database/models'
import { rememberSetting } from '../../src/database/settings'
import { documentTotals } from '../../src/features/documents/totals'
import type { DocumentHeader, Line } from '../../src/features/documents/types'
import { printing } from '../../src/features/printing/printing'

const LINES = 300

/** From the tap to the browser's own dialog, which replaces the page's as long as nobody looks at it. */
export async function printOrder(): Promise<void> {
  rememberSetting('PinterIpAddress', 'AirPrint')
  const lines = Array.from(
    { length: LINES },
    (_, index) =>
      ({
        cItemXrefId: index + 1,
        cItemId: index + 1,
        name: `Product ${index}`,
        code: `P${index}`,
        upcCode: '',
        qty: 2,
        price: 24,
        discount: 1,
        miscAmount: 0.5,
        packSize: 12,
        cUnitTypeId: 1,
        cWarehouseId: 1,
        ItemStatusId: 1,
        weight: 1,
      }) as unknown as Line,
  )
  // Works on the very lines that are printed; quantity times price alone makes 300 × 2 × 24 =
  // 14,400.
  const totals = documentTotals(lines, {
    OrderTypeId: 1,
    taxRate: 2.6,
    discountAmount: 0,
    freeWarehouse: 2,
    prevBalance: 0,
    payment: 0,
  })
  const orderReq = {
    ...makeRecord('OrderReq', { OrderReqId: 1, OrderTypeId: 1 }),
    CompanyName: 'Berg',
    BillTo: 'Hof 3',
    OrderReqDate: '2026-12-19',
  } as unknown as DocumentHeader
  // Has to be in place before the printing starts, or a real dialog would open and this promise
  // would stay pending.
  const shown = new Promise<void>((resolve) => {
    window.print = resolve
  })
  await Promise.race([printing.printDocument({ orderReq, account: {}, lines, totals, signature: '' }), shown])
}
