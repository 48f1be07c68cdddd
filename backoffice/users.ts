import { createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import type { Database } from 'node-sqlite3-wasm'
import { promisify } from 'node:util'
import type { Company } from './companies'
import { insertRow } from './insertRow'

export interface Person {
  userId: number
  username: string
  roles: string
  cContactId: number
  cEmployeeId: number
  /** The account of a customer's own user; 0 for the company's people. */
  cAccountId: number
}

/** A person who has logged in to one of the companies. */
export interface User extends Person {
  company: Company
}

interface NewPerson extends Person {
  password: string
}

const derive = promisify(scrypt) as (password: string, salt: Uint8Array, length: number) => Promise<Buffer>
const KEY_LENGTH = 32
const nobody = { salt: randomBytes(16), hash: randomBytes(KEY_LENGTH) }

export const createUserTable = `
  CREATE TABLE officeUser (
    userId INTEGER PRIMARY KEY,
    username TEXT NOT NULL COLLATE NOCASE UNIQUE,
    roles TEXT NOT NULL,
    cContactId INTEGER NOT NULL,
    cEmployeeId INTEGER NOT NULL,
    cAccountId INTEGER NOT NULL,
    salt BLOB NOT NULL,
    hash BLOB NOT NULL
  )`

async function hashPassword(password: string) {
  const salt = randomBytes(16)
  return { salt, hash: await derive(password, salt, KEY_LENGTH) }
}

export async function addUser(db: Database, { password, ...user }: NewPerson) {
  insertRow(db, 'officeUser', { ...user, ...(await hashPassword(password)) })
}

/**
 * A password takes time to check, on purpose; a device that has just proved it sends hundreds
 * of requests. Only in memory.
 */
const proved = new Map<string, Buffer>()
const secret = randomBytes(KEY_LENGTH)

async function isPassword(password: string, { salt, hash }: typeof nobody) {
  const user = Buffer.from(hash).toString('hex')
  const proof = createHmac('sha256', secret).update(password).digest()
  const known = proved.get(user)
  if (known && timingSafeEqual(known, proof)) return true
  const matches = timingSafeEqual(await derive(password, salt, KEY_LENGTH), hash)
  if (matches) proved.set(user, proof)
  return matches
}

/** The person whom name and password belong to. An unknown name takes as long as a wrong password. */
export async function findUser(db: Database, username = '', password = ''): Promise<Person | undefined> {
  const row =
    db.get('SELECT * FROM officeUser WHERE username = ?', [username.trimEnd()]) as (Person & typeof nobody) | null
  const matches = await isPassword(password, row ?? nobody)
  return row && matches ? row : undefined
}

export async function setPassword(db: Database, { userId }: Person, password: string) {
  const { salt, hash } = await hashPassword(password)
  db.run('UPDATE officeUser SET salt = ?, hash = ? WHERE userId = ?', [salt, hash, userId])
}
