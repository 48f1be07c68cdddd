import { rememberSetting, settingStatements } from '../database/settings'
import { DBScript } from '../framework/dataAccess'
import type { Sql } from '../framework/sql'

/**
 * Saves settings that belong together, all or none, and in memory once they are stored. A
 * value left out changes nothing. `also` holds what must change with them, and sees them stored.
 */
export async function saveSettings(settings: Record<string, unknown>, also: Sql[] = []): Promise<void> {
  const given = Object.entries(settings).filter(([, value]) => value !== undefined && value !== null)
  const script = new DBScript()
  for (const [name, value] of given) script.addStatements(settingStatements({ name, value: String(value) }))
  await script.addStatements(also).executeSetDataScript()
  for (const [name, value] of given) rememberSetting(name, value)
}
