import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { documentType, typeName, typePhrase } from './documentTypes'
import type { DocumentHeader } from './types'

type Titled = Pick<DocumentHeader, 'OrderReqId' | 'OrderTypeId' | 'OrderId' | 'refNumber'>

/** Most languages bend "New" to the word that follows, so whole names stand in the books. */
const newNames: Record<string, string> = { Order: 'New_Ord', Invoice: 'New_Inv', Credit: 'New_Cred' }

export function newTypeName(type: number): string {
  const name = typePhrase(type)
  return Lang.trans(newNames[name] ?? `New_${name}`)
}

/** "New Invoice", or the type alone once the document is stored. Messages call the document by it. */
export const oTypeName = ({ OrderReqId, OrderTypeId }: Titled): string =>
  (OrderReqId > 0 ? typeName : newTypeName)(OrderTypeId)

/** What stands over the document: its type and the number that its users know it by. */
export function orderTitle(head: Titled): string {
  const { OrderReqId, OrderTypeId, OrderId, refNumber } = head
  if (!(OrderReqId > 0)) return oTypeName(head)
  // Where cards are taken, the reference number is the card's.
  const number = OrderTypeId === documentType.invoice && refNumber && !iZOR.isMorv()
    ? refNumber
    : OrderId > 0 ? OrderId : OrderReqId
  return device.isPhone && !(OrderId > 0) ? `# ${number}` : `${oTypeName(head)}# ${number}`
}

/** What the company calls the discount on a whole document. */
export const discountName = (): string => GetSetting('OrderDiscountName') || Lang.trans('Discount')
