import { iZOR } from '../../../database/iZOR'
import { GetSetting } from '../../../database/settings'
import { setISO8601 } from '../../../framework/utilities'
import { addDays, localDay } from '../../../framework/values'
import { documentType, isNumbered } from '../../documents/documentTypes'
import { followOffers } from '../lines/ownPrice'
import { order, setOrder } from '../document/document'

const inDays = (days: number): string => localDay(addDays(days))

/** Goods of invoices and credits change hands at once. */
export const isHandedOver = (type: number): boolean => isNumbered(type) || type === documentType.credit

export function firstDates(type: number): { OrderReqDate: string; ShipDate: string } {
  const usual = setISO8601(GetSetting('DefaultOrderDate'))
  const day = Number.isNaN(usual.getTime()) ? undefined : localDay(usual)
  const shipsToday = iZOR.isMorv() || iZOR.shipDateToday()
  if (shipsToday) return { OrderReqDate: day ?? inDays(0), ShipDate: iZOR.now() }
  return { OrderReqDate: day ?? inDays(0), ShipDate: isHandedOver(type) ? inDays(0) : (day ?? inDays(1)) }
}

/**
 * Until it is stored, a document is one of the day on which its user works on it: so are its dates, unless somebody has
 * chosen them, its specials and the app's own prices.
 */
export async function followDay(): Promise<void> {
  const { orderReq, proposed, bReadOnly } = order
  if (orderReq.OrderReqId || bReadOnly || !proposed.day || proposed.day === localDay()) return
  const dates = firstDates(orderReq.OrderTypeId)
  const untouched = (['OrderReqDate', 'ShipDate'] as const).filter((name) => proposed[name])
  const moved = Object.fromEntries(untouched.map((name) => [name, dates[name]]))
  setOrder('orderReq', moved)
  setOrder('proposed', { day: localDay(), ...moved })
  await followOffers()
}
