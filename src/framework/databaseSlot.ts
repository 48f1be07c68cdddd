import { appShortName } from './environment'

/**
 * A device keeps up to four databases: each has its own company, login, settings and documents. Here are their phrases.
 */
export const slotNames = ['main_db', 'second_db', 'third_db', 'fourth_db'] as const
export const MAIN_SLOT = 1

const CHOSEN = 'dbName'
const nameOf = (slot: number): string => appShortName + (slot === MAIN_SLOT ? '' : slot)

/** The main one also where another edition has chosen one of its own. */
function chosenSlot(): number {
  const chosen = globalThis.localStorage?.getItem(CHOSEN)
  return slotNames.findIndex((_, index) => nameOf(index + 1) === chosen) + 1 || MAIN_SLOT
}

/** Fixed for the life of a page, whatever another tab chooses. */
export const openSlot = chosenSlot()

/** Its file and the folder of its documents are named by it. */
export const databaseName = (): string => nameOf(openSlot)

/** From the next start on. */
export const chooseSlot = (slot: number): void => localStorage.setItem(CHOSEN, nameOf(slot))
