import { contactType } from '../../database/accountCodes'
import type { General } from '../../database/models'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'

/** What pickers offer: cities, states, statuses, sales reps, ship-to accounts and groups of calls. */

/** A row of a picker. */
type Choice = Pick<General, 'Id' | 'name'>

interface PrimaryParams {
  /** 1 for the user's own customers, 0 for those of others. */
  isPrimary: number
}

const activeCustomers = ({ isPrimary }: PrimaryParams): Sql =>
  sql`FROM cAccount WHERE active = 1 AND cContactTypeId = ${contactType.customer} AND isPrimary = ${isPrimary}`

async function getCitiesBCF(params: PrimaryParams): Promise<QueryResult> {
  // Abroad there may be no states.
  const place = sql`city || coalesce(', ' || nullif(state, ''), '')`
  return database.getData(sql`SELECT DISTINCT coalesce(${place}, '') AS city ${activeCustomers(params)}
    ORDER BY state, cAccount.city`)
}

async function getStatiesBCF(params: PrimaryParams): Promise<QueryResult> {
  return database.getData(sql`SELECT DISTINCT state ${activeCustomers(params)} ORDER BY state`)
}

/** The pickers' stores are filled here, because a synchronisation fills them too. */
function getCitiesResultsVCF([cities]: [QueryResult]): void {
  ZORRovo.CityStore?.load(cities.records())
}

function getStatiesResultsVCF([states]: [QueryResult]): void {
  ZORRovo.StateStore?.load(states.records())
}

async function getStatusBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cStatusId AS Id, name FROM cStatus ORDER BY name`)
}

const getStatusVCF = ([statuses]: [QueryResult]): Choice[] => [{ Id: 0, name: '' }, ...statuses.records<Choice>()]

interface SalesRepParams {
  cContactTypeId: number
  /** Usually the user, who isn't to be picked. */
  exceptContactId: number | string
}

async function getSalesRepBCF({ cContactTypeId, exceptContactId }: SalesRepParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cContactId AS Id, contact AS name FROM cAccount
    WHERE active = 1 AND cContactTypeId = ${cContactTypeId} AND cContactId <> ${exceptContactId} ORDER BY name`)
}

const getSalesRepVCF = ([reps]: [QueryResult]): Choice[] => reps.records()

/** The account itself, its children, and the other children of its parent. */
async function getChildAccountsBCF({ cAccountId }: { cAccountId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT DISTINCT cAccountId, name, address, address2, city, parentId FROM cAccount
    WHERE cAccountId = ${cAccountId} OR parentId = ${cAccountId}
      OR parentId IN (SELECT parentId FROM cAccount WHERE parentId > 0 AND cAccountId = ${cAccountId})
    ORDER BY name, address2, address`)
}

interface ShipToRow {
  cAccountId: number
  name: string | null
  address: string | null
  address2: string | null
  city: string | null
  parentId: number
}

/** The names hold line breaks: company, address, second address and city. */
function getChildAccountsVCF([accounts]: [QueryResult]): (Choice & { sortfld: string })[] {
  return accounts.records<ShipToRow>().map(({ cAccountId, name, address, address2, city, parentId }) => ({
    Id: cAccountId,
    name: `${[name, address, address2].filter(Boolean).join('\n')}, ${city ?? ''}`,
    sortfld: `${parentId}-${name}`,
  }))
}

async function getActivityGroupBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cActivityGroupId AS Id, name FROM cActivityGroup WHERE active = 1 ORDER BY Id`)
}

/** The call screen's groups, which the customer card offers as buttons. */
function getActivityGroupVCF([groups]: [QueryResult]): void {
  ZORRovo.ActivityGroup?.load(groups.records())
}

const customerChoicesCommands = registerCommands({
  getCities: command([getCitiesBCF], getCitiesResultsVCF),
  getStaties: command([getStatiesBCF], getStatiesResultsVCF),
  getStatus: command([getStatusBCF], getStatusVCF),
  getSalesRep: command([getSalesRepBCF], getSalesRepVCF),
  getChildAccounts: command([getChildAccountsBCF], getChildAccountsVCF),
  getActivityGroup: command([getActivityGroupBCF], getActivityGroupVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof customerChoicesCommands> {} }
