/*
 * Turns one customer search into a single SQL statement over cAccount and shapes its rows for
 * whoever asked. `conditions` builds the WHERE part from two tables of conditions, one keyed by
 * what is searched, one by the filter chosen. `pageOf` settles the order, size and offset, and
 * `findPage` joins both into the query. The functions ending in VCF then turn the result into a
 * titled page of customers or a list of distributors. Settings and the environment are read anew
 * for each search, so a changed setting takes effect with the next one.
 */
import { contactType } from '../../database/accountCodes'
import { activityType } from '../../database/activityCodes'
import type { Contact, General } from '../../database/models'
import { hasData } from '../../database/officeData'
import { GetSetting, bGetSetting, pagerSize } from '../../database/settings'
import { daysAgo } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ, isMerchandising } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { addDays, EARTH_RADIUS_MILES, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { passesFilter } from '../customFields/customFieldData'
import type { CustomFilter } from '../customFields/customFilter'
import { fieldsOf } from '../customFields/fieldCodes'
import { accountColumns, toContact, type CustomerRow } from './customerData'
import { customerFilter, searchBy, type CustomerFilter, type SearchBy } from './searchCodes'

/** Finding customers: by what is typed, by filters, on a route, or near a point. */

export interface CustomerSearch {
  /** One of `searchBy`. */
  filterBy: string | number
  /**
   * Read according to `filterBy`: typed text, a state, the id of a route or a parent, or
   * "latitude|longitude|radius" for a point.
   */
  filterValue: string | number
  /**
   * Not compared when searching by route.
   */
  cContactTypeId: number
  /** Counted from 0. */
  custCurrPage?: number
  /** Known while paging; a search without it also counts what it finds. */
  custTotalPages?: number
  /** One of `customerFilter`. */
  customerFilter?: number
  /**
   * Used only with `customerFilter.custom`; an account has to pass every one of them.
   */
  customCustFilter?: CustomFilter[]
  /** Only accounts visited on this day (YYYY-MM-DD) or later. */
  lastvisit?: string
  /** An account that is found in any case, also one that was given up. */
  alsoAccount?: number
}

/**
 * The columns go into the statement as raw SQL, so pass fixed names only, never input. The outer
 * parentheses keep the ORs together when `conditions` joins the result with AND.
 */
const anyContains = (columns: string[], value: string): Sql =>
  sql`(${joinSql(columns.map((column) => contains(raw(column), value)), ' OR ')})`

/** Great-circle distance of an account from a point, in miles. */
const distanceFrom = (latitude: number, longitude: number): Sql => sql`(${2 * EARTH_RADIUS_MILES} * asin(min(1, sqrt(
  pow(sin(radians(latitude - ${latitude}) / 2), 2)
  + cos(radians(latitude)) * cos(radians(${latitude})) * pow(sin(radians(longitude - ${longitude}) / 2), 2)))))`

/**
 * "47.1|8.2|5" gives the distance from 47.1, 8.2 and a radius of 5. With "47.1|8.2" the radius
 * stays NaN, which the search by point takes as no limit.
 */
function nearPoint(value: string): { distance: Sql; radius: number } {
  const [latitude, longitude, radius = Number.NaN] = value.split('|').map(Number.parseFloat)
  return { distance: distanceFrom(latitude, longitude), radius }
}

/**
 * Stands where nothing is to be restricted, so that conditions can be joined with AND without
 * first checking for gaps.
 */
const everyone = sql`TRUE`

/**
 * Gets the value as text; `conditions` has already turned a missing one into ''.
 */
type SearchCondition = (value: string) => Sql

/**
 * Typed by string so that any `filterBy` can be looked up, while `satisfies` makes the compiler
 * reject the table if a code of `searchBy` has no entry.
 */
const searchConditions: Record<string, SearchCondition> = {
  [searchBy.all]: (value) => (value ? anyContains(['name', 'refNumber'], value) : everyone),
  [searchBy.accountId]: (value) => {
    // Text that isn't a number becomes 0 and so looks for account 0, rather than putting NaN into
    // the statement.
    const number = Number(value) || 0
    // Auditors read the customer's number, and hear the account's from others.
    return isBOJ ? sql`(cAccountId = ${number} OR customerId = ${number})` : sql`cAccountId = ${number}`
  },
  [searchBy.name]: (value) => anyContains(['name'], value),
  [searchBy.address]: (value) => anyContains(['address', 'address2'], value),
  // The picker's entries read "Chur, GR"; the state isn't compared.
  [searchBy.city]: (value) => sql`city = ${value.split(',')[0]}`,
  [searchBy.state]: (value) => sql`state = ${value}`,
  [searchBy.refNumber]: (value) => anyContains(['refNumber'], value),
  // Numbers are stored without the signs that screens show between their groups.
  [searchBy.phone]: (value) => anyContains(['phone'], value.replace(/[\s()./+-]+/g, '%')),
  [searchBy.zipCode]: (value) => anyContains(['zipCode'], value),
  [searchBy.route]: (value) =>
    sql`cAccountId IN (SELECT cAccountId FROM cRouteXref WHERE active = 1 AND cRouteId = ${value})`,
  [searchBy.parent]: (value) => sql`parentId = ${value}`,
  [searchBy.nearPoint]: (value) => {
    const { distance, radius } = nearPoint(value)
    // One coordinate is enough to be listed without a radius. With a radius such an account drops
    // out: its distance is NULL, and so is the comparison.
    const located = sql`(latitude IS NOT NULL OR longitude IS NOT NULL)`
    return Number.isNaN(radius) ? located : sql`${located} AND ${distance} <= ${radius}`
  },
} satisfies Record<SearchBy, SearchCondition>

/** Merchandisers' visits count within a window, everyone else's on the day. */
function visited(): Sql {
  if (!isMerchandising()) {
    return sql`cAccountId IN (SELECT cAccountId FROM cOrderCallGroupLog
      WHERE LogDate BETWEEN ${localDay()} AND ${localDay(addDays(1))})`
  }
  // An empty or non-numeric setting counts as 0 weeks and hands over to the account's own
  // frequency.
  const weeks = Number(GetSetting('SalesRepFrequency'))
  // A setting of 4 gives 28 days for everyone. Otherwise each account's frequency counts, and one
  // without a frequency gets 8 weeks, 56 days.
  const days = weeks ? 7 * weeks : raw("7 * coalesce(nullif(frequency, ''), 8)")
  // An account that was never visited compares as '', which sorts before any date, so it counts as
  // not visited.
  return sql`coalesce(lastVisit, '') >= ${daysAgo(days)}`
}

/**
 * Takes the whole search, because the custom filter needs its list of conditions.
 */
type FilterCondition = (search: CustomerSearch) => Sql

const filterConditions: Record<number, FilterCondition> = {
  [customerFilter.off]: () => everyone,
  // IS NOT TRUE, because a call without an account makes NOT IN miss everybody.
  [customerFilter.pending]: () => sql`(${visited()}) IS NOT TRUE`,
  [customerFilter.visited]: () => visited(),
  // Only merchandisers tell them apart: `conditions` does.
  [customerFilter.secondary]: () => everyone,
  // Admits accounts that have an active activity of type customScan; both the link and the
  // activity must be active.
  [customerFilter.zeroSales]: () => sql`cAccountId IN (
    SELECT cAccountId FROM cActivityAccount JOIN cActivity USING (cActivityId)
    WHERE cActivityAccount.active = 1 AND cActivity.active = 1 AND cActivityTypeId = ${activityType.customScan})`,
  // Starts from `everyone`, so an empty list still yields valid SQL and lets all through.
  [customerFilter.custom]: ({ customCustFilter = [] }) =>
    joinSql([everyone, ...customCustFilter.map((one) => passesFilter(fieldsOf.accounts, 'cAccount', one))], ' AND '),
} satisfies Record<CustomerFilter, FilterCondition>

function conditions(search: CustomerSearch): Sql {
  const { cContactTypeId, lastvisit } = search
  const filter = search.customerFilter ?? customerFilter.off
  // These hold for every kind of search. An unknown search or filter code restricts nothing
  // instead of failing.
  const wanted = [
    sql`active = 1`,
    searchConditions[search.filterBy]?.(String(search.filterValue ?? '')) ?? everyone,
    filterConditions[filter]?.(search) ?? everyone,
  ]
  // Whoever is on a route is visited there, also those whom other lists leave out.
  if (String(search.filterBy) === searchBy.route) return joinSql(wanted, ' AND ')
  // From here on a route search is out: contact type, parents only, last visit, primary accounts
  // and `alsoAccount` don't touch it.
  const all = [...wanted, sql`cContactTypeId = ${cContactTypeId}`]
  // Compares with 0, so an account whose parentId is NULL isn't found either.
  if (bGetSetting('ShowParentAccountsOnly')) all.push(sql`parentId = 0`)
  if (lastvisit) all.push(sql`lastVisit >= ${lastvisit}`)
  // An account whose isPrimary is NULL is in neither list, as both comparisons yield NULL.
  if (isMerchandising() && cContactTypeId !== contactType.salesRep) {
    all.push(filter === customerFilter.secondary ? sql`isPrimary <> 1` : sql`isPrimary = 1`)
  }
  if (cContactTypeId === contactType.vendor && hasData('ItemVendor')) {
    all.push(sql`cAccountId IN (SELECT cAccountId FROM cItemVendor UNION SELECT cVendorId FROM cItemChainCode)`)
  }
  const found = joinSql(all, ' AND ')
  // The OR stands outside the parentheses, so this account bypasses all conditions, even active =
  // 1.
  return search.alsoAccount ? sql`(${found}) OR cAccountId = ${search.alsoAccount}` : found
}

/**
 * The parts of the statement that vary with the kind of search. `order` is used twice by
 * `findPage`, inside and outside the page, so it may only name columns known in both places.
 */
interface Page {
  sortId: Sql
  distance: Sql
  order: Sql
  size: number
  start: number
}

/**
 * Overrides size and start, so a search near a point lists the 100 nearest at most and has no
 * further pages. Accounts without a full position come last.
 */
const nearest = { order: sql`distance NULLS LAST`, size: 100, start: 0 }

function pageOf({ filterBy, filterValue, custCurrPage }: CustomerSearch): Page {
  const size = pagerSize()
  // With 50 to a page, `custCurrPage` 2 starts at row 100. Searches other than by route or point
  // keep the constants for sortId and distance, so the rows have the same columns in each case.
  const page = { sortId: sql`1`, distance: sql`-1`, order: sql`name`, size, start: (custCurrPage || 0) * size }
  switch (String(filterBy)) {
    case searchBy.route: {
      // An account linked to the route several times gets its lowest position and still appears
      // once.
      const position = sql`(SELECT min(link.sortId) FROM cRouteXref link
        WHERE link.active = 1 AND link.cRouteId = ${filterValue} AND link.cAccountId = cAccount.cAccountId)`
      return { ...page, sortId: position, order: sql`sortId` }
    }
    case searchBy.nearPoint:
      return { ...page, ...nearest, distance: nearPoint(String(filterValue)).distance }
    default:
      return page
  }
}

/**
 * Finds ids first, cuts out the page, and only then joins cAccount for the full columns of those
 * few rows. The order is repeated outside because a join doesn't promise to keep it, and the id
 * settles ties so that equal names don't move between pages.
 */
async function findPage(search: CustomerSearch, { sortId, distance, order, size, start }: Page): Promise<QueryResult> {
  const total = search.custTotalPages ? sql`NULL` : sql`(SELECT count(*) FROM found)`
  // Comparing texts takes longer than keeping what was found for the count; listing everyone doesn't.
  const kept = raw(search.filterValue ? 'MATERIALIZED' : 'NOT MATERIALIZED')
  return database.getData(sql`
    WITH found AS ${kept} (
      SELECT rowid AS id, name, ${sortId} AS sortId, ${distance} AS distance FROM cAccount WHERE ${conditions(search)})
    SELECT ${accountColumns()}, sortId, distance, ${total} AS totalRecords
    FROM (SELECT id, sortId, distance FROM found ORDER BY ${order}, id LIMIT ${size} OFFSET ${start}) page
    JOIN cAccount ON cAccount.rowid = page.id
    ORDER BY ${order}, id`)
}

async function searchContactsBCF(search: CustomerSearch): Promise<QueryResult> {
  return findPage(search, pageOf(search))
}

/**
 * SQLite takes a negative LIMIT as none.
 */
const UNLIMITED = -1

/** Whoever chooses one sees no pages. */
async function getDistributorsBCF(search: CustomerSearch): Promise<QueryResult> {
  return findPage(search, { ...pageOf(search), size: UNLIMITED })
}

export interface CustomerPage {
  records: Contact[]
  /** "2 of 5" */
  title: string
  /** All customers found; while paging, those on the page. */
  count: number
  totalPages: number
}

/**
 * Each row carries the same total, so the first one is enough; without rows the count is 0. There
 * is at least one page, so an empty result reads "1 of 1". With 50 to a page, 60 customers make 2.
 */
function searchContactsVCF([found]: [QueryResult], search: CustomerSearch): CustomerPage {
  const rows = found.records<CustomerRow>()
  const count = search.custTotalPages ? rows.length : (rows[0]?.totalRecords ?? 0)
  const totalPages = search.custTotalPages || Math.max(1, Math.ceil(count / pagerSize()))
  return {
    records: rows.map(toContact),
    title: `${(search.custCurrPage || 0) + 1} ${Lang.trans('of')} ${totalPages}`,
    count,
    totalPages,
  }
}

type Distributor = Pick<General, 'Id' | 'name'> & { code: string }

function getDistributorsVCF([found]: [QueryResult]): Distributor[] {
  const distributors = found.records<CustomerRow>()
  // The entry with Id 0 lets the user choose no distributor. The code of the others is taken from
  // the account's phone column.
  return [
    { Id: 0, name: Lang.trans('no_distributor'), code: '' },
    ...distributors.map(({ cAccountId, name, phone }) => ({ Id: cAccountId, name: name || 'NA', code: phone ?? '' })),
  ]
}

const customerSearchCommands = registerCommands({
  searchContacts: command([searchContactsBCF], searchContactsVCF),
  getDistributors: command([getDistributorsBCF], getDistributorsVCF),
})

/**
 * Adds these commands to the shared `Commands` type, so that requests for them are checked by
 * name, parameters and result.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof customerSearchCommands> {} }
