import type { CustomFilter } from '../customFields/customFilter'
import { GetSetting, bGetSetting, pagerSize } from '../../database/settings'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ, isMerchandising } from '../../framework/environment'
import { joinSql, list, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { addDays, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { REP_OFFSET, STATUS_OFFSET, contactType, customerFilter, searchBy } from './searchCodes'

export interface CustomerSearch {
  /** One of `searchBy`. */
  filterBy: string | number
  filterValue: string | number
  cContactTypeId: number
  /** Counted from 0. */
  custCurrPage?: number
  /** Known while paging; a search without it also counts what it finds. */
  custTotalPages?: number
  /** One of `customerFilter`. */
  customerFilter?: number
  customCustFilter?: CustomFilter[]
  /** Only accounts visited on this day (YYYY-MM-DD) or later. */
  lastvisit?: string
}

const EARTH_RADIUS_MILES = 3963

const contains = (columns: string[], value: string): Sql =>
  sql`(${joinSql(columns.map((column) => sql`${raw(column)} LIKE ${`%${value}%`}`), ' OR ')})`

/** Great-circle distance of an account from a point, in miles. */
const distanceFrom = (latitude: number, longitude: number): Sql => sql`(${2 * EARTH_RADIUS_MILES} * asin(min(1, sqrt(
  pow(sin(radians(latitude - ${latitude}) / 2), 2)
  + cos(radians(latitude)) * cos(radians(${latitude})) * pow(sin(radians(longitude - ${longitude}) / 2), 2)))))`

function nearPoint(value: string): { distance: Sql; radius: number } {
  const [latitude, longitude, radius = Number.NaN] = value.split('|').map(Number.parseFloat)
  return { distance: distanceFrom(latitude, longitude), radius }
}

const everyone = sql`TRUE`

const searchConditions: Record<string, (value: string) => Sql> = {
  [searchBy.all]: (value) => (value ? contains(['name', 'refNumber'], value) : everyone),
  [searchBy.accountId]: (value) => sql`cAccountId = ${Number(value) || 0}`,
  [searchBy.name]: (value) => contains(['name'], value),
  [searchBy.address]: (value) => contains(['address', 'address2'], value),
  // The picker's entries read "Chur, GR"; the state isn't compared.
  [searchBy.city]: (value) => sql`city = ${value.split(',')[0]}`,
  [searchBy.state]: (value) => sql`state = ${value}`,
  [searchBy.refNumber]: (value) => contains(['refNumber'], value),
  // Numbers are stored without the signs that screens show between their groups.
  [searchBy.phone]: (value) => contains(['phone'], value.replace(/[\s()./+-]+/g, '%')),
  [searchBy.zipCode]: (value) => contains(['zipCode'], value),
  [searchBy.route]: (value) => sql`cAccountId IN (SELECT cAccountId FROM cRouteXref WHERE active = 1 AND cRouteId = ${value})`,
  [searchBy.parent]: (value) => sql`parentId = ${value}`,
  [searchBy.nearPoint]: (value) => {
    const { distance, radius } = nearPoint(value)
    const located = sql`(latitude IS NOT NULL OR longitude IS NOT NULL)`
    return Number.isNaN(radius) ? located : sql`${located} AND ${distance} <= ${radius}`
  },
}

/** Merchandisers' visits count within a window, everyone else's on the day. */
function visited(): Sql {
  if (!isMerchandising()) {
    return sql`cAccountId IN (SELECT cAccountId FROM cOrderCallGroupLog WHERE LogDate BETWEEN ${localDay()} AND ${localDay(addDays(1))})`
  }
  const weeks = Number(GetSetting('SalesRepFrequency'))
  const since = weeks ? sql`${localDay(addDays(-7 * weeks))}` : sql`date('now', (-7 * coalesce(nullif(frequency, ''), 8)) || ' days')`
  return sql`coalesce(lastVisit, '') >= ${since}`
}

function customCondition({ table, Id, value }: CustomFilter): Sql {
  if (Id === '-1') return sql`accountRepId = ${Number(value) + REP_OFFSET}`
  if (Id === '-2') return sql`cStatusId = ${Number(value) + STATUS_OFFSET}`
  return table === 'cCustomField'
    ? sql`cAccountId IN (SELECT pkId FROM cCustomFieldValue WHERE cCustomFieldId = ${Id} AND value = ${String(value)})`
    : sql`cAccountId IN (SELECT pkId FROM cCustomFieldOptionValueXref WHERE active = 1 AND cCustomFieldOptionValueId = ${value})`
}

const filterConditions: Record<number, (search: CustomerSearch) => Sql> = {
  // IS NOT TRUE, because a call without an account makes NOT IN miss everybody.
  [customerFilter.pending]: () => sql`(${visited()}) IS NOT TRUE`,
  [customerFilter.visited]: () => visited(),
  [customerFilter.zeroSales]: () => sql`cAccountId IN (
    SELECT cAccountId FROM cActivityAccount JOIN cActivity USING (cActivityId)
    WHERE cActivityAccount.active = 1 AND cActivity.active = 1 AND cActivityTypeId = 8)`,
  [customerFilter.custom]: ({ customCustFilter = [] }) => joinSql([everyone, ...customCustFilter.map(customCondition)], ' AND '),
}

function conditions(search: CustomerSearch): Sql {
  const { cContactTypeId, lastvisit } = search
  const filter = search.customerFilter ?? customerFilter.off
  const all = [
    sql`active = 1 AND cContactTypeId = ${cContactTypeId}`,
    searchConditions[search.filterBy]?.(String(search.filterValue ?? '')) ?? everyone,
    filterConditions[filter]?.(search) ?? everyone,
  ]
  if (bGetSetting('ShowParentAccountsOnly')) all.push(sql`parentId = 0`)
  if (lastvisit) all.push(sql`lastVisit >= ${lastvisit}`)
  if (isMerchandising() && cContactTypeId !== contactType.salesRep) {
    all.push(filter === customerFilter.secondary ? sql`isPrimary <> 1` : sql`isPrimary = 1`)
  }
  if (cContactTypeId === contactType.vendor) {
    all.push(sql`cAccountId IN (SELECT cAccountId FROM cItemVendor UNION SELECT cVendorId FROM cItemChainCode)`)
  }
  return joinSql(all, ' AND ')
}

interface Page {
  sortId: Sql
  distance: Sql
  order: Sql
  size: number
  start: number
}

const nearest = { order: sql`distance NULLS LAST`, size: 100, start: 0 }

function pageOf({ filterBy, filterValue, custCurrPage }: CustomerSearch): Page {
  const size = pagerSize()
  const page = { sortId: sql`1`, distance: sql`-1`, order: sql`name`, size, start: (custCurrPage || 0) * size }
  switch (String(filterBy)) {
    case searchBy.route: {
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

function taxRate(): Sql {
  if (!bGetSetting('EnableTax1')) return sql`0`
  return sql`coalesce((SELECT max(taxRate) FROM cTaxRateAccountXref link JOIN cTaxRate USING (cTaxRateId)
    WHERE link.active = 1 AND cTaxRate.active = 1 AND link.cAccountId = cAccount.cAccountId), ${Number(GetSetting('TaxRate')) || 0})`
}

const daysToNextVisit = sql`julianday(lastVisit) + 7 * nullif(frequency, '') - julianday(date('now'))`

/** What every customer screen reads of an account. */
export interface CustomerRow {
  cContactId: number
  cAccountId: number
  name: string | null
  phone: string | null
  fax: string | null
  lastVisit: string | null
  prevVisit: string | null
  tax1Exempt: number | null
  tax2Exempt: number | null
  totalRecords?: number
  [column: string]: SqlValue | undefined
}

/** Lists leave the next visit out unless the company plans by it. */
export const customerColumns = (withNextVisit = bGetSetting('ShowCustomerFreq')): Sql => sql`cContactId, cAccountId, name, contact, refNumber,
  address, address2, city, state, zipCode, country, latitude, longitude, phone, fax, email,
  parentId, frequency, lastVisit, prevVisit, isPrimary,
  (SELECT max(note) FROM cNote WHERE cNoteTypeId = 1 AND cNote.cAccountId = cAccount.cAccountId) AS notes,
  tax1Exempt, tax2Exempt, ${taxRate()} AS taxRate, terms, miscText, creditLine, balance,
  cStatusId, cInvoiceTemplateId, customerId, miscVal1, ${withNextVisit ? daysToNextVisit : sql`''`} AS frequencyDays`

export async function searchContactsBCF(search: CustomerSearch): Promise<QueryResult> {
  const { sortId, distance, order, size, start } = pageOf(search)
  const total = search.custTotalPages ? sql`NULL` : sql`(SELECT count(*) FROM found)`
  // Comparing texts takes longer than keeping what was found for the count; listing everyone doesn't.
  const kept = raw(search.filterValue ? 'MATERIALIZED' : 'NOT MATERIALIZED')
  return database.getData(sql`
    WITH found AS ${kept} (
      SELECT rowid AS id, name, ${sortId} AS sortId, ${distance} AS distance FROM cAccount WHERE ${conditions(search)})
    SELECT ${customerColumns()}, sortId, distance, ${total} AS totalRecords
    FROM (SELECT id, sortId, distance FROM found ORDER BY ${order}, id LIMIT ${size} OFFSET ${start}) page
    JOIN cAccount ON cAccount.rowid = page.id
    ORDER BY ${order}, id`)
}

/** An account's value in one of the fields that the company defined itself. */
export interface CustomFieldRow {
  cAccountId: number
  pkId: number
  name: string
  value: string
  Id: number
  /** Reps and statuses belong to one contact of the account. */
  cContactId: number | null
}

const textFields = (accounts: Sql): Sql => sql`
  SELECT pkId AS cAccountId, pkId, name, value, cCustomFieldId AS Id, NULL AS cContactId
  FROM cCustomFieldValue JOIN cCustomField USING (cCustomFieldId)
  WHERE cTableId = 1 AND active = 1 AND pkId IN (${accounts})`

/** Option fields share the list with text fields, so their ids are told apart by 1000. */
const optionFields = (accounts: Sql): Sql => sql`
  SELECT link.pkId, link.pkId, field.name, choice.value, field.cCustomFieldOptionId + 1000, NULL
  FROM cCustomFieldOptionValueXref link
  JOIN cCustomFieldOptionValue choice USING (cCustomFieldOptionValueId)
  JOIN cCustomFieldOption field USING (cCustomFieldOptionId)
  WHERE field.cTableId = 1 AND field.active = 1 AND choice.active = 1 AND link.active = 1 AND link.pkId IN (${accounts})`

const accountReps = (accounts: Sql): Sql => sql`
  SELECT account.cAccountId, rep.cContactId, 'Account Rep', rep.contact, 0, account.cContactId
  FROM cAccount account JOIN cAccount rep ON rep.cContactId = account.accountRepId AND rep.cContactTypeId = ${contactType.salesRep}
  WHERE account.cContactTypeId = ${contactType.customer} AND account.cAccountId IN (${accounts})`

const statuses = (accounts: Sql): Sql => sql`
  SELECT cAccountId, ${isBOJ ? sql`0` : sql`cAccountId`}, ${Lang.trans('Status')}, cStatus.name, 0, cContactId
  FROM cAccount JOIN cStatus USING (cStatusId)
  WHERE cContactTypeId = ${contactType.customer} AND cAccountId IN (${accounts})`

/** The custom fields of the accounts that the step before has found. */
export async function searchContactsMiscBCF(_: unknown, [found]: [QueryResult]): Promise<QueryResult> {
  const accounts = list(found.records<CustomerRow>().map((row) => row.cAccountId))
  const kinds = [textFields(accounts), optionFields(accounts)]
  if (isBOJ) kinds.push(accountReps(accounts))
  if (bGetSetting('ShowStatusFilter')) kinds.push(statuses(accounts))
  return database.getData(sql`${joinSql(kinds, ' UNION ')} ORDER BY cAccountId, name, value`)
}
