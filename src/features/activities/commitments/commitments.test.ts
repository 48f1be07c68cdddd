/*
 * Exercises the taking of a commitment from the vendor's offers to the mailed recap, against a
 * database in memory. Before each test the setup seeds one survey with three products and two
 * vendors and loads its lines into the shared commitment store. The tests change that store
 * through commit, enter, note and sign, save it, and compare the result with the store or with
 * rows read by plain SQL. The store outlives a single test, so the setup puts back the activity,
 * the notes, the signature and the flags.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import '../../../commands'
import { activityType } from '../../../database/activityCodes'
import { createDatabase } from '../../../database/createDatabase'
import { rememberSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { ZORRovo } from '../../../framework/zorRovo'
import { storeCheck } from '../../../testing/activity'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import type { ProductCatalog } from '../../catalog/screens'
import '../../printing/screens'
import { marginOf } from './commitment'
import { pictureOf } from './commitmentPictures'
import { deleteCommitment, isUnsaved, recapToMail, saveCommitment, saveRecipients } from './commitmentSaving'
import { commit, commitment, committedLines, enter, note, offeredLines, setCommitment, sign } from './openCommitment'

/**
 * The ids of the products serve as ids of their survey lines too (see cActivityDetail below),
 * which is why commit(MILK, 5) finds the line of the milk.
 */
const [STORE, SURVEY] = [2000, 6]
const [MILL, DAIRY] = [601, 602]
const [FLOUR, MILK, CHEESE] = [11, 12, 13]

/**
 * Fills the store from the database, as a test needs to see what a save has really kept. The
 * default id is taken at the time of the call, so after a save it is the one that the activity
 * carries by then. Without stored notes those in the store stay.
 */
const read = async (cActivityResultId = commitment.activity.cActivityResultId) =>
  setCommitment({
    lines: await handleRequest('getCommitmentLines', { cActivityId: SURVEY, cActivityResultId }),
    notes: (await handleRequest('getCommitmentNotes', cActivityResultId)) ?? commitment.notes,
  })
/**
 * A row is an array of values in the order of the SELECT, hence the nested arrays in the
 * expectations.
 */
const rows = async (query: string) => (await database.getData(query)).rows

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cAccount', [
    { cAccountId: MILL, cContactId: 1, name: 'Mill' },
    { cAccountId: DAIRY, cContactId: 2, name: 'Dairy' },
  ])
  await addRows('cItemGroup', [
    { cItemGroupId: 1, name: 'Fresh' },
    { cItemGroupId: 2, name: 'Dry' },
  ])
  await addRows(
    'cItem',
    [FLOUR, MILK, CHEESE].map((id) => ({ cItemId: id, cItemGroupId: id === FLOUR ? 2 : 1, code: `P${id}`, active: 1 })),
  )
  // Cheese has two vendors. With flour in group 2 and the others in group 1, this makes three
  // offers: Dairy with Fresh, Mill with Dry and Mill with Fresh.
  await addRows(
    'cItemVendor',
    [[FLOUR, MILL], [MILK, DAIRY], [CHEESE, DAIRY], [CHEESE, MILL]].map(([cItemId, cAccountId]) => ({ cItemId, cAccountId, price: 5 })),
  )
  // The first line has no product (cItemId 0) and is an ordinary question; the others are what can
  // be committed to.
  await addRows('cActivityDetail', [
    { cActivityDetailId: 1, cActivityId: SURVEY, cItemId: 0, lineNumber: 1, details: 'Does she commit?', active: 1 },
    ...[FLOUR, MILK, CHEESE].map((cItemId) => (
      { cActivityDetailId: cItemId, cActivityId: SURVEY, cItemId, lineNumber: cItemId, details: `Product ${cItemId}`, active: 1 })),
  ])
  // The office has forgotten the terms of the milk.
  await addRows('cActivityDetailMisc', [
    { cActivityDetailMiscId: 1, cActivityDetailId: FLOUR, decVal: 7, decVal2: 8, dateVal: '2027-02-01', active: 1 },
    { cActivityDetailMiscId: 2, cActivityDetailId: CHEESE, decVal: 2, decVal2: 4, dateVal: '2027-01-01', active: 1 },
  ])
  setCommitment({
    activity: storeCheck({ cActivityId: SURVEY, cAccountId: STORE, cActivityTypeId: activityType.commitment }),
    isReadOnly: false,
    signature: '',
    isChanged: false,
    notes: { refNumber: '', recipients: 'anna@berg.example ', memo: '', supplier: 0 },
  })
  await read(0)
})

it('offers each vendor by groups of products, and knows its lines', async () => {
  const offers = await handleRequest('getCommSrvVendors', SURVEY)
  // offeredLines filters by the offer on show, so each offer is put into the store before its
  // products are listed. Cheese turns up twice, once for each vendor.
  const products = offers.map((offer) => {
    setCommitment({ offer })
    return [offer.name, ...offeredLines().map(({ cItemId }) => cItemId)]
  })
  expect(products).toEqual([['Dairy - Fresh', MILK, CHEESE], ['Mill - Dry', FLOUR], ['Mill - Fresh', CHEESE]])
})

it('lists what an untidy office has left without names', async () => {
  await database.setData(`UPDATE cActivityDetail SET details = NULL WHERE cActivityDetailId = ${MILK}`)
  await database.setData(`UPDATE cItem SET name = 'Milk', code = NULL WHERE cItemId = ${MILK}`)
  await database.setData(`UPDATE cAccount SET name = NULL WHERE cAccountId = ${DAIRY}`)
  // The setup has read the lines before the office's data was spoilt, so they are read again.
  await read(0)
  setCommitment({ offer: (await handleRequest('getCommSrvVendors', SURVEY))[0] })
  // Without details the line takes the name of the item, and a missing code leaves only the blank
  // of the template: '' and 'Milk' give ' Milk'. A vendor without a name leaves ' - Fresh'.
  expect([commitment.offer?.name, ...offeredLines().map(({ details, code }) => `${code} ${details}`)]).toEqual(
    [' - Fresh', ' Milk', 'P13 Product 13'])
})

it('comes after questions that know nothing of its products', async () => {
  const wanted = { family: 'commitment', cActivityId: SURVEY, cAccountId: STORE, cActivityResultId: 0 } as const
  const questions = await handleRequest('getActivityResultDetailById', wanted)
  // Of the four lines seeded only the one without a product comes back.
  expect(questions.map(({ details }) => details)).toEqual(['Does she commit?'])
})

it('pictures go on with what the next vendor offers, and tell how much is taken', async () => {
  const initCatalog = vi.fn<ProductCatalog['initCatalog']>()
  ZORRovo.ProductCatalog = { initCatalog }
  setCommitment({ offers: await handleRequest('getCommSrvVendors', SURVEY) })
  setCommitment({ offer: commitment.offers[0] })
  await pictureOf(offeredLines().find(({ cItemId }) => cItemId === CHEESE)!)
  const [{ products, first, quantities, more }] = initCatalog.mock.calls[0]
  expect(first.cItemId).toBe(CHEESE)
  // A quantity entered in the catalog arrives in the store like one from the keypad.
  await quantities!.set(first, 4)
  expect(committedLines().map(({ cItemId, resultValue }) => [cItemId, resultValue])).toEqual([[CHEESE, 4]])
  // Milk has no row in cActivityDetailMisc, so its misc1 is null; the 2 of the cheese is its
  // decVal.
  expect(products.map(({ cItemId, misc1 }) => [cItemId, misc1]), 'also without terms').toEqual([[MILK, null], [CHEESE, 2]])
  const idsAfter = async (by: 1 | -1) => (await more!(by)).map(({ cItemId }) => cItemId)
  // The elements are evaluated in order, so the name is read after the first step, when the offer
  // in the store has moved on to 'Mill - Dry'. The next step gives the cheese of 'Mill - Fresh',
  // and after the last offer the list is empty.
  expect([await idsAfter(1), commitment.offer?.name, await idsAfter(1), await idsAfter(1)]).toEqual(
    [[FLOUR], 'Mill - Dry', [CHEESE], []])
})

it('stores what was taken of all vendors once, also what was withdrawn since, and again as often as it changes', async () => {
  commit(MILK, 5)
  commit(FLOUR, 12)
  // Zero for a line that was never taken leaves isCommitted false, so no row is stored for the
  // cheese.
  commit(CHEESE, 0)
  sign('data:first')
  await saveCommitment()
  await database.setData(`DELETE FROM cItem WHERE cItemId = ${MILK}`)
  await read()
  expect(committedLines().map(({ code, resultValue }) => [code, resultValue])).toEqual([['P12', 5], ['P11', 12]])
  // Once taken, a line stays committed at 0, so the withdrawal is stored as a 0 and the row does
  // not vanish.
  commit(MILK, 0)
  sign('data:second')
  await saveCommitment()
  // Two rows after two saves: the second save replaces the first one's rows and adds none.
  expect(await rows('SELECT cItemId, resultValue FROM cActivityResultDetail ORDER BY cItemId')).toEqual([[FLOUR, 12], [MILK, 0]])
  expect(await rows('SELECT cActivityStatusId, miscId, SyncFlag FROM cActivityResult')).toEqual([[3, 0, 1]])
  expect(await rows('SELECT pkTypeId, image FROM cImage')).toEqual([[2, 'data:second']])
})

it('takes the place of the answer that the customer had given before', async () => {
  await addRows('cActivityResult', [{ cActivityResultId: 77, cActivityId: SURVEY, SyncFlag: 1 }])
  await addRows('cActivityResultDetail', [{ cActivityResultId: 77, cActivityDetailId: 1, cItemId: 0, resultValue: 0 }])
  // Merges the id into the activity and leaves its other fields alone; the save then writes under
  // result 77.
  setCommitment('activity', { cActivityResultId: 77 })
  commit(MILK, 5)
  sign('data:first')
  await saveCommitment()
  expect(await rows('SELECT cActivityResultId, cActivityDetailId FROM cActivityResultDetail')).toEqual([[77, MILK]])
})

it('takes a quantity back that was emptied; an Enter too many changes nothing', () => {
  const milk = commitment.lines.find(({ cItemId }) => cItemId === MILK)!
  // The first '' meets a line without a quantity and is ignored. '5' commits 5, 'NaN' is not
  // finite and changes nothing, and the last '' counts as 0 because there is a 5 to take back.
  for (const [entry, quantities] of [['', []], ['5', [5]], ['NaN', [5]], ['', [0]]] as const) {
    enter(milk, entry)
    expect(committedLines().map(({ resultValue }) => resultValue)).toEqual(quantities)
  }
  sign('data:first')
  // The line is at 0 by now, so an empty entry does not reach commit, which would clear the
  // signature.
  enter(milk, '')
  expect(commitment.signature).toBe('data:first')
})

it('is signed for its quantities; a word more changes nothing about that', async () => {
  commit(MILK, 5)
  sign('data:first')
  note({ memo: 'Before noon' })
  expect([commitment.signature, isUnsaved()]).toEqual(['data:first', true])
  await saveCommitment()
  expect(isUnsaved()).toBe(false)
  commit(FLOUR, 1)
  expect(commitment.signature).toBe('')
})

it('keeps the recap of what was signed last, as long as somebody gets it', async () => {
  rememberSetting('Company', 'Rovo Wholesale')
  commit(MILK, 5)
  sign('data:first')
  note({ memo: 'Before <noon>' })
  await saveCommitment()
  const [[recipients, page]] = await rows('SELECT recipients, page FROM cActivityRecap')
  expect(recipients).toBe('anna@berg.example')
  for (const text of ['Rovo Wholesale', 'Product 12', 'Before &lt;noon&gt;', 'data:first']) expect(page).toContain(text)
  // An incomplete address counts as none: the recap goes, the stored recipients are empty, and the
  // memo is kept without escapes.
  note({ recipients: 'anna@' })
  await saveCommitment()
  expect(await rows('SELECT recipients FROM cActivityRecap')).toEqual([])
  expect(await rows('SELECT varVal2, memo FROM cActivityResultMisc')).toEqual([['', 'Before <noon>']])
})

const toMail = async () => (await rows('SELECT recipients FROM cActivityRecap')).flat()

it('mails no recap with the synchronisation that was mailed before, unless it has changed', async () => {
  commit(MILK, 5)
  sign('data:first')
  await saveCommitment()
  // Plays the part of the mailing: what recapToMail hands out is forgotten once it has gone.
  await handleRequest('forgetRecap', await recapToMail(commitment.activity))
  await saveCommitment()
  expect(await toMail()).toEqual([])
  note({ memo: 'Before noon' })
  await saveCommitment()
  expect(await toMail()).toEqual(['anna@berg.example'])
})

it('whoever is entered once the office has it gets the recap, too', async () => {
  commit(MILK, 5)
  sign('data:first')
  await saveCommitment()
  await database.setData('DELETE FROM cActivityRecap')
  // The same address with a blank more mails nothing again; a new one does.
  for (const [recipients, mailed] of [['anna@berg.example ', []], ['ben@berg.example', ['ben@berg.example']]] as const) {
    note({ recipients })
    await saveRecipients()
    expect([isUnsaved(), await toMail()]).toEqual([false, mailed])
  }
  expect(await rows('SELECT varVal2 FROM cActivityResultMisc')).toEqual([['ben@berg.example']])
})

it('stores nothing more once the office has it, and keeps what is on the screen', async () => {
  commit(MILK, 5)
  sign('data:first')
  await saveCommitment()
  // A SyncFlag of 0 tells that the office has the result; from then on the save is refused and the
  // stored 5 stays.
  await database.setData('UPDATE cActivityResult SET SyncFlag = 0')
  commit(MILK, 6)
  sign('data:second')
  await expect(saveCommitment()).rejects.toThrow('gen_msg_85')
  expect([committedLines()[0].resultValue, isUnsaved()]).toEqual([6, true])
  expect(await rows('SELECT resultValue FROM cActivityResultDetail')).toEqual([[5]])
})

it('leaves nothing behind when it is deleted', async () => {
  commit(MILK, 5)
  sign('data:first')
  await saveCommitment()
  await deleteCommitment()
  for (const table of ['Result', 'ResultDetail', 'ResultMisc', 'Recap']) {
    expect(await rows(`SELECT * FROM cActivity${table}`)).toEqual([])
  }
  expect(isUnsaved()).toBe(false)
})

// The margin is a share of the retail price: (8 - 7) / 8 is 12.5 percent, rounded to 13, while
// -12.5 becomes -12, as halves go up. Without a cost, or with a retail price of null or 0, there
// is none.
it.each([
  [7, 8, 13],
  [9, 8, -12],
  [2, 4, 50],
  [2, null, undefined],
  [2, 0, undefined],
  [null, 4, undefined],
])('what costs %s and sells at %s earns %s percent', (cost, retail, margin) => {
  expect(marginOf({ cost, retail })).toBe(margin)
})
