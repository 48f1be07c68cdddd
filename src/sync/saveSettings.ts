import { rememberSetting, settingStatements } from '../database/settings'
import { DBScript } from '../framework/dataAccess'

/**
 * Saves settings that belong together, all or none, and in memory once they are stored. A
 * value left out changes nothing.
 */
export async function saveSettings(settings: Record<string, unknown>): Promise<void> {
  const given = Object.entries(settings).filter(([, value]) => value !== undefined && value !== null)
  const script = new DBScript()
  for (const [name, value] of given) script.addStatements(settingStatements({ name, value: String(value) }))
  await script.executeSetDataScript()
  for (const [name, value] of given) rememberSetting(name, value)
}
