import { formatCases } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { currentStock, keepsLedger } from '../../../database/stockLedger'
import { command, handleRequest, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { raw, sql } from '../../../framework/sql'
import { roundMoney } from '../../../framework/values'
import { Lang, withColon } from '../../../lang/lang'
import { documentType } from '../../documents/documentTypes'
import { stockMovement } from '../../documents/stockMovement'
import type { Line } from '../../documents/types'
import { lines } from '../document/lines'
import { typeIs } from '../document/document'

/**
 * Whether an invoice takes more than there is. Products are checked when they are added, but typed quantities, copies
 * and a customer's usual products come without that.
 */

/** What leaves the stock of one item in one warehouse, on however many lines. */
interface Taken {
  item: number
  warehouse: number
  quantity: number
  names: string[]
  packSize: number
  /** How much of that stock a case is: packs are kept as the pieces in them. */
  inCase: number
}

function takenGoods(): Taken[] {
  const taken = new Map<string, Taken>()
  for (const line of lines.records) {
    // Without a ledger, each product says its own stock.
    const kept: Line = keepsLedger() ? line : { ...line, parentId: 0 }
    const { item, quantity } = stockMovement(kept, documentType.invoice) ?? { item: 0, quantity: 0 }
    if (quantity >= 0) continue
    const { cWarehouseId: warehouse, name, packSize } = line
    const key = `${item} ${warehouse}`
    const inCase = item === line.cItemId ? 1 : packSize || 1
    const before = taken.get(key) ?? { item, warehouse, quantity: 0, names: [], packSize, inCase }
    const names = [...new Set([...before.names, name])]
    taken.set(key, { ...before, names, quantity: before.quantity - quantity })
  }
  return [...taken.values()]
}

interface ShortagesParams {
  taken: Taken[]
}

/** A service, say, has none that could fall short, and no movement ever. */
const hasStock = raw(`(EXISTS (SELECT 1 FROM cInventoryItem WHERE cItemId = value ->> 'item')
  OR EXISTS (SELECT 1 FROM cItem WHERE cItemId = value ->> 'item' AND inventory = 1))`)

async function getShortagesBCF({ taken }: ShortagesParams): Promise<QueryResult> {
  const stock = keepsLedger()
    ? sql`iif(${hasStock}, ${currentStock(raw("value ->> 'item'"), raw("value ->> 'warehouse'"))}, NULL)`
    : raw("coalesce((SELECT inStock FROM cItem WHERE cItemId = value ->> 'item'), 0)")
  return database.getData(sql`SELECT ${stock} FROM json_each(${JSON.stringify(taken)}) ORDER BY key`)
}

/** Parts of a case are stored with four places: what is missing is at least a piece, or a hundredth of a pound. */
const isMissing = (cases: number, packSize: number): boolean => Math.round(cases * Math.max(packSize, 100)) > 0

/** What is sold by weight has no pieces. */
const written = (cases: number, packSize: number): string | number =>
  (packSize > 1 ? formatCases(cases, packSize) : roundMoney(cases))

/** For the user: what is taken, and what there is of it. Whoever may not see the stock can't take more either. */
const getShortagesVCF = ([stocks]: [QueryResult], { taken }: ShortagesParams): string[] =>
  taken.flatMap(({ names, quantity, packSize, inCase }, index) => {
    const stock = Math.max(Number(stocks.rows[index][0] ?? Infinity), 0)
    const [wanted, available] = [quantity / inCase, stock / inCase]
    if (!isMissing(wanted - available, packSize)) return []
    const there = iZOR.showInventory() ? written(available, packSize) : '–'
    return [`${withColon(names.join(' + '))} ${written(wanted, packSize)}\u00a0/\u00a0${there}`]
  })

/** What the open invoice takes although it isn't there; empty where nothing is missing. */
export async function tellShortages(): Promise<string> {
  if (!typeIs(documentType.invoice) || !bGetSetting('CheckInventory')) return ''
  const shortages = await handleRequest('getShortages', { taken: takenGoods() })
  return shortages.length ? [Lang.trans('Insufficient inventory (needed / available):'), ...shortages].join('\n') : ''
}

const shortageCommands = registerCommands({ getShortages: command([getShortagesBCF], getShortagesVCF) })

declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof shortageCommands> {} }
