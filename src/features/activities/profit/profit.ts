import { roundMoney } from '../../../framework/values'

/** A product with what a store sells of it on average. */
export interface SoldProduct {
  Id: number
  code: string
  name: string
  sales: number
  imageName: string
}

/** A line of one of the two columns. Its number stays, whatever goes before it. */
export interface ProfitLine extends SoldProduct {
  lineNumber: number
}

/** What a column is worth: its amounts as they are shown. */
export const worthOf = (lines: readonly ProfitLine[]): number =>
  roundMoney(lines.reduce((sum, { sales }) => sum + roundMoney(sales), 0))

/** A product stands in a column once. */
export const offered = (products: readonly SoldProduct[], lines: readonly ProfitLine[]): SoldProduct[] =>
  products.filter(({ Id }) => !lines.some((line) => line.Id === Id))

export const withProduct = (lines: readonly ProfitLine[], product: SoldProduct): ProfitLine[] => [
  ...lines,
  { ...product, lineNumber: lines.length + 1 },
]
