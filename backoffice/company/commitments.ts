import { day, type Account } from './rows'

/** What customers commit to take, on terms of its own. */
export const COMMITMENT = 6

const FIRST_LINE = 101
/** After the questions. */
const FIRST_NUMBER = 10
/** Goes without terms: somebody has forgotten to enter them. */
const FORGOTTEN = 7

/** Products of several vendors, shipped in two parts. */
export function commitmentRows(products: Account[]): Record<'cActivityDetail' | 'cActivityDetailMisc', Account[]> {
  const offered = products.slice(20, 60)
  return {
    cActivityDetail: offered.map(({ cItemId, name, isNew }, index) => ({
      cActivityDetailId: FIRST_LINE + index,
      cActivityId: COMMITMENT,
      cActivityLegendId: 0,
      cItemId,
      lineNumber: FIRST_NUMBER + index,
      details: name,
      parentId: 0,
      parentResult: 0,
      cOperatorId: 0,
      autoFill: 0,
      autoFillType: 0,
      isNew,
      active: 1,
    })),
    cActivityDetailMisc: offered
      .map(({ listPrice, packSize, msrp }, index) => ({
        cActivityDetailMiscId: index + 1,
        cActivityDetailId: FIRST_LINE + index,
        intVal: 6,
        intVal2: 12,
        decVal: Math.round((100 * Number(listPrice)) / Number(packSize)) / 100,
        decVal2: msrp,
        dateVal: day(index % 2 ? -28 : -14),
        dateVal2: day(-42),
        varVal: 'Display of 12',
        active: 1,
      }))
      .filter((_, index) => index !== FORGOTTEN),
  }
}
