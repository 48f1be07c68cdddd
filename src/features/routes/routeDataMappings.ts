/*
 * Ties the name of each route command to the function that runs its query and the one that shapes
 * the result, and registers them as soon as the module is imported.
 */
import { doneVCF } from '../../database/generalDataResult'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import * as data from './routeData'
import { getRouteMembersVCF, getRoutesResultsVCF } from './routeDataResult'

const routeCommands = registerCommands({
  getRoutes: command([data.getRoutesBCF], getRoutesResultsVCF),
  addRoute: command([data.addRouteBCF], doneVCF),
  deleteRoute: command([data.deleteRouteBCF], doneVCF),
  addRouteXref: command([data.addRouteXrefBCF], doneVCF),
  deleteRouteXref: command([data.deleteRouteXrefBCF], doneVCF),
  getRouteMembers: command([data.getRouteMembersBCF], getRouteMembersVCF),
  saveRouteXrefSort: command([data.saveRouteXrefSortBCF], doneVCF),
})

/**
 * Adds these commands to the shared `Commands` type; it has no effect at run time.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof routeCommands> {} }
