/*
 * Checks the list in which all lines of a document are changed, from the user's choices down to
 * the stored rows. Before a test a company, a shell for testing and a new document for account
 * 2000 are set up, in that order; the test then adds lines and works through what createEditAll
 * returns. An answer in user.picks or user.types has to be set before the call that asks for it.
 * Results are read from the lines, the list's labels, the card on show or the database.
 */
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { setEdition } from '../../../framework/environment'
import { addRows } from '../../../testing/memoryDatabase'
import { ZORRovo } from '../../../framework/zorRovo'
import { setOrder } from '../document/document'
import { documentStatus } from '../../documents/documentTypes'
import { openDocument } from '../saving/opening'
import { saveDocument, saveWithSpecials } from '../saving/saving'
import type { Line } from '../../documents/types'
import { addLine } from '../lines/itemEntry'
import { changeLine, deleteLine, setQuantity } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import { createEditAll } from './editAll'

const MERCHANDISING = 2
/**
 * The lines carry this id as text in misc, while the rack tables hold it as a number.
 */
const RACK = 3

let shell: ReturnType<typeof useShell>

beforeEach(async () => {
  await openCompany()
  shell = useShell()
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(forgetSettings)

it('sorts all lines, not only the page on show, and stays on a page that exists', async () => {
  await set({ pagerSize: '2' })
  const { paging } = createEditAll()
  for (const id of [10, 9, 1]) await addLine(product(id), { quantity: id })
  // Three lines on pages of two: the last page is filled up from the one before it, so it shows
  // the second and third line and not the third alone.
  paging.turnPage(1)
  expect(paging.rows().map(({ code }) => code)).toEqual(['P9', 'P1'])
  lines.sort((a, b) => a.qty - b.qty)
  expect(paging.rows().map(({ code }) => code)).toEqual(['P9', 'P10'])
  // Two lines are left and fit on one page, so the second page is gone: the list falls back to
  // page 1, the first, and shows both.
  await deleteLine(paging.rows()[0])
  expect([paging.page(), paging.rows().length]).toEqual([1, 2])
  const { cItemXrefId } = await addLine(product(5), { quantity: 1 })
  paging.showLine(cItemXrefId)
  expect(paging.rows().at(-1)?.code).toBe('P5')
})

it('sorts by what the user picks, and without a choice by the order of entry', async () => {
  const { list, turnDirection, showSortOptions } = createEditAll()
  for (const id of [9, 10, 1]) await addLine(product(id), { quantity: id })
  const codes = () => lines.records.map(({ code }) => code)
  // No field has been picked yet, so the line number stands in for it, turned round: 9, 10, 1 as
  // entered become 1, 10, 9.
  turnDirection()
  expect([codes(), list.sortLabel]).toEqual([['P1', 'P10', 'P9'], 'Line Number'])
  user.picks = 'Code'
  // A newly picked field keeps the direction that was set before, so the codes come out
  // descending.
  await showSortOptions()
  expect(codes()).toEqual(['P10', 'P9', 'P1'])
  turnDirection()
  expect([codes(), list.isDescending]).toEqual([['P1', 'P9', 'P10'], false])
})

it('sorts numbers by what they are worth, and a count that was sorted back to how it came', async () => {
  const { showSortOptions } = createEditAll()
  // The three share line number 1 and have the ids -1, -2 and -3, as unsaved lines do: only the
  // size of the id still tells how they came.
  const counted = [[1, 0.5], [2, -3], [3, 0.25]].map(([id, qty]) => ({ ...(product(id) as Line), cItemXrefId: -id, qty, itemlinenumber: 1 }))
  lines.load(counted)
  const sortBy = async (choice: string): Promise<number[]> => {
    user.picks = choice
    await showSortOptions()
    return lines.records.map(({ qty }) => qty)
  }
  expect(await sortBy('Qty')).toEqual([-3, 0.25, 0.5])
  expect(await sortBy('Line Number')).toEqual([0.5, -3, 0.25])
})

it('no line moves while quantities change, though a special gives goods with one of them', async () => {
  // The special gives one for each ten bought: 20 of item 1 bring 2 more on a line of their own.
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 3, amount: 10, miscAmount: 1, active: 1,
    startDate: '2020-01-01', endDate: '2999-01-01' }])
  const { list, editAllItems, showSortOptions } = createEditAll()
  for (const [id, quantity] of [[1, 20], [2, 20], [3, 5]]) await addLine(product(id), { quantity })
  await saveWithSpecials()
  user.picks = 'Qty'
  await showSortOptions()
  const shown = (): string[] => lines.records.map(({ code, qty }) => `${code}: ${qty}`)
  // The 2 that are given stay behind the 20 they belong to, although 2 is less than the 5 at the
  // top.
  expect(shown()).toEqual(['P3: 5', 'P1: 20', 'P1: 2', 'P2: 20'])
  const [, chocolate, , oil] = lines.records
  // The quantity 9 is too small for the special and 10 is just enough, so the given line may go
  // and come back between the two that must keep their places.
  for (const qty of [30, 31, 9, 10]) {
    await setQuantity(chocolate.cItemXrefId, qty)
    expect([lines.records[1], lines.records.at(-1)]).toEqual([chocolate, oil])
  }
  expect(shown()).toEqual(['P3: 5', 'P1: 10', 'P1: 1', 'P2: 20'])
  await setQuantity(chocolate.cItemXrefId, 20)
  editAllItems()
  expect(list.sortLabel, 'what is given has no place of its own').toBe('Qty')
})

it('says how the lines stand, also when another document is open', async () => {
  Object.assign(ZORRovo, { Order: fakeCard('Order'), OrderEditList: fakeCard('OrderEditList') })
  const { list, editAllItems, showSortOptions } = createEditAll()
  for (const id of [9, 10, 1]) await addLine(product(id), { quantity: id })
  user.picks = 'Code'
  await showSortOptions()
  editAllItems()
  expect(list.sortLabel).toBe('Code')
  shell.back()
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  // The same three lines again, but now unsorted: 10 before 1 breaks the order by code, so the
  // label from the first document must go.
  for (const id of [9, 10, 1]) await addLine(product(id), { quantity: id })
  editAllItems()
  expect(list).toMatchObject({ sortLabel: '', isDescending: false })
})

it("shows another customer's prices beside the lines", async () => {
  await addRows('cAccount', [{ cAccountId: 2002, cContactId: 2002, refNumber: 'R-7', active: 1 }])
  await addRows('cCustomerTemplate', [{ cAccountId: 2002, cItemId: 1, CurrentPrice: 7.5, active: 1 }])
  await set({ ShowReasonCodes: 'true' })
  const { list, activate } = createEditAll()
  // This needs no waiting: activate puts up the button before it first waits for anything.
  activate()
  user.types = ' R-7 '
  await shell.third()
  expect(list.comparePrices).toEqual({ 1: '$7.50' })
  // An unknown number must also clear the prices of the customer asked for before.
  user.types = 'nobody'
  await shell.third()
  expect([list.comparePrices, user.read.at(-1)]).toEqual([{}, 'no_rec_fnd'])
})

it('stores what was changed on a stored document on the way out, and opens no approved invoice', async () => {
  Object.assign(ZORRovo, { Order: fakeCard('Order'), OrderEditList: fakeCard('OrderEditList') })
  await addLine(product(1), { quantity: 2 })
  await saveDocument()
  const { editAllItems } = createEditAll()
  editAllItems()
  // The second call finds the card already on show and does nothing; otherwise one step back would
  // not be enough below.
  editAllItems()
  expect(shell.shown()).toBe('OrderEditList')
  changeLine(lines.records[0].cItemXrefId, { qty: 5 })
  shell.back()
  // Storing goes on after the step back, so the row is polled until the new quantity arrives.
  await expect.poll(() => rows('SELECT qty FROM ItemXref')).toEqual([[5]])
  expect([shell.shown(), ZORRovo.Main!.hasOpener()]).toEqual(['Order', false])
  setOrder('orderReq', { OrderTypeId: 2, cStatusId: documentStatus.approved })
  editAllItems()
  expect(shell.shown()).toBe('Order')
})

it('shows the lines of one rack, in their order there, and all again when it is opened anew', async () => {
  await addRows('cItemRetailRack', [{ cItemRetailRackId: RACK, name: 'Display', active: 1 }])
  await addRows('cItemRetailRackLocationXref', [
    { cItemRetailRackLocationXrefId: 1, cItemRetailRackId: RACK, cItemRetailLocationId: 1, active: 1 },
  ])
  await addRows('cActivityRackXref', [
    { cActivityRackXrefId: 1, cActivityId: 5, cItemRetailRackLocationXrefId: 1, cAccountId: 2000, active: 1 },
  ])
  setEdition(MERCHANDISING)
  // This runs also when the test fails, so the other edition doesn't leak into later tests.
  onTestFinished(() => setEdition(1))
  const { list, paging, activate, chooseRack } = createEditAll()
  for (const id of [1, 2, 3]) await addLine(product(id), { quantity: id })
  // Places by item: item 3 stands at 11, before item 1 at 13, though it was entered later. Item 2
  // has no place and is left off the rack.
  const places: Record<number, number> = { 1: 13, 3: 11 }
  lines.load(lines.records.map((line) => {
    const itemlinenumber = places[line.cItemId]
    return itemlinenumber ? { ...line, misc: String(RACK), itemlinenumber } : { ...line }
  }))
  await activate()
  user.picks = 'Display'
  await chooseRack()
  const shown = () => paging.rows().map(({ code }) => code)
  expect([shown(), list.sortLabel]).toEqual([['P3', 'P1'], 'Line Number'])
  // Activating the list again drops the chosen rack, which brings back item 2.
  await activate()
  expect(shown()).toHaveLength(3)
})
