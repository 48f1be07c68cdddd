/*
 * Checks what an auditor can record on a product scan: presses go through createLineEntry, choices
 * come from user.picks, and saveScan writes them to a test database that stored() reads back. Each
 * test opens one scan with one product, and line() looks it up afresh in the shared scan state.
 * The rows and settings have to stand before open and readOffered run, as both read them.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../../commands'
import { activityStatus, activityType } from '../../../database/activityCodes'
import { SaveSetting } from '../../../database/settings'
import { database } from '../../../framework/dataAccess'
import { addRows } from '../../../testing/memoryDatabase'
import { useDevice } from '../../../testing/office'
import { user } from '../../../testing/user'
import type { ActivityResult } from '../openActivity'
import { createLineEntry, readOffered } from './lineEntry'
import { allLines, scan, showScan } from './openScan'
import { readLines, saveScan } from './scanSaving'

const AUDIT_EDITION = 3
const SCAN = 3

/**
 * A cActivityResultId of 0 stands for a scan that was not stored yet; a test passes the status and
 * SyncFlag it starts from. Lines are read first, since showScan takes them ready.
 */
async function open(result: Partial<ActivityResult>): Promise<void> {
  const activity = { cActivityResultId: 0, cActivityId: SCAN, cActivityTypeId: activityType.productScan, name: 'Scan', ...result }
  const opening = { name: 'Scan', results: [activity as ActivityResult], cAccountStartEndTimeId: 31, chain: 0, isReadOnly: false }
  showScan({ ...opening, isEntry: false }, await readLines(opening))
}
const line = () => scan.lines[0]
const stored = async () =>
  (await database.getData(`SELECT cActivityStatusId, SyncFlag, resultValueDisplay, auditValue
    FROM cActivityResult JOIN cActivityResultDetail USING (cActivityResultId)`)).rows

beforeEach(async () => {
  await useDevice(undefined, AUDIT_EDITION)
  await SaveSetting('ScanAuditId', '4')
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'Dairy' }])
  await addRows('cItem', [{ cItemId: 1, cItemGroupId: 1, manufacturerId: 601, active: 1 }])
  await addRows('cActivityDetail', [
    { cActivityDetailId: 11, cActivityId: SCAN, cItemId: 1, details: 'Cheese', lineNumber: 1, active: 1 },
  ])
  await addRows('cItemRetailStatus', [
    { cItemRetailStatusId: 1, code: 'OS', shortDescription: 'OS (Out of Stock)', defaultValue: 0, active: 1 },
  ])
  await addRows('cAuditQuestion', [
    { cAuditQuestionId: 7, cAuditId: 4, name: 'Wrong place?', active: 1 },
    { cAuditQuestionId: 8, cAuditId: 5, name: 'Of another audit', active: 1 },
  ])
})

it('an auditor says which questions a product raises, and takes back a status', async () => {
  await open({ cActivityStatusId: activityStatus.pending, SyncFlag: 1 })
  const { pressStatus, pressQuantity, isOnlyStatus } = createLineEntry(await readOffered())
  expect(isOnlyStatus()).toBe(false)
  user.picks = 'Wrong place?'
  await pressQuantity(line())
  user.picks = 'OS (Out of Stock)'
  await pressStatus(line())
  // The offers are compared before Clear is pressed, so they hold two lists. Question 8 is missing
  // from the first because it belongs to audit 5, while ScanAuditId is 4.
  expect([user.offered, line().auditValueDisplay, line().resultValueDisplay]).toEqual([
    [['Wrong place?'], ['OS (Out of Stock)', 'Clear']],
    '√',
    'OS',
  ])
  user.picks = 'Clear'
  await pressStatus(line())
  await saveScan()
  // Clearing took the status text away but left the audit answer, question 7, in place.
  expect(await stored()).toEqual([[activityStatus.complete, 1, '', '7']])
})

it('an audit of an earlier scan stays with the auditor, however often it is stored', async () => {
  await open({ cActivityStatusId: activityStatus.audit, SyncFlag: 0 })
  const { pressStatus, pressQuantity } = createLineEntry(await readOffered())
  user.picks = 'OS (Out of Stock)'
  await pressStatus(line())
  await saveScan()
  user.picks = 'Wrong place?'
  await pressQuantity(allLines()[0])
  await saveScan()
  // One row after two saves: the second updated what the first had inserted. Status and SyncFlag
  // are still those the scan was opened with.
  expect(await stored()).toEqual([[activityStatus.audit, 0, 'OS', '7']])
})

it('where the audit of scans asks nothing, products have their status only', async () => {
  await SaveSetting('ScanAuditId', '')
  await open({ cActivityStatusId: activityStatus.pending, SyncFlag: 1 })
  expect(createLineEntry(await readOffered()).isOnlyStatus()).toBe(true)
})
