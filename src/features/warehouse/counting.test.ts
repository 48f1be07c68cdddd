import { beforeEach, expect, it, vi } from 'vitest'
import * as sounds from '../../device/sounds'
import { createCounting, stateOf, type CountLine } from './counting'

vi.mock('../../device/sounds', { spy: true })

const line = (lineId: number, upcCode: string, more: Partial<CountLine> = {}): CountLine => ({
  lineId, upcCode, lineStatusId: 1, documentId: 1, cItemId: lineId, itemCode: '', itemName: '', packSize: 1, unitTypeCode: '', quantity: 2, quantitySnt: '',
  qtySent: 0, grossWeight: 1.5, location: '', cStatusId: 1, SyncFlag: 0, ...more,
})
const changed: number[] = []
const counting = createCounting({ soundsOnTaps: false, changed: ({ lineId }) => changed.push(lineId) })
const counts = () => counting.list.lines.map(({ qtySent }) => qtySent)
beforeEach(() => {
  changed.length = 0
  counting.load([line(1, 'A'), line(2, 'B', { qtySent: 2 }), line(3, 'A')])
})

it('a code that stands on two lines counts on the first that isn\'t full, and on the first once all are', () => {
  const states = [1, 2, 3, 4, 5].map(() => { counting.scan('A'); return [counting.list.current, stateOf(counting.list.lines[0])] })
  counting.scan('a')
  expect([counts(), counting.list.total, counting.list.weight]).toEqual([[3, 2, 2], 5, 7.5])
  expect(states).toEqual([[1, 'short'], [1, 'complete'], [3, 'complete'], [3, 'complete'], [1, 'over']])
})

it('nothing is counted below 0, and what is taken back is no longer in the total', () => {
  counting.count(counting.list.lines[0], -1)
  counting.count(counting.list.lines[1], -1)
  expect([counts(), counting.list.total, changed]).toEqual([[0, 1, 0], -1, [2]])
})

it('only goods that were counted here can be sent, whatever the total says', () => {
  expect(counting.hasGoods()).toBe(false)
  counting.scan('A')
  counting.load(counting.copy())
  expect([counting.list.total, counting.hasGoods()]).toEqual([0, true])
})

it.each([
  ['what was taken back at once is nothing to send', [[0, 1], [0, -1]], [0], false],
  ['the last piece of what was loaded before can be taken off', [[0, -1]], [1], true],
  ['the only piece of a product can be taken off, too', [[0, -1]], [1, 2], true],
] as const)('%s', (_, changes, before, isSent) => {
  counting.load(before.map((qtySent, index) => line(index + 1, 'A', { qtySent })))
  for (const [place, change] of changes) counting.count(counting.list.lines[place], change)
  expect(counting.hasGoods()).toBe(isSent)
})

it('work that goes on after a closed page has the total that it had', () => {
  for (const code of ['A', 'A', 'B']) counting.scan(code)
  counting.load(counting.copy(), counting.firstCounts())
  counting.scan('B')
  expect([counts(), counting.list.total, counting.list.weight]).toEqual([[2, 4, 0], 4, 6])
})

it('the next line follows the one that a scan has reached, and the last one stays, which is no wrong code', () => {
  vi.mocked(sounds.playScan).mockClear()
  counting.scan('B')
  counting.next()
  counting.next()
  expect(counting.list.current).toBe(3)
  expect([vi.mocked(sounds.playScan).mock.calls, vi.mocked(sounds.playAudio).mock.lastCall]).toEqual([[[]], ['endOfList']])
})

it('whoever goes on after a closed page stands at the line that was counted last, however it was counted', () => {
  counting.scan('B')
  counting.count(counting.list.lines[2], 1)
  counting.load(counting.copy(), counting.firstCounts(), counting.standsAt())
  expect(counting.list.current).toBe(3)
})

it('of the lines that differ from what is wanted the next one is shown, and after the last the first again', () => {
  const shown = [1, 2, 3].map(() => {
    counting.showDiffering()
    return counting.list.current
  })
  expect(shown).toEqual([1, 3, 1])
})
