/*
 * Tries out what pressing a status records, on the real scan store instead of a substitute. Before
 * each case a custom scan with one unanswered line is opened, and the expectations read that line
 * back from the store. Dialogs are answered through the test user: picks names the option to take,
 * and offered holds what was put to the choice.
 */
import { beforeEach, expect, it } from 'vitest'
import { activityType } from '../../../database/activityCodes'
import { user } from '../../../testing/user'
import type { ActivityResult } from '../openActivity'
import { createLineEntry } from './lineEntry'
import { scan, setScan, showScan } from './openScan'
import type { ScanLine } from './scanLine'

const [delisted, noRoom] = [{ Id: 101, name: 'Delisted' }, { Id: 102, name: 'No room' }]
/**
 * The value -1 is neither of the two answers' ids, so the first press gives an answer and doesn't
 * take one back.
 */
const line = { key: '1', details: 'Beer', resultValue: -1, resultValueDisplay: '' } as ScanLine

beforeEach(() => {
  const result = { cActivityTypeId: activityType.customScan } as ActivityResult
  const opening = { name: 'Scan', results: [result], cAccountStartEndTimeId: 31, chain: 0, isReadOnly: false }
  // The line is copied because the store writes into the objects it is given; otherwise the answer
  // of one case would still be there in the next.
  showScan({ ...opening, isEntry: false }, [{ ...line }])
})

it('the only answer of a custom scan is given by finding the product, and taken back by a second tap', async () => {
  const { giveOnlyAnswer, pressStatus } = createLineEntry({ statuses: [], audit: [], answers: [delisted] })
  const shown = (): string => scan.lines[0].resultValueDisplay
  // Twice, since finding the same product again must leave its mark, unlike a second press.
  for (let time = 0; time < 2; time++) {
    expect([giveOnlyAnswer(scan.lines[0]), shown()]).toEqual([true, '√'])
  }
  await pressStatus(scan.lines[0])
  expect(shown()).toBe('')
  await pressStatus(scan.lines[0])
  expect(shown()).toBe('√')
})

it('what is said of an unknown barcode goes once something else is recorded', async () => {
  setScan({ unknown: 'UPC Code 123 not found!' })
  await createLineEntry({ statuses: [], audit: [], answers: [delisted] }).pressStatus(scan.lines[0])
  expect(scan.unknown).toBe('')
})

it('offers no status where the office has sent none', async () => {
  // scanType reads the first result, so this alone sends the press on to the statuses.
  setScan('results', 0, { cActivityTypeId: activityType.productScan })
  await createLineEntry({ statuses: [], audit: [] }).pressStatus(scan.lines[0])
  expect(user.offered).toEqual([])
})

it('where there are several answers the user chooses', async () => {
  const { giveOnlyAnswer, pressStatus } = createLineEntry({ statuses: [], audit: [], answers: [delisted, noRoom] })
  expect(giveOnlyAnswer(scan.lines[0])).toBe(false)
  user.picks = noRoom.name
  await pressStatus(scan.lines[0])
  // The line shows 'No ', the first three characters of 'No room', while the value is the full id.
  expect(scan.lines[0]).toMatchObject({ resultValue: noRoom.Id, resultValueDisplay: 'No ' })
})
