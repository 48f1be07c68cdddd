import { createStore } from 'solid-js/store'
import { paymentSource } from '../../database/documentCodes'
import { formatMoney } from '../../database/formats'
import { stamp } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { fill, localDay, roundMoney } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { keepWork, keptSetting } from '../../shell/keptWork'
import { createRequests, inform, openSignature, optionsOf, Refusal, warn, warning, type Option } from '../../ui'
import { readAmount, spread, type Application, type Payment, type Unpaid } from './payment'
import type { DeletedPayment } from './paymentData'
import { receiptOf } from './receipt'
import type { Paid, PaymentOpening } from './screens'
import { tellPaid, tellRest } from './tellPaid'

/** The payment as it stands in the pop-up. */
interface Form extends Omit<Payment, 'amount'> {
  amount: string
  /** Who pays; a new customer has no account yet. */
  accountName: string
  /** What the amount is spread over. */
  unpaid: Unpaid[]
  /** Where the money of a stored payment went. */
  applications: Application[]
  /** What the document comes to that it is for. */
  totalAmount: number | null
  types: Option[]
  /** What the customer drew, for the receipt. */
  signature: string
  /** The office has it. */
  isSent: boolean
  /** The office has it, or may have it. */
  isKnown: boolean
}

const emptyForm = (): Form => ({
  cPaymentId: 0, cPaymentSourceId: paymentSource.invoices, cPaymentTypeId: 0, cAccountId: 0, accountName: '',
  paymentDate: localDay(), amount: '', refNumber: '', note: '', signature: '',
  unpaid: [], applications: [], totalAmount: null, types: [], isSent: false, isKnown: false,
})

async function typesWith(used?: Option): Promise<Option[]> {
  const offered = optionsOf(await handleRequest('getPaymentType'))
  const isOffered = !used?.value || offered.some(({ value }) => value === used.value)
  return [{ value: 0, label: Lang.trans('SELECTTXT') }, ...offered, ...(isOffered ? [] : [used])]
}

async function stored(cPaymentId: number): Promise<Form> {
  const { payment, applications } = await handleRequest('getPaymentById', { cPaymentId })
  return {
    ...emptyForm(), ...payment, accountName: payment.accountName ?? '', applications, amount: payment.amount.toFixed(2),
    isSent: payment.syncFlag === 0, isKnown: payment.isKnown === 1,
    types: await typesWith({ value: payment.cPaymentTypeId, label: payment.typeName ?? '' }),
  }
}

async function payer(cAccountId: number): Promise<Pick<Form, 'cAccountId' | 'accountName'>> {
  const customer = await handleRequest('getCustomerDetails', { key: cAccountId, active: 'any' })
  return { cAccountId, accountName: customer?.name ?? '' }
}

async function formFor(opening: PaymentOpening): Promise<Form> {
  if ('cPaymentId' in opening) return stored(opening.cPaymentId)
  const { cAccountId } = opening
  if ('invoices' in opening) {
    const unpaid = await handleRequest('getUnpaidAmount', { invoices: opening.invoices })
    const amount = roundMoney(unpaid.reduce((sum, { balance }) => sum + balance, 0)).toFixed(2)
    return { ...emptyForm(), ...await payer(cAccountId), unpaid, amount, types: await typesWith() }
  }
  const { OrderReqId, totalAmount } = opening
  const cPaymentId = await handleRequest('getPaymentByPkSource', { OrderReqId })
  if (cPaymentId) return { ...await stored(cPaymentId), totalAmount }
  return {
    ...emptyForm(), ...await payer(cAccountId), cPaymentSourceId: paymentSource.openDocument,
    totalAmount, amount: totalAmount.toFixed(2),
    unpaid: [{ Id: OrderReqId, refNumber: '', balance: totalAmount }], types: await typesWith(),
  }
}

/** What a user who was interrupted had entered. */
type Typed = Pick<Form, 'cPaymentTypeId' | 'paymentDate' | 'amount' | 'refNumber' | 'note' | 'signature'>

interface Copy {
  opening: PaymentOpening
  typed: Typed
}

/** Whoever collects the money must know where it is still owed. */
async function tellDeleted({ isInOffice, amount, title }: DeletedPayment): Promise<void> {
  if (isInOffice === 'yes') await inform(Lang.trans('gen_msg_90'))
  if (isInOffice !== 'maybe') return
  const told = title ? fill(Lang.trans('pay_unknown_doc'), title, formatMoney(amount)) : Lang.trans('pay_unknown')
  await warn(told)
}

/** Takes payments and shows those that were taken. */
export function createPayment() {
  const [payment, setPayment] = createStore({ ...emptyForm(), isOpen: false, isTouched: false })
  const { ask, save } = createRequests()
  let shown: PaymentOpening
  let answer: (paid?: Paid) => void = () => {}
  /** What the opener will be told when the pop-up closes. */
  let paid: Paid | undefined
  /** A tap while the payment is on its way changes nothing. */
  let isStoring = false

  /** Whoever has taken money learns where it went, wherever they came from. */
  function tellStored(stored: Paid): Promise<void> {
    return isOfInvoices() ? tellPaid(stored) : tellRest(stored, payment.totalAmount)
  }

  function close(): void {
    setPayment({ isOpen: false })
    answer(paid)
    if (paid?.cPaymentId) void tellStored(paid)
    answer = () => {}
    paid = undefined
  }

  function show(opening: PaymentOpening, form: Form, typed?: Typed): void {
    close()
    shown = opening
    setPayment({ ...form, ...typed, isOpen: true, isTouched: !!typed })
  }

  async function initPayment(opening: PaymentOpening): Promise<Paid | undefined> {
    show(opening, await ask(() => formFor(opening)))
    return new Promise((resolve) => { answer = resolve })
  }

  const keeper = keepWork<Copy>({
    owner: 'PaymentEdit',
    // A stored one would come back as another payment of the same money.
    isUnsaved: () => payment.isOpen && payment.isTouched && !isFixed(),
    onScreen() {
      const { cPaymentTypeId, paymentDate, amount, refNumber, note, signature } = payment
      return { opening: shown, typed: { cPaymentTypeId, paymentDate, amount, refNumber, note, signature } }
    },
    async show({ opening, typed }) {
      const form = await formFor(opening).catch(async (failure: unknown) => {
        // What was sent meanwhile can't be changed with the next start either.
        if (failure instanceof Refusal) await SaveSetting(keptSetting('PaymentEdit'), '')
        throw failure
      })
      show(opening, form, typed)
    },
  })

  const enter = (values: Partial<Typed>): void => setPayment({ ...values, isTouched: true })

  const isOfInvoices = (): boolean => payment.cPaymentSourceId === paymentSource.invoices
  /** What was paid on invoices can only be taken back as a whole. */
  const isFixed = (): boolean => payment.isSent || (payment.cPaymentId !== 0 && isOfInvoices())
  /** The customer gets one for invoices, from a user who has a printer. */
  const hasReceipt = (): boolean => isOfInvoices() && !!GetSetting('PinterIpAddress')
  const applications = (): Application[] =>
    payment.cPaymentId ? payment.applications : spread(readAmount(payment.amount) || 0, payment.unpaid)

  function title(): string {
    if (!payment.cPaymentId) return Lang.trans('Payment')
    if (payment.isSent) return `${Lang.trans('PaymentNo')} ${payment.cPaymentId}`
    return `${Lang.trans('Payment')} (${Lang.trans('Pending')})`
  }

  /** Some companies have no list of them, and take money all the same. */
  const hasTypes = (): boolean => payment.types.some(({ value }) => value !== 0)

  function checked(): Payment {
    const { cPaymentId, cPaymentSourceId, cPaymentTypeId, cAccountId, refNumber, note } = payment
    const amount = readAmount(payment.amount)
    const paymentDate = stamp(payment.paymentDate)
    if (!cPaymentTypeId && hasTypes()) throw warning(Lang.trans('gen_msg_89'))
    if (!(amount > 0)) throw warning(Lang.trans('gen_msg_75'))
    return { cPaymentId, cPaymentSourceId, cPaymentTypeId, cAccountId, paymentDate, amount, refNumber, note }
  }

  /** A late answer must not become that of the next payment. */
  function whileOpen(next: (stored: Paid) => void): (stored: Paid) => void {
    const mine = answer
    return (stored) => { if (mine === answer) next(stored) }
  }

  /** From then on the pop-up shows the stored payment, however late: another tap can't take the money twice. */
  async function store(): Promise<void> {
    const toSave = checked()
    const applied = applications().filter(({ amount }) => amount > 0)
    // Somebody else may have paid them meanwhile. Without any, the payment could never be sent.
    if (!applied.length) throw warning(Lang.trans('gen_msg_91'))
    const showStored = whileOpen((stored) => {
      paid = stored
      setPayment({ cPaymentId: stored.cPaymentId, applications: applied, isTouched: false })
    })
    const work = (): Promise<number> => handleRequest('savePayment', { payment: toSave, applications: applied })
    isStoring = true
    await save(
      () => keeper.inTurn(work).finally(() => { isStoring = false }),
      (cPaymentId) => showStored({ cPaymentId, amount: toSave.amount, applications: applied }),
    )
  }

  async function savePayment(): Promise<void> {
    if (isStoring) return
    await store()
    close()
  }

  async function deletePayment(): Promise<void> {
    const { cPaymentId } = payment
    const takeBack = whileOpen((gone) => { paid = gone })
    const deleted = await save(() => keeper.inTurn(() => handleRequest('deletePaymentById', { cPaymentId })), () =>
      takeBack({ cPaymentId: 0, amount: 0, applications: [] }))
    close()
    await tellDeleted(deleted)
  }

  /** The signature isn't stored: it stands on the receipt. */
  async function sign(): Promise<void> {
    const signature = await openSignature({ signature: payment.signature })
    if (signature !== undefined) enter({ signature })
  }

  /** A printer that fails leaves the stored payment on the screen, to be printed again. */
  async function printPayment(): Promise<void> {
    if (isStoring) return
    if (!payment.cPaymentId) await store()
    const found = await ask(() => handleRequest('getPaymentById', { cPaymentId: payment.cPaymentId }))
    await (await load('Print')).printPayment(receiptOf(found, payment.signature))
    if (paid) close()
  }

  return {
    payment, initPayment, keep: keeper.keep, resume: keeper.reopen, enter, title, isOfInvoices, isFixed, hasReceipt,
    hasTypes, applications, savePayment, deletePayment, sign, printPayment, close,
  }
}

export type PaymentModel = ReturnType<typeof createPayment>
