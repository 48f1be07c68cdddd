import { appShortName } from './environment'

/**
 * A device keeps up to four databases: each has its own company, login, settings and documents. The page opens the one
 * that was chosen last in its edition. What belongs to one company is a setting or a file; the browser's local storage
 * holds it only under a key that names the database. What these must know of each other stands in `slotNotes.ts`.
 */

/** Their phrases. */
export const slotNames = ['main_db', 'second_db', 'third_db', 'fourth_db'] as const
export const MAIN_SLOT = 1

/** Where the editions of a device once shared one choice: the last one counts until its edition makes another. */
const SHARED = 'dbName'
const CHOSEN = `${SHARED} ${appShortName}`
const nameOf = (slot: number): string => appShortName + (slot === MAIN_SLOT ? '' : slot)

function chosenSlot(): number {
  const chosen = globalThis.localStorage?.getItem(CHOSEN) ?? globalThis.localStorage?.getItem(SHARED)
  return slotNames.findIndex((_, index) => nameOf(index + 1) === chosen) + 1 || MAIN_SLOT
}

/** Fixed for the life of a page, whatever another tab chooses. */
export const openSlot = chosenSlot()

/** Its file and the folder of its documents are named by it. */
export const databaseName = (): string => nameOf(openSlot)

/** From the next start on. */
export const chooseSlot = (slot: number): void => localStorage.setItem(CHOSEN, nameOf(slot))
