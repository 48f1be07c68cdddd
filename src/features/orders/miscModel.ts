import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { isValidEmail } from '../../framework/utilities'
import { addEmailContact } from '../../shell/emailContacts'
import type { ListOption } from '../../ui'
import { documentType } from '../documents/documentTypes'
import { changeHeader, order, setSendsMail, typeIs } from './document/document'
import { touchGoods } from './document/signature'
import { lines } from './document/lines'

/** Where copies of the document go. It only ever carries addresses that can be one. */
export function createMail() {
  const [mail, setMail] = createStore({ text: order.orderReq.email, isTyping: false })

  function enter(text: string): void {
    const email = text.replace(/\s/g, '')
    setMail({ text, isTyping: true })
    changeHeader({ email: isValidEmail(email) ? email : '' })
  }

  function choose(sendsMail: boolean): void {
    setSendsMail(sendsMail)
    if (sendsMail) enter(mail.text || String((order.newCustomer ?? order.selectedAccount)?.email ?? ''))
    // Without an address there is one to type now.
    setMail({ isTyping: !mail.text })
  }

  async function addContact(): Promise<void> {
    const document = order.orderReq
    const text = await addEmailContact(mail.text)
    if (!text || order.orderReq !== document) return
    enter(text)
    setMail({ isTyping: false })
  }

  return {
    mail, enter, choose, addContact,
    leave: (): void => setMail({ isTyping: false }),
    /** Told once the user has gone on: half an address is no mistake yet. */
    isWrong: (): boolean => order.sendsMail && !mail.isTyping && !order.orderReq.email,
  }
}

/**
 * The distributor, warehouse or reason that the document names. A count expects nothing in the new warehouse of what
 * lies in the old one. Some companies' suggestions then hold that distributor's goods only.
 */
export function chooseNamed(Id: number, choices: Pick<ListOption, 'Id' | 'name'>[]): void {
  changeHeader({ cDistributorId: Id })
  if (order.bReadOnly) return
  if (typeIs(documentType.physicalCount)) {
    const counted = lines.records.filter(({ isProposed }) => !isProposed)
    lines.replace(counted.map((line) => ({ ...line, misc: '', H1: '' })))
  }
  if (!Id || !typeIs(documentType.suggestedOrder) || !iZOR.filterSuggestedByDistributor()) return
  const distributor = choices.find((choice) => choice.Id === Id)?.name
  lines.replace(lines.records.filter(({ misc }) => misc === distributor))
  touchGoods()
}
