/*
 * Ties each customer request to the functions that supply its query results and to the one that
 * turns them into an answer. The declaration after the table gives the framework the types of
 * these commands, and the last line enters the same table at run time, so one object feeds both.
 */
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { doneVCF } from '../../database/generalDataResult'
import { searchContactsBCF, searchContactsMiscBCF } from './customerData'
import * as view from './customerDataResult'
import * as record from './customerRecord'
import * as lists from './customerReferenceData'
import * as invoices from './openInvoices'

/**
 * A list's order has to match the tuple that its second argument takes apart:
 * getCustomFieldFiltersVCF reads fields, options and values, all typed QueryResult, so the types
 * don't tell a swapped list from a right one.
 */
export const customerCommands = {
  searchContacts: command([searchContactsBCF, searchContactsMiscBCF], view.searchContactsVCF),
  getCustomerById: command([record.getCustomerByIdBCF, searchContactsMiscBCF], view.getCustomerByIdResultVCF),
  getCustomerDetails: command([record.getCustomerByIdBCF, searchContactsMiscBCF], view.getCustomerDetailsVCF),
  saveNewCustomer: command([record.saveNewCustomerBCF], doneVCF),
  updateCustomer: command([record.updateCustomerBCF], doneVCF),
  deleteNewCustomer: command([record.deleteNewCustomerBCF], doneVCF),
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
  getActivityGroup: command([lists.getActivityGroupBCF], view.getActivityGroupVCF),
  getOpenInvoicesByAccount: command([invoices.getOpenInvoicesByAccountBCF], invoices.getOpenInvoicesByAccountVCF),
  getCustomerStatement: command([invoices.getOpenInvoicesByAccountBCF], invoices.getCustomerStatementVCF),
}

/**
 * Leaves nothing behind at run time; it merges these names and their types into Commands.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof customerCommands> {} }
// Runs when the module loads, so the module must be imported before the first request by one of
// these names.
registerCommands(customerCommands)
