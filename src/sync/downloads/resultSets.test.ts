import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { downloads as sent } from '../../../backoffice/downloads'
import { createDatabase } from '../../database/createDatabase'
import { iZOR } from '../../database/iZOR'
import { isFetched, neededBy } from '../../database/officeData'
import { columnsOf, tablesOfEdition } from '../../database/schema'
import { SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { documents } from '../../device/documents'
import { database } from '../../framework/dataAccess'
import { setDevice, setEdition } from '../../framework/environment'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { document, useDevice, useOffice } from '../../testing/office'
import type { Row } from '../protocol'
import { downloads } from './downloads'
import { storedSets } from './resultSets'
import { storeSet } from './storeSets'
import '../syncMembers'

/**
 * Stores the rows as one answer outside a refresh. Called without rows it stores an empty answer,
 * which can still have effects on other tables.
 */
const store = (table: string, ...Result: Row[]) => storeSet({ table, serverTime: '2026-12-22', Result }, 'none')
const rows = async (query: string) => (await database.getData(query)).rows

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})
// Edition, device and stubbed globals belong to the process and not to the database, so a new
// database alone would not reset them.
afterEach(() => {
  setEdition(1)
  setDevice(null)
  vi.unstubAllGlobals()
})

it.each(Object.entries(storedSets))('%s names columns that its table has, the key first', (_, { table, columns }) => {
  // A table may have more columns than its set names, but not fewer.
  expect(columnsOf(table)).toEqual(expect.arrayContaining(Object.keys(columns)))
  expect(Object.keys(columns)[0]).toBe(columnsOf(table)[0])
})

it.each([1, 2, 3, 4, 5, 6, 7])('edition %i has the tables for all that it fetches', async (edition) => {
  setEdition(edition)
  // Switches on every setting that a download may depend on, so that optional sets are checked as
  // well.
  for (const setting of Object.keys(neededBy)) await SaveSetting(setting, 'true')
  const sets = Object.keys(downloads).filter(isFetched).flatMap((key) => sent[downloads[key].kind].sets)
  const filled = sets.flatMap((name) => storedSets[name]?.table ?? [])
  // Comparing the list itself, and not its length, names the missing tables when the test fails.
  expect(filled.filter((table) => !tablesOfEdition().includes(table))).toEqual([])
})

describe('the history of visits', () => {
  it('tells a newest visit without a result from an older one', async () => {
    await store('cActivityResultDetailHistory', { Id: 1, aId: 501, r1Id: 9, rv1: '', rv2: '', vd1: '-1', vd2: '-1', vd3: '-1.0', mv3: -1 })
    // The same value is read differently by position: an empty result becomes -1 for the newest
    // visit and null for the one before. A displayed "-1" is blanked in the first and third place,
    // where "-1.0" counts too, but stays in the second.
    expect(await rows(`SELECT resultValueH1, resultValueH2, resultValueDisplayH1, resultValueDisplayH2, resultValueDisplayH3, miscValueH3
      FROM cActivityResultDetailHistory`)).toEqual([[-1, null, '', '-1', '', null]])
  })
  it('takes the place of ad hoc results that the office has, never of one that waits', async () => {
    await addRows('cActivityResult', [
      { cActivityResultId: 1, cActivityTypeId: 7, cImpActivityResultId: 812 }, { cActivityResultId: 2, cActivityTypeId: 7 },
      { cActivityResultId: 3, cActivityTypeId: 2, cImpActivityResultId: 813 },
    ])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1 }, { cActivityResultId: 2 }])
    // Even an empty history clears up. Result 1 goes, together with its detail, because it is of
    // type 7 and has an id from the office. Result 2 has no such id yet, and result 3 is of
    // another type.
    await store('cActivityResultDetailHistory')
    expect((await rows('SELECT cActivityResultId FROM cActivityResult ORDER BY 1')).flat()).toEqual([2, 3])
    expect(await rows('SELECT cActivityResultId FROM cActivityResultDetail')).toEqual([[2]])
  })
})

it('a scan without its newest result is left out, and the others come in', async () => {
  const scan = { aId: 501, iId: 7, rv: 2, rId: 5, dt2: '' }
  // One bad row is counted as refused and doesn't undo the rest of the answer.
  expect(await store('cActivityResultScanHistory', { ...scan, Id: 1 }, { ...scan, Id: 2, rv: undefined })).toMatchObject({ stored: 1, refused: 1 })
  expect(await rows('SELECT resultValueH1, activityDateH2 FROM cActivityResultScanHistory')).toEqual([[2, null]])
})

it('a usual product without a price of its own has none, and one that is given away costs 0', async () => {
  await store('cCustomerTemplate', { Id: 1, cp: '' }, { Id: 2, cp: 0 }, { Id: 3, cp: 8.5 })
  expect((await rows('SELECT CurrentPrice FROM cCustomerTemplate ORDER BY 1')).flat()).toEqual([null, 0, 8.5])
})

it('the stock of a product is that of the newest movement in the own warehouse', async () => {
  await SaveSetting('KeepInventory', 'true')
  await addRows('cItem', [{ cItemId: 7 }, { cItemId: 8, inStock: 5 }])
  const movement = { tId: 1, iId: 7, wId: 1, qty: 1 }
  // Movement 1 decides with 12: movement 2 has the higher id but the earlier date, and movement 3
  // is newer but lies in warehouse 2. Product 8 has no movement at all, so its old stock of 5
  // falls to 0.
  await store('InventoryItem', { ...movement, Id: 1, d: '2014-03-05', rqty: 12 }, { ...movement, Id: 2, d: '2014-03-01', rqty: 40 }, { ...movement, Id: 3, wId: 2, d: '2014-03-09', rqty: 99 })
  expect(await rows('SELECT cItemId, inStock FROM cItem ORDER BY 1')).toEqual([[7, 12], [8, 0]])
})

it('auditors see the history of an activity without having it assigned', async () => {
  setEdition(3)
  await store('cActivityAccountByIds', { Id: 1, a: 1 }, { Id: 2, a: 0 })
  await store('cActivityAccount', { Id: 3, a: 1 })
  // The office names assigned activities as well.
  await store('cActivityAccountByIds', { Id: 3, a: 1 })
  // An activity that is only named by its id gets -1 in place of 1, while an inactive one stays 0.
  // Number 3 was assigned before and must not be lowered to -1 when it is named again.
  expect((await rows('SELECT active FROM cActivityAccount ORDER BY cActivityAccountId')).flat()).toEqual([-1, 0, 1])
})

it('a refresh leaves customers alone that only their document knows', async () => {
  // The first id is made up of 999 and 1234, the two numbers in the first order below, so that
  // customer survives the refresh. No order leads to 9995678 or 12, and both go.
  await addRows('cAccount', [9991234, 9995678, 12].map((id) => ({ cContactId: id, cAccountId: id })))
  await addRows('OrderReq', [{ cAccountId: 999, misc2Id: 1234 }, { cAccountId: 999 }])
  await storeSet({ table: 'cAccount', serverTime: '', Result: [{ cId: 1, aId: 1 }] }, 'all')
  expect((await rows('SELECT cAccountId FROM cAccount ORDER BY 1')).flat()).toEqual([1, 9991234])
})

it('an invoice stays paid while the payment waits for its upload', async () => {
  await addRows('cInvoice', [1, 2, 3].map((id) => ({ cInvoiceId: id, totalAmount: 50, paymentAmount: 50 })))
  // Each triple is id, source and sync flag. Only payment 1 has source 2 and still waits, so
  // invoice 1 keeps its 50 while the other two take the 0 that the office sends.
  await addRows('cPayment', [[1, 2, 1], [2, 2, 0], [3, 1, 1]].map(([cPaymentId, cPaymentSourceId, syncFlag]) => ({ cPaymentId, cPaymentSourceId, syncFlag })))
  await addRows('cPaymentXref', [1, 2, 3].map((id) => ({ cPaymentId: id, pkId: id })))
  await store('cInvoice', ...[1, 2, 3].map((Id) => ({ Id, ta: 50, tp: 0 })))
  expect((await rows('SELECT paymentAmount FROM cInvoice')).flat()).toEqual([50, 0, 0])
})

it('the office learns in the same run that a new message has arrived', async () => {
  await useDevice()
  const requests = useOffice(({ table }) => document(table, table === 'cMessage' ? [{ Id: 4, sId: 1 }, { Id: 5, sId: 3 }] : [{ Id: 4, iId: 4 }]))
  iZOR.QueueSync('Messages')
  expect(await iZOR.StartSync()).toBe(true)
  // Message 4 came with status 1, is stored with 2, and that goes back at once. Message 5 already
  // had status 3 and causes no upload.
  expect(requests.map(({ table, data }) => [table, data])).toEqual([['cMessage', undefined], ['updateMessage', '4|2|']])
  expect(await rows('SELECT cMessageStatusId, SyncFlag FROM cMessage')).toEqual([[2, 0], [3, 0]])
})

it('tells of new stock, but not of a whole ledger that comes for the first time, nor of what the user has moved', async () => {
  await useDevice()
  session.syncFlag = 1
  await addRows('cItem', [{ cItemId: 7 }])
  await SaveSetting('userId', '5')
  const messagesAfter = async (Id: number, by?: number) => {
    useOffice(() => document('InventoryItem', [{ Id, iId: 7, wId: 1, d: '2026-03-05', qty: 1, rqty: 1, by }]))
    // The movements are queued ahead of the job that tells of them.
    for (const key of ['InventoryItem', 'newInvMessage']) iZOR.QueueSync(key)
    await iZOR.StartSync()
    return (await rows('SELECT count(*) FROM cMessage'))[0][0]
  }
  // The calls run one after another on the same database, so the counts add up. The first ledger
  // is silent, the second movement adds a message, the third was made by user 5, who is the user
  // here, and the fourth by somebody else.
  expect([await messagesAfter(1), await messagesAfter(2), await messagesAfter(3, 5), await messagesAfter(4, 6)]).toEqual([0, 1, 1, 2])
})

describe('a listed file', () => {
  const picture = { Id: 7, fId: 1, aId: 0, iId: 1, n: 'Tea.PNG', a: 1 }
  beforeEach(() => {
    setDevice('ios-phone')
    // Makes the database count as new, the state in which files on the device are taken as already
    // fetched.
    session.syncFlag = -1
  })

  it('is here already when a new database finds all of it', async () => {
    documents.documentList = ['7.png', '7_th.png', '8.png', '9.pdf']
    await store('cFile', picture, { ...picture, Id: 8 }, { ...picture, Id: 9, n: 'Tea.pdf' }, { ...picture, Id: 10, a: 0 })
    // Picture 7 has its thumbnail and is complete. Picture 8 lacks one and is fetched again,
    // though it can be shown meanwhile. A PDF needs none, and file 10 is inactive, so nothing is
    // fetched for it and it keeps the name that was sent.
    expect(await rows('SELECT nameFile, SyncFlag FROM cFile')).toEqual([['7.png', 0], ['8.png', -1], ['9.pdf', 0], ['Tea.PNG', 0]])
  })
  it('leaves its product when it is withdrawn', async () => {
    await addRows('cItem', [{ cItemId: 1, imageName: '7.png' }, { cItemId: 2, imageName: '8.png' }])
    // Product 2 shows picture 8 while picture 9 is withdrawn, so its image must stay.
    await store('cFile', { ...picture, a: 0 }, { ...picture, Id: 9, iId: 2, a: 0 })
    expect((await rows('SELECT imageName FROM cItem')).flat()).toEqual([null, '8.png'])
  })
  it('brings its caption, but not over one that was changed here', async () => {
    await addRows('cNote', [1, 1, 0].map((SyncFlag, index) => ({ cNoteId: index + 1, note: 'Mine', SyncFlag })))
    await store('cFile', { ...picture, nId: 1, nt: 'Theirs' }, { ...picture, nId: 2, nt: '' }, { ...picture, nId: 3, nt: '' }, { ...picture, nId: 4, nt: 'Theirs' })
    // Notes 1 and 2 were changed here, so they are neither overwritten nor deleted. Note 3 is
    // unchanged and goes with its empty caption, and note 4 is new.
    expect(await rows('SELECT cNoteId, note FROM cNote')).toEqual([[1, 'Mine'], [2, 'Mine'], [4, 'Theirs']])
  })
})

it('a new message counts as received, and an answer kind without a type takes numbers', async () => {
  // The status arrives once as text and once as a number, and both have to work. Only 1 is raised
  // to 2; a status of 3 stays.
  await store('cMessage', { Id: 1, sId: '1', std: '' }, { Id: 2, sId: 3 })
  await store('cActivityLegend', { Id: 1, tId: '' })
  expect(await rows('SELECT cMessageStatusId, startDate FROM cMessage')).toEqual([[2, null], [3, null]])
  expect(await rows('SELECT cActivityLegendTypeId FROM cActivityLegend')).toEqual([[3]])
})
