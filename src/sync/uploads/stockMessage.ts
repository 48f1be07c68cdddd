/*
 * Turns the stock movements that a run has collected in syncRun.newMovements into one message for
 * the user, stored as a row of cMessage. The job empties that list, reads the movements with their
 * items and values, renders them as an HTML table and inserts it. The table is built in a single
 * pass that writes a subtotal when the type changes, so it depends on the query's order by type.
 * Loading the module registers the job under its name.
 */
import { MAIN_WAREHOUSE } from '../../database/documentCodes'
import { formatMoney, getCurrencySymbol } from '../../database/formats'
import { iZOR, stampOf } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { insert } from '../../database/rows'
import { timesPrice, vendorPrice } from '../../database/stockValue'
import { database } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { addDays } from '../../framework/values'
import { Lang, withColon, type Phrase } from '../../lang/lang'
import { addJob } from '../syncQueue'
import { syncRun } from '../syncRun'

interface Movement {
  type: number
  code: string
  name: string
  quantity: number
  /** Of one case. */
  value: number
  warehouse: number
}

/**
 * The ids travel as one JSON array that json_each unpacks, so a single value stands for the whole
 * list however long it is.
 */
async function movementsOf(ids: number[]): Promise<Movement[]> {
  const result = await database.getData(sql`
    SELECT cInventoryItemAdjustTypeId AS type, cItem.code, cItem.name, quantity, cWarehouseId AS warehouse,
      coalesce(${vendorPrice}, listPrice, 0) * ${timesPrice()} AS value
    FROM cInventoryItem JOIN cItem USING (cItemId)
    WHERE cInventoryItemId IN (SELECT value FROM json_each(${JSON.stringify(ids)})) ORDER BY type, warehouse`)
  return result.records<Movement>()
}

const RESET = 1
const typeNames: Record<number, Phrase> = {
  1: 'Physical_Inventory', 2: 'Physical_Inventory', 3: 'MoveSwap', 4: 'Purchase', 5: 'Transfer_Reimburse',
}

/** The message is a piece of a page; names of products are not. */
const plain = (text: unknown): string => String(text ?? '').replace(/[&"<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const toRight = (content: string, columns = 1): string =>
  `<td colspan="${columns}" style="text-align: right">${content}</td>`
const bold = (cells: string): string => `<tr style="font-weight: bold">${cells}</tr>`

function subtotal(type: number, amount: number): string {
  // A type without an entry in typeNames still gets its sum, with an empty label before it.
  const label = typeNames[type] ? withColon(`${Lang.trans(typeNames[type])} ${getCurrencySymbol().trim()}`) : ''
  return bold(toRight(label, 3) + toRight(formatMoney(amount)))
}

/** A table of what arrived, with a subtotal for each kind of movement. */
function describeMovements(movements: Movement[], freeWarehouse: number): string {
  const rows = [bold(
    `<td>${Lang.trans('Quantity')}</td><td>${Lang.trans('Code')}</td><td>${Lang.trans('Product')}</td>`
    + toRight(Lang.trans('Value')),
  )]
  let amount = 0
  movements.forEach((movement, index) => {
    const { type, warehouse, code, name } = movement
    const before = movements[index - 1]
    // The sum so far belongs to the type of the row before, so it is written before this row and
    // starts again at zero. Ten pieces at 5 of type 1, followed by a row of type 4, give a
    // subtotal of 50 between the two.
    if (before && before.type !== type) {
      rows.push(subtotal(before.type, amount))
      amount = 0
    }
    // A free warehouse whose number equals MAIN_WAREHOUSE doesn't make its goods free.
    const isFree = warehouse > MAIN_WAREHOUSE && warehouse === freeWarehouse
    const worth = movement.quantity * movement.value
    if (!isFree) amount += worth
    const quantity = `${movement.quantity}${type === RESET ? ` (${Lang.trans('RESET')})` : ''}`
    const number = `${plain(code)}${isFree ? ` (${Lang.trans('rack_free')})` : ''}`
    const price = toRight(isFree ? Lang.trans('Free') : formatMoney(worth))
    rows.push(`<tr><td>${quantity}</td><td>${number}</td><td>${plain(name)}</td>${price}</tr>`)
  })
  const last = movements.at(-1)
  // No row follows the last type to bring out its subtotal. A last group of nothing but free goods
  // adds up to 0 and gets none.
  if (last && amount > 0) rows.push(subtotal(last.type, amount))
  return `<table class="newinventoryMsg" style="width: 100%">${rows.join('')}</table>`
}

/** Tells the user which goods the office has booked into the stock since the last run. */
async function newInvMessage(): Promise<void> {
  // splice takes the ids out of the shared list before the first await, so ids that are added
  // while the message is being written stay for a later call, and none is told twice.
  const ids = syncRun.newMovements.splice(0)
  if (!ids.length) return
  const message = describeMovements(await movementsOf(ids), iZOR.getWarehouse2Id())
  const subject = Lang.trans('Received New Inventory')
  const now = iZOR.now()
  const end = stampOf(addDays(7))
  await database.setData(insert('cMessage', {
    cMessageId: ownKey('cMessage'), cMessageStatusId: 1, subject, message, startDate: now.slice(0, 10), endDate: end,
    dateTimeRead: null, active: 1, SyncFlag: 0,
  }))
}

addJob('newInvMessage', newInvMessage)
