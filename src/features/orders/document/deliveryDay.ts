import { iZOR } from '../../../database/iZOR'
import type { Contact } from '../../../database/models'
import { setISO8601 } from '../../../framework/utilities'
import { localDay } from '../../../framework/values'
import { getCustomFieldValue } from '../../customers/customValues'

const DELIVERY_DAY = 1

/** Companies that work with reason codes write a customer's next delivery day in the first of their own fields. */
export function deliveryDay(account: Contact): string {
  const text = iZOR.showReasonCodes() ? getCustomFieldValue(DELIVERY_DAY, account) : ''
  // Some browsers refuse a date like 12-24-2026.
  const day = setISO8601(/^\d{4}-/.test(text) ? text : text.replaceAll('-', '/'))
  return text && !Number.isNaN(day.getTime()) ? localDay(day) : ''
}
