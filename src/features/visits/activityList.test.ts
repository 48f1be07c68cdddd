/*
 * Checks which rows a visit's list shows and which of them keep the visit from ending. Most tests
 * feed a handful of documents or activities through listed into listOf, then pick rows by their
 * type and compare names and statuses. The edition and the settings are shared state that decides
 * what is offered, so they are set anew before each test, and a test for another edition switches
 * before it builds its list.
 */
import { beforeEach, expect, it } from 'vitest'
import { config } from '../../config'
import { documentType } from '../../database/documentCodes'
import { makeRecord } from '../../database/models'
import { SaveSetting } from '../../database/settings'
import { useDevice } from '../../testing/office'
import { makeActivity, type Activity } from './activity'
import { foldStatus, listOf, noDocuments } from './activityList'
import { holdsEnd, isRequired, rowKinds, type VisitActions } from './rowKinds'
import { rowType } from './rowTypes'
import type { VisitDocument, VisitDocuments } from './visitData'

const [MERCHANDISING, AUDIT, PLUS] = [2, 3, 5]
/**
 * SyncFlag 0 stands for a visit that the office already has, 1 for one still to be sent.
 */
const visit = (SyncFlag = 1) => makeRecord('AccountStartEndTime', { cAccountStartEndTimeId: 7, SyncFlag })
/**
 * Status 0 is not approved, 2 is. The reference "R2" differs from the number 2, so a name reveals
 * which of them was used.
 */
const document = (OrderReqId: number, OrderTypeId: number, cStatusId = 0): VisitDocument => ({
  OrderReqId,
  OrderTypeId,
  cStatusId,
  OrderId: 0,
  refNumber: `R${OrderReqId}`,
})
/**
 * Whatever a test leaves out is neutral: no documents, no activities, group 1 and an unsent visit.
 */
const listed = (
  documents: Partial<VisitDocuments> = {},
  { group = 1, SyncFlag = 1, activities = [] as Activity[] } = {},
): Activity[] => listOf({ activities, visit: visit(SyncFlag) }, { ...noDocuments, ...documents }, group).rows
/**
 * Gives the first row of the type, or undefined, which several tests use to show that a row is
 * absent.
 */
const rowOf = (rows: Activity[], type: number): Activity | undefined =>
  rows.find(({ cActivityTypeId }) => cActivityTypeId === type)

/**
 * Turns on all the rows that depend on a setting, so their absence must come from the edition or
 * the group. A test that wants one off saves 'false' afterwards.
 */
async function useEdition(edition: number): Promise<void> {
  await useDevice(undefined, edition)
  for (const name of ['Order', 'Invoice', 'Credit', 'SuggestedOrder', 'TimeSheet'])
    await SaveSetting(`ShowActivity${name}`, 'true')
}
beforeEach(() => useEdition(MERCHANDISING))

// Group 2 loses order, invoice and credit in edition 2 but keeps them in edition 5.
it.each([
  [MERCHANDISING, 1, ['order', 'invoice', 'credit', 'suggestedOrder', 'newTime']],
  [MERCHANDISING, 2, ['suggestedOrder', 'newTime']],
  [PLUS, 2, ['order', 'invoice', 'credit', 'suggestedOrder', 'newTime']],
  [AUDIT, 1, ['newTime']],
] as const)('offers what edition %i makes in a visit of group %i', async (edition, group, names) => {
  await useEdition(edition)
  // Both sides are sorted the same way, so this compares which rows there are and not their order.
  expect(
    listed({}, { group })
      .map(({ cActivityTypeId }) => cActivityTypeId)
      .toSorted(),
  ).toEqual(names.map((name) => rowType[name]).toSorted())
})

it('shows the invoice that still has to be approved, wherever it stands', () => {
  const approved = [document(1, documentType.invoice, 2), document(3, documentType.invoice, 2)]
  const [first, last] = approved
  const open = document(2, documentType.invoice)
  // The open invoice stands first, in the middle and last. Taking simply the first document would
  // pass only one of the three.
  for (const documents of [[open, first, last], [first, open, last], [first, last, open]]) {
    const row = rowOf(listed({ documents }), rowType.invoice)!
    expect([row.name, holdsEnd(row), isRequired(row)]).toEqual(['Invoice #R2 (NOT APPROVED!)', true, true])
  }
  // With both approved, the row counts as complete and lets the visit end.
  expect(holdsEnd(rowOf(listed({ documents: approved }), rowType.invoice)!)).toBe(false)
})

it('an invoice that was begun still waits for its approval where the company offers none any more', async () => {
  await SaveSetting('ShowActivityInvoice', 'false')
  const invoice = (status: number) => rowOf(listed({ documents: [document(2, documentType.invoice, status)] }), rowType.invoice)
  // Status 1 isn't approved, so the row stays and holds the visit open. Approved, or with no
  // invoice at all, there is no row, and the && passes its undefined on.
  expect([invoice(1), invoice(2), rowOf(listed(), rowType.invoice)].map((row) => row && holdsEnd(row))).toEqual([true, undefined, undefined])
})

it.each([
  [PLUS, ['Invoice #R2 (NOT APPROVED!)', 'Invoice #R1'], ['openDocumentOfScan', 'openDocumentOfScan']],
  [MERCHANDISING, ['Invoice #R2 (NOT APPROVED!)'], ['tellWhereToEdit']],
])('in edition %i the invoices %j stand in the list, and a tap does %j', async (edition, names, done) => {
  await useEdition(edition)
  // Edition 5 gives each invoice a row, in the order of the documents; edition 2 shows one row,
  // for the invoice that is still open.
  const rows = listed({ documents: [document(2, documentType.invoice), document(1, documentType.invoice, 2)] })
    .filter(({ cActivityTypeId }) => cActivityTypeId === rowType.invoice)
  // Each stub returns its own name, so the result of a tap tells which action was called. The cast
  // below is needed because only these two exist.
  const actions = { openDocumentOfScan: () => 'openDocumentOfScan', tellWhereToEdit: () => 'tellWhereToEdit' }
  const tap = (row: Activity) => rowKinds[row.cActivityTypeId].tap(actions as unknown as VisitActions, row)
  expect([rows.map(({ name }) => name), rows.map(tap)]).toEqual([names, done])
})

it('names documents by their own numbers where the reference is a card, or missing', async () => {
  const names = (more: Partial<VisitDocument>): string[] => {
    const documents = [documentType.invoice, documentType.credit].map((type) => ({ ...document(2, type, 2), ...more }))
    // Rows that merely offer a new document have cActivityId 0 and drop out here.
    return listed({ documents }).filter(({ cActivityId }) => cActivityId).map(({ name }) => name)
  }
  expect(names({ refNumber: null! })).toEqual(['Invoice #2', 'Credit #2'])
  await SaveSetting('cAccountId', config.accounts.morv[0])
  // For this account the masked number is passed over. The name takes OrderId, as with 9 below,
  // and falls back on OrderReqId 2 while OrderId is 0.
  expect(names({ refNumber: 'XXXX1111' })).toEqual(['Invoice #2', 'Credit #2'])
  expect(names({ OrderId: 9 })).toEqual(['Invoice #9', 'Credit #9'])
})

it('asks for a credit once goods were exchanged, until there is one', () => {
  const credit = (documents: VisitDocument[], lacksCredit: boolean) =>
    rowOf(listed({ documents, lacksCredit }), rowType.credit)!
  // Goods exchanged without a credit make the row required and pending, which holds the visit
  // open. A credit that exists makes it complete.
  expect(
    [credit([], false), credit([], true), credit([document(4, documentType.credit)], false)].map((row) => [
      row.name,
      holdsEnd(row),
    ]),
  ).toEqual([
    ['Create Credit', false],
    ['Create Credit', true],
    ['Credit #R4', false],
  ])
})

it('keeps the way to an order until the office has the visit', () => {
  // An activity that was sent doesn't matter here; the flag of the visit itself decides.
  const sent = [makeActivity({ cActivityTypeId: rowType.time, SyncFlag: 0, sortId: 1 })]
  expect(rowOf(listed({}, { activities: sent }), rowType.order)).toBeDefined()
  // The suggested order that exists disappears together with the way to a new one, while the
  // credit row remains.
  const rows = listed({ documents: [document(1, documentType.suggestedOrder)] }, { SyncFlag: 0 })
  expect([rowType.order, rowType.suggestedOrder, rowType.credit].map((type) => !!rowOf(rows, type))).toEqual([
    false,
    false,
    true,
  ])
})

// The row for a new one comes first, then the documents in the order given.
it('lists each suggested order beside the way to the next one', () => {
  const documents = [document(2, documentType.suggestedOrder), document(1, documentType.suggestedOrder)]
  expect(
    listed({ documents })
      .filter(({ cActivityTypeId }) => cActivityTypeId === rowType.suggestedOrder)
      .map(({ name }) => name),
  ).toEqual(['Create Suggested Order', 'Suggested Order #2', 'Suggested Order #1'])
})

// Pending is 1, incomplete 2 and complete 3. [1, 3] becomes 2 at the second scan, and so does [3,
// 1]. In [1, 2, 1] the 2 replaces the 1 and then stays, whatever follows. 100 is none of these, so
// the 1 after it changes nothing.
it.each([
  [[1, 1], 1],
  [[3, 3], 3],
  [[1, 3], 2],
  [[3, 1], 2],
  [[1, 2, 1], 2],
  [[100, 1], 100],
])('scans of the statuses %j count as %i', (statuses, folded) => {
  expect(foldStatus(statuses)).toBe(folded)
})

it('shows one row for all product scans', () => {
  // The names differ, so the merged row has to take the general one. The statuses 1 and 3 fold to
  // 2.
  const scan = (cActivityId: number, cActivityStatusId: number) =>
    makeActivity({ cActivityId, cActivityTypeId: 3, name: `Scan ${cActivityId}`, cActivityStatusId, required: 1 })
  const rows = listed({}, { activities: [scan(1, 1), scan(2, 3)] }).filter(
    ({ cActivityTypeId }) => cActivityTypeId === 3,
  )
  expect(rows.map(({ name, cActivityStatusId }) => [name, cActivityStatusId])).toEqual([['Product_Scan', 2]])
})

// The two answers are independent. A required row of type 2 stops holding the visit at status 3
// but still counts as required; an optional one holds it at 2, once begun, and not at 1. The time
// row holds it at 11 without being required, and for a task the flag changes neither answer.
it.each([
  // type, status, required, holds END back, counts as required
  [2, 1, 1, true, true],
  [2, 3, 1, false, true],
  [2, 2, 0, true, false],
  [2, 1, 0, false, false],
  [4, 2, 1, false, false],
  [7, 0, 1, false, false],
  [rowType.time, 11, 0, true, false],
  [rowType.time, 3, 0, false, false],
  [rowType.task, 1, 1, false, false],
])(
  'a row of type %i with status %i, required %i: holds END back %s, is required %s',
  (cActivityTypeId, cActivityStatusId, required, holds, counts) => {
    const row = makeActivity({ cActivityTypeId, cActivityStatusId, required })
    expect([holdsEnd(row), isRequired(row)]).toEqual([holds, counts])
  },
)
