import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import { databaseName } from '../framework/databaseSlot'
import { readFile, remove } from './files'
import { listFolder } from './folders'
import { storedPath } from './storedFiles'

export const documents = {
  /** What lies in the documents folder and in the task folder, as last listed: a download skips these. */
  documentList: [] as string[],
  documentListTask: [] as string[],
}

/** Lists one of the folders anew; when that fails the last list stays. */
export async function listDocuments(ofTasks = false): Promise<void> {
  if (ofTasks) documents.documentListTask = await listFolder(storedPath('task'))
  else documents.documentList = await listFolder(storedPath('document'))
}

/** Folders have no extension. */
const listFiles = async (): Promise<string[]> =>
  (await listFolder(storedPath('document'))).filter((entry) => entry.includes('.'))

/** A company's people share its documents. Its customers see their own only. */
function ownerNow(): string {
  const company = GetSetting('cAccountId')
  return company && iZOR.isCustomer() ? `${company} ${GetSetting('userId')}` : company
}

/**
 * Another company gives the same numbers to files of its own, so what is here goes when the database is no longer the
 * same owner's: a new one was set up, a recovered one took its place, or a customer's own user took over. True when
 * they went.
 */
export async function keepOwnDocuments(): Promise<boolean> {
  const key = `documentsOf${databaseName()}`
  const [before, owner] = [localStorage.getItem(key), ownerNow()]
  if (!owner || before === owner) return false
  if (before) await Promise.all((await listFiles()).map((name) => remove(storedPath('document', name))))
  localStorage.setItem(key, owner)
  return before !== null
}

/** How the files begin whose kind can be told. */
const beginnings: Record<string, number[]> = {
  pdf: [0x25, 0x50, 0x44, 0x46], jpg: [0xff, 0xd8], jpeg: [0xff, 0xd8], png: [0x89, 0x50, 0x4e, 0x47],
}

/** False for what an interrupted download leaves, or what a server said in place of the file. */
export async function isReadable(file: Blob, name: string): Promise<boolean> {
  const expected = beginnings[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? []
  const found = new Uint8Array(await file.slice(0, expected.length).arrayBuffer())
  return file.size > 0 && expected.every((byte, index) => found[index] === byte)
}

async function isDamaged(path: string): Promise<boolean> {
  const file = await readFile(path)
  return !!file && !(await isReadable(file, path))
}

/** The names of the downloaded documents that can't be opened. */
export async function findDamagedFiles(): Promise<string[]> {
  const damaged: string[] = []
  for (const name of await listFiles()) {
    if (await isDamaged(storedPath('document', name))) damaged.push(name)
  }
  return damaged
}
