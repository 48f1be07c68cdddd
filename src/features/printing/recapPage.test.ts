/*
 * Checks both table layouts of the recap page by reducing its markup to the texts of its cells.
 */
import { afterEach, beforeAll, expect, it } from 'vitest'
import { clearSettings, rememberSetting } from '../../database/settings'
import { speak } from '../../testing/language'
import type { CommitmentLine } from '../activities/commitments/commitment'
import { recapPage } from './recapPage'

beforeAll(() => speak('English'))
afterEach(clearSettings)

const line = (resultValue: number, cost: number | null): CommitmentLine =>
  ({ code: 'C7', details: 'Flour & more', packSize: 12, cost, retail: 5, shipDate: '', resultValue, resultValueDisplay: String(resultValue) }) as CommitmentLine

/** Its cells, row by row, as they are read. */
function cellsOf(lines: CommitmentLine[]): string[] {
  const recap = { name: 'Autumn', account: '2000', accountName: 'Berg', address: '', memo: 'One\r\nTwo\nThree', signature: '', lines }
  // An empty cell shows as two bars in a row. Breaks must become slashes before the other tags are
  // dropped, or the lines of the memo would run together.
  return recapPage(recap).split('<tr>').map((row) => row.replace(/<br>/g, '/').replace(/<\/td>/g, '|').replace(/<[^>]*>/g, ''))
}

it('shows what customers earn, or what they pay in all', () => {
  const lines = [line(3, 1.5), line(2, 4), line(1, null)]
  // The margin is (5.00 - 1.50) / 5.00 = 70%; without a cost both cells stay blank.
  expect(cellsOf(lines)).toEqual(expect.arrayContaining(['C7|Flour &amp; more|$1.50|$5.00|70%||3|', 'C7|Flour &amp; more||$5.00|||1|']))
  rememberSetting('CommSurveyTemplateId', '2')
  const rows = cellsOf(lines)
  // 3 × 1.50 + 2 × 4.00 = 12.50; the line without a cost adds nothing.
  expect(rows).toEqual(expect.arrayContaining(['C7|Flour &amp; more||3|12|$1.50|$4.50|', '|TOTAL|$12.50|']))
  expect(rows.at(-1)).toContain('NOTES: One/Two/Three')
})
