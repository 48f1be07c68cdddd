import { unanswered } from '../../database/stockLedger'
import { fundSettings } from '../../database/switches'
import { database } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { saveOfficeSettings } from '../awaitedSettings'

/**
 * Saves what the office says of its user. The device adds to the user's funds what the office hasn't counted yet. Of a
 * document that it never answered nobody knows: until its answer has come, the last amounts stay.
 */
export async function saveAnswer(settings: Record<string, unknown>): Promise<void> {
  const { rows: [[isOpen]] } = await database.getData(sql`SELECT EXISTS (SELECT 1 FROM OrderReq WHERE ${unanswered})`)
  if (!isOpen) return saveOfficeSettings(settings, [sql`UPDATE OrderReq SET isInFunds = 1 WHERE OrderId > 0`])
  const others = Object.entries(settings).filter(([name]) => !fundSettings.includes(name))
  return saveOfficeSettings(Object.fromEntries(others))
}
