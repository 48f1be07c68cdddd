/*
 * Fills the item, group and inventory tables with a made-up warehouse, then shows the app's
 * inventory report five times and returns how long each showing took. Filling the tables, building
 * the shell and rendering the card happen once and outside the clock. Between two showings the
 * card is hidden again, and a showing without a single report row ends the run with an error.
 */
import { render } from 'solid-js/web'
import { DBScript } from '../../src/framework/dataAccess'
import { frmInventoryControl } from '../../src/features/reports/frmInventoryControl'
import '../../src/features/stock/inventoryControlData'
import { buildShell } from '../../src/shell/navigation'
import { painted } from '../../src/ui/painted'

const [GROUPS, PRODUCTS, ENTRIES] = [25, 20_000, 300_000]
const [PURCHASE, SALE] = [1, 2]
const [RECEIVED, INVOICED] = [12, 10]

/** Goods come in with each fifth entry and go out with the others, over three months. */
async function fillWarehouse(): Promise<void> {
  const groups = Array.from({ length: GROUPS }, (_, index) => [index + 1, `Group ${index}`])
  const items = Array.from({ length: PRODUCTS }, (_, index) => [
    index + 1, `Product ${index}`, `P${index}`, 1 + (index % GROUPS),
  ])
  const ledger = Array.from({ length: ENTRIES }, (_, index) => {
    // One turn gives every product one entry, so 300,000 entries make 15 turns, numbered 0 to 14.
    const turn = Math.floor(index / PRODUCTS)
    // Turns 0, 5 and 10 leave no remainder and bring in 10 each; the other twelve take out 2 each,
    // which leaves 6 of every product.
    const [source, kind, quantity] = turn % 5 ? [SALE, INVOICED, -2] : [PURCHASE, RECEIVED, 10]
    // Turns lie six days apart, and Date.UTC carries surplus days into the next months: turn 14
    // asks for 85 January, which is 26 March.
    const day = new Date(Date.UTC(2026, 0, 1 + turn * 6)).toISOString()
    return [index + 1, kind, source, index + 1, 1 + (index % PRODUCTS), day, 1, quantity, 10 - 2 * (turn % 5)]
  })
  await new DBScript()
    .addRows('INSERT INTO cItemGroup (cItemGroupId, name, active) VALUES (?, ?, 1)', groups)
    .addRows(
      `INSERT INTO cItem (cItemId, name, code, cItemGroupId, packSize, listPrice, active)
        VALUES (?, ?, ?, ?, 12, 5, 1)`,
      items,
    )
    .addRows(
      `INSERT INTO cInventoryItem (cInventoryItemId, cInventoryItemAdjustTypeId, cInventoryItemSourceId, pkId, cItemId,
        cInventoryItemDate, cWarehouseId, quantity, runningQty) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      ledger,
    )
    .executeSetDataScript()
}

/** From the tap to the frame in which the inventory report stands. */
export async function reportStock(): Promise<number[]> {
  await fillWarehouse()
  buildShell()
  const card = frmInventoryControl()
  const page = document.body.appendChild(document.createElement('main'))
  const leave = render(card.view, page)
  const times: number[] = []
  for (let count = 0; count < 5; count++) {
    const start = performance.now()
    // The clock covers both the card's own loading and the painting that follows; hiding it comes
    // after the time is taken.
    await card.onShow!()
    await painted()
    times.push(performance.now() - start)
    if (!page.querySelector('.reportRow')) throw new Error('The report is empty')
    card.onHide!()
  }
  leave()
  page.remove()
  return times
}
