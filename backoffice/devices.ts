import type { Database } from 'node-sqlite3-wasm'
import type { Keys, Row } from './protocol'

export const createDeviceTable = `
  CREATE TABLE officeDevice (cUserDeviceId INTEGER PRIMARY KEY, ownId TEXT NOT NULL UNIQUE)`

/** The number that the office gives to a device; it stands on whatever comes from there. Not every login names one. */
export function deviceSettings(db: Database, keys: Keys): Row[] {
  const ownId = keys.get('duid')
  if (!ownId) return []
  db.run('INSERT OR IGNORE INTO officeDevice (ownId) VALUES (?)', [ownId])
  const device = db.get('SELECT cUserDeviceId FROM officeDevice WHERE ownId = ?', [ownId])
  return [{ n: 'cUserDeviceId', p: String(device?.cUserDeviceId) }]
}
