import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { Lang, type Phrase } from '../../lang/lang'
import { documentType, typeName, typePhrase, type TypePhrase } from './documentTypes'
import type { DocumentHeader } from './types'

type Titled = Pick<DocumentHeader, 'OrderReqId' | 'OrderTypeId' | 'OrderId' | 'refNumber'>

/** Most languages bend "New" to the word that follows, so whole names stand in the books. */
function newPhrase(name: TypePhrase): Phrase {
  switch (name) {
    case 'Order': return 'New_Ord'
    case 'Invoice': return 'New_Inv'
    case 'Credit': return 'New_Cred'
    default: return `New_${name}`
  }
}

export const newTypeName = (type: number): string => Lang.trans(newPhrase(typePhrase(type)))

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
