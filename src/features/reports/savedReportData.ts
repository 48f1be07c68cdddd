/*
 * Adds the command `saveReport`, which lists an already stored report file as a row of cFile under
 * a key of its own.
 */
import { ownKey } from '../../database/ownKey'
import { insert } from '../../database/rows'
import { fileType } from '../../device/storedFiles'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'

interface SavedReport {
  title: string
  nameFile: string
}

/** Lists a copy of a report among the documents. It stays on this device. */
async function saveReportBCF({ title, nameFile }: SavedReport): Promise<QueryResult> {
  return database.setData(insert('cFile', {
    cFileId: ownKey('cFile'), cFileTypeId: fileType.report, cAccountId: 0, title, nameFile, refNumber: '', active: 1,
    SyncFlag: 0,
  }))
}

const savedReportCommands = registerCommands({ saveReport: command([saveReportBCF], doneVCF) })

/**
 * Merges the command's types into the framework's `Commands`, so that its name and arguments are
 * checked where it is called.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof savedReportCommands> {}
}
