import { documentType } from '../database/documentCodes'
import { guardScreens, type Members } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { Refusal } from '../ui'
import { shell } from './state'

/**
 * What customers' own users have no part in, whoever asks for it: a menu, a list, another screen. Loading a screen and
 * beginning a document ask here; who offers a way there asks as well, and leaves it out.
 */
const closedToCustomers = {
  screens: new Set<keyof Members>(['Map', 'RouteMgr', 'Route', 'CustomerDetail', 'CustomerDetailNote']),
  documents: new Set<number>([
    documentType.invoice, documentType.quote, documentType.credit, documentType.rma, documentType.transfer,
  ]),
}

export const mayOpen = (name: keyof Members): boolean => !(shell.isPLOV && closedToCustomers.screens.has(name))
/** A new document of this type; those that are there can be read. */
export const mayBegin = (type: number): boolean => !(shell.isPLOV && closedToCustomers.documents.has(type))

const refuseUnless = (isAllowed: boolean): void => {
  if (!isAllowed) throw new Refusal(Lang.trans('login_msg_1'), Lang.trans('Info'))
}

export const checkBeginning = (type: number): void => refuseUnless(mayBegin(type))
guardScreens((name) => refuseUnless(mayOpen(name)))
