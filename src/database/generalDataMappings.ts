import { command, registerCommands, type CommandsOf } from '../framework/commands'
import {
  clearTableDataBCF, dbCleanUpBCF, getAccountStartEndTimeIdBCF, getImageByPkIdBCF, resetTblSeqBCF, saveAccountStartEndTimeIdBCF,
  saveGPSDataBCF, searchContactseMailsBCF,
} from './generalData'
import { doneVCF, getAccountStartEndTimeIdResultsVCF, getImageByPkIdVCF, searchContactseMailsVCF } from './generalDataResult'

export const generalCommands = {
  resetTblSeq: command([resetTblSeqBCF], doneVCF),
  clearTableData: command([clearTableDataBCF], doneVCF),
  saveGPSData: command([saveGPSDataBCF], doneVCF),
  dbCleanUp: command([dbCleanUpBCF], doneVCF),
  getAccountStartEndTimeId: command([getAccountStartEndTimeIdBCF], getAccountStartEndTimeIdResultsVCF),
  saveAccountStartEndTimeId: command([saveAccountStartEndTimeIdBCF], doneVCF),
  getImageByPkId: command([getImageByPkIdBCF], getImageByPkIdVCF),
  searchContactseMails: command([searchContactseMailsBCF], searchContactseMailsVCF),
}
declare module '../framework/commands' {
  interface Commands extends CommandsOf<typeof generalCommands> {}
}
registerCommands(generalCommands)
