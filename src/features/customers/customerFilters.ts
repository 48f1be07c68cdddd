import { createCustomFilter, lastFilterOf, type CustomFilterForm } from '../customFields/customFilter'
import { fieldsOf } from '../customFields/fieldCodes'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { isBOJ, isQEL } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import type { Option } from '../../ui'
import { customerFilter, searchBy } from './searchCodes'
import { customers } from './state'

/** What the selector offers to search by. */
export function searchByOptions(): Option[] {
  // Under reference numbers the account's own number is the one that users know as "Account#".
  const [visible, other] = iZOR.showRefNumber() ? [searchBy.refNumber, searchBy.accountId] : [searchBy.accountId, searchBy.refNumber]
  const options: [code: string, phrase: string][] = [
    [searchBy.all, 'All'],
    [visible, 'AccountNo'],
    [searchBy.name, 'Name'],
    [searchBy.address, 'Address'],
    [searchBy.city, 'City'],
    [searchBy.state, 'State'],
    [other, iZOR.showRefNumber() ? 'ZORAccountNo' : 'RefNo'],
    [searchBy.phone, 'Phone'],
    [searchBy.zipCode, 'ZipCode'],
  ]
  return options
    .filter(([code]) => code !== other || !bGetSetting('HidecAccountId'))
    .map(([value, phrase]) => ({ value, label: Lang.trans(phrase) }))
}

/** The filters that this edition and company offer. */
export function filterOptions(): { filter: number; label: string }[] {
  const offered: [filter: number, phrase: string, isOffered?: boolean][] = [
    [customerFilter.custom, 'Custom'],
    [customerFilter.zeroSales, 'Zero_Sales', iZOR.showCustomScnFilter()],
    [customerFilter.secondary, 'Secondary', isQEL || isBOJ],
    [customerFilter.pending, 'Pending'],
    [customerFilter.visited, 'Visited'],
    [customerFilter.off, 'FilterOff'],
  ]
  return offered.filter(([, , isOffered = true]) => isOffered).map(([filter, phrase]) => ({ filter, label: Lang.trans(phrase) }))
}

/** Lists of customers share it, as far as they offer the same ones. */
export const lastFilter = (offered = filterOptions()): number => lastFilterOf('customerFilter', offered, customerFilter.custom)

/** The filter by custom fields. All lists of customers share the values that the user chose. */
export const createCustomerFilter = (setFilter: (filter: number) => Promise<void>): CustomFilterForm => createCustomFilter({
  cTableId: fieldsOf.accounts,
  code: customerFilter.custom,
  current: () => customers.customCustFilter,
  keep: (chosen) => { customers.customCustFilter = chosen },
  setFilter,
})
