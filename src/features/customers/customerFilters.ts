import { iZOR } from '../../database/iZOR'
import { hasData } from '../../database/officeData'
import { bGetSetting } from '../../database/settings'
import { isMerchandising, isZOR } from '../../framework/environment'
import { Lang, type Phrase } from '../../lang/lang'
import type { Option } from '../../ui'
import { createCustomFilter, lastFilterOf, type CustomFilterForm } from '../customFields/customFilter'
import { fieldsOf } from '../customFields/fieldCodes'
import { customerFilter, searchBy } from './searchCodes'
import { customers } from './state'

/** What the selector offers to search by. */
export function searchByOptions(): Option[] {
  // Under reference numbers the account's own number is the one that users know as "Account#".
  const byReference = iZOR.showRefNumber()
  const { accountId, refNumber } = searchBy
  const options: { value: string; phrase: Phrase; isShown?: boolean }[] = [
    { value: searchBy.all, phrase: 'All' },
    { value: byReference ? refNumber : accountId, phrase: 'AccountNo' },
    { value: searchBy.name, phrase: 'Name' },
    { value: searchBy.address, phrase: 'Address' },
    { value: searchBy.city, phrase: 'City' },
    { value: searchBy.state, phrase: 'State' },
    {
      value: byReference ? accountId : refNumber,
      phrase: byReference ? 'ZORAccountNo' : 'RefNo',
      isShown: !bGetSetting('HidecAccountId'),
    },
    { value: searchBy.phone, phrase: 'Phone' },
    { value: searchBy.zipCode, phrase: 'ZipCode' },
  ]
  return options
    .filter(({ isShown = true }) => isShown)
    .map(({ value, phrase }) => ({ value, label: Lang.trans(phrase) }))
}

/** The filters that this edition and company offer. */
export function filterOptions(): { filter: number; label: string }[] {
  // Elsewhere nobody visits stores, or logs a call.
  const knowsVisits = isMerchandising() || isZOR
  const offered: { filter: number; phrase: Phrase; isShown?: boolean }[] = [
    { filter: customerFilter.custom, phrase: 'Custom' },
    {
      filter: customerFilter.zeroSales, phrase: 'Zero_Sales',
      isShown: iZOR.showCustomScnFilter() && hasData('Activity'),
    },
    { filter: customerFilter.secondary, phrase: 'Secondary', isShown: isMerchandising() },
    { filter: customerFilter.pending, phrase: 'Pending', isShown: knowsVisits },
    { filter: customerFilter.visited, phrase: 'Visited', isShown: knowsVisits },
    { filter: customerFilter.off, phrase: 'FilterOff' },
  ]
  return offered
    .filter(({ isShown = true }) => isShown)
    .map(({ filter, phrase }) => ({ filter, label: Lang.trans(phrase) }))
}

/** Lists of customers share it, as far as they offer the same ones. */
export const lastFilter = (offered = filterOptions()): number =>
  lastFilterOf('customerFilter', offered, customerFilter.custom)

/** The filter by custom fields. All lists of customers share the values that the user chose. */
export const createCustomerFilter = (setFilter: (filter: number) => Promise<void>): CustomFilterForm =>
  createCustomFilter({
    cTableId: fieldsOf.accounts,
    code: customerFilter.custom,
    current: () => customers.customCustFilter,
    keep: (chosen) => { customers.customCustFilter = chosen },
    setFilter,
  })
