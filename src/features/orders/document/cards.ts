import { load, ZORRovo } from '../../../framework/zorRovo'
import { main } from '../../../shell/main'
import { orderTitle } from '../../documents/documentTitle'
import { order } from './document'

/** The cards on which the open document is worked on: its own, and the one that lists all of its lines. */

export const showOrder = (): void => main().switchCards(ZORRovo.Order, orderTitle(order.orderReq))

export const editAllLines = async (): Promise<void> => (await load('OrderEditList')).editAllItems()
