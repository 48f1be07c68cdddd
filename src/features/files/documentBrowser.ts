/*
 * Holds the state of the document browser and moves it between folders, searches and the files of
 * one customer. Every move goes through `list`, which remembers the listing and has `read` fetch
 * its rows with the `getFiles` command. Reopening in the same mode only reads the remembered
 * listing again, so the place survives closing.
 */
import { createStore } from 'solid-js/store'
import { pathOfFile } from '../../device/storedFiles'
import { handleRequest } from '../../framework/commands'
import { openFile } from '../../shell/devices/documentFiles'
import { createRequests } from '../../ui'
import { accountInHand, chainOf } from '../customers/inHand'
import { folders, type BrowserRow, type Listing } from './documentData'
import type { FilesOpening } from './screens'

export type Mode = 'documents' | 'videos' | 'reports'

/** The customer in hand and its chain. */
async function accountsInHand(): Promise<number[]> {
  const account = accountInHand()
  // Ids of 0 or less stand for no account and are dropped, so the result may be empty.
  return [account, await chainOf(account)].filter((id) => id > 0)
}

/** Folders, videos, saved reports, and what is found in them. */
export function createDocumentBrowser() {
  const [browser, setBrowser] = createStore({
    isOpen: false,
    by: undefined as HTMLElement | undefined,
    /** None until the first opening. */
    mode: undefined as Mode | undefined,
    text: '',
    /** Only files of the customer in hand. */
    isOfAccount: false,
    rows: [] as BrowserRow[],
    /** Each list begins at its top. */
    listings: 0,
  })
  const { ask } = createRequests()

  // What the rows were last asked for. The mode and the accounts are not kept in it: `read` adds
  // them each time, so a refresh follows a change of customer.
  let shown: Listing = { folder: folders.top }
  async function read(): Promise<void> {
    const isVideos = browser.mode === 'videos'
    const rows = await ask(async () => {
      const accounts = browser.isOfAccount ? await accountsInHand() : []
      // An empty list of accounts becomes undefined, which means no filter at all; with no
      // customer in hand the files of all accounts are listed.
      return handleRequest('getFiles', { ...shown, isVideos, accounts: accounts.length ? accounts : undefined })
    })
    // Saved reports opened on their own have no folder to go back to, so their first row is left
    // out.
    const isWayOut = browser.mode === 'reports' && rows[0]?.typeimg === 'back'
    setBrowser({ rows: isWayOut ? rows.slice(1) : rows })
  }

  async function list(listing: Listing): Promise<void> {
    shown = listing
    await read()
    // Counted only here and not in `read`, so that a mere refresh isn't taken for a new list.
    setBrowser({ listings: browser.listings + 1 })
  }

  async function isVideo({ videos, reports, by }: FilesOpening): Promise<void> {
    const mode = reports ? 'reports' : videos ? 'videos' : 'documents'
    // Must be worked out before the store takes the new mode. Reports always start afresh.
    const isSame = browser.mode === mode && mode !== 'reports'
    setBrowser({ isOpen: true, by, mode })
    // The same place, with what a synchronisation has brought meanwhile.
    if (isSame) return read()
    setBrowser({ text: '', rows: [] })
    await list({ folder: reports ? folders.savedReports : folders.top })
  }

  async function tap({ cFileId, cFileTypeId, parentId, nameFile, title }: BrowserRow): Promise<void> {
    // Saved reports can have negative ids, so only 0 marks a row that leads to a folder.
    if (cFileId) return openFile(pathOfFile({ cFileId, cFileTypeId, nameFile }), title, cFileId)
    setBrowser({ text: '' })
    await list({ folder: cFileTypeId, parent: parentId })
  }

  /** Everywhere. An emptied field leaves the list as it is. */
  async function search(text: string): Promise<void> {
    setBrowser({ text })
    if (text.trim()) await list({ folder: folders.everywhere, text: text.trim() })
  }

  async function toggleAccount(): Promise<void> {
    setBrowser({ isOfAccount: !browser.isOfAccount, text: '' })
    // The store already holds the flipped value here. Switched on, it looks through all folders;
    // switched off, it returns to the top.
    await list({ folder: browser.isOfAccount ? folders.everywhere : folders.top })
  }

  return { browser, isVideo, tap, search, toggleAccount, close: (): void => setBrowser({ isOpen: false }) }
}

export type DocumentBrowser = ReturnType<typeof createDocumentBrowser>
