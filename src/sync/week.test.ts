import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import '../commands'
import { documentType } from '../database/documentCodes'
import { formatMoney } from '../database/formats'
import '../database/models'
import { createSurvey } from '../features/activities/surveyModel'
import { createStatement } from '../features/customers/statement'
import { createNotes } from '../features/notes/noteEditor'
import { changeHeader } from '../features/orders/document/document'
import { createOrder } from '../features/orders/orderModel'
import { createPayment } from '../features/payments/paymentModel'
import { createVisit } from '../features/visits/visitModel'
import { ZORRovo } from '../framework/zorRovo'
import { main } from '../shell/main'
import { leaveScreen } from '../shell/unsavedWork'
import { bothSides } from '../testing/bothSides'
import { rows } from '../testing/company'
import { speak } from '../testing/language'
import { useSampleOffice } from '../testing/sampleOffice'
import { fakeCard, useShell } from '../testing/shell'
import { user } from '../testing/user'
import { createSync } from './syncModel'

/** Nobody here has a minute for a line that is lost. */
vi.mock('../framework/pause', async (original) => ({
  ...(await original<object>()),
  // Moves the clock by the length of the pause and returns at once, so waiting times pass for the
  // code without costing the test anything.
  pause: async (milliseconds: number) => void vi.setSystemTime(Date.now() + milliseconds),
}))

/**
 * A week on one device, over a month's end. Much stays half done, and the line fails: the user is told of all that
 * doesn't reach the office, and in the end both have the same.
 */
const days = { Wednesday: 28, Thursday: 29, Friday: 30, Monday: 33, Tuesday: 34 }
type Day = keyof typeof days
const APRIL = 3
/**
 * Days beyond the end of April roll over: 33 becomes the 3rd of May, 34 the 4th.
 */
const begin = (day: Day): void => void vi.setSystemTime(new Date(2027, APRIL, days[day], 9))
/** Movements and notes of the same moment have no order. */
const later = (): void => void vi.setSystemTime(Date.now() + 60_000)
beforeAll(() => {
  // Only the date is faked. Timers stay real, because `vi.waitFor` and the code under test still
  // need them to go on.
  vi.useFakeTimers({ toFake: ['Date'] })
  begin('Wednesday')
})
afterEach(() => begin('Wednesday'))
afterAll(() => void vi.useRealTimers())

/**
 * These models live as long as the file and serve both weeks; only the office, the shell and the
 * list of messages are new for each test.
 */
const [visit, survey, order] = [createVisit(), createSurvey(), createOrder()]
const [payment, notes, sync] = [createPayment(), createNotes(), createSync(() => {})]
const home = fakeCard('Home', { open: () => main().switchCards(ZORRovo.Sync), checkNavSecurity: () => {} })
let shell: ReturnType<typeof useShell>
let office: ReturnType<typeof useSampleOffice>
/** What the user has read, each day. */
let told: Partial<Record<Day, string[]>>

/** Each has an office of its own: what another week has left there would count as well. */
function useWeek(edition: number): void {
  // Called while the tests are being collected, and handed to `office` only before each test. The
  // helpers below therefore read `office` when they run, not earlier.
  const own = useSampleOffice(edition)
  beforeEach(async () => {
    await speak('English')
    office = own
    told = {}
    shell = useShell()
    Object.assign(ZORRovo, {
      Home: home,
      Activity: fakeCard('Activity', { onShow: visit.activate }),
      ActivityDetail: { initActivityDetail: survey.initActivityDetail },
      ActivityDetailSurvey: fakeCard('ActivityDetailSurvey'),
      Order: fakeCard('Order', order.openers),
      OrderEditList: fakeCard('OrderEditList', { editAllItems: () => {} }),
      PaymentEdit: payment,
      Sync: fakeCard('Sync', { onShow: sync.activate, startByItself: sync.startByItself }),
    })
  })
}

/** Each day begins with a login. */
async function on(day: Day, work: () => Promise<unknown>): Promise<void> {
  // The clock is set before the login, so the login already belongs to the new day.
  begin(day)
  await office.logIn()
  await work()
  told[day] = user.read
  // A new list, not an emptied one: the old one now belongs to `told`.
  user.read = []
}

async function synchronise(): Promise<void> {
  // Puts a minute between the work and the run that sends it.
  later()
  main().switchCards(ZORRovo.Sync)
  // Switches off files and the catalog, which these weeks don't look at.
  for (const id of ['chkSyncFiles', 'chkProductCatalog'] as const) await sync.tick(id, false)
  await sync.SyncronizeData()
}

/**
 * The fault holds for this request and only as long as `work` takes; afterwards the office answers
 * normally again.
 */
async function whileFailing(fault: string, request: string, work: () => Promise<unknown>): Promise<void> {
  await office.fail(fault, request)
  await work()
  await office.fail('none')
}

/** The office still takes three records, but its answers get lost, and then the line is gone for good. */
async function whileLosingTheLine(work: () => Promise<unknown>): Promise<void> {
  const online = globalThis.fetch
  let taken = 0
  // The first three requests reach the office, but the caller gets an error for them as well. From
  // the fourth on nothing is passed on. Probes in `no-cors` mode are answered and not counted
  // until then, so the line looks alive at first; afterwards they fail too.
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, how) => {
    const reply = taken < 3 ? await online(address, how) : undefined
    // Somebody looks whether the line is there.
    if (reply && how?.mode === 'no-cors') return reply
    taken++
    throw new TypeError('Failed to fetch')
  })
  await work()
  line.mockRestore()
}

async function stepBack(): Promise<void> {
  // Remembered before leaving, since the end of the step is recognised by another card being
  // shown.
  const left = shell.shown()
  await leaveScreen(main().ui.currentCard, shell.back)
  await vi.waitFor(() => expect(shell.shown()).not.toBe(left))
}

/**
 * Enters two of each product and leaves without saving, which is what brings up the question
 * whether to save the changes.
 */
async function sellGoods(): Promise<void> {
  for (const code of ['10001', '10009']) {
    order.entry.typeCode(code)
    await order.entry.typeQuantity('2')
    await order.entry.add()
  }
  changeHeader({ Memo: 'Use the back door' })
  await stepBack()
}

async function approve(open: (OrderReqId: number) => Promise<unknown>): Promise<void> {
  // The highest id is the document written last. `open` comes from the caller, because an invoice
  // opens differently within a visit and outside one.
  const [[last]] = await rows('SELECT max(OrderReqId) FROM OrderReq')
  await open(Number(last))
  await order.btnSave()
  await stepBack()
}

async function writeNotes(cAccountId: number): Promise<void> {
  await notes.showNotes(cAccountId)
  for (const text of ['Ring twice', 'Closed on Mondays', 'Ask for Anna']) {
    // Without the minute between them the three notes would share one moment.
    later()
    notes.newNote()
    notes.enter(text)
    await notes.saveNote()
  }
}

async function expectTheSame(): Promise<void> {
  const { here, there } = await bothSides(office)
  expect(here).toEqual(there)
}

const DONE = 'Finished Synchronization.'
const NEW_DEVICE = `${DONE} Security updated, reset now?`
const LINE_LOST = 'The connection was lost. What is missing comes with the next synchronization.'
/**
 * Read one after the other when a new invoice is left unsaved: it gets saved, but not approved.
 */
const savedInvoice = ['New Invoice not saved! save changes?', 'Invoice has not yet been approved!']
const APPROVAL = 'No changes allowed after Saving invoice! Continue Invoice Approval?'

describe('a merchandiser', () => {
  useWeek(2)

  const open = (cAccountId: number) => visit.initActivity({ cAccountId, cActivityGroupId: 1 }, () => {})
  async function start(cAccountId: number): Promise<void> {
    await open(cAccountId)
    await visit.startVisit()
  }
  // Looks the row up anew at each tap, since the rows change with the visit. The name must exist
  // in the list.
  const tap = (name: string) => visit.tap(visit.rows().find((row) => row.name === name)!)
  // The number of answers decides how far the survey gets: 1 and 'Anna' complete it, 1 alone
  // leaves it half done.
  async function answer(...answers: (string | 1)[]): Promise<void> {
    await tap('Customer Satisfaction')
    for (const given of answers) await survey.answering.answer(given)
    await stepBack()
  }
  async function endAndSend(lastWord = DONE): Promise<void> {
    later()
    await visit.endVisit()
    // Waits for the closing message of the synchronization; otherwise `on` could file the day's
    // messages before it has come.
    await vi.waitFor(() => expect(user.read.at(-1)).toBe(lastWord))
  }
  /** As the visit's scan opens it. */
  function openInvoice(OrderReqId = 0): Promise<void> {
    // Needs an open visit, whose customer and id the invoice takes over.
    const { cAccountId, cAccountStartEndTimeId } = visit.state.visit!
    return order.openers.openInVisit(() => main().showBackButton('', () => open(cAccountId)), {
      OrderReqId, OrderTypeId: documentType.invoice, cAccountId, cAccountStartEndTimeId, chain: 0, scanned: 'shelf',
    })
  }

  it('hears of half a survey, an open visit, an invoice without approval and the lost line', async () => {
    // Changed at the office before Wednesday, whose synchronization brings the activities to the
    // device.
    office.stored('UPDATE cActivity SET required = 0')
    await on('Wednesday', synchronise)
    const shops = await rows(`SELECT cAccountId, name FROM cAccount
      WHERE cContactTypeId = 1 AND isPrimary = 1 AND parentId = 0 AND cAccountId > 100000 ORDER BY 1 LIMIT 3`)
    const [[first], [second], [third, name]] = shops as [number, string][]
    // The first shop gets a finished survey and an order, the second only half a survey, so only
    // the second visit's end warns of it.
    await on('Thursday', async () => {
      await start(first)
      await answer(1, 'Anna')
      await tap('Create Order')
      await sellGoods()
      await endAndSend()
      await start(second)
      await answer(1)
      await endAndSend()
    })
    // The phone closes the page of a visit that nobody ends.
    await on('Friday', async () => {
      await start(third)
      await openInvoice()
      await sellGoods()
      // Sent while the visit is open and the invoice unapproved: both stay behind, and one message
      // names them together.
      await synchronise()
    })
    await on('Monday', async () => {
      await visit.resumeVisit()
      // This first attempt to end the visit is turned down because of the invoice. It works only
      // after the approval, in `endAndSend`.
      await visit.endVisit()
      await approve(openInvoice)
      await writeNotes(third)
      await whileLosingTheLine(() => endAndSend(LINE_LOST))
    })
    await on('Tuesday', synchronise)

    const [END, SEND] = ['Please confirm call end?', 'Would you like to synchronize now?']
    // The merchandiser's invoice is number 1002, since Thursday's order came before it; in the
    // order taker's week the invoice is the first document and gets 1001.
    expect(told).toEqual({
      Wednesday: [NEW_DEVICE],
      Thursday: [
        'New Order not saved! save changes?', END, SEND, DONE,
        `${END}\n\nThis is half done and won't reach the office:\nCustomer Satisfaction`, SEND, DONE,
      ],
      Friday: [
        ...savedInvoice,
        [
          DONE, `Visits that are still open, and not sent:\n${name}`,
          `Not approved yet, and not sent (open it, then "Total"):\nInvoice # 1-1-1002 ${name}`,
        ].join('\n\n'),
      ],
      Monday: [
        'Please complete all activities before ending Call!\n\nInvoice #1-1-1002 (NOT APPROVED!)', APPROVAL, END, SEND,
        LINE_LOST,
      ],
      Tuesday: [DONE],
    })
    // Three requests arrived on Monday without the device learning of it. Had Tuesday's run made
    // second records of them, the office would show more rows here.
    await expectTheSame()
  })
})

describe('an order taker', () => {
  useWeek(1)

  async function untilPaymentOpens(): Promise<void> {
    await vi.waitFor(() => expect(payment.payment.isOpen).toBe(true))
  }
  async function payFirstInvoice(cAccountId: number): Promise<void> {
    const { statement, open, toggle, pay } = createStatement()
    await open(cAccountId, false)
    toggle(statement.invoices[0])
    // Not awaited yet: it ends only once the payment is saved, and that happens below. Awaiting it
    // here would never come to an end.
    const paying = pay()
    await untilPaymentOpens()
    payment.enter({ cPaymentTypeId: 1 })
    await payment.savePayment()
    await paying
  }

  it('hears of a payment without an answer, an invoice without approval and the lost line', async () => {
    await on('Wednesday', synchronise)
    const [[cAccountId, name, cInvoiceId, refNumber, totalAmount]] = await rows(`
      SELECT cAccountId, name, cInvoiceId, cInvoice.refNumber, totalAmount FROM cInvoice JOIN cAccount USING (cAccountId)
      WHERE paymentAmount = 0 ORDER BY cInvoiceId LIMIT 1`) as [number, string, number, string, number][]
    const openInvoice = (OrderReqId = 0) => order.openers.openOver(
      () => main().showBackButton('', () => main().switchCards(home)),
      { OrderReqId, OrderTypeId: documentType.invoice, cAccountId },
    )
    await on('Thursday', async () => {
      await payFirstInvoice(cAccountId)
      // The office answers the payment with an error, so the device can't tell whether it has
      // arrived, and the message on deleting it says so.
      await whileFailing('error', 'newPayment', synchronise)
      // Opens the payment again and goes on when it is open, without waiting for the call itself
      // to end.
      void payment.initPayment({ cPaymentId: Number((await rows('SELECT min(cPaymentId) FROM cPayment'))[0][0]) })
      await untilPaymentOpens()
      await payment.deletePayment()
      await synchronise()
    })
    await on('Friday', async () => {
      // It is owed again.
      await payFirstInvoice(cAccountId)
      await openInvoice()
      await sellGoods()
      await synchronise()
    })
    await on('Monday', async () => {
      await approve(openInvoice)
      await writeNotes(cAccountId)
      await whileLosingTheLine(synchronise)
    })
    await on('Tuesday', synchronise)

    // The same text is expected on Thursday and Friday, because deleting the payment makes the
    // same invoice payable again.
    const paid = `Payment Applied to Invoices:\n${cInvoiceId} (${refNumber}): ${formatMoney(totalAmount)}`
    expect(told).toEqual({
      Wednesday: [NEW_DEVICE],
      Thursday: [
        paid, 'Error during Synchronization please review the Log for more details.',
        "The payment is deleted on this device. It isn't known whether the office has received it: " +
          'the next synchronization shows what the customer still owes.',
        DONE,
      ],
      Friday: [paid, ...savedInvoice, `${DONE}\n\nNot approved yet, and not sent (open it, then "Total"):\nInvoice # 1-1-1001 ${name}`],
      Monday: [APPROVAL, LINE_LOST],
      Tuesday: [DONE],
    })
    await expectTheSame()
  })
})
