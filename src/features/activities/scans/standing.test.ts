/*
 * Checks which tone `standingOf` gives a product, with one row for each combination of status,
 * company and stock. A row states just what differs from the default `mode` and `line`.
 */
import { expect, it } from 'vitest'
import { activityType } from '../../../database/activityCodes'
import type { ScanLine } from './scanLine'
import type { ScanMode } from './scanRules'
import { standingOf } from './standing'

const mode: ScanMode = { type: activityType.productScan, isEntry: false, hasTags: false }
/**
 * The defaults describe a product that was in stock before, which the purple row needs.
 */
const line = (resultValue: number, more: Partial<ScanLine> = {}): ScanLine =>
  ({ resultValue, resultValueDisplay: '', resultValue2: -1, resultValueH1: 2, resultValueDisplayH1: 'IS', ...more }) as ScanLine
const [OS, IS, CI] = [1, 2, 7]

// Orange outranks purple, and purple outranks red: OS is red by itself, but orange in a grocery
// store. In the last rows the entry value IS counts while `resultValue` is -1, whereas a later 5
// wins over OS.
it.each<[string, ScanLine, Partial<ScanMode>, boolean, string]>([
  ['nobody has looked for it', line(-1), {}, false, 'red'],
  ['it is new there', line(CI), {}, false, 'red'],
  ['it is there', line(IS), {}, false, 'green'],
  ['the company has none', line(IS), {}, true, 'orange'],
  ['a grocery store is out of it', line(OS), { company: 'grocery' }, false, 'orange'],
  ['a convenience store had it before', line(OS), { company: 'cStore' }, false, 'purple'],
  ['a convenience store has it', line(IS), { company: 'cStore' }, false, 'green'],
  ['it was there on entry', line(-1, { resultValue2: IS }), { isEntry: true }, false, 'green'],
  ['it was counted on entry', line(5), { isEntry: true }, false, 'green'],
  ['it lacked on entry, and was found since', line(5, { resultValue2: OS }), { isEntry: true }, false, 'green'],
])('%s', (_, product, more, isSoldOut, tone) =>
  expect(standingOf(product, { ...mode, ...more }, isSoldOut).tone).toBe(tone),
)
