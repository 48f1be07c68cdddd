import type { Database } from 'node-sqlite3-wasm'
import type { Keys, Row } from './protocol'
import type { User } from './users'

export const createDeviceTable = `
  CREATE TABLE officeDevice (cUserDeviceId INTEGER PRIMARY KEY, ownId TEXT NOT NULL UNIQUE)`

/**
 * The number that the office gives to a device; it stands on whatever comes from there. Not every login names one. Each
 * device of a user counts its invoices for itself, so what it prints begins with user and device.
 */
export function deviceSettings(db: Database, { userId }: User, keys: Keys): Row[] {
  const ownId = keys.get('duid')
  if (!ownId) return []
  db.run('INSERT OR IGNORE INTO officeDevice (ownId) VALUES (?)', [ownId])
  const device = db.get('SELECT cUserDeviceId FROM officeDevice WHERE ownId = ?', [ownId])
  const number = String(device?.cUserDeviceId)
  return [{ n: 'cUserDeviceId', p: number }, { n: 'OrderCustomReqNumberPrefix', p: `${userId}-${number}-` }]
}
