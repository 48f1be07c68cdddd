/*
 * Registers the commands for notes and the call log, pairing each database function with the one
 * that turns its result into the caller's answer.
 */
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import * as data from './noteData'
import * as view from './noteDataResult'

const noteCommands = registerCommands({
  saveNote: command([data.saveNoteBCF], view.saveNoteVCF),
  getNotesByType: command([data.getNotesByTypeBCF], view.getNotesByTypeVCF),
  saveLog: command([data.saveLogBCF], view.saveLogVCF),
  getLogStatus: command([data.getLogStatusBCF], view.getLogStatusVCF),
  getLastLogVisit: command([data.getLastLogVisitBCF], view.getLastLogVisitVCF),
})

/**
 * Adds the commands' types to the shared interface; nothing happens at run time.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof noteCommands> {} }
