import { createStore } from 'solid-js/store'
import { maskCard } from '../device/cardText'
import { toProperCase } from '../framework/utilities'
import { billingFields, billingOf, billingText, type Billing, type BillingField } from './billingBlock'
import { changeHeader, order, setNewCustomer } from './document'

export type Choices = { value: string; label: string }[]

const AMEX = 'Amex'
const layouts: Record<string, string> = { 'Visa/MC': 'XXXX-XXXX-XXXX-XXXX XX/XX XXX', [AMEX]: 'XXXX-XXXXXX-XXXXX XX/XX XXXX' }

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

/** What stands in the field after a key. Deleting a separator deletes the digit before it, or it would come back at once. */
export function cardAfterKey(typed: string, before: string, cardType: string): string {
  const digits = digitsOf(typed)
  const lostSeparator = typed.length < before.length && before.startsWith(typed) && digits === digitsOf(before)
  return layOut(lostSeparator ? digits.slice(0, -1) : digits, layouts[cardType])
}

const typeOf = (card: string): string => (/^[^-]{4}-[^-]{6}-/.test(card) ? AMEX : 'Visa/MC')

const properNames = new Set<BillingField>(['name', 'contact', 'address', 'address2', 'city', 'state'])

/** How the open document is paid, and who gets the bill. */
export function createBilling() {
  const [card, setCard] = createStore({ type: typeOf(order.orderReq.refNumber), typed: '', isTyping: false, before: '' })
  const billing = (): Billing => billingOf(order.newCustomer?.miscText)

  function enterBilling(values: Partial<Billing>): void {
    const customer = order.newCustomer
    if (customer) setNewCustomer({ ...customer, miscText: billingText({ ...billing(), ...values }, customer.email) })
  }

  /** The card on the document stays until digits replace it. */
  function typeCard(typed: string): string {
    setCard({ typed: cardAfterKey(typed, card.typed, card.type) })
    changeHeader({ refNumber: card.typed || card.before })
    return card.typed
  }

  return {
    card, billing, typeCard,
    placeholder: (): string => layouts[card.type],
    shownCard: (): string => (card.isTyping ? card.typed : maskCard(order.orderReq.refNumber)),
    startCard: (): void => setCard({ isTyping: true, typed: '', before: order.orderReq.refNumber }),
    endCard: (): void => setCard({ isTyping: false, typed: '', before: '' }),
    chooseCardType: (type: string): void => setCard({ type }),
    /** A known customer may always pay by card, a new one as the terms say. */
    takesCard: (): boolean => !order.newCustomer || !!order.newCustomer.terms?.startsWith('CC'),
    chooseTerms: (terms: string): void => { if (order.newCustomer) setNewCustomer({ ...order.newCustomer, terms }) },
    /** Companies that bill by card have no distributors: the field says whether the office keeps the card. */
    keepOnFile: (isKept: boolean): void => changeHeader({ cDistributorId: isKept ? 1 : 0 }),
    enter: (field: BillingField, text: string): void => enterBilling({ [field]: properNames.has(field) ? toProperCase(text) : text }),
    isSameAsShipping: (): boolean =>
      !!order.newCustomer?.name && billingFields.every((field) => billing()[field] === order.newCustomer?.[field]),
    copyShipping: (isSame: boolean): void =>
      enterBilling(Object.fromEntries(billingFields.map((field) => [field, isSame ? order.newCustomer?.[field] ?? '' : '']))),
  }
}

export type BillingModel = ReturnType<typeof createBilling>
