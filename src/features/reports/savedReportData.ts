import { ownKey } from '../../database/ownKey'
import { fileType } from '../../device/storedFiles'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'

interface SavedReport {
  title: string
  nameFile: string
}

/** Lists a copy of a report among the documents. It stays on this device. */
export async function saveReportBCF({ title, nameFile }: SavedReport): Promise<QueryResult> {
  return database.setData(sql`
    INSERT INTO cFile (cFileId, cFileTypeId, cAccountId, title, nameFile, refNumber, active, SyncFlag)
    VALUES (${ownKey('cFile')}, ${fileType.report}, 0, ${title}, ${nameFile}, '', 1, 0)`)
}

const savedReportCommands = registerCommands({ saveReport: command([saveReportBCF], doneVCF) })

declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof savedReportCommands> {}
}
