import { createStore } from 'solid-js/store'
import { handleRequest } from '../../framework/commands'
import { getNumber } from '../../framework/utilities'
import { roundMoney, toggled } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { createRequests } from '../../ui'
import type { Invoice } from './openInvoiceData'

/** What the statement of open invoices does: the card picks invoices to pay, the pop-up only shows them. */
export function createStatement() {
  const [statement, setStatement] = createStore({
    cAccountId: 0,
    /** Whose it is. */
    name: '',
    isPopUp: false,
    invoices: [] as Invoice[],
    totalDue: 0,
    /** Ids of the invoices to pay, in the order of the taps. */
    chosen: [] as number[],
    isRead: false,
  })
  const { ask } = createRequests()

  async function open(cAccountId: number, isPopUp: boolean): Promise<void> {
    setStatement({ cAccountId, name: '', isPopUp, invoices: [], totalDue: 0, chosen: [], isRead: false })
    const [customer, found] = await ask(() => Promise.all([
      handleRequest('getCustomerDetails', { key: cAccountId, active: 'any' }),
      handleRequest('getOpenInvoicesByAccount', { cAccountId }),
    ]))
    setStatement({ ...found, name: customer?.name ?? '', isRead: true })
  }

  const close = (): void => setStatement({ isPopUp: false })

  const toggle = ({ cInvoiceId }: Invoice): void => setStatement('chosen', (ids) => toggled(ids, cInvoiceId))

  const selectedTotal = (): number =>
    roundMoney(statement.invoices
      .filter(({ cInvoiceId }) => statement.chosen.includes(cInvoiceId))
      .reduce((sum, { balance }) => sum + Number(getNumber(balance)), 0))

  /** Pays the chosen invoices, and then shows what is left to pay. */
  async function pay(): Promise<void> {
    const { cAccountId, chosen } = statement
    const paid = await (await load('PaymentEdit')).initPayment({ cAccountId, invoices: [...chosen] })
    if (paid) await open(cAccountId, false)
  }

  return { statement, open, close, toggle, selectedTotal, pay }
}

export type StatementModel = ReturnType<typeof createStatement>
