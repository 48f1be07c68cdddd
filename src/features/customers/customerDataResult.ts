import { formatPhone } from '../../database/formats'
import '../../database/models'
import type { Contact, General } from '../../database/models'
import { pagerSize } from '../../database/settings'
import type { QueryResult } from '../../framework/dataAccess'
import { Lang } from '../../lang/lang'
import { ZORRovo } from '../../framework/zorRovo'
import { Refusal } from '../../ui/failures'
import type { CustomFieldRow, CustomerRow, CustomerSearch } from './customerData'
import type { CustomerKey } from './customerRecord'
import { customers } from './state'

export interface CustomerPage {
  records: Contact[]
  /** "2 of 5" */
  title: string
  /** All customers found; while paging, those on the page. */
  count: number
  totalPages: number
}

const toContact = (row: CustomerRow, fields: CustomFieldRow[]): Contact => ({
  ...row,
  name: row.name || 'NA',
  phone: formatPhone(row.phone),
  fax: formatPhone(row.fax),
  lastVisit: row.lastVisit ?? '',
  prevVisit: row.prevVisit ?? '',
  tax1Exempt: Number(row.tax1Exempt === 1),
  tax2Exempt: Number(row.tax2Exempt === 1),
  custom: fields.filter(({ cAccountId, cContactId }) => cAccountId === row.cAccountId && (cContactId ?? row.cContactId) === row.cContactId),
})

export function searchContactsVCF([found, fields]: [QueryResult, QueryResult], search: CustomerSearch): CustomerPage {
  const rows = found.records<CustomerRow>()
  const custom = fields.records<CustomFieldRow>()
  const count = search.custTotalPages ? rows.length : (rows[0]?.totalRecords ?? 0)
  const totalPages = search.custTotalPages || Math.max(1, Math.ceil(count / pagerSize()))
  return {
    records: rows.map((row) => toContact(row, custom)),
    title: `${(search.custCurrPage || 0) + 1} ${Lang.trans('of')} ${totalPages}`,
    count,
    totalPages,
  }
}

/** The account as it stands in the database: an empty name stays one. */
function accountOf(row: CustomerRow, fields: CustomFieldRow[]): Contact {
  return { ...toContact(row, fields), name: row.name ?? '', notes: row.notes ?? '' }
}

/** Makes the account the one in hand. An unknown number ends the caller's work: nothing after its `await` runs. */
export function getCustomerByIdResultVCF([found, fields]: [QueryResult, QueryResult], { key }: CustomerKey): Contact {
  const [row] = found.records<CustomerRow>()
  if (!row) throw new Refusal(`${Lang.trans('AccountNo')} ${key} ${Lang.trans('not_found')}`, Lang.trans('Warning'))
  const account = accountOf(row, fields.records())
  customers.selectedAccount = account
  customers._currRec = account
  return account
}

/** Nothing when there is no such account. The account in hand stays. */
export function getCustomerDetailsVCF([found, fields]: [QueryResult, QueryResult]): Contact | undefined {
  const [row] = found.records<CustomerRow>()
  return row && accountOf(row, fields.records())
}

/** The call screen's groups, which the customer card offers as buttons. */
export function getActivityGroupVCF([groups]: [QueryResult]): void {
  ZORRovo.ActivityGroup?.load(groups.records())
}

/** A row of a picker. */
export type Choice = Pick<General, 'Id' | 'name'>

export function getDistributorsVCF([found]: [QueryResult]): (Choice & { code: string })[] {
  const distributors = found.records<CustomerRow>().map((row) => ({ Id: row.cAccountId, name: row.name || 'NA', code: row.phone ?? '' }))
  return [{ Id: 0, name: ' - NA - ', code: '' }, ...distributors]
}

/** The pickers' stores are filled here, because a synchronisation fills them too. */
export function getCitiesResultsVCF([cities]: [QueryResult]): void {
  ZORRovo.CityStore?.load(cities.records())
}

export function getStatiesResultsVCF([states]: [QueryResult]): void {
  ZORRovo.StateStore?.load(states.records())
}

interface CustomFieldFilters {
  fields: Choice[]
  options: Choice[]
  /** `miscId` is the option field that a value belongs to. */
  values: (Choice & { miscId: number })[]
}

export const getCustomFieldFiltersVCF = ([fields, options, values]: [QueryResult, QueryResult, QueryResult]): CustomFieldFilters => ({
  fields: fields.records(),
  options: options.records(),
  values: values.records(),
})

export const getCustomFieldByAccountVCF = ([fields]: [QueryResult]): (Choice & { code: string })[] => fields.records()

export const getStatusVCF = ([statuses]: [QueryResult]): Choice[] => [{ Id: 0, name: '' }, ...statuses.records<Choice>()]

export const getSalesRepVCF = ([reps]: [QueryResult]): Choice[] => reps.records()

interface ShipToRow {
  cAccountId: number
  name: string | null
  address: string | null
  address2: string | null
  city: string | null
  parentId: number
}

/** The names hold line breaks: company, address, second address and city. */
export function getChildAccountsVCF([accounts]: [QueryResult]): (Choice & { sortfld: string })[] {
  return accounts.records<ShipToRow>().map(({ cAccountId, name, address, address2, city, parentId }) => ({
    Id: cAccountId,
    name: `${[name, address, address2].filter(Boolean).join('\n')}, ${city ?? ''}`,
    sortfld: `${parentId}-${name}`,
  }))
}
