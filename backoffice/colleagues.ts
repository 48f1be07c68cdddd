import type { Database } from 'node-sqlite3-wasm'
import { channelKeys } from './channel'
import { BadRequest, escape, reply, type Keys, type Row } from './protocol'

/** Whom a user can write to: the company's other people. Who has two logins bears the name with the first. */
export const colleagues = (db: Database, userId: number): Row[] => db.all(
  `SELECT userId AS Id, username AS code,
    coalesce((SELECT name FROM cAccount WHERE cContactId = officeUser.cContactId AND officeUser.userId =
      (SELECT min(userId) FROM officeUser AS login WHERE login.cContactId = cAccount.cContactId)), username) AS name,
      'user' || userId AS miscId
  FROM officeUser WHERE cAccountId = 0 AND userId <> ? ORDER BY name`, [userId])

const notices: { time: Date; from: string; to: string; action: string }[] = []
const KEPT = 100

/** A notice for a closed app. Nothing leaves the sample office. */
export function keepNotice(keys: Keys): string {
  if (keys.get('token') !== channelKeys.token) throw new BadRequest('Unknown token', 403)
  const [from, to, action] = ['from', 'to', 'action'].map((name) => keys.get(name) ?? '')
  notices.unshift({ time: new Date(), from, to, action })
  notices.splice(KEPT)
  return reply({ Result: [] })
}

/** The notices, the newest first. */
export const noticePage = (): string => notices.map(({ time, from, to, action }) =>
  `<p class="notice"><b>Notice</b> ${escape(`${action} from ${from} to ${to}`)}, ${time.toLocaleString('sv')}</p>`,
).join('\n')
