import { createStore } from 'solid-js/store'
import { maskCard } from '../../../device/cardText'
import { changeHeader, order, touch } from '../document/document'
import { takeCardOff } from './account'
import { billingFields, billingOf, billingText, type Billing } from './billingBlock'
import { customerInHand, enterCustomer } from './customerEntry'

export type Choices = { value: string; label: string }[]

const AMEX = 'Amex'
const layouts: Record<string, string> = {
  'Visa/MC': 'XXXX-XXXX-XXXX-XXXX XX/XX XXX', [AMEX]: 'XXXX-XXXXXX-XXXXX XX/XX XXXX',
}

const digitsOf = (text: string): string => text.replace(/\D/g, '')

/** The digits in the card's layout; a full group brings its separator along. */
function layOut(digits: string, layout: string): string {
  let next = 0
  let text = ''
  for (const place of layout) {
    if (place === 'X' && next === digits.length) break
    text += place === 'X' ? digits[next++] : place
  }
  return text
}

/**
 * What stands in the field after a key. Deleting a separator deletes the digit before it,
 * or it would come back at once.
 */
export function cardAfterKey(typed: string, before: string, cardType: string): string {
  const digits = digitsOf(typed)
  const lostSeparator = typed.length < before.length && before.startsWith(typed) && digits === digitsOf(before)
  return layOut(lostSeparator ? digits.slice(0, -1) : digits, layouts[cardType])
}

/** What fits beside the label on a phone. */
const lastDigits = (card: string): string => card && `•••• ${digitsOf(maskCard(card))}`

const typeOf = (card: string): string => (/^[^-]{4}-[^-]{6}-/.test(card) ? AMEX : 'Visa/MC')

/** How the open document is paid, and who gets the bill. */
export function createBilling() {
  const [card, setCard] = createStore({
    type: typeOf(order.orderReq.refNumber), typed: '', isTyping: false, before: '',
  })
  const billing = (): Billing => billingOf(customerInHand()?.miscText)

  function enterBilling(values: Partial<Billing>): void {
    enterCustomer({ miscText: billingText({ ...billing(), ...values }, customerInHand()?.email) })
  }

  const needsCard = (): boolean => String((order.newCustomer ?? order.selectedAccount)?.terms ?? '').startsWith('CC')
  /** A known customer may always pay by card, a new one as the terms say. */
  const takesCard = (): boolean => !order.newCustomer || needsCard()

  /** The card on the document stays until digits replace it. */
  function typeCard(typed: string): string {
    setCard({ typed: cardAfterKey(typed, card.typed, card.type) })
    changeHeader({ refNumber: card.typed || card.before })
    return card.typed
  }

  /** Terms that ask for no card leave none on the document. */
  function chooseTerms(terms: string): void {
    enterCustomer({ terms })
    if (!takesCard()) takeCardOff()
  }

  function clearCard(): void {
    if (order.bReadOnly) return
    setCard({ typed: '', before: '' })
    takeCardOff()
    touch()
  }

  return {
    card, billing, typeCard, needsCard, takesCard, chooseTerms, clearCard, enterBilling,
    placeholder: (): string => layouts[card.type],
    shownCard: (): string => (card.isTyping ? card.typed : lastDigits(order.orderReq.refNumber)),
    startCard: (): void => setCard({ isTyping: true, typed: '', before: order.orderReq.refNumber }),
    endCard: (): void => setCard({ isTyping: false, typed: '', before: '' }),
    chooseCardType: (type: string): void => setCard({ type }),
    /** Companies that bill by card have no distributors: the field says whether the office keeps the card. */
    keepOnFile: (isKept: boolean): void => changeHeader({ cDistributorId: isKept ? 1 : 0 }),
    isSameAsShipping: (): boolean =>
      !!order.newCustomer?.name && billingFields.every((field) => billing()[field] === order.newCustomer?.[field]),
    copyShipping: (isSame: boolean): void =>
      enterBilling(Object.fromEntries(billingFields.map((field) => [
        field, isSame ? order.newCustomer?.[field] ?? '' : '',
      ]))),
  }
}

export type BillingModel = ReturnType<typeof createBilling>
