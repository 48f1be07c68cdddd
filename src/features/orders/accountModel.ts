import { contactType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { accountIdOf, NEW_ACCOUNT } from '../../database/newAccounts'
import { isNewAccountsEnabled } from '../../device/features'
import { handleRequest } from '../../framework/commands'
import { isQEL, isZOR } from '../../framework/environment'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { chooseShipTo } from '../customers/shipTo'
import { customers } from '../customers/state'
import { documentType } from '../documents/documentTypes'
import { isFor, openType, order, setOrder } from './document/document'
import { HOUSE, loadLines } from './saving/opening'
import { followed } from './document/turns'
import { lines } from './document/lines'
import { followCustomer, usesTemplate } from './lines/ownPrice'
import { setAccount, setNewCustomer } from './customer/account'
import { HOME } from './customer/billingBlock'
import { emptyEntry } from './customer/entry'

/** What the account tab needs of the order screen. */
interface OrderScreenParts {
  ask: <T>(work: () => Promise<T>) => Promise<T>
  pickFrom: (name: 'Customers', title: string, picked: () => unknown) => Promise<void>
  /** Shows the lines of the document, which `fill` loads. */
  showItems: (fill: () => Promise<void>) => Promise<void>
}

/** A document of a store visit is for the store that was visited. */
export const isAccountFixed = (): boolean => order.bReadOnly || order.orderReq.accountStartEndTimeId > 0

/** Whom the document is for: picked from the list, typed as a number, or new. */
export function createAccountModel({ ask, pickFrom, showItems }: OrderScreenParts) {
  /**
   * What the customer usually orders, or the vendor delivers: its quantities are entered beside those of the last time.
   */
  async function loadUsualLines({ cAccountId }: Contact): Promise<void> {
    const type = openType()
    const isFromTemplate = usesTemplate()
    const buysFromVendor = isQEL && type === documentType.purchase
    if (!isFromTemplate && !buysFromVendor) return
    await loadLines({ from: isFromTemplate ? 'template' : 'vendor', cAccountId })
    if (!lines.count || !(isZOR || buysFromVendor)) return
    const editList = await load('OrderEditList')
    if (main().ui.currentCard === ZORRovo.Order) editList.editAllItems()
  }

  /** Whoever picks the same customer again changes no prices, which may be signed for. */
  const putInNameOf = followed(async (account: Contact): Promise<void> => {
    const isOther = account.cAccountId !== accountIdOf(order.orderReq)
    await setAccount(account)
    if (isOther) await followCustomer()
  })

  /** Where the goods go. The document is the same then, with all that was entered before the customer was changed. */
  async function chooseShop(account: Contact): Promise<Contact> {
    const shop = openType() <= documentType.credit && (await chooseShipTo(account.cAccountId))
    if (!shop || shop === account.cAccountId) return account
    const other = await ask(() => handleRequest('getCustomerById', { key: shop }))
    await ask(() => putInNameOf(other))
    return other
  }

  async function useAccount(account: Contact): Promise<void> {
    const { OrderReqId } = order.orderReq
    // Asked for, so that nothing of it reaches a document that is opened meanwhile.
    await ask(() => putInNameOf(account))
    if (OrderReqId) return
    const receiver = await chooseShop(account)
    await showItems(() => loadUsualLines(receiver))
  }

  /** The list may be of this morning: since then the customer's tax rate may have come, or have changed. */
  const useStored = async ({ cAccountId }: Contact): Promise<void> =>
    useAccount(await ask(() => handleRequest('getCustomerById', { key: cAccountId, active: 'any' })))

  async function chooseCustomer(): Promise<void> {
    if (isAccountFixed()) return
    const isVendor = isFor('vendor')
    customers.cContactTypeId = isVendor ? contactType.vendor : contactType.customer
    await pickFrom('Customers', Lang.trans(isVendor ? 'Vendor' : 'Customers'), () => {
      customers.cContactTypeId = contactType.customer
      const picked = customers.selectedAccount
      if (picked && !Array.isArray(picked)) return useStored(picked)
    })
  }

  /** Another new customer gets a number of their own, unless the last one would be left without a document. */
  async function leaveNumber(): Promise<void> {
    const { OrderReqId, misc2Id } = order.orderReq
    const isOthers = !OrderReqId || await handleRequest('hasOtherDocuments', { OrderReqId, misc2Id })
    // Another document may be open by now.
    if (isOthers && order.orderReq.OrderReqId === OrderReqId) setOrder('orderReq', { misc2Id: 0 })
  }

  const startNewCustomer = followed(async (): Promise<void> => {
    setNewCustomer(null)
    setNewCustomer({ ...emptyEntry, country: HOME })
    await leaveNumber()
    await followCustomer()
  })

  /** The number that the user typed; 999 stands for a new customer, 1001 for the company itself. */
  async function enterAccount(text: string): Promise<void> {
    const key = text.trim()
    if (!key || key === '0' || isAccountFixed()) return
    if (key === String(NEW_ACCOUNT)) return isNewAccountsEnabled() ? startNewCustomer() : undefined
    if (key === String(HOUSE.cAccountId) && !iZOR.showRefNumber()) return
    await useAccount(await ask(() => handleRequest('getCustomerById', { key, isSearch: true })))
  }

  return { loadUsualLines, chooseCustomer, startNewCustomer, enterAccount }
}
