import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { GetSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { documentType, typeName, typePhrase, type TypePhrase } from './documentTypes'
import type { DocumentHeader } from './types'

type Numbered = Pick<DocumentHeader, 'OrderReqId' | 'OrderTypeId' | 'OrderId' | 'refNumber'>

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
export const oTypeName = ({ OrderReqId, OrderTypeId }: Numbered): string =>
  (OrderReqId > 0 ? typeName : newTypeName)(OrderTypeId)

type Known = Pick<Search, 'OrderReqId' | 'OrderId' | 'refNumber'>

/** The office's number, or this device's until it has one. */
const idOf = ({ OrderReqId, OrderId }: Known): string => String(Number(OrderId) > 0 ? OrderId : OrderReqId)

/** The number of an invoice, and of what is numbered like one. Where cards are taken, the reference is the card's. */
export const referenceOf = (head: Known): string => (iZOR.isMorv() ? '' : String(head.refNumber ?? '')) || idOf(head)

/** "Order#", as each language says it. */
export const beforeNumber = (name: string): string => fill(Lang.trans('{}#'), name)

/** What stands over the document: its type and its number. */
export function orderTitle(head: Numbered): string {
  if (!(head.OrderReqId > 0)) return oTypeName(head)
  const number = head.OrderTypeId === documentType.invoice ? referenceOf(head) : idOf(head)
  return device.isPhone && !(head.OrderId > 0) ? `# ${number}` : `${beforeNumber(oTypeName(head))} ${number}`
}

/** What the company calls the discount on a whole document. */
export const discountName = (): string => GetSetting('OrderDiscountName') || Lang.trans('Discount')
