import { command, registerCommands, type CommandsOf } from '../framework/commands'
import { searchContactsBCF, searchContactsMiscBCF } from './customerData'
import * as view from './customerDataResult'
import * as lists from './customerReferenceData'

export const customerCommands = {
  searchContacts: command([searchContactsBCF, searchContactsMiscBCF], view.searchContactsVCF),
  getDistributors: command([searchContactsBCF], view.getDistributorsVCF),
  getCities: command([lists.getCitiesBCF], view.getCitiesResultsVCF),
  getStaties: command([lists.getStatiesBCF], view.getStatiesResultsVCF),
  getCustomFieldFilters: command(
    [lists.getCustomFieldBCF, lists.getCustomFieldOptionBCF, lists.getCustomFieldOptionValuesBCF],
    view.getCustomFieldFiltersVCF,
  ),
  getCustomFieldByAccount: command([lists.getCustomFieldByAccountBCF], view.getCustomFieldByAccountVCF),
  getStatus: command([lists.getStatusBCF], view.getStatusVCF),
  getSalesRep: command([lists.getSalesRepBCF], view.getSalesRepVCF),
  getChildAccounts: command([lists.getChildAccountsBCF], view.getChildAccountsVCF),
}

declare module '../framework/commands' { interface Commands extends CommandsOf<typeof customerCommands> {} }
registerCommands(customerCommands)
