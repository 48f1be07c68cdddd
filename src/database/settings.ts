import { command, handleRequest, registerCommands, type CommandsOf } from '../framework/commands'
import { database, DBScript, type QueryResult } from '../framework/dataAccess'
import { reportProblem } from '../framework/problems'
import { sql, type SqlValue } from '../framework/sql'

interface Setting {
  key: string
  value: unknown
}

/** By lower-case name: settings are found whatever their letter case. */
const store = new Map<string, Setting>()

const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value))

/** The empty text when there is no such setting. Never waits for the database. */
export const GetSetting = (key: string): string => textOf(store.get(key.toLowerCase())?.value)

/** On only when the setting is exactly "true". */
export const bGetSetting = (key: string): boolean => GetSetting(key) === 'true'

/** Whether the company, by its account number, is one of these. */
export const isCompanyOf = (accounts: string[]): boolean => accounts.includes(GetSetting('cAccountId'))

/** Rows on one page of a long list. */
export const pagerSize = (): number => Number(GetSetting('pagerSize')) || 50

/** 0 means that the settings were never loaded: a loaded store always holds one. */
export const settingsCount = (): number => store.size

export const settingNames = (): string[] => [...store.values()].map(({ key }) => key)

export const clearSettings = (): void => store.clear()

interface SettingRow {
  name: string
  value: SqlValue
}

/** Replaces every spelling of the name: of two rows, the older one would win after a restart. */
export const settingStatements = ({ name, value }: SettingRow) => [
  sql`DELETE FROM cConfig WHERE name = ${name} COLLATE NOCASE`,
  sql`INSERT INTO cConfig (name, parameter) VALUES (${name}, ${value})`,
]

/** Changes the store only: for settings that are written in the transaction of something larger. */
export function rememberSetting(key: string, value: unknown): boolean {
  const known = store.get(key.toLowerCase())
  if (known && (value === undefined || value === null || textOf(known.value) === textOf(value))) return false
  store.set(key.toLowerCase(), { key: known?.key ?? key, value: value ?? '' })
  return true
}

/** Settings whose last write failed: the same value, saved again, is no news to the store but is to the database. */
const unwritten = new Set<string>()

async function write(key: string): Promise<void> {
  const name = key.toLowerCase()
  try {
    await handleRequest('saveSetting', [GetSetting(key), key])
    unwritten.delete(name)
  } catch (failure) {
    unwritten.add(name)
    throw failure
  }
}

/**
 * A read that follows sees the new value at once. Await it to know that it is stored; unawaited, a failure is reported.
 */
export function SaveSetting(key: string, value: unknown): Promise<void> {
  if (!rememberSetting(key, value) && !unwritten.has(key.toLowerCase())) return Promise.resolve()
  const written = write(key)
  written.catch(reportProblem)
  return written
}

async function updateSettingBCF([value, name]: [value: string, key: string]): Promise<QueryResult> {
  return new DBScript().addStatements(settingStatements({ name, value })).executeSetDataScript()
}

async function loadConfigValuesBCF(): Promise<QueryResult> {
  // The later of two spellings wins.
  return database.getData('SELECT name, parameter FROM cConfig ORDER BY rowid')
}

function loadConfigValuesResultsVCF([{ rows }]: [QueryResult]): number {
  store.clear()
  for (const [key, value] of [['dbinit', 1], ...rows]) store.set(String(key).toLowerCase(), { key: String(key), value })
  return store.size
}

const settingsCommands = registerCommands({
  saveSetting: command([updateSettingBCF], (): void => {}),
  loadConfigValues: command([loadConfigValuesBCF], loadConfigValuesResultsVCF),
})
declare module '../framework/commands' {
  interface Commands extends CommandsOf<typeof settingsCommands> {}
}
