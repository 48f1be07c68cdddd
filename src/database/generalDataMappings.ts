/*
 * Ties each general data command to the function that runs its statements and the one that shapes
 * their result for the caller. Importing this module registers them.
 */
import { command, registerCommands, type CommandsOf } from '../framework/commands'
import {
  clearTableDataBCF, closeGPSDataBCF, dbCleanUpBCF, getImageByPkIdBCF, openGPSDataBCF, resetTblSeqBCF,
  saveGPSDataBCF, searchContactseMailsBCF,
} from './generalData'
import { doneVCF, getImageByPkIdVCF, insertedIdVCF, searchContactseMailsVCF } from './generalDataResult'

/**
 * The caller of openGPSData gets the new row's id, by which closeGPSData later fills or deletes
 * that row.
 */
const generalCommands = registerCommands({
  resetTblSeq: command([resetTblSeqBCF], doneVCF),
  clearTableData: command([clearTableDataBCF], doneVCF),
  saveGPSData: command([saveGPSDataBCF], doneVCF),
  openGPSData: command([openGPSDataBCF], insertedIdVCF),
  closeGPSData: command([closeGPSDataBCF], doneVCF),
  dbCleanUp: command([dbCleanUpBCF], doneVCF),
  getImageByPkId: command([getImageByPkIdBCF], getImageByPkIdVCF),
  searchContactseMails: command([searchContactseMailsBCF], searchContactseMailsVCF),
})
/**
 * Merges these commands' types into the shared interface.
 */
declare module '../framework/commands' {
  interface Commands extends CommandsOf<typeof generalCommands> {}
}
